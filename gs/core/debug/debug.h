#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"

namespace gs::debug {

// Flags for developers. Each SDK instance starts with a copy of the flags of the process (GS::Debug).
class Debug {
public:
    virtual ~Debug() = default;

    // Null means that the flag is not set.
    virtual data::Value GetDebug(std::string_view flag) = 0;

    // Sets a flag and answers its old value. Null removes the flag.
    virtual data::Value SetDebug(std::string_view flag, const data::Value& value) = 0;

    engine::Handlers<> OnChange;
};
inline const di::Register<Debug> debugInterface("gs.debug.Debug");

namespace DebugFlags {
inline constexpr const char* LOGGING = "gsLogging";
inline constexpr const char* LOCAL_ASYNC_OPS = "gsLocalAsyncOps";
inline constexpr const char* NVM_RESET = "gsNVMReset";
inline constexpr const char* RESET_SOCIAL_STATE = "gsSSReset";
}
}

// The descriptor holds the flags of the process in this form.
template <> inline constexpr gs::data::Type gs::data::TypeOf<gs::debug::Debug*>{"gs.debug.Debug"};
