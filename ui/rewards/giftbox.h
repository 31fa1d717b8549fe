#pragma once
#include "core/engine.h"
#include "ui/rewards_menu.h"

namespace engine {
class Sprite;
}

// A gift whose ribbon tells how precious it is.
class Giftbox : public Component {
public:
    void SetType(GiftBoxType type);
    void Open();

    // It stands open.
    void Skip();

    void Describe(Fields& fields) override;

    Ref<engine::Animator> Anim;
    Ref<engine::Sprite> RibbonBottomMesh, RibbonTopMesh, BowMesh;
    Color DefaultMaterial, BronzeMaterial, SilverMaterial, GoldMaterial;
};
