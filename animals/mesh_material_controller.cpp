/*
 * Swaps the materials on all parts of a figure. The menu and dialogue variants are found by name
 * among copies made in OnCreated, so that must have run before either Assign method for them can
 * find anything. An external material is put on every part without any search, and tint materials
 * are merely looked up for the caller.
 */
#include "animals/mesh_material_controller.h"
#include "animals/animal_base.h"
#include "core/constants/shader_values.h"
#include "core/log/log.h"
#include "core/util/text.h"
#include "engine/render/renderer.h"

static const Register<MeshMaterialController> registered("MeshMaterialController");

using Material = std::shared_ptr<engine::Material>;
constexpr auto OVERRIDE_MATERIAL_PROPERTY = "_OverrideAmbientColor";

void MeshMaterialController::Describe(Fields& fields) {
    ENGINE_FIELDS(OrthographicMaterials, DialogSceneMaterials, TintMaterials);
}

static MeshMaterialController::Materials CopiesOf(const MeshMaterialController::Materials& materials) {
    MeshMaterialController::Materials copies;
    // Empty entries stay empty; FindTwin passes over them.
    for (auto& material : materials) copies.push_back(material ? material->Copy() : nullptr);
    return copies;
}
void MeshMaterialController::OnCreated() {
    _orthographicMaterials = CopiesOf(OrthographicMaterials);
    // AssignDialogMaterials writes a colour into these, which must not reach the configured
    // materials that other figures may share.
    _dialogSceneMaterials = CopiesOf(DialogSceneMaterials);
}

// The name need only occur within the twin's, and the first match in the list wins: "Lion_orth"
// also fits a twin called "Lion_orth_2".
Material MeshMaterialController::FindTwin(const Materials& twins, const std::string& name) {
    auto twin = std::ranges::find_if(
        twins, [&](auto& material) { return material && CGUtil::Contains(material->Name(), name); });
    return twin == twins.end() ? nullptr : *twin;
}

void MeshMaterialController::AssignOrthographicMaterial() {
    for (auto& part : FigureParts(Object())) {
        if (!part->SharedMaterial()) continue;
        auto& name = part->SharedMaterial()->Name();
        // The search starts from the material worn now. After a swap that is the twin itself, so a
        // second call looks for "Lion_orth_orth" and normally leaves the part alone.
        if (auto twin = FindTwin(_orthographicMaterials, name + "_orth"))
            part->SetSharedMaterial(twin);
        else
            Log::Debug(this, "Material swapping skipped. Orthographic material not found matching " + name);
    }
}

void MeshMaterialController::AssignDialogMaterials(Color ambientColor) {
    for (auto& part : FigureParts(Object())) {
        if (!part->SharedMaterial()) continue;
        auto& name = part->SharedMaterial()->Name();
        if (auto twin = FindTwin(_dialogSceneMaterials, name + "_dialog")) {
            twin->SetColor(OVERRIDE_MATERIAL_PROPERTY, ambientColor);
            part->SetSharedMaterial(twin);
        } else {
            Log::Debug(this, "Material swapping skipped. Dialog material not found matching " + name);
        }
    }
}

void MeshMaterialController::AssignExternalMat(const Material& material, bool keepTexture) {
    for (auto& part : FigureParts(Object())) {
        auto& before = part->SharedMaterial();
        // Has to be read before the part gets its new material. The texture is written into the
        // caller's material itself, not into a copy.
        auto texture = keepTexture && before ? before->TextureOf(GameConst::MATERIAL_MAIN_TEX_PROPERTY) : nullptr;
        if (texture && material) material->SetTexture(GameConst::MATERIAL_MAIN_TEX_PROPERTY, texture);
        part->SetSharedMaterial(material);
    }
}

Material MeshMaterialController::getTintMaterial(BlockColors color) const {
    auto index = std::size_t(color);
    // Negative colours and those past the end of the list give none: with three entries, only 0 to
    // 2 have a material.
    return int(color) >= 0 && index < TintMaterials.size() ? TintMaterials[index] : nullptr;
}
