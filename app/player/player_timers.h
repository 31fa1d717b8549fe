#pragma once
#include <cstdint>
#include <string_view>

// Moments that the player's state remembers, in seconds since 1970.
namespace PlayerState {

// Timers are started and go on by themselves; how long one runs is known to who asks.
//     if (!PlayerState::TimeLeft("craving", 3600)) PlayerState::SetTimer("craving", true);

// False when the server should confirm the clock and doesn't.
bool SetTimer(std::string_view id, bool checkServer);

// The moment when it was started, or 0 when it isn't running.
std::int64_t GetTimer(std::string_view id);

// True also for a timer that was removed.
bool HasTimer(std::string_view id);

std::int64_t TimeLeft(std::string_view id, std::int64_t duration);
void RemoveTimer(std::string_view id);

// Notes that the server has just confirmed the clock.
void SetLastValidTimestamp();

std::int64_t GetLastValidTimestamp();

// When something can be taken again, as stored under a key. `latest` is what taking it now would store: what lies further
// ahead was written with a wrong clock, and counts as the latest moment at the first look. A clock that is wrong only now
// changes nothing for good.
std::int64_t DueTime(std::string_view key, std::int64_t stored, std::int64_t latest);

// Days of the player's own calendar. A key keeps the beginning of one.

// Whether a later day has begun, or the key has none.
bool IsNewDay(std::string_view key);

void NoteDay(std::string_view key);

// Seconds until the noted day ends. 0 once it has.
std::int64_t DayTimeLeft(std::string_view key);
}
