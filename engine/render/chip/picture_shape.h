#pragma once
#include "engine/render/drawing.h"
#include "engine/render/painter.h"

namespace engine {

// Looks at every pixel, so it is work for a worker.
PictureShape ShapeOf(const Pixels& pixels);
}
