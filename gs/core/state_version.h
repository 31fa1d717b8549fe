#pragma once
#include "engine/base/enum.h"
#include "gs/data/type.h"
#include <optional>

namespace gs {

// The version of the descriptor and of the protocol for the player's state.
ENGINE_ENUM(StateVersion, Undefined = -1, v1 = 1, v2 = 2)

// The "version" of a descriptor, which may be given as such or as its number. None if there is none.
std::optional<StateVersion> StateVersionIn(const data::Dictionary& descriptor);
}

template <> inline constexpr gs::data::Type gs::data::TypeOf<gs::StateVersion>{
    "gs.StateVersion",
    gs::data::ValueKind::Enumeration,
    gs::data::Type::Enumeration,
    nullptr,
    {},
    [](std::int32_t value) { return engine::NameOf(gs::StateVersion(value)); }};
