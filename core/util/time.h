#pragma once
#include "gs/data/value.h"
#include <cstdint>
#include <string>

// Moments are whole seconds since 1970, as servers and the player's state write them. "Local" ones count what the
// device's clock shows.

namespace CGUtil {

// The year 3000. What is greater must be milliseconds.
constexpr std::int64_t MAX_TIME_IN_SECONDS = 32503680000;

constexpr gs::data::DateTime EPOCH{621355968000000000, gs::data::DateTime::Utc};
constexpr gs::data::DateTime EPOCH_LOCAL{EPOCH.Ticks, gs::data::DateTime::Local};

std::int64_t GetUTCSeconds();
std::int64_t GetLocalSeconds();
std::int64_t GetEpochMilliseconds();

// Counts the moment as written, whatever its zone.
std::int64_t GetUTCSecondsFromDateTime(gs::data::DateTime time);

// In UTC.
gs::data::DateTime GetDateTimeFromSeconds(std::int64_t seconds);

gs::data::DateTime LocalFromTimeStamp(std::int64_t milliseconds);

// Reads "2024-02-29T07:05:00Z", as the SDK writes it, or only the day. What is no date gives the earliest one.
gs::data::DateTime ParseDateTime(std::string_view text);

// When the device's clock shows what a UTC clock shows at `seconds`: for events that begin at the same hour everywhere.
std::int64_t GetLocalTimeFromUTC(std::int64_t seconds);

// What a countdown shows: "1d 2h", "01:00:00", "59:05". Lengths within a second of the last one asked for share its
// text.
std::string GetTimerString(double seconds);
}
