#pragma once
#include "core/engine.h"

namespace engine {
class Material;
class Renderer;
}

// Freezes the rival of a race, and thaws it:
//     hare->AssignFrozenMaterial();
//     hare->BlendFrozenTintColor(0, 1, 0.3f);
// Back it goes from GetCurrentFrozenTintValue to 0, and then to the default material.
class RivalMeshMaterials : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;

    void AssignFrozenMaterial();
    void AssignDefaultMaterial();
    void AssignMaterial(const std::shared_ptr<engine::Material>& material);

    // How strong the frost is, from 0 to 1.
    void BlendFrozenTintColor(float startValue, float endValue, float duration);
    float GetCurrentFrozenTintValue() const { return _currentFrozenTintValue; }

    // Nothing changes these. The "_Color" of the frozen one is the frost at its full strength.
    std::shared_ptr<engine::Material> HareMaterial, HareFrozenMaterial;

private:
    std::shared_ptr<engine::Material> _hareMaterial, _hareFrozenMaterial;
    Color _frozenTintColor{0, 0, 0, 1};
    float _currentFrozenTintValue = 0;

    // Its meshes, and the pictures that its bones move.
    std::vector<Ref<engine::Renderer>> _rivalRenderers;
};
