/*
 * Keeps a renderer's lightmap as five float values on the renderer itself: its place in Lightmaps,
 * counted from 1, and its area.
 */
#include "engine/render/lightmaps.h"

namespace engine {

void SetLightmap(Renderer& renderer, int index, Vector4 area) {
    // Zero is what a renderer has that was never told.
    renderer.SetValue("Lightmap", float(index + 1));
    renderer.SetValue("LightmapTilingX", area.x);
    renderer.SetValue("LightmapTilingY", area.y);
    renderer.SetValue("LightmapOffsetX", area.z);
    renderer.SetValue("LightmapOffsetY", area.w);
}

std::shared_ptr<Texture> LightmapOf(const Renderer& renderer) {
    // A negative float can't be cast to an unsigned number, so it is raised to 0 first. A stored 3
    // answers Lightmaps[2].
    auto index = std::size_t(std::max(0.f, renderer.Value("Lightmap")));
    return index && index <= Lightmaps->size() ? (*Lightmaps)[index - 1] : nullptr;
}
Vector4 LightmapAreaOf(const Renderer& renderer) {
    return {renderer.Value("LightmapTilingX"), renderer.Value("LightmapTilingY"), renderer.Value("LightmapOffsetX"),
            renderer.Value("LightmapOffsetY")};
}
}
