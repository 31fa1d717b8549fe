/*
 * Shows obstacles of eight parts by switching the parts on and off to match the layer count. The
 * shared base compares each part's index with PartsFor, which the basket answers with the hits
 * left and the amulet with the hits taken. Hits arrive through ShowHit. At zero the basket fades
 * out by itself, while the amulet only starts to glow and waits for its model's ExplodedEvent.
 */
#include "board/view/obstacles/basket_and_amulet.h"
#include "board/model/board_config.h"
#include "board/obstacles/large_obstacles.h"
#include "board/view/board_scene.h"
#include "board/view/tile_view.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "services/sound_manager.h"

static const Register<FruitBasketView> fruitBasket("FruitBasketView");
static const Register<LargeAmuletView> largeAmulet("LargeAmuletView");

// ---------------------------------------------------------------------- Eight parts

void EightPartsView::Describe(Fields& fields) {
    LargeObstacleView::Describe(fields);
    ENGINE_FIELDS(Petals);
}

void EightPartsView::OnDespawned() {
    // The basket's swings run on the petals themselves, so each petal's tweens are cancelled here,
    // or one could run on into the next use of the view.
    for (auto& petal : Petals)
        if (petal) engine::CancelTweens(petal);
    LargeObstacleView::OnDespawned();
}

void EightPartsView::SetSpriteForBreaks(bool animate) {
    for (std::size_t i = 0; i < Petals.size(); i++) {
        auto& petal = Petals[i];
        if (!petal) continue;
        // With 3 hits left the basket shows indices 0 to 2, and the amulet, with 8 - 3 = 5, shows
        // 0 to 4.
        bool isShown = int(i) < PartsFor(_currentLayer);
        // This has to be asked before SetActive below, since only a part that was dark until now
        // gets the flash.
        if (animate && isShown && !petal->Active())
            ParticleManager::Play(EffectId::LargeAmuletLightUpEffect, petal->Position());
        petal->SetActive(isShown);
    }
}

void EightPartsView::HidePetals() {
    for (auto& petal : Petals)
        if (petal) petal->SetActive(false);
}

// ---------------------------------------------------------------------- The basket

void FruitBasketView::Break(float delay) {
    LargeObstacleView::Break(delay);
    // The model's Broken flag decides, so a hit that leaves some fruit keeps the basket in its
    // cell.
    if (LargeObstacle() && LargeObstacle()->Broken) LeaveCell();
}

void FruitBasketView::ShowHit(int left) {
    SetSpriteForBreaks(false);
    if (left > 0)
        ShakeFromBreak(1, 5, 10);
    else
        Explode();
}

Vector3 FruitBasketView::GetCurrentPetalPosition() const {
    // With 3 layers left this is index 2, the last fruit still shown. At 0 layers the -1 turns
    // into a huge index, fails the size check and gives a zero vector.
    auto next = std::size_t(_currentLayer - 1);
    return next < Petals.size() && Petals[next] ? Petals[next]->Position() : Vector3();
}
int FruitBasketView::GetCurrentPetalSortingOrder() const {
    auto next = std::size_t(_currentLayer - 1);
    auto sprite = next < Petals.size() && Petals[next] ? Petals[next]->Find<engine::Sprite>() : nullptr;
    return sprite ? sprite->SortingOrder() : 0;
}

void FruitBasketView::ShakeFromBreak(float totalDuration, float amount, float canAmount) {
    auto& config = BoardConfig::instance();
    auto upright = [](const Ref<SceneObject>& object) { return [object] { object->SetLocalRotation({}); }; };
    Ref<SceneObject> root = Object();
    // A hit may come while the last swing still runs. Cancelling it and standing the basket
    // upright first makes each swing start from zero and not from a tilt.
    _shake.Cancel();
    root->SetLocalRotation({});
    // The closing step sets the rotation to exactly upright, whatever value the curve ends on.
    _shake = engine::TurnLocalZ(root, amount, totalDuration).With(config.ShakeAnimationCurve).Then(root, upright(root));
    for (auto& fruit : Petals) {
        if (!fruit) continue;
        engine::CancelTweens(fruit);
        fruit->SetLocalRotation({});
        engine::TurnAroundLocal(fruit, {0, 0, 1}, canAmount, totalDuration)
            .With(config.MediumCameraShakeCurve)
            .Then(fruit, upright(fruit));
    }
    SoundManager::PlaySFX("collect_can");
}

void FruitBasketView::Explode() {
    // The extra pending break stands for the fade of half a second, at whose end DestroyBlock is
    // called.
    _pendingBreaks++;
    HidePetals();
    engine::Schedule->Value(&Object(), 1.f, 0.f, 0.5f, [this](float alpha) { SetAlpha(alpha); }).Then(this, [this] {
        DestroyBlock();
    });
}

// ---------------------------------------------------------------------- The amulet

void LargeAmuletView::RegisterForEvents() {
    EightPartsView::RegisterForEvents();
    if (auto* amulet = ModelAs<LargeAmuletModel>()) Hear(amulet->ExplodedEvent, &LargeAmuletView::Explode);
}

void LargeAmuletView::OnDisabled() {
    // It goes back to its own pool.
    if (auto glow = std::exchange(_preActivationEffect, nullptr)) glow->StopEffect();
    EightPartsView::OnDisabled();
}

void LargeAmuletView::ShowHit(int left) {
    SetSpriteForBreaks(true);
    // Earlier hits only light a petal; the last one also starts the glow, which is kept so that it
    // can be stopped later.
    if (left > 0) return;
    Vector3 ahead(0, 0, BoardScene::GetSpriteLayerOffset("GamePiece"));
    _preActivationEffect = ParticleManager::Play(EffectId::LargeAmuletPreActivateEffect, Object().Position() + ahead);
}

// It is gone at once. What comes after it covers the place where it was, so it goes back to its pool unseen.
void LargeAmuletView::Explode() {
    auto& config = BoardConfig::instance();
    SetAlpha(0);
    HidePetals();
    LeaveCell();
    if (_childTransform) ParticleManager::Play(EffectId::LargeAmuletActivateEffect, _childTransform->Position());
    CreateExplodeEffects();
    // The wait is longer than the effect delay, because the callback set up by
    // CreateExplodeEffects is tied to this object and has to run before the view goes.
    GoAfter(config.LargeAmuletExplodeEffectDelay + config.LargeAmuletExplodeBreakDelay + 1);
}

void LargeAmuletView::CreateExplodeEffects() {
    if (!_childTransform) return;
    auto& config = BoardConfig::instance();
    // The place is taken now and copied into the callback, so the blast comes where the amulet
    // stood at this moment.
    Vector3 centre = _childTransform->Position();
    centre.z = BoardScene::GetSpriteLayerOffset("Foreground");
    engine::After(&Object(), config.LargeAmuletExplodeEffectDelay, [this, centre, &config] {
        // The glow burns on through the delay and stops just as the blast begins, even if there is
        // no particle manager to show the blast.
        if (_preActivationEffect) _preActivationEffect->StopEffect();
        auto effects = ParticleManager::instance();
        if (!effects) return;
        effects->SetUpBounceWarpFX(centre, config.LargeAmuletWarpIntensity, config.LargeAmuletWarpRange,
                                   config.LargeAmuletWarpExplodeDuration, config.LargeAmuletExplodeBreakDelay);
        effects->CreateEffect(EffectId::LargeAmuletExplodeEffect, centre);
    });
}
