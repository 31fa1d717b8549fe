#include "gs/core/time_zone_utils.h"
#include "gs/core/util/date_time_extensions.h"

namespace gs {

engine::ZoneMoment TimeZoneUtils::At(data::DateTime time, const std::string& zoneId) {
    std::int64_t moment = util::DateTimeExtensions::EpochMilliseconds(time);
    if (time.In == data::DateTime::Unspecified) moment = engine::ToUtcTime(moment, zoneId);
    return engine::AtZone(moment, zoneId);
}
}
