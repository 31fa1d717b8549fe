#pragma once
#include "core/engine.h"

struct OutfitData;
namespace engine {
class Animator;
class Camera;
class Canvas;
class Image;
class Label;
class Picture;
class RawImage;
class RenderTexture;
}

// Tells of one thing that the player owns or could own: a booster with its picture, or an outfit, which a camera of the
// menu's own draws. One that is still locked is grey.
class ItemDetailMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;

    void InitItem(const std::string& title, const std::string& desc, std::shared_ptr<engine::Picture> itemSprite);
    void InitOutfit(const OutfitData* outfitData, bool unlocked);
    void ClosePressed();

    Ref<engine::Animator> MainAnim;
    Ref<engine::Canvas> MainCanvas;
    Ref<SceneObject> Hat3DParent, Item2DParent, ItemPanel, CosmeticPanel;
    Ref<engine::RawImage> HatImage;
    Ref<engine::Camera> RTCam;
    Ref<engine::Image> Item2DIcon;
    Ref<engine::Label> ItemTitle, ItemDescription, CosmeticTitle, CosmeticDescription;

private:
    void ScaleCamSize();
    void Load3DItem(const OutfitData& outfit, bool unlocked);
    void MoveIntoView(const Ref<SceneObject>& model);
    void ShowModel(const Ref<SceneObject>& model, bool unlocked, Color locked);
    void FreeTexture();

    // With the camera and the outfit.
    Ref<SceneObject> _stage;

    std::shared_ptr<engine::RenderTexture> _renderAnimalTexture;
};
