#pragma once
#include "core/engine.h"

class FTUEAnimation;

// What a piece of a demonstration can do. The kinds after BLINK that it doesn't know itself are for the creatures on it.
ENGINE_ENUM(AnimationType, IDLE, MOVE, BUTTERFLY_MOVE, ROTATE, PARTICLE, FADE, BLINK, SCALE, SWIRL, CELEBRATE, DEFEAT,
            REVEAL, SPAWN, FROG, BREAK, CHILDRENACTIVE, CHILDRENINACTIVE, TROPHY_LIFT, UNDERWATER, FILL_AMOUNT, SLEEP,
            READY_TO_MOVE)

struct AnimationTypeExtensions {
    // Whether a piece itself moves, turns or fades for as long as the clip lasts.
    static bool HasTween(AnimationType type);
};

// One step of a piece on a demonstration board. Cells are counted from the lower left one of the nine that show.
struct FTUEAnimClip {
    static constexpr int TILE_SIZE = 70;
    static constexpr Vector3 BOARD_ORIGIN{-70, -70, 0};
    static constexpr float MIN_FADEDURATION = 0.1f;

    AnimationType Type = AnimationType::IDLE;

    // The next step of the piece comes after so many seconds.
    float Duration = 0;

    // The cell to go to, or the very place in the board's own units.
    int ShiftX = 0, ShiftY = 0;
    Vector2 TrueXY;

    float ScaleX = 0, ScaleY = 0, RotationDegree = 0;
    Ease TweenType = Ease::Linear;
    float FadeAlpha = 0, FadeDuration = MIN_FADEDURATION, FillPercent = 0;

    // Blinks share the duration.
    int BlinkReps = 1;
    float BlinkDelay = 0;

    // How wide a butterfly strays from its way, and how fast.
    float ButterflyAmp = 1, ButterflyFrequency = 10;

    // They appear with the step of their name, the first with any. They stand in the units of the piece or its board.
    std::shared_ptr<Template> StartEffectPrefab, SpawnPrefab, BreakEffectPrefab, TrophyLiftEffectPrefab;

    void Describe(Fields& fields);

    // Another clip with the same movement and timing. What appears with it, and where it ends exactly, isn't taken over.
    FTUEAnimClip Copy() const;

    void ActivateClip(const Ref<SceneObject>& piece) const;

    // In the space of the board, for something that lies at a depth of its own.
    static Vector3 PlaceOfCell(int x, int y, float depth);

private:
    void Perform(FTUEAnimation& piece) const;
    void Break(FTUEAnimation& piece) const;
    void ButterflyMove(FTUEAnimation& piece, Vector3 start, Vector3 end, float duration) const;
    void TrophyLift(FTUEAnimation& piece) const;
};

// Hears of each step of the piece that it stands on or below.
class IFTUEAnimListener {
public:
    virtual ~IFTUEAnimListener() = default;
    virtual void OnClipStarted(const FTUEAnimClip& clip) = 0;
};
