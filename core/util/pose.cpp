#include "core/util/pose.h"
#include "engine/base/registry.h"

void PRSTransform::Describe(engine::Fields& fields) {
    fields("pos", pos);
    fields("rot", rot);
    fields("scale", scale);
}
