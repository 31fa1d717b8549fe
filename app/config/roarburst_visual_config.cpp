#include "app/config/roarburst_visual_config.h"

static const engine::Register<RoarburstVisualConfig> registered("RoarburstVisualConfig");

engine::Ref<RoarburstVisualConfig> RoarburstVisualConfig::instance() {
    return Shipped<RoarburstVisualConfig>("RoarburstVisualConfig");
}

void RoarburstBreak::Describe(engine::Fields& fields) {
    fields("Delay", Delay);
    fields("Tiles", Tiles);
}
void RoarburstVisualConfig::Describe(engine::Fields& fields) {
    fields("LionRoarRadialEaseCurve", LionRoarRadialEaseCurve);
    fields("LionRoarShockWaveAmplitudeAnimationCurve", LionRoarShockWaveAmplitudeAnimationCurve);
    fields("LionRoarShockWaveWaveSizeAnimationCurve", LionRoarShockWaveWaveSizeAnimationCurve);
    fields("Breaks", Breaks);
    fields("ElephantStartShuffleDelay", ElephantStartShuffleDelay);
    fields("ElephantSprayDuration", ElephantSprayDuration);
    fields("ElephantWaterFadeDuration", ElephantWaterFadeDuration);
    fields("ElephantSplashScreenAnimationCurve", ElephantSplashScreenAnimationCurve);
    fields("ElephantDropletAnimationCurve", ElephantDropletAnimationCurve);
    fields("ElephantRoarburstShuffleDelay", ElephantRoarburstShuffleDelay);
    fields("ElephantRoarburstShuffleAnticipateDuration", ElephantRoarburstShuffleAnticipateDuration);
    fields("ElephantRoarburstShuffleCascadeDuration", ElephantRoarburstShuffleCascadeDuration);
    fields("ElephantRoarburstShuffleDuration", ElephantRoarburstShuffleDuration);
    fields("ElephantRoarburstSprayShiftCurve", ElephantRoarburstSprayShiftCurve);
    fields("ElephantRoarburstWaterTintColors", ElephantRoarburstWaterTintColors);
    fields("ArdvarkBreaks", ArdvarkBreaks);
    fields("RamRoarburstShockWaveRadiusCurve", RamRoarburstShockWaveRadiusCurve);
    fields("RamRoarburstShockWaveAmplitudeCurve", RamRoarburstShockWaveAmplitudeCurve);
    fields("RamRoarburstShockWaveSizeCurve", RamRoarburstShockWaveSizeCurve);
    fields("RamRoarburstsBlurEaseCurve", RamRoarburstsBlurEaseCurve);
    fields("RamRoarburstPregameFlyDuration", RamRoarburstPregameFlyDuration);
    fields("ZebraRoarburstTintBody", ZebraRoarburstTintBody);
    fields("ZebraRoarburstBlockChangeDelay", ZebraRoarburstBlockChangeDelay);
    fields("RoarburstPassiveFlyDelay", RoarburstPassiveFlyDelay);
    fields("RoarburstPassiveFlyDuration", RoarburstPassiveFlyDuration);
    fields("RoarburstPassivePregameFlyDuration", RoarburstPassivePregameFlyDuration);
    fields("RoarburstPassivePregameCascadeDelay", RoarburstPassivePregameCascadeDelay);
}

engine::Color RoarburstVisualConfig::GetWaterTintColor(BlockColors blockColor) const {
    auto& tints = ElephantRoarburstWaterTintColors;
    bool hasTint = blockColor != BlockColors::NONE && std::size_t(blockColor) < tints.size();
    return hasTint ? tints[std::size_t(blockColor)] : engine::Color(1, 1, 1, 1);
}
