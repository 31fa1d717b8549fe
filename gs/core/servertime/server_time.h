#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include <cstdint>

namespace gs::servertime {

struct ServerTimeEventArgs {
    // Milliseconds since 1970.
    std::int64_t Time;
};

// The clock of the server.
class ServerTime {
public:
    virtual ~ServerTime() = default;

    // Whether the device's own clock is about right.
    virtual bool IsClockValid() const = 0;

    // Whether the server has told its time in this run.
    virtual bool Initialized() const = 0;

    engine::Handlers<const ServerTimeEventArgs&> OnServerTimeUpdate;

    // The answer of IsClockValid has changed.
    engine::Handlers<> OnServerTimeSecurityChange;
};
inline const di::Register<ServerTime> serverTimeInterface("gs.servertime.ServerTime");
}
