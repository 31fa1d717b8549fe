/*
 * Holds the one set of board settings that is in force, and lists the members that are described
 * as fields. Code that needs a setting asks instance() for it at that moment, as
 * BlockTraits::IsDoubleTapToActivate does for DoubleTapRainbow. SetInstance puts another section
 * in its place for all later calls; until then instance() serves one with the default values of
 * the class. Describe works on the section it is called on, whether or not that is the current
 * one.
 */
#include "board/model/board_config.h"
#include "engine/base/global.h"
#include "engine/base/registry.h"

namespace {
// Empty at the start, and again after SetInstance was given null; instance() takes care of both.
// Being constinit, it is set up before any dynamic initialiser runs, so it doesn't depend on the
// order in which static objects of different files are built.
constinit engine::Global<std::shared_ptr<BoardConfig>> current;
}

// The reference is to the current section, which this file holds by a shared pointer. SetInstance
// lets go of it, and if nobody else shares it, it is gone. So keep no reference to the section or
// to one of its settings across such a change, but ask again.
BoardConfig& BoardConfig::instance() {
    // Made on the first call and not at program start, and only if no section was set by then. It
    // holds just what its constructor gives the members; nothing is loaded here. When SetInstance
    // replaces it later, values that were changed in it are not carried over.
    if (!*current) *current = std::make_shared<BoardConfig>();
    // The first star reaches the shared pointer inside the global, the second the section. The
    // line above has made sure that the pointer isn't null.
    return **current;
}
// Takes a share in the section, so the caller may drop its own. If it keeps it, it holds the same
// object that instance() returns, and changes to it show everywhere. Null makes the next
// instance() start again with defaults.
void BoardConfig::SetInstance(std::shared_ptr<BoardConfig> section) { *current = std::move(section); }

// A setting has to be a member of the class and stand in this list as well. One that is missing
// here still works in code, but fields never hears of it.
void BoardConfig::Describe(engine::Fields& fields) {
    // The macro gets bare member names, so a field's name can only come from the spelling here.
    // Leave spelling and capitals as they are, also in movesPanelMaxScale: a renamed member is
    // another field to data that uses the old name. The list runs roughly by subject: rules and
    // falling first, then the breakers, the rainbow, butterflies, generators, shoes, animals,
    // boosters, shuffling, conveyors, score and hints, with the camera shakes last. A new setting
    // is easiest to find beside its kin.
    ENGINE_FIELDS(
        MaxSpawnInARow, BombSpawnAnotherBomb, AutoMixAdjacentBreakers, DoubleTapPowerups, DoubleTapRainbow, HintOn,
        Match4, SoClosePercentageRequirement, NumTicksForAdjacentBuilder, BreakWebStopSpiders, ArePopsiclesNukingBlocks,
        CollectAnimation, EnableImageEffect, UseSpecularGamePieces, CascadeThresholdMiddle, CascadeThresholdHigh,
        SwapCacheTime, CascadeSpeed, FastCascadeSpeed, CascadeColumnDelay, Gravity, FallDelay, BalanceDelay,
        BounceAmount, SideFallVelocity, SquishAmount, SquishTime, PowerupCreationMoveTime, BlockHighlightAnimationCurve,
        ShakeAnimationCurve, BlockRainbowImpactRotateAnimationCurve, BlockRainbowImpactTranslateAnimationCurve,
        EaseInQuadOutElastic, GentlePunchCurve, BlockHighlightPulseDuration, BlockHighlightPulseScale,
        TokenIntroDuration, TokenIntroScale, TokenIntroRotationAmount, TokenIntroShakeCurve, TokenIdleCurve,
        BlockHiderShakeCurve, SwapRotationAmount, SwapRotationDuration, GamePieceBobRotationAnimationCurve,
        BlockFusionAniticipationDuration, BlockFusionMoveDuration, BlockFusionLightIntensity, BlockFusionLightRange,
        BlockFusionLightDuration, LineBreakerActivateDelay, LineBreakerBreakDelay, LineBreakerCascadeDelay,
        BombBreakerActivateDelay, BombBreakerBreakDelay, BombBreakerCascadeDelay, XBreakerActivateDelay,
        XBreakerBreakDelay, XBreakerCascadeDelay, LineLineMatchBreakDelay, LineLineMatchCascadeDelay,
        BombBombMatchFirstDelay, BombBombMatchSecondDelay, BombBombMatchCascadeMultiplier, BombBombLightIntensity,
        BombBombLightRange, BombBombLightDuration, BombBombWarpIntensity, BombBombWarpRange, BombBombWarpDuration,
        XXMatchBreakDelay, LineXMatchBreakDelay, LineXComboSecondDelay, LineBombMatchExplosionDelay,
        LineBombMatchExplosionDuration, LineBombLightIntensity, LineBombLightRange, LineBombLightDuration,
        LineBombLightBuildupDelay, LineBombLightBuildupIntensity, LineBombLightBuildupRange,
        LineBombLightBuildupDuration, LineBombLightBuildupFrequency, LineBombLightBuildupCurve, LineBombWarpIntensity,
        LineBombWarpRange, LineBombWarpDuration, BombBreakerLightIntensity, BombBreakerLightRange,
        BombBreakerLightDuration, BombBreakerWarpIntensity, BombBreakerWarpRange, BombBreakerWarpDuration,
        LineBreakerLightIntensity, LineBreakerLightRange, LineBreakerLightDuration, LineBreakerWarpIntensity,
        LineBreakerWarpRange, LineBreakerWarpDuration, LineComboLightIntensity, LineComboLightRange,
        LineComboLightDuration, LineComboWarpIntensity, LineComboWarpRange, LineComboWarpDuration,
        WarpBounceAnimationCurve, RainbowActivateDelay, RainbowTendrilCascadeDelay, RainbowTendrilReachAnimLength,
        RainbowTendrilIdleAnimLength, RainbowTendrilRetractAnimLength, RainbowTendrilVOffsetCascade,
        RainbowTendrilVTile, RainbowTendrilVScrollSpeed, RainbowPowerupDespawnDuration, RainbowBreakCascadeDelay,
        RainbowPowerUpBreakCascadeDelay, RainbowPieceBreakDelay, RainbowLightIntensity, RainbowLightRange,
        DoubleRainbowExplodeDelay, DoubleRainbowBreakDelay, DoubleRainbowCascadeMultiplier, DoubleRainbowWarpDelay,
        DoubleRainbowLightIntensity, DoubleRainbowLightRange, DoubleRainbowLightAmp, DoubleRainbowWarpIntensity,
        DoubleRainbowWarpRange, DoubleRainbowWarpAmp, DoubleRainbowWarpVortexDuration, DoubleRainbowShakeFrequency,
        DoubleRainbowWarpExplodeDuration, MiniAmuletRainbowActivateDelay, MiniAmuletRainbowTendrilCascadeDelay,
        MiniAmuletRainbowTendrilReachDuration, MiniAmuletRainbowTendrilRetractDuration, LargeAmuletWarpIntensity,
        LargeAmuletWarpRange, LargeAmuletWarpExplodeDuration, LargeAmuletExplodeEffectDelay,
        LargeAmuletExplodeBreakDelay, ColorPieBaseColors, ColorPieShadingColors, ColorPieLiteralColors,
        ColorPieAdditiveColors, ColorPieHighlightColors, ColorPieBuildupDuration, ColorPieBuildupColorCycles,
        ColorPieSliceExplosionOffsetZ, ButterflyInitialDelay, ButterflySpeed, ButterflyCurveFrequency,
        ButterflyCurveAmp, ButterflyFlappingFrequency, ButterflyPeakScale, ButterflySquashStretchCurve,
        ButterflyPositionCurve, ButterflyScaleCurve, ButterflyCircleDampenCurve, GeneratorActivateDelay,
        GeneratorTendrilDelay, TendrilAnimationDuration, GeneratorEndDelay, GeneratorLootFlyDuration,
        GeneratorLootArcHeight, GeneratorStartScale, GeneratorLootMaxScale, GeneratorLootCascadeDelay, ShoeGrowDuration,
        ShoeScaleMax, ShoeScaleMin, ShoeScaleCurve, ShoeFlyDuration, ShoeSpinDuration, PandaBambooMoveCurve,
        ParakeetModelScale, ParakeetLandingRotationRange, ParakeetFinalScale, ParakeetRevealSeconds,
        ParakeetInitialScaleSeconds, ParakeetHiddenWiggleSeconds, CompanionMoveSeconds, RivalMoveSeconds,
        CompanionMoveDelaySeconds, RivalBubbleOffset, SleepyIdleSeconds, RaceModeBonusPathTint,
        RaceModeBonusPathTintDuration, EggMoveDuration, FrogLandingScale, FrogDelaySeconds, FrogLandingSeconds,
        FrogJumpIntoWaterSeconds, HippoEmergeDelay, HippoEmergeBreakDelay, HippoWarpIntensity, HippoWarpRange,
        HippoWarpDuration, AdjacentBuilderBuildupDuration, AdjacentBuilderRevertDelay, BoosterAnimalChargeDuration,
        BoosterSequenceDefaultAnimalScale, BoosterSequenceAnticipationDuration, BoosterSequenceStartEffectDuration,
        BoosterSequenceJumpDuration, BoosterSequencFollowThroughDuration, BoosterSequenceJumpAwayAnimalScale,
        BoosterSequenceJumpAwayDuration, BoosterSingleCelebrateDuration, BoosterCrossDefaultAnimalScale,
        BoosterCrossBreakDelay, BoosterCrossCascadeDelay, BoosterCrossFallDelay, BoosterCrossPortraitRowStartOffset,
        BoosterCrossPortraitRowEndOffset, BoosterCrossPortraitColumnStartOffset, BoosterCrossPortraitColumnEndOffset,
        BoosterCrossLandscapeRowStartOffset, BoosterCrossLandscapeRowEndOffset, BoosterCrossLandscapeColumnStartOffset,
        BoosterCrossLandscapeColumnEndOffset, BoosterRainbowDefaultAnimalScale, BoosterRainbowAnticipationOffset,
        BoosterRainbowEndingJumpDuration, BoosterRainbowMaxJumpHeight, BoosterRainbowMaxJumpDuration,
        BoosterRainbowMinJumpDuration, BoosterRainbowBurstDelay, BoosterDoubleRainbowJumpDuration,
        BoosterDoubleRainbowJumpHeight, BoosterDoubleRainbowCelebrateDuration, BoosterDoubleRainbowCelebrateJumpHeight,
        BoosterDoubleRainbowExplodeDelay, RoarburstBoosterSpawnPunch, ShuffleAnimationSequenceDelay,
        ShuffleAnticipationDuration, ShuffleAnticipationAnimationCurve, ShuffleCascadeDuration,
        ShuffleAnimationDuration, ShuffleRecoveryAnimationCurve, ConveyorMoveDuration, ConveyorRecoveryDuration,
        ConveyorJiggleRecoveryDuration, ConveyorJiggleOvershootAmount, ConveyorTranslateRecoveryCurve,
        ConveyorJiggleRecoveryCurve, ConveyorRotationRecoveryCurve, PlusMovesFlyDuration, PlusMovesIntroTimeFraction,
        PlusMovesMaxScale, PlusMovesRotationAmount, movesPanelMaxScale, movesPanelScaleDuration, ScoreTextDuration,
        ScoreTextMoveDistance, ScoreTextScaleCurve, ScoreTextPortraitScaleAmount, ScoreTextLandscapeScaleAmount,
        StarRewardIntroDuration, StarRewardIdleDuration, StarRewardFlyDuration, BonusDelay, BonusFlyTime,
        BonusFlyExplodeDelay, HintShakeAmount, HintShakeCurve, HintStrainDistance, HintStrainCurve,
        BoardMaskFeatherWidth, BoardMaskZ, BackgroundTintValue, RoarburstHintHighlightColor,
        RoarburstHintHighlightMinAlpha, RoarburstHintHighlightMaxAlpha, RoarburstHintHighlightFadeSpeed,
        SmallCameraShakeCurve, MediumCameraShakeCurve, LargeCameraShakeCurve);
}
