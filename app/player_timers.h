#pragma once
#include <cstdint>
#include <string_view>

// Moments that the player's state remembers, in seconds since 1970.
namespace PlayerState {

// Timers are started and go on by themselves; how long one runs is known to who asks.
//     if (!PlayerState::TimeLeft("craving", 3600)) PlayerState::SetTimer("craving", true);
bool SetTimer(std::string_view id, bool checkServer); // false: the server should confirm the clock, and doesn't
std::int64_t GetTimer(std::string_view id);           // when it was started; 0: it isn't running
bool HasTimer(std::string_view id);                   // also when it was removed
std::int64_t TimeLeft(std::string_view id, std::int64_t duration);
void RemoveTimer(std::string_view id);

void SetLastValidTimestamp(); // the server has just confirmed the clock
std::int64_t GetLastValidTimestamp();
}
