#include "gs/core/state_version.h"
#include "gs/data/data.h"

std::optional<gs::StateVersion> gs::StateVersionIn(const data::Dictionary& descriptor) {
    const data::Value* version = descriptor.Find("version");
    if (version && version->Is<StateVersion>()) return version->As<StateVersion>();
    auto number = data::Data::GetProperty<int>(descriptor, "version");
    return number ? std::optional(StateVersion(*number)) : std::nullopt;
}
