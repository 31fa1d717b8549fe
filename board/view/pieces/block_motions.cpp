// The small animations of a block: what makes it look alive.
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/view/block_view.h"
#include "board/view/tile_view.h"
#include "core/log/log.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "engine/render/tweens.h"
#include <cmath>
#include <numbers>

// Chance decides only how things look here. The board's own source must not notice who watches.
using engine::Chance;

static float EitherSide() { return Chance->Share() < 0.5f ? -1 : 1; }

// Runs the height to scaleTo and derives the width from it, so that width times width times height
// stays 1. A height of 0.25 gives a width of 2. A curve that is not empty takes the place of the
// ease.
void BlockView::ScaleSquashAndStretch(float scaleTo, float duration, float delay, bool stayGrounded, Ease ease,
                                      const engine::Curve& curve) {
    if (!_childTransform) return;
    auto tween = engine::Schedule->Value(
        &Object(), [this] { return _childTransform->LocalScale().y; }, scaleTo, duration,
        [this, stayGrounded](float height) {
            // An overshooting curve can bring the height to zero or below, where the root has no
            // usable value.
            float width = height > 0 ? std::sqrt(1 / height) : 0;
            _childTransform->SetLocalScale({width, height, width});
            // Scaling works from the middle, so the picture sinks by half of what it loses. At a
            // height of 0.6 it goes down by 0.2, and its foot stays at -0.5.
            if (stayGrounded) _childTransform->SetLocalPosition({0, -0.5f * (1 - height), 0});
        });
    tween.Delay(delay);
    if (curve.Empty())
        tween.With(ease);
    else
        tween.With(curve);
}

void BlockView::TurnByKnock(float degrees, float duration, float delay) {
    engine::Schedule
        ->Value(this, 0.f, degrees, duration,
                [this](float angle) {
                    // Shift and turn run as separate tweens but are applied together. Each one
                    // stores its own share and passes on the last value of the other, or they
                    // would wipe each other out.
                    _knockedBy = angle;
                    SetKnock(_knockedTo, _knockedBy);
                })
        .Delay(delay)
        .With(BoardConfig::instance().BlockRainbowImpactRotateAnimationCurve);
}

void BlockView::OnImpact(Vector3 impact, float strength, float rotationMult, float duration, float delay) {
    engine::Schedule
        ->Value(this, Vector3(), impact * strength, duration,
                [this](Vector3 offset) {
                    _knockedTo = offset;
                    SetKnock(_knockedTo, _knockedBy);
                })
        .Delay(delay)
        .With(BoardConfig::instance().BlockRainbowImpactTranslateAnimationCurve)
        .Then(this, [this] {
            // The curves need not end at 0, so the knock is cleared by hand.
            _knockedTo = {};
            _knockedBy = 0;
            SetKnock({}, 0);
        });
    // The angle is strength times rotationMult, to a random side: 0.1 and 100 give 10 degrees
    // either way. It shares duration and delay with the push.
    if (rotationMult != 0) TurnByKnock(EitherSide() * strength * rotationMult, duration, delay);
}

void BlockView::OnRainbowImpact(float delay, bool spawnPowerUp, Vector3 impact) {
    auto& config = BoardConfig::instance();
    // Only the direction of the knock counts here. However long the vector is, the push is 0.1
    // times the curve.
    OnImpact(Normalized(impact), 0.1f, 0, 0.5f, delay);
    if (!spawnPowerUp) {
        // A knock from above or below flattens the piece, one from the side makes it tall.
        float angle = std::abs(std::atan2(impact.x, impact.y)) * 180 / std::numbers::pi_v<float>;
        // The angle is measured from the vertical, as x is given before y: (0, 1) gives 0, (1, 0)
        // gives 90 and (0, -1) gives 180. Taking it without its sign makes left and right alike.
        bool isUpright = angle <= 45 || angle >= 135;
        ScaleSquashAndStretch(isUpright ? 0.75f : 1.3f, config.RainbowTendrilIdleAnimLength, delay, false,
                              Ease::OutQuad);
        // Its delay includes the length of the first squash, so it takes over just when that one
        // ends.
        ScaleSquashAndStretch(1, 0.75f, config.RainbowTendrilIdleAnimLength + delay, false, Ease::OutElastic,
                              config.EaseInQuadOutElastic);
        TurnByKnock(10 * EitherSide(), 0.75f, delay);
        // It trembles until it goes.
        constexpr float degrees = 14, timesASecond = 14;
        Rumble(degrees, 1.5f * (config.RainbowTendrilIdleAnimLength + config.RainbowTendrilRetractAnimLength),
               timesASecond, delay);
    }
    // The modifiers wait for the hit. With spawnPowerUp, they, the effect and the push are all
    // that happens.
    engine::After(&Object(), delay, [this] {
        ParticleManager::Play(EffectId::RainbowTendrilEnergyEffect, Object().Position());
        ShowModifiers(true);
    });
}

// Flattened to 0.6 by delay + 0.1, and from there back to 1 by delay + 0.7. The second call must
// start where the first ends, since both write the same scale.
void BlockView::OnBoosterRainbowImpact(float delay) {
    ScaleSquashAndStretch(0.6f, 0.1f, delay, false, Ease::OutQuad);
    ScaleSquashAndStretch(1, 0.6f, delay + 0.1f, false, Ease::OutElastic, BoardConfig::instance().EaseInQuadOutElastic);
    engine::After(&Object(), delay, [this] { ShowModifiers(true); });
}

// The duration is that of one leg, not of the whole. An even loopCount therefore ends at the size
// it began with.
void BlockView::Pulse(float duration, float size, float delay, int loopCount) {
    engine::Scale(_childTransform, size, duration).Delay(delay).With(Ease::InOutSine).PingPong(loopCount);
}

// Swells to scaleMultiplier and then springs to 1, not to the size it had before. That lets a
// picture set to 0 grow into place, as SpawnBlockFromRainbow needs.
void BlockView::Jiggle(float scaleMultiplier, float pulseDuration, float recoverDuration, float delay) {
    if (!_childTransform) return;
    // Raised at once, even if there is a delay, and later set to GamePiece rather than to the
    // layer it came from.
    SetSpriteSortingLayer("Foreground");
    engine::Scale(_childTransform, scaleMultiplier, pulseDuration)
        .Delay(delay)
        .With(Ease::OutQuad)
        .Then(this,
              [this, recoverDuration] { engine::Scale(_childTransform, 1, recoverDuration).With(Ease::OutElastic); });
    // Also when a hint that ends has stilled the picture meanwhile.
    engine::After(&Object(), delay + pulseDuration + recoverDuration, [this] { SetSpriteSortingLayer("GamePiece"); });
}

void BlockView::Shake(float totalDuration, float amount, const engine::Curve& curve, float delay, bool doScale,
                      float scaleAmount) {
    if (!_childTransform) return;
    if (doScale) engine::Scale(_childTransform, scaleAmount, totalDuration / 2).PingPong(2);
    // From upright, also while it still shakes from the hit before.
    auto turn = [this](float angle) {
        // Only z is written, so that a turn about x or y, such as that of a swap, is left as it
        // is.
        Vector3 angles = _childTransform->LocalAngles();
        _childTransform->SetLocalAngles({angles.x, angles.y, angle});
    };
    // The angle is amount times the curve. A curve that comes back to 0 leaves the picture
    // upright.
    engine::Schedule->Value(_childTransform, 0.f, amount, totalDuration, turn).Delay(delay).With(curve);
}

void BlockView::ShakeCrocodileBlock(float shakeAmount, float shakeDuration, bool doEffect, float delay) {
    if (doEffect)
        engine::After(&Object(), delay, [this] {
            ParticleManager::Play(EffectId::CrocRoarburstBlockLightUpEffect, Object().Position());
        });
    // The light above is for any block, but only one that can be swapped and is not contained
    // shakes.
    if (!_model || !_model->Swappable || _model->IsContained()) return;
    Shake(shakeDuration, shakeAmount, BoardConfig::instance().ShakeAnimationCurve, delay, false, 1.1f);
    // Six legs of a sixth each fill the time of the shake: 0.6 gives legs of 0.1, three times out
    // and back.
    Pulse(shakeDuration / 6, 1.2f, delay, 6);
}

// Turns the picture about the x axis for a vertical swap and about the y axis otherwise. While the
// flag is up a second call does nothing, since it would snap the picture back to zero in the
// middle of its turn. A timer as long as the turn lowers the flag.
void BlockView::PlaySwappingAnimation(bool vertical) {
    if (!_childTransform || _isSwapAnimationPlaying) return;
    _isSwapAnimationPlaying = true;
    auto& config = BoardConfig::instance();
    _childTransform->SetLocalRotation({});
    float turn = config.SwapRotationAmount;
    auto tween = engine::TurnLocal(_childTransform, vertical ? Vector3(turn, 0, 0) : Vector3(0, turn, 0),
                                   config.SwapRotationDuration);
    if (auto* manager = GameResourceManager::instance()) tween.With(manager->SwapCurve);
    engine::After(&Object(), config.SwapRotationDuration, [this] { _isSwapAnimationPlaying = false; });
}

// The swing widens as share goes from 0 to 1. The frequency is in radians over the whole duration,
// not per second, so about 6.28 makes one full swing however long it lasts. The rotation is then
// cleared, as the sine may stop anywhere.
void BlockView::PlayShakingAnimation(float duration, float frequency, float amp) {
    if (!_childTransform) return;
    engine::Schedule
        ->Value(&Object(), 0.f, 1.f, duration,
                [this, frequency, amp](float share) {
                    _childTransform->SetLocalAngles({0, 0, std::sin(frequency * share) * amp * share});
                })
        .Then(this, [this] { _childTransform->SetLocalRotation({}); });
}

void BlockView::PlayBobbingAnimation(float speed, float height, float delay) {
    // The speed is a divisor below, so zero must not get past here. A speed of 2 gives legs of
    // 0.25 for the height and rounds of 1 for the rocking.
    if (!_childTransform || speed <= 0) return;
    engine::MoveLocalY(_childTransform, height, 0.5f / speed).Delay(delay).With(Ease::InOutSine).PingPong(3);
    engine::Schedule
        ->Value(&Object(), 0.f, 1.f, 2 / speed,
                [this](float share) {
                    float turn = BoardConfig::instance().GamePieceBobRotationAnimationCurve.At(share);
                    _childTransform->SetLocalAngles({0, 0, 15 * turn});
                })
        .Repeat(3);
}

static constexpr const char* StrainLayer = "GamePieceOver";

void BlockView::Strain(StrainDirection direction) {
    if (!_childTransform) return;
    constexpr float time = 3;
    auto& config = BoardConfig::instance();
    // Has to come before the layer is read. If an earlier strain still runs, the layer would be
    // StrainLayer, and the block would be left there for good.
    EndStrain();
    _strainFrame =
        ParticleManager::Play(EffectId::HintHighlightEffect, _childTransform->Position(), {}, -1, _childTransform);
    _layerBeforeStrain = GetSpriteSortingLayer();
    SetSpriteSortingLayer(StrainLayer);
    // As long as the moves below. The swelling is two legs of half that time, so frame, size and
    // shift end together.
    CallIn(time, &BlockView::EndStrain);
    engine::Scale(_childTransform, 1.1f, time / 2).PingPong(2);
    float way = config.HintStrainDistance;
    switch (direction) {
    case StrainDirection::UP: engine::MoveLocalY(_childTransform, way, time).With(config.HintStrainCurve); break;
    case StrainDirection::DOWN: engine::MoveLocalY(_childTransform, -way, time).With(config.HintStrainCurve); break;
    case StrainDirection::LEFT: engine::MoveLocalX(_childTransform, -way, time).With(config.HintStrainCurve); break;
    case StrainDirection::RIGHT: engine::MoveLocalX(_childTransform, way, time).With(config.HintStrainCurve); break;
    default: Log::Error(this, "Invalid strain direction " + std::string(engine::NameOf(direction)));
    }
}

// Takes away the frame and gives back the layer, but lets the tweens run on; CancelStrain stops
// those too. The pending call is dropped so that the timer of an old strain cannot end a new one.
// Both fields are emptied, so a second call changes nothing.
void BlockView::EndStrain() {
    CancelCalls(&BlockView::EndStrain);
    if (auto frame = std::exchange(_strainFrame, nullptr)) engine::Destroy(&frame->Object());
    auto before = std::exchange(_layerBeforeStrain, "");
    if (before.empty()) return;
    // Somebody may have moved it since, such as a power that begins or ends meanwhile.
    auto layer = GetSpriteSortingLayer();
    SetSpriteSortingLayer(layer == StrainLayer ? before : layer);
}

// Stops whatever moves the picture, a Jiggle included, and not just the strain. A stopped tween
// leaves the picture where it was, hence the reset to rest. Its depth, z, is kept.
void BlockView::CancelStrain() {
    EndStrain();
    if (!_childTransform) return;
    engine::CancelTweens(_childTransform);
    _childTransform->SetLocalPosition({0, 0, _childTransform->LocalPosition().z});
    _childTransform->SetLocalScale(1);
    _childTransform->SetLocalRotation({});
}

// Rocks to and fro for a while: stronger towards the middle, and each time by another amount.
void BlockView::Rumble(float amplitude, float duration, float frequency, float delay) {
    if (!_childTransform) return;
    struct Swing {
        float amount, side, strength = 0;
        int legs = 0;
    };
    // Shared, because the callbacks of both tweens use it after this method has returned.
    auto swing = std::make_shared<Swing>(Swing{Chance->Range(0.25f, 1.f) * amplitude, EitherSide()});
    // The time of one leg. A frequency of 14 gives between 1 / 17.5 = 0.057 and 1 / 10.5 = 0.095,
    // drawn once for the whole rumble. Zero or less would not divide, and gives 0.5.
    float period = frequency <= 0 ? 0.5f : 1 / (Chance->Range(0.75f, 1.25f) * frequency);
    Tween rocking = engine::Schedule->Value(&Object(), 0.f, 1.f, period, [this, swing](float share) {
        _childTransform->SetLocalAngles({0, 0, swing->amount * share * swing->side * swing->strength});
    });
    rocking.Delay(delay).PingPong(-1).OnLeg(this, [swing, amplitude] {
        // One leg goes out and the next comes back. Amount and side change only after the second,
        // when the angle is 0; at the far end the picture would jump.
        if (++swing->legs % 2) return;
        swing->amount = Chance->Range(0.25f, 1.f) * amplitude;
        swing->side = -swing->side;
    });
    // Half a sine wave: strength is 0 at the start, 1 halfway and 0 at the end. The rocking has no
    // end of its own, so this tween cancels it when it is done, at a moment when the picture is
    // nearly upright.
    engine::Schedule
        ->Value(&Object(), 0.f, std::numbers::pi_v<float>, duration,
                [swing](float halfTurn) { swing->strength = std::sin(halfTurn); })
        .Delay(delay)
        .Then(this, [this, rocking]() mutable {
            rocking.Cancel();
            CancelStrain();
        });
}

void BlockView::MoveTo(Vector3 destination, float time, Ease ease, engine::Callback<void()> complete) {
    auto tween = engine::Move(_childTransform, destination, time).With(ease);
    if (complete) tween.Then(this, std::move(complete));
}

void BlockView::Highlight(float delay, bool) {
    // The cell is asked after the delay, so what counts is whether a container is there when the
    // animation starts.
    engine::After(&Object(), delay, [this] {
        if (_myTileView && _myTileView->GetBlockForLayer(TileModel::CONTAINER_LAYER))
            PlayTokenCageIntroAnimation();
        else
            PlayTokenIntroAnimation();
    });
}

void BlockView::PlayTokenIntroAnimation() {
    auto& config = BoardConfig::instance();
    SetSpriteSortingLayer("Foreground");
    float time = config.TokenIntroDuration;
    // Two legs of half the time, so the size is back to where it began when the layer is reset.
    engine::Scale(_childTransform, config.TokenIntroScale, time / 2).With(Ease::InOutQuad).PingPong(2);
    engine::TurnZ(&Object(), config.TokenIntroRotationAmount, time).With(config.TokenIntroShakeCurve);
    engine::After(&Object(), time, [this] { ResetSpriteSortingLayer(); });
}

// Half the turn in three quarters of the time, with no swelling and no change of layer, so that
// the piece does not rise above its container.
void BlockView::PlayTokenCageIntroAnimation() {
    auto& config = BoardConfig::instance();
    engine::TurnZ(_childTransform, config.TokenIntroRotationAmount / 2, config.TokenIntroDuration * 0.75f)
        .With(config.TokenIntroShakeCurve);
}

// To half and back in two legs of 3, so 6 in all.
void BlockView::Hint() { engine::Fade(Ref<SceneObject>(Object()), 0.5f, 3).PingPong(2); }
