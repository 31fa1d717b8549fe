/*
 * Drives a live event through its runs, from the stored window to the tick that ends one run or
 * begins the next. Begin builds the schedule, loads what is stored and then listens to the tick,
 * while _isActive and the window saved in the schedule together tell whether a run goes on.
 * Changes are announced through EventStatusChanged after the state is written, so listeners can
 * ask the event at once. Attempts at levels are counted apart from this, in the player's state.
 */
#include "events/base_event.h"
#include "app/game/current_level.h"
#include "app/game/world_touch.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/times.h"
#include "core/events/global_event.h"
#include "services/service_manager.h"
#include "services/time_manager.h"

void BaseEvent::SetEnabled(bool enabled, int levelRequirement) {
    _enabled = enabled;
    _levelRequirement = levelRequirement;
}
// The required level itself is enough: with a requirement of 20, a player at level 20 takes part.
bool BaseEvent::IsEnabled() const { return _enabled && PlayerState::CurrentLevel() >= _levelRequirement; }

void BaseEvent::SetComplete(bool complete) {
    if (_eventSchedule) _eventSchedule->SetComplete(complete);
}
void BaseEvent::SetEventStarted(bool started) {
    if (_eventSchedule) _eventSchedule->SetEventStarted(started);
}
void BaseEvent::ClearEventTime() {
    if (!_eventSchedule) return;
    _eventSchedule->SetStartTime(0);
    _eventSchedule->SaveEndTime(0);
}

// ---------------------------------------------------------------------- Its runs

std::unique_ptr<EventSchedule> BaseEvent::MakeSchedule() const {
    return std::make_unique<EventSchedule>(EventKey(), _scheduleConfig);
}

void BaseEvent::Init() {
    if (!IsEnabled()) return SwitchOff();
    if (TimeManager::IsSyncedNow()) Begin();
}
// This may come before any Begin. Then there is no schedule, the setters in End write nothing, and
// listeners are still told.
void BaseEvent::SwitchOff() {
    End();
    unregisterForEvents();
}
void BaseEvent::Begin() {
    // Must be set, and the schedule made, before the data is loaded: IsActive answers false
    // without either, and a stored run would not be found.
    _initialized = true;
    _eventSchedule = MakeSchedule();
    loadExistingData();
    registerForEvents();
}

// An open window alone is not enough: its run may have to wait for the end of a level, or of the one before. In a level
// that began before midnight, the run of the day before goes on.
bool BaseEvent::IsActive() const {
    if (!_initialized || !IsEnabled() || !_eventSchedule || !_eventSchedule->ActiveOnSchedule()) return false;
    // With a saved end of 500 and a scheduled start of 400 the run goes on. With a scheduled start
    // of 600 the saved end lies before the window, and IsEventDuplicate alone decides.
    bool goesOn = _isActive && _eventSchedule->GetSavedEndTime() >= _eventSchedule->GetScheduledStartTime();
    return (goesOn || _eventSchedule->IsEventDuplicate()) && !IsComplete();
}

std::int64_t BaseEvent::TimeLeft() const {
    if (!_eventSchedule) return 0;
    // Never negative: an end of 1000 at the time 1030 gives 0.
    return std::max<std::int64_t>(_eventSchedule->GetScheduledEndTime() - _eventSchedule->GetNow(), 0);
}

// Needs a schedule, which both callers of loadNewData have checked. The saved end is what IsActive
// later compares with the scheduled start.
void BaseEvent::setEventTime() {
    _eventSchedule->SetStartTime(_eventSchedule->GetScheduledStartTime());
    _eventSchedule->SaveEndTime(_eventSchedule->GetScheduledEndTime());
}

void BaseEvent::loadExistingData() {
    // Unlike onTick, this begins a run that is due without asking CanDayBegin.
    if (_eventSchedule && _eventSchedule->IsTimeForNewEvent()) return loadNewData();
    if (!IsActive()) return;
    _isActive = true;
    EventStatusChanged().Invoke();
}

void BaseEvent::loadNewData() {
    _isActive = true;
    setEventTime();
    // The mark left by the last End must go, or IsActive would stay false for the whole new run.
    SetComplete(false);
    StartEvent();
    EventStatusChanged().Invoke();
}

void BaseEvent::End() {
    _isActive = false;
    // IsActive is false for a completed run, so listeners called below already see it as ended,
    // even while its window is open.
    SetComplete(true);
    SetEventStarted(false);
    EventStatusChanged().Invoke();
}

void BaseEvent::onTick() {
    if (!_eventSchedule) return;
    // A due run comes before the end of the old one. While CanDayBegin says no, nothing happens at
    // all, so the old run isn't ended here either.
    if (_eventSchedule->IsTimeForNewEvent()) {
        if (ServiceManager::WorldTouch().CanDayBegin()) loadNewData();
    } else if (_isActive && !IsActive()) {
        End();
    }
}

void BaseEvent::CatchUp() {
    // With the first tick a run ends, with the second one the next begins.
    for (int tick = 0; tick < 2 && IsEnabled(); tick++) onTick();
}

// ---------------------------------------------------------------------- What it hears

void BaseEvent::registerForEvents() {
    GlobalEvent->Tick.Register(this, &BaseEvent::onTick);
    registerForNotifications();
}
void BaseEvent::unregisterForEvents() { GlobalEvent->Tick.UnRegister(this, &BaseEvent::onTick); }

namespace {
// Asks the event as long as it is there.
struct Notices : INotificationCategoryHandler {
    explicit Notices(BaseEvent* event) : event(event) {}
    std::vector<NotificationDispatchInfo> SetupNotifications(const DynamicDelayNotificationData& data) override {
        if (!event) return {};
        return event->SetupNotifications(data);
    }
    engine::Ref<BaseEvent> event;
};
}

std::int64_t BaseEvent::TimeOfStartNotice() const {
    constexpr int morning = 9 * GameConst::HOUR_IN_SECONDS;
    auto start = _scheduleConfig->GetNextStartTime();
    // A start at 02:00 is moved to 09:00 of the same day, and one at 15:00 stays, because the
    // later of the two counts. Days are cut at multiples of DAY_IN_SECONDS. A negative start is
    // handed on unchanged.
    return start < 0 ? start : std::max(start, start - start % GameConst::DAY_IN_SECONDS + morning);
}

void BaseEvent::AnswerFor(NotificationCategory category) {
    ServiceManager::NotificationService().RegisterNotificationCategory(category, std::make_shared<Notices>(this));
}

// ---------------------------------------------------------------------- Levels

static std::string RecordKey(const CurrentLevel& level, std::string_view eventKey) {
    auto record = std::string(engine::NameOf(level.LevelLocation)) + "_" + level.Name();
    return StateKey(eventKey, "record", record);
}
int BaseEvent::GetLevelAttempts(const CurrentLevel* level, std::string_view eventKey) {
    return level ? PlayerState::GetInt(RecordKey(*level, eventKey)) : 0;
}
void BaseEvent::IncrementLevelAttempts(const CurrentLevel* level, std::string_view eventKey) {
    if (level) PlayerState::IncrementInt(RecordKey(*level, eventKey), 1);
}
void BaseEvent::ForgetLevelAttempts(const CurrentLevel& level) { PlayerState::Remove(RecordKey(level, EventKey())); }
