#pragma once
#include "engine/render/camera.h"
#include <benchmark/benchmark.h>

// Opens a window that nobody sees, for what is measured while it is drawn. The content is a folder of the project.
void OpenScreen(const char* content = "tests/engine/render");

void CloseScreen();
engine::Ref<engine::Camera> AddCamera();

// What the engine does for a picture before the graphics driver takes over. It counts draw calls and allocations, and
// closes the screen.
void PaintScene(benchmark::State& state, const engine::Ref<engine::Camera>& camera);
