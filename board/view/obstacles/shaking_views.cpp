/*
 * Plays the hits on layered blocks that shake: a sound, a turn, and for some a squash, a scaling
 * or an effect at a locator. ShakeOnce and Squash are the shared parts, which the kinds call from
 * breakLayer with their own numbers. _layerBreakShakeTween ties them together: while it runs,
 * ShakeOnce refuses, and a squash or scaling starts only if it agreed. MagicHatView keeps apart
 * from this and turns its whole object with a tween of its own.
 */
#include "board/view/obstacles/shaking_views.h"
#include "board/model/board_config.h"
#include "core/constants/sfx_names.h"
#include "effects/particle_manager.h"
#include "services/sound_manager.h"
#include <cmath>

static const Register<StatueView> statue("StatueView");
static const Register<BoxView> box("BoxView");
static const Register<FlanView> flan("FlanView");
static const Register<MobileMetalRockView> mobileMetalRock("MobileMetalRockView");
static const Register<MetalRockView> metalRock("MetalRockView");
static const Register<MagicHatView> magicHat("MagicHatView");
static const Register<StationaryColorBlockView> colorBlock("StationaryColorBlockView");

void ShakingView::DespawnBlock() {
    LayeredBlockView::DespawnBlock();
    _layerBreakShakeTween = {};
}

// Answers whether a shake was started: not without a picture, nor while the last one runs. The
// side is drawn at random. At the end the picture is set straight, with x and y back at 0 but its
// depth kept.
bool ShakingView::ShakeOnce(float degrees, float seconds, const engine::Curve& curve) {
    if (!_childTransform || _layerBreakShakeTween.Alive()) return false;
    float side = engine::Chance->Range(0, 2) ? 1 : -1;
    _layerBreakShakeTween = engine::TurnAroundLocal(_childTransform, {0, 0, 1}, side * degrees, seconds).With(curve);
    _layerBreakShakeTween.Then(this, [this] {
        _childTransform->SetLocalRotation({});
        _childTransform->SetLocalPosition({0, 0, _childTransform->LocalPosition().z});
    });
    return true;
}

void ShakingView::Squash(float height, float seconds, float recovery) {
    ScaleSquashAndStretch(height, seconds, 0, false, Ease::OutQuad);
    // Waits for the length of the squash before it starts: 0.1 s down and 0.3 s back end at 0.4 s.
    ScaleSquashAndStretch(1, recovery, seconds, false, Ease::Linear, BoardConfig::instance().EaseInQuadOutElastic);
}

// ---------------------------------------------------------------------- Statues

void StatueView::Describe(Fields& fields) {
    ShakingView::Describe(fields);
    ENGINE_FIELDS(ShakeRotationAmount, ShakeSquashIntensity, ShakeSquashDuration, ShakeSquashRecoverDuration);
}

void StatueView::breakLayer() {
    SoundManager::PlaySFX(SFXNames::STATUE_LAYER);
    if (ShakeOnce(ShakeRotationAmount, 0.6f, BoardConfig::instance().BlockHiderShakeCurve))
        Squash(ShakeSquashIntensity, ShakeSquashDuration, ShakeSquashRecoverDuration);
}
void StatueView::destroySFX() { SoundManager::PlaySFX(SFXNames::STATUE_DESTROY); }

// ---------------------------------------------------------------------- Boxes

void BoxView::Describe(Fields& fields) {
    ShakingView::Describe(fields);
    ENGINE_FIELDS(ShakeRotationAmount);
}

void BoxView::breakLayer() {
    SoundManager::PlaySFX(SFXNames::BREAK_BOX);
    auto& config = BoardConfig::instance();
    if (ShakeOnce(ShakeRotationAmount, 0.8f, config.LargeCameraShakeCurve))
        engine::Scale(_childTransform, 1.2f, 1).With(Ease::Punch);
}
void BoxView::destroySFX() { SoundManager::PlaySFX(SFXNames::BREAK_BOX); }

void BoxView::DestroyBlock() {
    constexpr float time = 0.1f;
    // The picture grows for just the time until the block is destroyed.
    if (DestroyAfter(time)) engine::Scale(_childTransform, 1.2f, time);
}

// ---------------------------------------------------------------------- What rolls

void FlanView::Describe(Fields& fields) {
    ShakingView::Describe(fields);
    ENGINE_FIELDS(ShakeRotationAmount, ShakeRotationDuration, ShakeSquashIntensity, ShakeSquashDuration,
                  ShakeSquashRecoverDuration);
}

void FlanView::breakLayer() {
    SoundManager::PlaySFX(SFXNames::BREAK_COCONUT_LAYER);
    // Unlike the statue and the box, each hit shakes it anew. Cancelling can leave the picture
    // turned part way, so it is set straight before ShakeOnce starts.
    _layerBreakShakeTween.Cancel();
    if (_childTransform) _childTransform->SetLocalRotation({});
    if (ShakeOnce(ShakeRotationAmount, ShakeRotationDuration, BoardConfig::instance().BlockHiderShakeCurve))
        Squash(ShakeSquashIntensity, ShakeSquashDuration, ShakeSquashRecoverDuration);
}
void FlanView::destroySFX() { SoundManager::PlaySFX(SFXNames::BREAK_COCONUT); }

// ---------------------------------------------------------------------- Boulders

void MetalRockView::Describe(Fields& fields) {
    ShakingView::Describe(fields);
    ENGINE_FIELDS(BlockerLocators, LightLocators);
}

void MetalRockView::RegisterForEvents() {
    ShakingView::RegisterForEvents();
    if (_model) Hear(_model->Events->StationaryBlockBlockingEvent, &MetalRockView::OnLineBreakerImpact);
}

static void Show(EffectId id, const Ref<SceneObject>& place) {
    if (place) ParticleManager::Play(id, place->Position(), place->Rotation());
}

// Knocked a little, on the side from which the blast came.
void MetalRockView::OnLineBreakerImpact(float delay, Vector3 impactDirection) {
    if (!_childTransform) return;
    if (!BlockerLocators.empty()) {
        // Clockwise from above.
        float angle = std::atan2(-impactDirection.x, -impactDirection.y) / (2 * engine::Pi);
        int count = int(BlockerLocators.size()), place = int(std::lround(angle * float(count)));
        // With four locators, a blast that moves right comes from the left: angle -0.25, place -1,
        // index (-1 - 1 + 8) % 4 = 2. One from above has place 0 and gets the last index, 3.
        // Adding 2 * count keeps the sum from going negative.
        auto& side = BlockerLocators[std::size_t((place - 1 + 2 * count) % count)];
        engine::After(&Object(), delay, [side] { Show(EffectId::MetalRockBlockerEffect, side); });
    }
    float depth = _childTransform->LocalPosition().z;
    // x and y are 0, not where the picture is now, so impacts that overlap do not push it further
    // and further.
    Vector3 rest(0, 0, depth);
    engine::MoveLocal(_childTransform, rest + impactDirection * 0.03f, 0.05f)
        .Delay(delay)
        .With(Ease::OutQuad)
        .Then(this, [this, rest] { engine::MoveLocal(_childTransform, rest, 0.08f).With(Ease::OutBack); });
}

void MetalRockView::breakLayer() {
    SoundManager::PlaySFX(SFXNames::BREAK_STONE_LAYER);
    // The index rises as _currentLayer falls: with four lights, layer 3 gives 0 and layer 2 gives
    // 1, while layer 4 gives -1 and shows none.
    int light = int(LightLocators.size()) - 1 - _currentLayer;
    if (light >= 0 && light < int(LightLocators.size()))
        Show(EffectId::MetalRockLightEffect, LightLocators[std::size_t(light)]);
    ShakeOnce(5, 0.4f, BoardConfig::instance().BlockHiderShakeCurve);
}
void MetalRockView::destroySFX() { SoundManager::PlaySFX(SFXNames::BREAK_STONE); }

// ---------------------------------------------------------------------- Birdhouses

void MagicHatView::Break(float delay) {
    // The Break of the base is not called: a hit only shakes it and changes its picture for a
    // while.
    After(delay, [this] { breakLayer(); });
}

void MagicHatView::breakLayer() {
    ShakeFromBreak(1, 5, BoardConfig::instance().ShakeAnimationCurve);
    if (Pictures().size() < 2) return;
    constexpr float lookTime = 1.2f;
    SetSprite(Pictures()[1]);
    // A hit during the look starts its 1.2 s again; otherwise the earlier timer would bring back
    // the first picture too soon.
    _look.Cancel();
    _look = engine::After(&Object(), lookTime, [this] { SetSprite(Pictures()[0]); });
}

void MagicHatView::ShakeFromBreak(float totalDuration, float amount, const engine::Curve& curve) {
    _rotateTween.Cancel();
    Object().SetLocalRotation({});
    _rotateTween = engine::TurnLocalZ(&Object(), amount, totalDuration).With(curve);
    _rotateTween.Then(this, [this] { Object().SetLocalRotation({}); });
    SoundManager::PlaySFX(SFXNames::BIRDHOUSE_HIT);
    SoundManager::PlaySFX(SFXNames::BIRDHOUSE_COLLECT, 0.15f);
}
