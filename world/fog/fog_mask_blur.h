#pragma once
#include "core/engine.h"
#include "engine/render/camera.h"

// A picture that drifts over the fog.
struct FogTextureData {
    std::shared_ptr<engine::Texture> Texture;

    // How often it repeats over 100 units, where it begins, and how fast it drifts.
    float UTiling = 4, VTiling = 4, UOffset = 0, VOffset = 0, UScroll = 0, VScroll = 0;

    void Describe(Fields& fields);
};

// Draws the map of the fog: the camera beside it looks straight down and sees the tiles that are clear or lit. All that
// stands in the world reads the blurred picture from the values that shaders share, with everything else about the fog.
class FogMaskBlur : public Component {
public:
    // The side of what the camera draws, in pixels, and by what it is divided before it is blurred.
    int Resolution = 512, BlurDownSample = 1;

    // Passes of the blur, in pairs. Each reaches further than the one before, by so many pixels.
    int BlurIterations = 4;
    float BlurSpread = 1;
    std::shared_ptr<engine::Material> BlurMaterialRef;

    float FogMinHeight = 1, FogMaxHeight = 10;
    FogTextureData FogTexture1, FogTexture2;
    Color TintColor, TransitionColor;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

    // Draws the map anew before the frame is seen, however often it is asked.
    void RenderSingleFrame() { _captureActive = true; }

    // In every frame, for so many seconds.
    void RenderDuration(float duration);

    // While a tile fades.
    void OnTileRevealed() { RenderDuration(0.5f); }
    void OnTileRestored() { RenderDuration(0.5f); }

    // Half the side of the land that it covers. The shaders must know.
    void SetSize(float size);

private:
    void SetShaderSettings() const;
    void Capture();
    void DrawFog(engine::Camera& camera);
    void Blur(const engine::RenderTexture& source, const engine::RenderTexture& dest, int iteration);
    Ref<engine::Camera> _camera;
    std::shared_ptr<engine::RenderTexture> _blurTexture;
    std::shared_ptr<engine::Material> _blurMaterial;
    bool _captureActive = false, _captureForDuration = false;
};
