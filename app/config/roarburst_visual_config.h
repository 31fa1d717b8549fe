#pragma once
#include "core/constants/piece_kinds.h"
#include "core/records/config.h"
#include "core/util/vector2_int.h"
#include "engine/base/curve.h"
#include "engine/base/math.h"
#include <vector>

// Cells that an animal's power breaks together, counted from the lower left of the area in play.
struct RoarburstBreak {
    // In seconds.
    float Delay = 0;

    // In the order in which they break.
    std::vector<Vector2Int> Tiles;

    void Describe(engine::Fields& fields);
};

// How the powers of the animals look on the board. Times are in seconds, and curves run over a share of them.
class RoarburstVisualConfig : public CorvaneConfig {
public:
    // None without content/RoarburstVisualConfig.record.
    static engine::Ref<RoarburstVisualConfig> instance();
    void Describe(engine::Fields& fields) override;

    // The lion's roar.
    engine::Curve LionRoarRadialEaseCurve, LionRoarShockWaveAmplitudeAnimationCurve,
        LionRoarShockWaveWaveSizeAnimationCurve;
    std::vector<RoarburstBreak> Breaks;

    // The elephant shuffles the board with a spray of water.
    float ElephantStartShuffleDelay = 0.833f, ElephantSprayDuration = 0.6f, ElephantWaterFadeDuration = 2;
    engine::Curve ElephantSplashScreenAnimationCurve, ElephantDropletAnimationCurve;
    float ElephantRoarburstShuffleDelay = 0.1f, ElephantRoarburstShuffleAnticipateDuration = 0.15f,
          ElephantRoarburstShuffleCascadeDuration = 0.2f, ElephantRoarburstShuffleDuration = 0.6f;
    engine::Curve ElephantRoarburstSprayShiftCurve;

    // By the colours of the pieces.
    std::vector<engine::Color> ElephantRoarburstWaterTintColors;

    // White for a colour without a tint.
    engine::Color GetWaterTintColor(BlockColors blockColor) const;

    std::vector<RoarburstBreak> ArdvarkBreaks;

    // The ram's blow.
    engine::Curve RamRoarburstShockWaveRadiusCurve, RamRoarburstShockWaveAmplitudeCurve, RamRoarburstShockWaveSizeCurve,
        RamRoarburstsBlurEaseCurve;
    float RamRoarburstPregameFlyDuration = 0.5f;

    // The zebra changes the colours of pieces, and perhaps her own.
    bool ZebraRoarburstTintBody = false;
    float ZebraRoarburstBlockChangeDelay = 0.4f;

    // What flies by itself, in a level and before it.
    float RoarburstPassiveFlyDelay = 0.05f, RoarburstPassiveFlyDuration = 0.5f;
    float RoarburstPassivePregameFlyDuration = 0.5f, RoarburstPassivePregameCascadeDelay = 0.15f;
};
