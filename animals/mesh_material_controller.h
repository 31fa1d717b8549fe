#pragma once
#include "core/constants/piece_kinds.h"
#include "core/engine.h"

namespace engine {
class Material;
}

// Gives a figure other materials for other places. A twin bears the name of the material that it stands for, followed by
// "_orth" for menus and "_dialog" for scenes in which animals talk. What has no twin keeps its material.
class MeshMaterialController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;

    void AssignOrthographicMaterial();

    // The colour is the light of the scene.
    void AssignDialogMaterials(Color ambientColor);

    // The same material for the whole figure. With keepTexture it takes over the texture of the one before.
    void AssignExternalMat(const std::shared_ptr<engine::Material>& material, bool keepTexture);

    // What the figure wears for a power of that colour. None for a colour without one.
    std::shared_ptr<engine::Material> getTintMaterial(BlockColors color) const;

    using Materials = std::vector<std::shared_ptr<engine::Material>>;
    Materials OrthographicMaterials, DialogSceneMaterials;

    // By colour.
    Materials TintMaterials;

private:
    static std::shared_ptr<engine::Material> FindTwin(const Materials& twins, const std::string& name);

    // Copies, free to be changed.
    Materials _orthographicMaterials, _dialogSceneMaterials;
};
