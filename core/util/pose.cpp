/*
 * Hands the members of both poses to the engine's field description.
 */
#include "core/util/pose.h"
#include "engine/base/registry.h"

void PRTransform::Describe(engine::Fields& fields) { ENGINE_FIELDS(pos, rot); }
void PRSTransform::Describe(engine::Fields& fields) { ENGINE_FIELDS(pos, rot, scale); }
