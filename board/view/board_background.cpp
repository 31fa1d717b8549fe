/*
 * Stretches the background picture over the whole view of the board's camera, and hands copied
 * materials to the meshes around the board. The picture is scaled when it is created and again for
 * each new one, but stays transparent until a fade gives it its alpha. The mesh part copies its
 * named materials on creation, so that has to come before they are handed out.
 */
#include "board/view/board_background.h"
#include "core/util/board_cameras.h"
#include "engine/render/camera.h"
#include "engine/render/mesh.h"

static const Register<BoardBackgroundController> background("BoardBackgroundController");
static const Register<BoardMeshMaterials> meshMaterials("BoardMeshMaterials");

void BoardBackgroundController::Describe(Fields& fields) { fields("BkgSprite", bkgSprite); }

void BoardBackgroundController::OnCreated() {
    ScaleToView();
    if (bkgSprite) bkgSprite->SetTint({1, 1, 1, 0});
}

void BoardBackgroundController::ScaleToView() {
    auto* camera = BoardCameras::Board();
    if (!bkgSprite || !bkgSprite->Image() || !camera) return;
    // Pictures have 100 pixels to the unit.
    Vector2 size = bkgSprite->Size == Vector2() ? bkgSprite->Image()->Size() / 100 : bkgSprite->Size;
    // An empty size would give an infinite scale, so it falls back to 1.
    bool hasSize = size.x > 0 && size.y > 0;
    // Width and height are fitted apart, so the picture may be distorted but leaves no gap. With a
    // camera size of 5 and an aspect of 0.5, a picture of 10 by 20 units gets 2 * 5 * 0.5 / 10 =
    // 0.5 and 2 * 5 / 20 = 0.5.
    Vector3 scale{2 * camera->Size * camera->Aspect() / size.x, 2 * camera->Size / size.y, 1};
    Object().SetLocalScale(hasSize ? scale : Vector3(1, 1, 1));
}

void BoardBackgroundController::SetSprite(std::shared_ptr<engine::Picture> picture) {
    if (!bkgSprite || !picture) return;
    bkgSprite->SetImage(std::move(picture));
    ScaleToView();
}

void BoardBackgroundController::FadeIn(bool reverse) {
    float from = reverse ? 1 : 0;
    engine::Schedule->Value(&Object(), from, 1 - from, 0.75f, [this](float alpha) {
        if (bkgSprite) bkgSprite->SetTint({1, 1, 1, alpha});
    });
}

// ---------------------------------------------------------------------- Solid things

void BoardMeshMaterials::PropData::Describe(Fields& fields) {
    fields("PropName", propName);
    fields("PropMaterial", propMaterial);
}

void BoardMeshMaterials::Describe(Fields& fields) {
    ENGINE_FIELDS(WorldMaterial);
    fields("PropDataList", _propDataList);
}

void BoardMeshMaterials::OnCreated() {
    for (auto& prop : _propDataList)
        if (prop.propMaterial) prop.propMaterial = prop.propMaterial->Copy();
}

void BoardMeshMaterials::SetMaterialForMapScenes() {
    // Copied on the first call only; later calls hand out the same copy.
    if (!_worldMaterial && WorldMaterial) _worldMaterial = WorldMaterial->Copy();
    if (!_worldMaterial) return;
    for (auto& mesh : Object().FindAllBelow<engine::MeshView>(Self::Include, Hidden::Include)) {
        auto& name = mesh->Object().Name();
        auto prop = std::ranges::find(_propDataList, name, &PropData::propName);
        // A mesh without a name counts as unnamed even if the list has an empty entry. Of two
        // entries with one name the first wins.
        bool isNamed = !name.empty() && prop != _propDataList.end();
        if (!isNamed)
            mesh->SetSharedMaterial(_worldMaterial);
        else if (prop->propMaterial)
            mesh->SetSharedMaterial(prop->propMaterial);
    }
}
