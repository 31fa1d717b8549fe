#pragma once
#include "engine/base/clock.h"
#include "gs/data/value.h"

namespace gs {

// Answers questions about time zones, which are named by an id such as "Europe/Paris". An unknown id counts as UTC.
// Offsets are in milliseconds and positive east of Greenwich.
struct TimeZoneUtils {
    // The device's time zone at this moment. Its name is "CET", or "CEST" in summer.
    static std::string getTimeZone() { return GetTimeZoneInfo(engine::Time->ZoneName()).name; }
    static bool isObservingDTS() { return GetTimeZoneInfo(engine::Time->ZoneName()).daylightSaving; }
    static std::int64_t getTimeZoneOffsetMs() { return getTimeZoneOffset(engine::Time->ZoneName()); }

    // Any time zone at this moment.
    static engine::ZoneMoment GetTimeZoneInfo(const std::string& zoneId) {
        return engine::AtZone(engine::Time->WallTime(), zoneId);
    }
    static std::int64_t getTimeZoneOffset(const std::string& zoneId) { return GetTimeZoneInfo(zoneId).offset * 1000ll; }

    // A time zone at a date. A date without kind is what the clocks of that zone show.
    static bool isObservingDTS(data::DateTime time, const std::string& zoneId) {
        return At(time, zoneId).daylightSaving;
    }
    static std::int64_t getTimeZoneOffset(data::DateTime time, const std::string& zoneId) {
        return At(time, zoneId).offset * 1000ll;
    }

private:
    static engine::ZoneMoment At(data::DateTime time, const std::string& zoneId);
};
}
