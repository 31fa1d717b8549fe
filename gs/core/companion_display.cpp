#include "gs/core/companion_display.h"

namespace gs {
namespace {
const engine::Register<CompanionDisplay> registered("gs.CompanionDisplay");
}

void CompanionDisplay::Describe(engine::Fields& fields) {
    fields("deviceId", _deviceId);
    fields("visible", _visible);
}
}
