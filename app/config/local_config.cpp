/*
 * Registers the developers' switches as a record and names the fields that can be set in it;
 * instance() asks for a new object where the record is missing.
 */
#include "app/config/local_config.h"

static const engine::Register<LocalConfig> registered("LocalConfig");

engine::Ref<LocalConfig> LocalConfig::instance() { return Shipped<LocalConfig>("LocalConfig", Missing::New); }

void LocalConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(SimulateWorldStreaming, SkipFTUE, SkipCutScenes, IgnoreConfigReloads, TutorialsSkippableInEditor,
                  AudioMutedByDefault, RecordGameSteps);
}
