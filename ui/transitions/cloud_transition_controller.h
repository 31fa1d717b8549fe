#pragma once
#include "ui/transitions/base_transition_controller.h"
#include <memory>
#include <optional>
#include <vector>

namespace engine {
class Material;
}

// Clouds gather over the screen, and part again. Each transition gives them its own colours.
class CloudTransitionController : public BaseTransitionController {
public:
    // Both answer the duration. Colours that aren't given are those of the configuration.
    static float PlayIntro(Callback callback, float duration, std::optional<Color> primary = {},
                           std::optional<Color> secondary = {});
    static float PlayOutro(Callback callback, float duration);

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    // They share a material that reads "_ColorTop" and "_ColorBottom".
    std::vector<Ref<engine::Renderer>> ImageList;
    Ref<engine::Sprite> BackgroundSpriteRenderer;

private:
    static Ref<CloudTransitionController> initMenu();
    void ApplyCloudColor(Color primary, Color secondary);
    void handleReload();

    // The material of this transition.
    std::shared_ptr<engine::Material> coloredMat;
};
