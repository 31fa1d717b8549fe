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

// Colours for players who see red or green badly: 1 and 2, or 0 for those that are drawn. GameManager->InitColorBlind
// shows them.
int ColorBlindMode();
void SetColorBlindMode(int mode);

// Call it when the state has changed under the game.
void RefreshSettings();
}
