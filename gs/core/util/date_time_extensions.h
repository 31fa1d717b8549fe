#pragma once
#include "gs/data/value.h"

namespace gs::util {

struct DateTimeExtensions {
    // The ticks of 1 January 1970.
    static constexpr std::int64_t epoch0Ticks = 621355968000000000;

    // A local date is taken in the device's time zone.
    static std::int64_t EpochMilliseconds(data::DateTime date);
};
}
