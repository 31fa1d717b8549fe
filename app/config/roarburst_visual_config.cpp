/*
 * Registers the record that says how the animals' powers look, names its fields, and looks up the
 * tint of the elephant's water. Instance() doesn't ask for a new object when the record is
 * missing, so callers have to be ready for none.
 */
#include "app/config/roarburst_visual_config.h"

static const engine::Register<RoarburstVisualConfig> registered("RoarburstVisualConfig");

engine::Ref<RoarburstVisualConfig> RoarburstVisualConfig::instance() {
    return Shipped<RoarburstVisualConfig>("RoarburstVisualConfig");
}

// Describes one step of a break; both Breaks and ArdvarkBreaks are lists of these.
void RoarburstBreak::Describe(engine::Fields& fields) { ENGINE_FIELDS(Delay, Tiles); }
void RoarburstVisualConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(LionRoarRadialEaseCurve, LionRoarShockWaveAmplitudeAnimationCurve,
                  LionRoarShockWaveWaveSizeAnimationCurve, Breaks, ElephantStartShuffleDelay, ElephantSprayDuration,
                  ElephantWaterFadeDuration, ElephantSplashScreenAnimationCurve, ElephantDropletAnimationCurve,
                  ElephantRoarburstShuffleDelay, ElephantRoarburstShuffleAnticipateDuration,
                  ElephantRoarburstShuffleCascadeDuration, ElephantRoarburstShuffleDuration,
                  ElephantRoarburstSprayShiftCurve, ElephantRoarburstWaterTintColors, ArdvarkBreaks,
                  RamRoarburstShockWaveRadiusCurve, RamRoarburstShockWaveAmplitudeCurve, RamRoarburstShockWaveSizeCurve,
                  RamRoarburstsBlurEaseCurve, RamRoarburstPregameFlyDuration, ZebraRoarburstTintBody,
                  ZebraRoarburstBlockChangeDelay, RoarburstPassiveFlyDelay, RoarburstPassiveFlyDuration,
                  RoarburstPassivePregameFlyDuration, RoarburstPassivePregameCascadeDelay);
}

engine::Color RoarburstVisualConfig::GetWaterTintColor(BlockColors blockColor) const {
    auto& tints = ElephantRoarburstWaterTintColors;
    // The number of the colour is the index in the list, so the order of the tints in the record
    // has to follow BlockColors. NONE is ruled out before the number is used. With four tints, the
    // colours 0 to 3 can have one and a colour 4 gets white.
    bool hasTint = blockColor != BlockColors::NONE && std::size_t(blockColor) < tints.size();
    return hasTint ? tints[std::size_t(blockColor)] : engine::Color(1, 1, 1, 1);
}
