#include "app/config/local_config.h"

static const engine::Register<LocalConfig> registered("LocalConfig");

engine::Ref<LocalConfig> LocalConfig::instance() { return Shipped<LocalConfig>("LocalConfig", Missing::New); }

void LocalConfig::Describe(engine::Fields& fields) {
    fields("SimulateWorldStreaming", SimulateWorldStreaming);
    fields("SkipFTUE", SkipFTUE);
    fields("SkipCutScenes", SkipCutScenes);
    fields("IgnoreConfigReloads", IgnoreConfigReloads);
    fields("TutorialsSkippableInEditor", TutorialsSkippableInEditor);
    fields("AudioMutedByDefault", AudioMutedByDefault);
    fields("RecordGameSteps", RecordGameSteps);
}
