#pragma once
#include "gs/core/di/service.h"
#include <cstdint>

namespace gs::system {

// The clock of the device.
class TimeService {
public:
    virtual ~TimeService() = default;
    // since 1970, UTC
    virtual std::int64_t EpochMilliseconds() const = 0;
    // positive east of Greenwich
    virtual std::int64_t TimeZoneOffsetMs() const = 0;
};
inline const di::Register<TimeService> timeServiceInterface("gs.system.TimeService");
}
