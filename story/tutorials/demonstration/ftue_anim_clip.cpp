/*
 * Carries out one step of a demonstration on a piece of the board. ActivateClip finds the
 * FTUEAnimation on the given object, places the start effect if there is one, and lets Perform
 * choose the action by Type. Movements run as tweens on the piece's object, while fading, blinking
 * and spawning are left to the piece itself.
 */
#include "story/tutorials/demonstration/ftue_anim_clip.h"
#include "board/model/board_config.h"
#include "board/view/block_break_animation.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "effects/particle_manager.h"
#include "services/sound_manager.h"
#include "story/tutorials/demonstration/ftue_animation.h"
#include "story/tutorials/demonstration/ftue_props.h"
#include <cmath>

bool AnimationTypeExtensions::HasTween(AnimationType type) {
    // This relies on the order of the enum: a type added between MOVE and BLINK counts as a tween
    // too.
    return (type >= AnimationType::MOVE && type <= AnimationType::BLINK) || type == AnimationType::SWIRL;
}

void FTUEAnimClip::Describe(Fields& fields) {
    ENGINE_FIELDS(Type, Duration, ShiftX, ShiftY, TrueXY, ScaleX, ScaleY, RotationDegree, TweenType, FadeAlpha,
                  FadeDuration, FillPercent, BlinkReps, BlinkDelay, ButterflyAmp, ButterflyFrequency, StartEffectPrefab,
                  SpawnPrefab, BreakEffectPrefab, TrophyLiftEffectPrefab);
}

FTUEAnimClip FTUEAnimClip::Copy() const {
    FTUEAnimClip copy;
    copy.Type = Type;
    copy.Duration = Duration;
    copy.ShiftX = ShiftX;
    copy.ShiftY = ShiftY;
    copy.RotationDegree = RotationDegree;
    copy.TweenType = TweenType;
    copy.FadeAlpha = FadeAlpha;
    // Perform keeps the same lower limit when it fades a PARTICLE clip.
    copy.FadeDuration = std::max(FadeDuration, MIN_FADEDURATION);
    copy.BlinkDelay = BlinkDelay;
    copy.BlinkReps = BlinkReps;
    return copy;
}

Vector3 FTUEAnimClip::PlaceOfCell(int x, int y, float depth) {
    // Cell (2, 3) lies 2 * TILE_SIZE to the side of BOARD_ORIGIN and 3 * TILE_SIZE along y.
    return BOARD_ORIGIN + Vector3(float(TILE_SIZE * x), float(TILE_SIZE * y), depth);
}

void FTUEAnimClip::ActivateClip(const Ref<SceneObject>& object) const {
    if (!object) return Log::Error("FTUEAnimClip", "Null reference passed when activating animation clip");
    auto piece = object->Find<FTUEAnimation>();
    // An object without an animation is passed over in silence; only a null one is logged.
    if (!piece) return;
    if (StartEffectPrefab) piece->Place(StartEffectPrefab, piece->Board());
    Perform(*piece);
}

void FTUEAnimClip::Perform(FTUEAnimation& piece) const {
    Ref<SceneObject> object = &piece.Object();
    // ShiftX and ShiftY name a cell of the board, not a distance from where the piece is now.
    Vector3 here = object->LocalPosition(), cell = PlaceOfCell(ShiftX, ShiftY, here.z);
    switch (Type) {
    case AnimationType::MOVE: {
        // A TrueXY of (0, 0) counts as not set, and the cell is used instead. Any other value is
        // taken as the local position itself, and the piece keeps its depth.
        Vector3 target = TrueXY == Vector2() ? cell : Vector3(TrueXY.x, TrueXY.y, here.z);
        engine::MoveLocal(object, target, Duration).With(TweenType);
        break;
    }
    case AnimationType::BUTTERFLY_MOVE: ButterflyMove(piece, here, cell, Duration); break;
    case AnimationType::ROTATE:
        engine::TurnAroundLocal(object, {0, 0, 1}, RotationDegree, Duration).With(TweenType);
        break;
    // This one fades to nothing over FadeDuration, while FADE goes to FadeAlpha over Duration.
    case AnimationType::PARTICLE: piece.Fade(0, std::max(FadeDuration, MIN_FADEDURATION), TweenType); break;
    case AnimationType::FADE: piece.Fade(FadeAlpha, Duration, TweenType); break;
    case AnimationType::BLINK:
        // The check keeps the division from meeting 0. A Duration of 3 with 6 repetitions gives
        // 0.5 seconds for each.
        if (BlinkReps > 0) piece.BlinkAnimation(Duration / float(BlinkReps), BlinkReps, BlinkDelay);
        break;
    case AnimationType::SCALE: engine::Scale(object, {ScaleX, ScaleY, 1}, Duration).With(TweenType); break;
    case AnimationType::SWIRL:
        engine::MoveLocal(object, cell, Duration).With(TweenType);
        // Three full turns, as 3 * 360 is 1080, spread over the same time as the movement.
        engine::TurnAroundLocal(object, {0, 0, 1}, -1080, Duration).With(TweenType);
        break;
    case AnimationType::SPAWN: piece.Place(SpawnPrefab, object); break;
    case AnimationType::BREAK: Break(piece); break;
    case AnimationType::CHILDRENACTIVE: piece.ShowChildren(true); break;
    case AnimationType::CHILDRENINACTIVE: piece.ShowChildren(false); break;
    case AnimationType::TROPHY_LIFT: TrophyLift(piece); break;
    case AnimationType::FILL_AMOUNT: piece.FillAmount(FillPercent, Duration, Ease::Linear); break;
    // These types are known but move nothing here. They are listed so that they don't end up as
    // errors in the default case.
    case AnimationType::IDLE:
    case AnimationType::CELEBRATE:
    case AnimationType::DEFEAT:
    case AnimationType::REVEAL:
    case AnimationType::FROG:
    case AnimationType::UNDERWATER:
    case AnimationType::SLEEP:
    case AnimationType::READY_TO_MOVE: break;
    default: Log::Error("FTUEAnimClip", "Unknown animation clip type: {0}", int(Type));
    }
}

void FTUEAnimClip::Break(FTUEAnimation& piece) const {
    constexpr float fadeSeconds = 0.33f;
    SoundManager::PlaySFX(SFXNames::MATCH_3);
    auto shards = piece.Place(BreakEffectPrefab, &piece.Object());
    // Without shards the piece still has to go, so it fades out instead.
    if (!shards) return piece.Fade(0, fadeSeconds, Ease::Linear);
    // The look is chosen by the colour of the piece, and is put on before the burst starts.
    if (auto look = shards->Find<EffectLook>())
        look->Wear(ParticleManager::GetBlockBreakAnimationDataFromColor(piece.MyColor()));
    if (auto burst = shards->FindBelow<BlockBreakAnimation>()) {
        burst->StartEffect();
        return piece.Hide();
    }
    // Other shards are seen from the next frame on.
    engine::After(&piece.Object(), 0, [&piece] { piece.Hide(); });
}

// It strays most in the middle of its way, and is largest there.
void FTUEAnimClip::ButterflyMove(FTUEAnimation& piece, Vector3 start, Vector3 end, float duration) const {
    constexpr float width = 100;
    auto& board = BoardConfig::instance();
    float peak = board.ButterflyPeakScale, flapping = board.ButterflyFlappingFrequency;
    auto fly = [=, object = &piece.Object(), width = width * ButterflyAmp, pace = ButterflyFrequency](float share) {
        // Rises from 0 at the start to 1 halfway and falls back to 0: a share of 0.25 gives 0.5,
        // and so does 0.75.
        float middle = 2 * (0.5f - std::abs(share - 0.5f));
        auto time = float(engine::Time->GameTime());
        // With a peak of 1.5 the size is 1 at both ends, 1.25 at a quarter of the way and 1.5 in
        // the middle.
        float size = middle * (peak - 1) + 1;
        Vector3 stray(std::sin(time * pace), std::cos(time * pace), 0);
        // The straying is multiplied by middle, which is 0 at both ends. So the path begins at
        // start and lands on end, whatever the sine gives at that time.
        object->SetLocalPosition(start + (end - start) * share + stray * (middle * width));
        // The width swings between 0.2 and 1.2 times the size, which looks like flapping; it never
        // reaches 0 or turns negative.
        object->SetLocalScale({size * (0.5f * std::sin(time * flapping) + 0.7f), size, size});
    };
    // OutSine covers the way quickly at first: half of it is done after a third of the duration,
    // so the largest size comes then and not at half time.
    engine::Schedule->Value(&piece.Object(), 0.f, 1.f, duration, fly).With(Ease::OutSine);
}

void FTUEAnimClip::TrophyLift(FTUEAnimation& piece) const {
    constexpr float height = 3, size = 1.5f, seconds = 0.5f;
    auto& object = piece.Object();
    // The trophy may sit on the piece itself or below it. Without one nothing is moved.
    if (!object.FindBelow<FTUETrophy>(Self::Include))
        return Log::Error("FTUEAnimClip", "FTUETrophy not found on {0}", object.Name());
    // Rising and growing run side by side for a fixed half second; the Duration of the clip isn't
    // used.
    engine::MoveLocalY(&object, height, seconds);
    engine::Scale(&object, size, seconds);
    if (auto effect = piece.Place(TrophyLiftEffectPrefab, &object)) effect->SetLocalScale(1);
}
