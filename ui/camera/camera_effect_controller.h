#pragma once
#include "effects/camera_post_capture.h"
#include "ui/camera_effects.h"

// Lets the world stand still behind menus: it photographs the world once, shows that picture more and more blurred, and
// draws nothing else until the menu closes. It also keeps the world from being drawn while CameraEffects hides it.
class CameraEffectController : public CameraPostCapture {
public:
    // Mixes the photo with its blurred copy.
    std::shared_ptr<engine::Material> BlendMaterial;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnUpdate() override;
    void OnPaused(bool paused) override;
    void OnDestroyed() override;

    // The blur goes, whoever still wants it.
    void ForceBlurHide();

protected:
    void AfterDraw() override;

private:
    void OnMenuChanged(const std::string&) { OnEffectChanged(); }
    void OnEffectChanged();
    void StartBlur();
    void SetCameraLayers();
    void SetBlend(float blend);

    unsigned _renderLayers = 0;

    // What was acted on last.
    bool _hasBlur = false, _hasWorld = true;

    WorldHiding _world;
    bool _isCaptureRefreshing = false;
    float _blurValue = 0, _blurTargetValue = 0;
};
