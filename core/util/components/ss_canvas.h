#pragma once
#include "engine/scene/component.h"
#include <memory>
#include <vector>

namespace engine {
class Label;
class Material;
class Sprite;
}

// Fades all that an object and those below it show in the world: sprites, texts, and meshes whose material has an
// "_Alpha". Such a material is shared, so whatever else it covers fades as well. What a pool hands out is opaque.
class SSCanvas : public engine::Component {
public:
    void Describe(engine::Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override { OnDespawned(); }

    // Differences up to a hundredth aren't seen, and change nothing.
    void SetAlpha(float value);

    // Within half a second.
    void FadeToAlpha(float destAlpha);

    // A pool calls these.
    void OnSpawned();
    void OnDespawned();

    float CurAlpha = 1;
    std::vector<engine::Ref<engine::Sprite>> SpriteRenderers;
    std::vector<engine::Ref<engine::Label>> TextMeshes;
    std::vector<std::shared_ptr<engine::Material>> AlphaMats;

private:
    void AddMaterial(const std::shared_ptr<engine::Material>& material);
};
