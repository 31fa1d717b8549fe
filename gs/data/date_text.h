#pragma once
#include "gs/data/value.h"
#include <optional>

// Dates as text, and local time, which is what the device's clocks show. Only layers above know time zones. Without
// them, local time is UTC.

namespace gs::data {

// How many ticks the device's clocks are ahead of UTC at a date. If the date isn't in UTC, it is what they show.
std::int64_t ZoneOffset(DateTime date);

// Sets who answers that. The layer above does so when the program loads.
bool SetZoneOffset(std::int64_t (*offset)(DateTime date)) noexcept;

// The same moment in UTC. A date of unknown zone counts as local.
DateTime ToUtc(DateTime date);

// Appends 2024-02-29T07:05:00.0000000. In UTC a Z follows, in local time an offset such as +05:45.
void AppendDate(std::string& out, DateTime date);

// Reads such a text, also one without fraction or time. What has an offset becomes local time. Any other text is none.
std::optional<DateTime> ParseDate(std::string_view text);
}
