#pragma once

namespace engine {
class Camera;
}

// The cameras that a level brings along. Each is none while no level is on the screen.
namespace BoardCameras {
engine::Camera* Board();

// Draws what lies behind the board.
engine::Camera* Back();

// Draws the menu around the board. It sees the same part of the world as the board's camera.
engine::Camera* UI();
}
