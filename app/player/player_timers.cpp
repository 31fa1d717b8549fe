/*
 * Keeps moments in the player's state and works out from them how much time is left. Timers store
 * when they were started, in UTC, and the caller brings the duration. Days store the local
 * midnight at which they began, and go through DueTime, which keeps a moment written by a fast
 * clock from blocking the player.
 */
#include "app/player/player_timers.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/constants/times.h"
#include "core/util/read_field.h"
#include "core/util/time.h"
#include "gs/data/data.h"
#include "services/time_manager.h"

using gs::data::Data;

static std::string TimerKey(std::string_view id) { return StateKey(GameConst::PLAYER_TIMER_PREFIX, id); }

bool PlayerState::SetTimer(std::string_view id, bool checkServer) {
    // A refused start leaves an earlier timer under this id as it was.
    if (checkServer && !TimeManager::IsSyncedNow()) {
        Log::Warning("PlayerState", "Trying to set timer: {0} but check server failed", id);
        return false;
    }
    SetValue(TimerKey(id), CGUtil::GetUTCSeconds());
    return true;
}
std::int64_t PlayerState::GetTimer(std::string_view id) {
    // The server may have sent it in another width.
    auto started = GetValue(TimerKey(id));
    // What is no whole number counts as not running.
    return started.IsInteger() ? gs::data::TryConvert<std::int64_t>(started).value_or(0) : 0;
}
bool PlayerState::HasTimer(std::string_view id) { return HasValue(TimerKey(id)); }
std::int64_t PlayerState::TimeLeft(std::string_view id, std::int64_t duration) {
    std::int64_t start = GetTimer(id), now = CGUtil::GetUTCSeconds();
    // Started at 1000 for 3600 seconds, a timer has 3000 left at 1600. A start that lies ahead of
    // the clock gives 0, the same as no timer.
    return start > 0 && start <= now ? std::max<std::int64_t>(duration - (now - start), 0) : 0;
}
// Writes 0 and keeps the key, which is why HasTimer stays true.
void PlayerState::RemoveTimer(std::string_view id) { SetValue(TimerKey(id), std::int64_t(0)); }

void PlayerState::SetLastValidTimestamp() { SetValue(GameConst::PLAYER_VALID_TS, CGUtil::GetUTCSeconds()); }
std::int64_t PlayerState::GetLastValidTimestamp() { return GetLong(GameConst::PLAYER_VALID_TS); }

std::int64_t PlayerState::DueTime(std::string_view key, std::int64_t stored, std::int64_t latest) {
    // Stored 900 with a latest of 500 gives 500 and notes it. When latest has grown to 600, the
    // note still gives 500, so the moment comes; without it the answer would move ahead with the
    // clock.
    if (stored <= latest) return stored;
    // What was found at the first look, and for which stored moment.
    std::string firstLook = StateKey("due", key);
    auto found = GetValue(firstLook).AsDictionary();
    // The note holds only for the stored moment it was made for, and only while it isn't itself
    // ahead of latest. Otherwise a new one replaces it.
    if (found && CGUtil::ReadField<std::int64_t>(found, "of") == stored)
        if (auto due = CGUtil::ReadField<std::int64_t>(found, "is"); due <= latest) return due;
    SetValue(firstLook, Data::Obj("of", stored, "is", latest));
    return latest;
}

static std::int64_t Today() {
    std::int64_t now = CGUtil::GetLocalSeconds();
    // Cuts off the part of the day that has passed: with days of 86400 seconds, 200000 becomes
    // 172800.
    return now - now % GameConst::DAY_IN_SECONDS;
}
// The beginning of the first day after the noted one.
static std::int64_t NextDay(std::string_view key) {
    constexpr auto day = GameConst::DAY_IN_SECONDS;
    // The latest that fits is tomorrow's beginning, as if today had been noted.
    return PlayerState::DueTime(key, PlayerState::GetLong(key) + day, Today() + day);
}
// The missing key is handled first, so DueTime leaves no note for it.
bool PlayerState::IsNewDay(std::string_view key) { return !HasValue(key) || Today() >= NextDay(key); }
void PlayerState::NoteDay(std::string_view key) { SetValue(key, Today()); }
std::int64_t PlayerState::DayTimeLeft(std::string_view key) {
    return std::max<std::int64_t>(NextDay(key) - CGUtil::GetLocalSeconds(), 0);
}
