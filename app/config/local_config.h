#pragma once
#include "core/records/config.h"

// Switches for developers. Without the record LocalConfig all of them are off.
class LocalConfig : public CorvaneConfig {
public:
    static engine::Ref<LocalConfig> instance();
    void Describe(engine::Fields& fields) override;

    bool SimulateWorldStreaming = false;

    // Nothing is explained to new players, and levels begin without their tutorial.
    bool SkipFTUE = false;

    bool SkipCutScenes = false;

    // The game goes on when the configuration changes.
    bool IgnoreConfigReloads = false;

    bool TutorialsSkippableInEditor = false;

    // Until the player sets it.
    bool AudioMutedByDefault = false;

    bool RecordGameSteps = false;
};
