#include "events/event_schedule.h"
#include "app/player/player_state.h"
#include "core/util/time.h"

std::int64_t EventSchedule::GetStartTime() const { return PlayerState::GetLong(_eventKey + START_TS); }
void EventSchedule::SetStartTime(std::int64_t time) { PlayerState::SetValue(_eventKey + START_TS, time); }
std::int64_t EventSchedule::GetSavedEndTime() const { return PlayerState::GetLong(_eventKey + END_TS); }
void EventSchedule::SaveEndTime(std::int64_t time) { PlayerState::SetValue(_eventKey + END_TS, time); }

bool EventSchedule::IsComplete() const { return PlayerState::GetBool(_eventKey + COMPLETED_KEY); }
void EventSchedule::SetComplete(bool complete) { PlayerState::SetValue(_eventKey + COMPLETED_KEY, complete); }
bool EventSchedule::GetEventStarted() const { return PlayerState::GetBool(_eventKey + STARTED_KEY); }
void EventSchedule::SetEventStarted(bool started) { PlayerState::SetValue(_eventKey + STARTED_KEY, started); }

std::int64_t EventSchedule::GetNow() const {
    if (!_schedule) return -1;
    return _schedule->IsLocal() ? CGUtil::GetLocalSeconds() : CGUtil::GetUTCSeconds();
}
