/*
 * Registers the record for movements of objects in the world and names its fields. Without the
 * record, instance() asks for a new one, which has the header's times and heights.
 */
#include "app/config/world/procedural_anim_config.h"
#include "engine/animation/controller.h"

static const engine::Register<ProceduralAnimConfig> registered("ProceduralAnimConfig");

engine::Ref<ProceduralAnimConfig> ProceduralAnimConfig::instance() {
    return Shipped<ProceduralAnimConfig>("ProceduralAnimConfig", Missing::New);
}
void ProceduralAnimConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(ChoiceSwitchBounceCurve, ChoiceSwitchScaleCurve, ChoiceSwitchBounceTime, ChoiceSwitchBounceHeight,
                  AnimFallController, AmbientWiggleCurve);
}
