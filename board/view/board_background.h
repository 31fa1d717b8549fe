#pragma once
#include "core/engine.h"

namespace engine {
class Material;
class Picture;
class Sprite;
}

// The picture behind a board. It fills the view of the board's camera and can't be seen until it is faded in.
class BoardBackgroundController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void SetSprite(std::shared_ptr<engine::Picture> picture);

    // Or out, when reversed.
    void FadeIn(bool reverse);

    // Whoever changes what the camera sees calls it again.
    void ScaleToView();

private:
    Ref<engine::Sprite> bkgSprite;
};

// Gives the solid things around a board their materials: one for all, and own ones by the names of their objects. Each
// is a copy, so that nothing changes those in the files.
class BoardMeshMaterials : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void SetMaterialForMapScenes();

    std::shared_ptr<engine::Material> WorldMaterial;

private:
    struct PropData {
        std::string propName;

        // None: the thing keeps its own.
        std::shared_ptr<engine::Material> propMaterial;
        void Describe(Fields& fields);
    };
    std::vector<PropData> _propDataList;
    std::shared_ptr<engine::Material> _worldMaterial;
};
