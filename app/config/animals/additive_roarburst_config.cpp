/*
 * Names the fields of an animal's board power for its record.
 */
#include "app/config/animals/additive_roarburst_config.h"
#include "engine/base/registry.h"

void AdditiveRoarburstConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Type, BlockType, BlockColor, FillNum, DescKey, Output, IconOverride, NumOverride, SFXDelay);
}
