/*
 * Tints the three parts of the ribbon by the type of the gift and plays the opening clip, from its
 * start or from a late point.
 */
#include "ui/rewards/giftbox.h"
#include "engine/animation/animator.h"
#include "engine/render/renderer.h"

static const Register<Giftbox> registered("Giftbox");

constexpr auto OPEN = "Open_Box";

void Giftbox::Describe(Fields& fields) {
    fields("_anim", Anim);
    ENGINE_FIELDS(RibbonBottomMesh, RibbonTopMesh, BowMesh, DefaultMaterial, BronzeMaterial, SilverMaterial,
                  GoldMaterial);
}

void Giftbox::SetType(GiftBoxType type) {
    const Color* tints[] = {nullptr, &DefaultMaterial, &BronzeMaterial, &SilverMaterial, &GoldMaterial};
    // The range check comes before the lookup, since the type is the index into the tints. NONE
    // and unknown values warn and leave the colors alone.
    auto* tint = type > GiftBoxType::NONE && type <= GiftBoxType::GOLD ? tints[int(type)] : nullptr;
    if (!tint) return Log::Warning(this, "Unknown gift box type " + std::string(engine::NameOf(type)));
    for (auto& part : {RibbonBottomMesh, RibbonTopMesh, BowMesh})
        if (part) part->SetTint(*tint);
}
void Giftbox::Open() {
    if (Anim) Anim->Play(OPEN);
}
void Giftbox::Skip() {
    constexpr float pastItsEnd = 1.583f;
    if (Anim) Anim->Play(OPEN, 0, pastItsEnd);
}
