#pragma once
#include "engine/render/texture.h"

// Photos of the game, and textures as the bytes of a picture file.

namespace engine {

// The scene as it is now, as large as the screen, opaque and with every picture at its best, also while no frames are
// shown. Whoever wants the finished frame waits for its end before: co_await EndOfFrame(). None without a display.
std::shared_ptr<Texture> CaptureFrame();

// The same written into a PNG file. Answers false without a display.
bool SaveScreenshot(const std::string& path);

std::string EncodePng(const Texture& texture);

// Transparent parts become black. The quality goes up to 100.
std::string EncodeJpeg(const Texture& texture, int quality = 75);
}
