#pragma once
#include "engine/base/curve.h"
#include "engine/base/math.h"
#include <memory>
#include <vector>

namespace engine {
class Fields;
}

// How the board plays and moves: the section "Board" of the game's configuration. Names are stored keys, the misspelt
// ones too: never change them.
//     wait(BoardConfig::instance().FallDelay / speed);
// Durations and delays are seconds, angles degrees, scales factors of the normal size, distances units of the board's
// space. A CascadeDelay lies between one piece and the next. Curves run from 0 to 1. They have no default: where one is
// Empty(), its reader does without. A list of colours has one for each of BlockColors, or none.
struct BoardConfig {
    // ------------------------------------------------------------------ Rules

    // How many pieces of one colour a spawner gives in a row at most. There is no limit at 0.
    int MaxSpawnInARow = 0;

    // Whether a bomb that is marked for it leaves a new one behind.
    bool BombSpawnAnotherBomb = false;

    // Whether a special piece that is tapped also joins with one beside it.
    bool AutoMixAdjacentBreakers = false;

    // Whether a double tap fires a special piece.
    bool DoubleTapPowerups = false;

    // Whether it fires a rainbow too.
    bool DoubleTapRainbow = false;

    // Whether the board shows possible moves.
    bool HintOn = true;

    // Whether a square of four is a match.
    bool Match4 = true;

    // The percentage of a goal from which a lost level was nearly won.
    float SoClosePercentageRequirement = 85;

    // After how many turns an adjacent builder builds.
    int NumTicksForAdjacentBuilder = 3;

    // Whether a broken web keeps the carriers of obstacles where they are in that turn.
    bool BreakWebStopSpiders = false;

    // Whether a popsicle that comes free breaks the pieces over it.
    bool ArePopsiclesNukingBlocks = false;

    // Whether goal pieces fly to their counter.
    bool CollectAnimation = true;

    // Whether powers of animals change the whole picture.
    bool EnableImageEffect = true;

    // Whether pieces shine.
    bool UseSpecularGamePieces = true;

    // After how many cascades in a turn the animal is glad.
    int CascadeThresholdMiddle = 6;

    // After how many it is thrilled.
    int CascadeThresholdHigh = 8;

    // How long a swap that is made too early waits for the board.
    float SwapCacheTime = 0.25f;

    // ------------------------------------------------------------------ Falls, and the pace of it all

    // The board's delays are divided by this.
    float CascadeSpeed = 1.5f;

    // Once the level is over they are divided by this.
    float FastCascadeSpeed = 2.5f;

    // Lies between the falls of neighbouring columns.
    float CascadeColumnDelay = 0.025f;
    float Gravity = 0.65f;

    // Lies between the breaks and the falls.
    float FallDelay = 0.1f;

    // Lies between the falls and the end of the turn.
    float BalanceDelay = 0.05f;

    // How far a piece bounces when it lands.
    float BounceAmount = 0.25f;

    // How fast a piece slides to the side.
    float SideFallVelocity = 2;
    float SquishAmount = 0.33f, SquishTime = 0.075f;

    // How long matched pieces move together until they are a special one.
    float PowerupCreationMoveTime = 0.2f;

    // ------------------------------------------------------------------ Pieces
    engine::Curve BlockHighlightAnimationCurve, ShakeAnimationCurve, BlockRainbowImpactRotateAnimationCurve,
        BlockRainbowImpactTranslateAnimationCurve;
    engine::Curve EaseInQuadOutElastic, GentlePunchCurve;

    // Pieces pulse before a shuffle.
    float BlockHighlightPulseDuration = 0.5f, BlockHighlightPulseScale = 1.5f;
    float TokenIntroDuration = 1.5f, TokenIntroScale = 1.5f, TokenIntroRotationAmount = 30;
    engine::Curve TokenIntroShakeCurve, TokenIdleCurve;

    // Statues, flans and metal rocks shake like this, too.
    engine::Curve BlockHiderShakeCurve;
    float SwapRotationAmount = 30, SwapRotationDuration = 0.5f;
    engine::Curve GamePieceBobRotationAnimationCurve;
    float BlockFusionAniticipationDuration = 0.05f, BlockFusionMoveDuration = 0.25f;
    float BlockFusionLightIntensity = 0.8f, BlockFusionLightRange = 0.75f, BlockFusionLightDuration = 0.25f;

    // ------------------------------------------------------------------ Special pieces that break lines, squares and diagonals, and what two of them do together
    float LineBreakerActivateDelay = 0, LineBreakerBreakDelay = 0, LineBreakerCascadeDelay = 0.05f;
    float BombBreakerActivateDelay = 0, BombBreakerBreakDelay = 0, BombBreakerCascadeDelay = 0.05f;
    float XBreakerActivateDelay = 0, XBreakerBreakDelay = 0, XBreakerCascadeDelay = 0.05f;
    float LineLineMatchBreakDelay = 0, LineLineMatchCascadeDelay = 0.05f;

    // Come before the first and the second blast.
    float BombBombMatchFirstDelay = 0, BombBombMatchSecondDelay = 1;
    float BombBombMatchCascadeMultiplier = 0.1f;
    float BombBombLightIntensity = 1, BombBombLightRange = 1, BombBombLightDuration = 1;
    float BombBombWarpIntensity = 1, BombBombWarpRange = 1, BombBombWarpDuration = 1;
    float XXMatchBreakDelay = 0, LineXMatchBreakDelay = 0, LineXComboSecondDelay = 0.35f;
    float LineBombMatchExplosionDelay = 1.33f, LineBombMatchExplosionDuration = 0.5f;
    float LineBombLightIntensity = 1, LineBombLightRange = 1, LineBombLightDuration = 1;
    float LineBombLightBuildupDelay = 0.33f, LineBombLightBuildupIntensity = 0.2f, LineBombLightBuildupRange = 1,
          LineBombLightBuildupDuration = 1;
    float LineBombLightBuildupFrequency = 3;
    engine::Curve LineBombLightBuildupCurve;
    float LineBombWarpIntensity = 1, LineBombWarpRange = 1, LineBombWarpDuration = 1;
    float BombBreakerLightIntensity = 1, BombBreakerLightRange = 1, BombBreakerLightDuration = 0.25f;
    float BombBreakerWarpIntensity = 1, BombBreakerWarpRange = 1, BombBreakerWarpDuration = 0.25f;

    // X breakers and boosters that land shine like this, too.
    float LineBreakerLightIntensity = 1, LineBreakerLightRange = 1, LineBreakerLightDuration = 0.25f;
    float LineBreakerWarpIntensity = 1, LineBreakerWarpRange = 1, LineBreakerWarpDuration = 0.25f;
    float LineComboLightIntensity = 1, LineComboLightRange = 1, LineComboLightDuration = 0.25f;
    float LineComboWarpIntensity = 1, LineComboWarpRange = 1, LineComboWarpDuration = 0.25f;
    engine::Curve WarpBounceAnimationCurve;

    // ------------------------------------------------------------------ Rainbows
    float RainbowActivateDelay = 0.15f;
    float RainbowTendrilCascadeDelay = 0.05f, RainbowTendrilReachAnimLength = 0.3f, RainbowTendrilIdleAnimLength = 1,
          RainbowTendrilRetractAnimLength = 0.3f;

    // They belong to the tendril's texture.
    float RainbowTendrilVOffsetCascade = 0.5f, RainbowTendrilVTile = 1, RainbowTendrilVScrollSpeed = 20;
    float RainbowPowerupDespawnDuration = 0.5f;
    float RainbowBreakCascadeDelay = 0.02f, RainbowPowerUpBreakCascadeDelay = 0.1f, RainbowPieceBreakDelay = 0.1f;
    float RainbowLightIntensity = 1, RainbowLightRange = 1;
    float DoubleRainbowExplodeDelay = 0.3f, DoubleRainbowBreakDelay = 3;

    // Stretches the delays in every blast over the whole board.
    float DoubleRainbowCascadeMultiplier = 1;
    float DoubleRainbowWarpDelay = 0.5f;
    float DoubleRainbowLightIntensity = 1, DoubleRainbowLightRange = 1, DoubleRainbowLightAmp = 0.1f;
    float DoubleRainbowWarpIntensity = 1, DoubleRainbowWarpRange = 1, DoubleRainbowWarpAmp = 0.1f,
          DoubleRainbowWarpVortexDuration = 0.5f;
    float DoubleRainbowShakeFrequency = 50, DoubleRainbowWarpExplodeDuration = 0.5f;

    // ------------------------------------------------------------------ Amulets and colour pies
    float MiniAmuletRainbowActivateDelay = 0, MiniAmuletRainbowTendrilCascadeDelay = 0.02f;
    float MiniAmuletRainbowTendrilReachDuration = 0.15f, MiniAmuletRainbowTendrilRetractDuration = 0.15f;
    float LargeAmuletWarpIntensity = 5, LargeAmuletWarpRange = 1, LargeAmuletWarpExplodeDuration = 0.5f;
    float LargeAmuletExplodeEffectDelay = 1.5f, LargeAmuletExplodeBreakDelay = 0.7f;

    // The colours of a slice.
    std::vector<engine::Color> ColorPieBaseColors, ColorPieShadingColors;

    // The colours of its explosion.
    std::vector<engine::Color> ColorPieLiteralColors;

    // The colours of its light.
    std::vector<engine::Color> ColorPieAdditiveColors, ColorPieHighlightColors;
    float ColorPieBuildupDuration = 2;
    int ColorPieBuildupColorCycles = 20;
    float ColorPieSliceExplosionOffsetZ = -20;

    // ------------------------------------------------------------------ What flies: butterflies, loot of wishing wells, shoes
    float ButterflyInitialDelay = 0.3f, ButterflySpeed = 1;

    // Its path is wavy.
    float ButterflyCurveFrequency = 10, ButterflyCurveAmp = 1;

    // The butterfly in the tutorial flaps like this.
    float ButterflyFlappingFrequency = 40, ButterflyPeakScale = 1.5f;
    engine::Curve ButterflySquashStretchCurve, ButterflyPositionCurve, ButterflyScaleCurve, ButterflyCircleDampenCurve;
    float GeneratorActivateDelay = 0.25f, GeneratorTendrilDelay = 0.1f, TendrilAnimationDuration = 0.8f,
          GeneratorEndDelay = 1;
    float GeneratorLootFlyDuration = 1, GeneratorLootArcHeight = 2, GeneratorStartScale = 0.5f,
          GeneratorLootMaxScale = 1.5f, GeneratorLootCascadeDelay = 0.3f;
    float ShoeGrowDuration = 0.5f, ShoeScaleMax = 1.5f, ShoeScaleMin = 0.5f;
    engine::Curve ShoeScaleCurve;
    float ShoeFlyDuration = 0.5f, ShoeSpinDuration = 0.2f;

    // Whatever flies onto the board follows it.
    engine::Curve PandaBambooMoveCurve;

    // ------------------------------------------------------------------ Animals on the board
    float ParakeetModelScale = 50, ParakeetLandingRotationRange = 180, ParakeetFinalScale = 1;
    float ParakeetRevealSeconds = 0.6666667f, ParakeetInitialScaleSeconds = 0.2333333f;

    // The time between two wiggles.
    float ParakeetHiddenWiggleSeconds = 7;
    float CompanionMoveSeconds = 0.5f, RivalMoveSeconds = 0.5f, CompanionMoveDelaySeconds = 0.1f;

    // Its x is turned over with the rival's side.
    engine::Vector3 RivalBubbleOffset{-0.35f, 0.3f, -1};

    // How long the player has made no move by then.
    float SleepyIdleSeconds = 30;
    engine::Color RaceModeBonusPathTint{1, 1, 1, 1};
    float RaceModeBonusPathTintDuration = 0.2f;
    float EggMoveDuration = 1;
    float FrogLandingScale = 2, FrogDelaySeconds = 0, FrogLandingSeconds = 1, FrogJumpIntoWaterSeconds = 1;
    float HippoEmergeDelay = 1, HippoEmergeBreakDelay = 0.3f;
    float HippoWarpIntensity = 1, HippoWarpRange = 1, HippoWarpDuration = 0.25f;
    float AdjacentBuilderBuildupDuration = 1, AdjacentBuilderRevertDelay = 1;

    // ------------------------------------------------------------------ Boosters, which an animal brings
    float BoosterAnimalChargeDuration = 0.8f, BoosterSequenceDefaultAnimalScale = 1.1f;
    float BoosterSequenceAnticipationDuration = 0.3f, BoosterSequenceStartEffectDuration = 1.5f,
          BoosterSequenceJumpDuration = 0.8f;
    float BoosterSequencFollowThroughDuration = 0.5f;
    float BoosterSequenceJumpAwayAnimalScale = 3, BoosterSequenceJumpAwayDuration = 0.8f;
    float BoosterSingleCelebrateDuration = 1;
    float BoosterCrossDefaultAnimalScale = 1.1f, BoosterCrossBreakDelay = 0.05f, BoosterCrossCascadeDelay = 0.05f,
          BoosterCrossFallDelay = 0.25f;

    // How many cells before the board the animal's dash along the row begins, and how many behind it the one down the
    // column ends. The other two together say how many cells could be run in the loop between both.
    int BoosterCrossPortraitRowStartOffset = 3, BoosterCrossPortraitRowEndOffset = 3;
    int BoosterCrossPortraitColumnStartOffset = 3, BoosterCrossPortraitColumnEndOffset = 3;
    int BoosterCrossLandscapeRowStartOffset = 5, BoosterCrossLandscapeRowEndOffset = 3;
    int BoosterCrossLandscapeColumnStartOffset = 2, BoosterCrossLandscapeColumnEndOffset = 2;
    float BoosterRainbowDefaultAnimalScale = 0.4f, BoosterRainbowAnticipationOffset = 0.1f,
          BoosterRainbowEndingJumpDuration = 1;

    // The longest jump takes as long as both durations together.
    float BoosterRainbowMaxJumpHeight = 2, BoosterRainbowMaxJumpDuration = 1, BoosterRainbowMinJumpDuration = 0.5f;

    // From one burst of a charged piece to the next.
    float BoosterRainbowBurstDelay = 0.05f;
    float BoosterDoubleRainbowJumpDuration = 0.5f, BoosterDoubleRainbowJumpHeight = 1;
    float BoosterDoubleRainbowCelebrateDuration = 0.8f, BoosterDoubleRainbowCelebrateJumpHeight = 1.5f,
          BoosterDoubleRainbowExplodeDelay = 0.3f;
    engine::Curve RoarburstBoosterSpawnPunch;

    // ------------------------------------------------------------------ Shuffles and conveyors
    float ShuffleAnimationSequenceDelay = 0.5f, ShuffleAnticipationDuration = 0.5f;
    engine::Curve ShuffleAnticipationAnimationCurve;
    float ShuffleCascadeDuration = 0.35f, ShuffleAnimationDuration = 1;
    engine::Curve ShuffleRecoveryAnimationCurve;
    float ConveyorMoveDuration = 0.35f, ConveyorRecoveryDuration = 0.65f;
    float ConveyorJiggleRecoveryDuration = 0.4f, ConveyorJiggleOvershootAmount = 0.05f;
    engine::Curve ConveyorTranslateRecoveryCurve, ConveyorJiggleRecoveryCurve, ConveyorRotationRecoveryCurve;

    // ------------------------------------------------------------------ Moves, scores and bonuses that fly to where they count
    float PlusMovesFlyDuration = 0.9f, PlusMovesIntroTimeFraction = 0.33f, PlusMovesMaxScale = 1.4f,
          PlusMovesRotationAmount = -720;
    float movesPanelMaxScale = 1.5f, movesPanelScaleDuration = 0.1f;
    float ScoreTextDuration = 1, ScoreTextMoveDistance = 1;
    engine::Curve ScoreTextScaleCurve;
    float ScoreTextPortraitScaleAmount = 0.1f, ScoreTextLandscapeScaleAmount = 0.2f;
    float StarRewardIntroDuration = 0.5f, StarRewardIdleDuration = 0.5f, StarRewardFlyDuration = 0.5f;
    float BonusDelay = 0.15f, BonusFlyTime = 1, BonusFlyExplodeDelay = 0.5f;

    // ------------------------------------------------------------------ Hints, the board's mask and background, the shaking camera
    float HintShakeAmount = 15;
    engine::Curve HintShakeCurve;

    // How far a piece leans towards its swap.
    float HintStrainDistance = 0.25f;
    engine::Curve HintStrainCurve;
    float BoardMaskFeatherWidth = 0.5f, BoardMaskZ = -40;

    // How dark it gets behind the hint of an animal's power.
    float BackgroundTintValue = 0.33f;
    engine::Color RoarburstHintHighlightColor;
    float RoarburstHintHighlightMinAlpha = 0.33f, RoarburstHintHighlightMaxAlpha = 0.66f,
          RoarburstHintHighlightFadeSpeed = 1;
    engine::Curve SmallCameraShakeCurve, MediumCameraShakeCurve, LargeCameraShakeCurve;

    void Describe(engine::Fields& fields);

    // What the board plays by. The owner of the game's configuration hands its section down and goes on writing into
    // it; until then these are the defaults.
    static BoardConfig& instance();
    static void SetInstance(std::shared_ptr<BoardConfig> section);
};
