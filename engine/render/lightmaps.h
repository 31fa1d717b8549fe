#pragma once
#include "engine/base/global.h"
#include "engine/render/renderer.h"

namespace engine {

// Light that was painted over the things of a scene beforehand. What stands there says which of these pictures lies over
// it, and which part. Only shaders that have a "_Lightmap" show it.
inline constinit Global<std::vector<std::shared_ptr<Texture>>> Lightmaps;

// The index is a place in that list, or any other number for none. The area is the tiling and the offset.
void SetLightmap(Renderer& renderer, int index, Vector4 area);

// None without one.
std::shared_ptr<Texture> LightmapOf(const Renderer& renderer);
Vector4 LightmapAreaOf(const Renderer& renderer);
}
