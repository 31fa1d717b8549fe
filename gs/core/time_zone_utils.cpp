#include "gs/core/time_zone_utils.h"
#include "gs/core/util/date_time_extensions.h"
#include "gs/data/date_text.h"

namespace gs {
namespace {
// The data layer asks here about local time.
[[maybe_unused]] const bool isLinked = data::SetZoneOffset([](data::DateTime date) {
    constexpr std::int64_t ticksPerMillisecond = 10'000;
    return TimeZoneUtils::getTimeZoneOffset(date, engine::Time->ZoneName()) * ticksPerMillisecond;
});
}

engine::ZoneMoment TimeZoneUtils::At(data::DateTime time, const std::string& zoneId) {
    std::int64_t moment = util::DateTimeExtensions::EpochMilliseconds(time);
    if (time.In == data::DateTime::Unspecified) moment = engine::ToUtcTime(moment, zoneId);
    return engine::AtZone(moment, zoneId);
}
}
