/*
 * Dresses a block view from its model. Modifiers become spawned attachments on the child
 * transform, the colour becomes a shader keyword, and goo, specular and depth decide the material.
 * Idle effects hang on the same transform and take the board's mask. Layer, order and alpha are
 * applied to these extras here and then, or first, handed to FallingBlock for the picture itself.
 */
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/view/block_pictures.h"
#include "board/view/block_view.h"
#include "board/view/board_scene.h"
#include "core/constants/board_words.h"
#include "core/constants/sprite_names.h"
#include "core/util/objects.h"
#include "core/util/spawn.h"
#include "effects/particle_manager.h"
#include "engine/render/particles.h"
#include "engine/render/picture.h"

// What is seen of a block beside its own picture, and by which material.

using BlockModifier = BlockModel::BlockModifier;
using enum BlockTypes;

// The name is both the prefab to spawn and the mark by which an attachment already in place is
// found. An empty name means that the modifier has nothing to show.
std::string_view BlockView::VisualProperty(BlockModifier modifier) {
    switch (modifier) {
    case BlockModifier::PLUS2: return "plus2";
    case BlockModifier::STUN: return "stun";
    case BlockModifier::COIN: return "coin";
    case BlockModifier::METER: return "meter";
    case BlockModifier::BAHBAH: return "bahbah";
    default: return {};
    }
}

void BlockView::ShowModifiers(bool fromRainbow) {
    if (!_model || !_model->HasModifier()) return;
    for (auto modifier :
         {BlockModifier::PLUS2, BlockModifier::STUN, BlockModifier::COIN, BlockModifier::METER, BlockModifier::BAHBAH})
        if (_model->Has(modifier)) AddAttachment(modifier, fromRainbow);
}

void BlockView::AddAttachment(BlockModifier modifier, bool fromRainbow) {
    auto name = VisualProperty(modifier);
    auto* manager = GameResourceManager::instance();
    if (name.empty() || !manager || !_parentSprite || !_childTransform) return;
    // Modifiers are shown again when a rainbow hits, so one that is already worn must not be
    // stacked a second time.
    if (CGUtil::HasPropertyAttached(_childTransform, name, false)) return;
    auto made = manager->SpawnGameObject(name);
    if (!made) return;
    _attachment = made->Find<PoolObject>();
    made->SetParent(_childTransform, Keep::LocalValues);
    auto sprite = made->Find<engine::Sprite>();
    if (sprite) {
        sprite->Masking = BoardScene::GetSpriteMaskInteraction(engine::MaskMode::Inside);
        // A rainbow or a hint may have raised it in its last use.
        sprite->SetSortingLayer("GamePiece");
    }

    // By default it sits to the upper right at full size. The cases below make it smaller, or
    // centre it and set popInto. A popInto above 0 means that it starts at nothing and grows to
    // that size.
    Vector3 place(0.25f, 0.25f, 0);
    float scale = 1, popInto = 0;
    if (modifier == BlockModifier::PLUS2 || modifier == BlockModifier::STUN) {
        scale = 0.4f;
    } else if (modifier == BlockModifier::COIN) {
        scale = 0.3f;
    } else if (modifier == BlockModifier::METER) {
        place = {0, -0.08f, 0};
        popInto = 0.5f;
    } else if (modifier == BlockModifier::BAHBAH) {
        place = {0, -0.065f, 0};
        popInto = 0.6f;
    }
    if (UseBlockOffset) place.z = BlockOffset;
    made->SetLocalPosition(place);
    // A coin stands at 0.3 at once and is done here. A meter starts at 0, waits 0.25 and reaches
    // 0.5 after another 0.1, so at 0.35 in all.
    made->SetLocalScale(popInto > 0 ? 0 : scale);
    if (popInto == 0) return;
    // Only what pops in gets this far, so plus2, stun and coin keep the usual layer even when a
    // rainbow brings them.
    if (fromRainbow && sprite) {
        sprite->SetSortingLayer("Booster");
        sprite->SetSortingOrder(1);
    }
    engine::Scale(made, popInto, 0.1f).With(Ease::OutExpo).Delay(0.25f);
}

std::shared_ptr<engine::Picture> BlockView::GetSpriteFromBlockTypeAndColor(BlockTypes type, BlockColors color) {
    // What is shown by another name than that of its type.
    constexpr std::pair<BlockTypes, std::string_view> others[] = {{FRUIT_BASKET, SpriteNames::FRUIT_BASKET_CAN},
                                                                  {MAGIC_HAT, GameConst::MAGIC_HAT_GOAL},
                                                                  {COVERCANNON, "covercannon_left"}};
    // These are looked up first, so their colour plays no part. Any other type is named by type
    // and colour together.
    for (auto& [other, name] : others)
        if (type == other) return LevelEditorUtil::GetSpriteForBlockType(name);
    return LevelEditorUtil::GetSpriteForBlockType(BlockModel::TypeStrFromTypeColor(type, color));
}

// The order of the tests is the order of rank: goo beats specular, and specular beats depth. A
// specular block in goo therefore gets the goo material, and gets its shine back when this is
// called with false. FALLING_GOO keeps whatever material it has.
void BlockView::UpdateMaterial(bool inGoo) {
    auto* manager = GameResourceManager::instance();
    if (!_model || !manager || _model->Type() == FALLING_GOO) return;
    if (inGoo)
        SetSpriteMaterial(manager->SpriteMaterialGoo);
    else if (HasSpecular && BoardConfig::instance().UseSpecularGamePieces)
        SetSpriteMaterial(manager->SpriteMaterialSpecular);
    else
        SetSpriteMaterial(UseDepth ? manager->SpriteMaterialZTest : manager->SpriteMaterial);
}

// By BlockColors; 0 is no colour.
void BlockView::SetupShader() {
    constexpr float types[] = {2, 1, 3, 4, 5, 6};
    // The cast makes a negative colour a huge index, so one comparison guards both ends of the
    // table. Colour 0 gives 2, colour 1 gives 1, and both -1 and 6 give 0.
    auto color = std::size_t(int(_model->Color));
    EnableShaderKeyword(color < std::size(types) ? types[color] : 0);
}

void BlockView::InitBlockIdleEffect() {
    auto effects = ParticleManager::instance();
    if (!effects || !_childTransform || !_model) return;
    // Hidden emitters and sprites are masked too, since one that is switched on later would
    // otherwise be drawn outside the mask. Place and scale are reset after the parent is set,
    // because local values are kept and would count from the new parent.
    auto wear = [this](const Ref<EffectController>& effect) {
        if (!effect) return;
        auto mode = BoardScene::GetSpriteMaskInteraction(engine::MaskMode::Inside);
        for (auto& emitter : effect->Object().FindAllBelow<engine::Emitter>(Self::Include, Hidden::Include))
            emitter->Masking = mode;
        for (auto& sprite : effect->Object().FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include))
            sprite->Masking = mode;
        effect->Object().SetParent(_childTransform, Keep::LocalValues);
        effect->Object().SetLocalPosition({});
        effect->Object().SetLocalScale(1);
    };
    // Only this effect is remembered. Hiding, destroying and sorting the idle effect act on it
    // alone, not on the one added for a meter.
    _blockIdleEffect = effects->CreateBlockIdleEffect(_childTransform->Position(), _model->Type(), {});
    wear(_blockIdleEffect);
    if (_model->Has(BlockModifier::METER))
        wear(effects->CreateEffect(EffectId::MeterPlusIdleEffect, _childTransform->Position()));
}

void BlockView::SetIdleEffectsActive(bool active) {
    if (_blockIdleEffect) _blockIdleEffect->Object().SetActive(active);
}
// The reference is cleared as well, so that a second call, or a later change of layer, finds
// nothing to touch.
void BlockView::DestroyEffects() {
    if (_blockIdleEffect) engine::Destroy(&_blockIdleEffect->Object());
    _blockIdleEffect = nullptr;
}

// The particles of the idle effect keep their places before and behind the picture.
void BlockView::SetSpriteSortingOrder(int order) {
    // Each emitter moves by the same step as the picture. With the picture at 5 and an emitter at
    // 4, an order of 10 gives 4 + 10 - 5 = 9, still one behind. This has to come before the base
    // call, while the picture still has its old order.
    if (_blockIdleEffect)
        for (auto& emitter : _blockIdleEffect->Object().FindAllBelow<engine::Emitter>(Self::Include, Hidden::Include))
            emitter->SetSortingOrder(emitter->SortingOrder() + order - GetSpriteSortingOrder());
    FallingBlock::SetSpriteSortingOrder(order);
}

// Passes null through, so that callers need to test only the sprite, whether the carried thing or
// its picture is absent.
static Ref<engine::Sprite> SpriteOf(const Ref<Component>& carried) {
    return carried ? carried->Object().Find<engine::Sprite>() : nullptr;
}
void BlockView::SetSpriteSortingLayer(std::string_view layer) {
    if (_blockIdleEffect)
        for (auto& emitter : _blockIdleEffect->Object().FindAllBelow<engine::Emitter>(Self::Include, Hidden::Include))
            emitter->SetSortingLayer(layer);
    for (auto& carried : {SpriteOf(_attachment), SpriteOf(_countObj)})
        if (carried) carried->SetSortingLayer(layer);
    FallingBlock::SetSpriteSortingLayer(layer);
}
void BlockView::SetAlpha(float alpha) {
    FallingBlock::SetAlpha(alpha);
    for (auto& carried : {SpriteOf(_attachment), SpriteOf(_countObj)})
        if (carried) carried->SetAlpha(alpha);
}
