#pragma once
#include "engine/base/clock.h"
#include "gs/core/system/time_service.h"
#include "gs/core/time_zone_utils.h"

namespace gs::system {

// For whoever needs the clock without an instance of the SDK.
class DefaultTimeService : public di::Service, public TimeService {
public:
    std::int64_t EpochMilliseconds() const override { return engine::Time->WallTime(); }
    std::int64_t TimeZoneOffsetMs() const override { return TimeZoneUtils::getTimeZoneOffsetMs(); }
};
}
