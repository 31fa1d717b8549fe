/*
 * Swaps the materials of a figure's meshes and sprites between default and frozen, and blends the
 * strength of the frost. The parts are gathered once on creation, and both materials are copied on
 * first use. AssignFrozenMaterial must come before a blend, since it also reads the tint that the
 * blend scales.
 */
#include "board/view/creatures/rival_mesh_materials.h"
#include "engine/base/scheduler.h"
#include "engine/render/mesh.h"

static const Register<RivalMeshMaterials> registered("RivalMeshMaterials");

void RivalMeshMaterials::Describe(Fields& fields) { ENGINE_FIELDS(HareMaterial, HareFrozenMaterial); }

void RivalMeshMaterials::OnCreated() {
    for (auto& mesh : Object().FindAllBelow<engine::MeshView>(Self::Include, Hidden::Include))
        _rivalRenderers.push_back(mesh);
    for (auto& picture : Object().FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include))
        _rivalRenderers.push_back(picture);
}

void RivalMeshMaterials::AssignFrozenMaterial() {
    if (!_hareFrozenMaterial && HareFrozenMaterial) {
        // Copied once, so that blends change this copy alone; its tint is read before a blend can
        // alter it.
        _hareFrozenMaterial = HareFrozenMaterial->Copy();
        _frozenTintColor = _hareFrozenMaterial->ColorOf("_Color");
    }
    AssignMaterial(_hareFrozenMaterial);
}

void RivalMeshMaterials::AssignDefaultMaterial() {
    if (!_hareMaterial && HareMaterial) _hareMaterial = HareMaterial->Copy();
    AssignMaterial(_hareMaterial);
}

void RivalMeshMaterials::AssignMaterial(const std::shared_ptr<engine::Material>& material) {
    if (!material) return;
    for (auto& part : _rivalRenderers)
        if (part) part->SetSharedMaterial(material);
}

void RivalMeshMaterials::BlendFrozenTintColor(float startValue, float endValue, float duration) {
    // Holds the goal at once, not what shows midway.
    _currentFrozenTintValue = endValue;
    auto frost = [this](float strength) {
        // Alpha stays 1: a tint of (0.4, 0.6, 1) at strength 0.5 gives (0.2, 0.3, 0.5).
        return Color(_frozenTintColor.r * strength, _frozenTintColor.g * strength, _frozenTintColor.b * strength, 1);
    };
    engine::Schedule->Value(&Object(), frost(startValue), frost(endValue), duration, [this](Color color) {
        if (_hareFrozenMaterial) _hareFrozenMaterial->SetColor("_Color", color);
    });
}
