#pragma once
#include "gs/core/di/service.h"
#include <cstdint>

namespace gs::system {

// The clock of the device.
class TimeService {
public:
    virtual ~TimeService() = default;

    // Milliseconds since the beginning of 1970 in UTC.
    virtual std::int64_t EpochMilliseconds() const = 0;

    // The offset is positive east of Greenwich.
    virtual std::int64_t TimeZoneOffsetMs() const = 0;
};
inline const di::Register<TimeService> timeServiceInterface("gs.system.TimeService");
}
