/*
 * Stores the present run in the player's state under keys built from the event's key, so each
 * event has its own values. Saving the scheduled start as the run's start is what makes
 * IsTimeForNewEvent turn false for that window.
 */
#include "events/event_schedule.h"
#include "app/player/player_state.h"
#include "core/util/time.h"

std::int64_t EventSchedule::GetStartTime() const { return PlayerState::GetLong(_startKey); }
void EventSchedule::SetStartTime(std::int64_t time) { PlayerState::SetValue(_startKey, time); }
std::int64_t EventSchedule::GetSavedEndTime() const { return PlayerState::GetLong(_endKey); }
void EventSchedule::SaveEndTime(std::int64_t time) { PlayerState::SetValue(_endKey, time); }

bool EventSchedule::IsComplete() const { return PlayerState::GetBool(_completedKey); }
void EventSchedule::SetComplete(bool complete) { PlayerState::SetValue(_completedKey, complete); }
bool EventSchedule::GetEventStarted() const { return PlayerState::GetBool(_startedKey); }
void EventSchedule::SetEventStarted(bool started) { PlayerState::SetValue(_startedKey, started); }

std::int64_t EventSchedule::GetNow() const {
    // With -1, IsSavedTimeExpired stays false for a saved end of 0 or later.
    if (!_schedule) return -1;
    return _schedule->IsLocal() ? CGUtil::GetLocalSeconds() : CGUtil::GetUTCSeconds();
}
