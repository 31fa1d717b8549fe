#pragma once
#include "core/engine.h"

class EffectController;
namespace engine {
class Material;
class MeshView;
}

// Frees a place from its vines: they tremble, dissolve one after the other and shed their leaves. All other meshes below
// the object fade out. A vine is known by its shader.
//     vines->ClearVines();
class ClearVineController : public Component {
public:
    static constexpr auto VINE_SHADER_NAME = "Corvane/Environment/Pulse (Vines)";

    void Describe(Fields& fields) override;
    void OnEnabled() override;

    // What is still there looks as before.
    void OnDisabled() override { resetAll(); }
    void OnDestroyed() override { resetAll(); }

    void ClearVines();

    // Until the first vine has gone, with a little rest.
    float GetDuration() const;

    // What a vine wears while it dissolves.
    std::shared_ptr<engine::Material> VineMaterial;

    // In seconds: how long each trembles and dissolves, when the first begins, and how much later each further one.
    float VineAnticipationDuration = 0.6f, VineClearDelay = 0.5f, VineClearDuration = 1.5f, VineClearCascade = 0.2f;

    // Where leaves whirl up.
    Ref<SceneObject> VineHealFXLocator;

    // Of the leaves that each vine sheds.
    float ParticleCountMultiplier = 1;

    bool ClearOnEnable = false;

private:
    // A mesh with what it wore before, and its own copy of what it wears now.
    struct Cleared {
        Ref<engine::MeshView> mesh;
        std::shared_ptr<engine::Material> before, now;
    };
    void SetUpVineClearMaterials();
    void AnimateVineMaterial(const Cleared& vine, float delay);
    void animateNonVineMaterial(const Cleared& other, float delay);
    void ShedLeaves(const Ref<engine::MeshView>& vine);
    static void Hide(const Cleared& cleared);
    void clearMaterials();
    void resetAll();

    std::vector<Cleared> _vines, _nonVines;
    std::vector<Ref<EffectController>> _effects;
};
