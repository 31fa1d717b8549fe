#pragma once

// What the player has switched on and off. The setters also tell the parts of the game that go by it.
namespace PlayerState {
// Vibration works only where the device can. Like the others it is on from the start.
bool UseVibration();
void SetUseVibration(bool use);

// Hints show possible moves on the board.
bool UseHints();
void SetUseHints(bool use);

// With tilt the device steers the camera, where it can.
bool UseTilt();
void SetUseTilt(bool use);

// Call it when the state has changed under the game.
void RefreshSettings();
}
