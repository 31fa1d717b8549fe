#include "gs/core/util/date_time_extensions.h"
#include "engine/base/clock.h"

namespace gs::util {

std::int64_t DateTimeExtensions::EpochMilliseconds(data::DateTime date) {
    constexpr std::int64_t ticksPerMillisecond = 10000;
    std::int64_t sinceEpoch = date.Ticks - epoch0Ticks;
    if (date.In == data::DateTime::Local) {
        std::int64_t local = sinceEpoch / ticksPerMillisecond;
        sinceEpoch += (engine::ToUtcTime(local) - local) * ticksPerMillisecond;
    }
    return sinceEpoch / ticksPerMillisecond;
}
}
