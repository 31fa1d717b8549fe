/*
 * Forms the names of level files from a shipped prefix, and lists the fields of both
 * configurations.
 */
#include "app/config/level_config.h"

static const engine::Register<LevelConfig> registered("LevelConfig");

// LevelNameFromNum doesn't check for null, so this has to give an object.
engine::Ref<LevelConfig> LevelConfig::instance() { return Shipped<LevelConfig>("LevelConfig", Missing::New); }
std::string LevelConfig::LevelNameFromNum(int number) { return instance()->LevelPrefix + "_" + std::to_string(number); }
void LevelConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(LevelPrefix); }

void LevelTuningConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Level, LevelAlternate, AttemptThreshold); }
