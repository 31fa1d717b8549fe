#pragma once

// What the player has switched on and off. The setters also tell the parts of the game that go by it.
namespace PlayerState {
bool UseVibration(); // only where the device can; on from the start, like the others
void SetUseVibration(bool use);
bool UseHints(); // the board shows possible moves
void SetUseHints(bool use);
bool UseTilt(); // the device steers the camera; only where it can
void SetUseTilt(bool use);
void RefreshSettings(); // the state has changed under the game
}
