#pragma once

// What the player has switched on and off. The setters also tell the parts of the game that go by it.
namespace PlayerState {
// only where the device can; on from the start, like the others
bool UseVibration();
void SetUseVibration(bool use);
// the board shows possible moves
bool UseHints();
void SetUseHints(bool use);
// the device steers the camera; only where it can
bool UseTilt();
void SetUseTilt(bool use);
// the state has changed under the game
void RefreshSettings();
}
