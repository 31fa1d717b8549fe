/*
 * Shows gold on a cell and removes it when its model reports that it was collected. Where a rock
 * lies on the same cell, the number of its layers decides which of two pictures is seen. The view
 * listens to the model from InitFromGoldModel until OnDespawned.
 */
#include "board/view/obstacles/gold_view.h"
#include "board/obstacles/collectibles.h"
#include "board/view/creatures/gold_projectile.h"
#include "board/view/obstacles/rock_view.h"
#include "board/view/tile_view.h"
#include "effects/particle_manager.h"
#include "engine/render/tweens.h"

static const Register<GoldView> registered("GoldView");

void GoldView::Describe(Fields& fields) {
    SpriteObject::Describe(fields);
    ENGINE_FIELDS(_full, _covered);
}

void GoldView::InitFromGoldModel(std::shared_ptr<GoldModel> gold, TileView& tile) {
    _rv = dynamic_cast<RockView*>(tile.GetBlockForLayer(TileModel::STATIONARY_LAYER).Get());
    // Sets the pictures to the present thickness without animation. Without a rock they stay as
    // the template has them.
    if (_rv) SetBreaks(_rv->GetCurrentLayer(), false);
    _childSprite->SetEnabled(false);
    _gold = std::move(gold);
    _gold->CollectGoldEvent.Register(this, &GoldView::onCollect);
}

// It grows out of what covered it.
static void Appear(const Ref<engine::Sprite>& sprite, float scale, float seconds, Ease ease) {
    constexpr float delay = 0.5f;
    // Half transparent at once, while the fade and the growth wait for 0.5 s. The fade is done
    // after 1 s, whatever the length of the growth.
    sprite->SetAlpha(0.5f);
    engine::Fade(sprite, 1, 0.5f).Delay(delay);
    sprite->Object().SetLocalScale(scale);
    engine::Scale(&sprite->Object(), 1, seconds).Delay(delay).With(ease);
}

void GoldView::SetBreaks(int breaks, bool animate) {
    if (!_full || !_covered) return;
    // With 2 layers the covered picture shows and with 1 the full one; any other number hides
    // both.
    _full->Object().SetActive(breaks == 1);
    _covered->Object().SetActive(breaks == 2);
    if (animate && breaks == 2) Appear(_covered, 0.9f, 0.95f, Ease::OutQuad);
    if (animate && breaks == 1) Appear(_full, 0.95f, 1, Ease::OutElastic);
    // The top layer of the rock would hide these pictures, so it shows only from 3 layers on.
    if (_rv) _rv->ShowTopLayer(breaks > 2);
}

void GoldView::Highlight(float delay, bool playEffect) {
    auto show = [this](EffectId id) { ParticleManager::Play(id, Object().Position()); };
    if (playEffect) {
        engine::After(&Object(), delay, [show] { show(EffectId::RoarburstPassiveRevealEffect); });
        delay += 1;
    }
    engine::After(&Object(), delay, [show] { show(EffectId::PenguinEggRevealEffect); });
}

void GoldView::onCollect(float delay) {
    engine::After(&Object(), delay, [this] {
        // What flies for a flower is its goal's affair, as with pieces.
        bool isEgg = !_covered;
        // The position is read before the view is despawned.
        if (isEgg) GoldProjectile::Launch(Object().Position());
        DespawnBlock();
    });
}

void GoldView::OnDespawned() {
    if (_gold) _gold->CollectGoldEvent.UnRegister(this, &GoldView::onCollect);
    _gold = nullptr;
    for (auto& sprite : {_full, _covered}) {
        if (!sprite) continue;
        // Fades run on the sprite and growth on its object, so both have to be cancelled. A growth
        // that was cut short would otherwise leave a scale below 1 for the next use.
        engine::CancelTweens(sprite);
        engine::CancelTweens(&sprite->Object());
        sprite->Object().SetLocalScale(1);
    }
    SpriteObject::OnDespawned();
}
