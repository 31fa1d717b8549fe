#include "app/config/animals/additive_roarburst_config.h"
#include "engine/base/registry.h"

void AdditiveRoarburstConfig::Describe(engine::Fields& fields) {
    fields("Type", Type);
    fields("BlockType", BlockType);
    fields("BlockColor", BlockColor);
    fields("FillNum", FillNum);
    fields("DescKey", DescKey);
    fields("Output", Output);
    fields("IconOverride", IconOverride);
    fields("NumOverride", NumOverride);
    fields("SFXDelay", SFXDelay);
}
