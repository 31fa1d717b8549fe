#pragma once
#include "app/config/events/schedule_config.h"
#include <memory>

// The windows in which an event runs, and the one of its present run, which the player's state keeps. A window with
// another start is another run.
class EventSchedule {
public:
    // What stands behind the event's key in the names of its values.
    static constexpr auto START_TS = ".start_ts", END_TS = ".end_ts", COMPLETED_KEY = ".c", STARTED_KEY = ".start";

    EventSchedule(const std::string& eventKey, std::shared_ptr<const IScheduleConfig> schedule)
        : _startKey(eventKey + START_TS), _endKey(eventKey + END_TS), _completedKey(eventKey + COMPLETED_KEY),
          _startedKey(eventKey + STARTED_KEY), _schedule(std::move(schedule)) {}
    virtual ~EventSchedule() = default;

    // The window of the present run.
    virtual std::int64_t GetStartTime() const;
    virtual void SetStartTime(std::int64_t time);
    virtual std::int64_t GetSavedEndTime() const;
    virtual void SaveEndTime(std::int64_t time);
    virtual bool IsSavedTimeExpired() const { return GetNow() >= GetSavedEndTime(); }

    bool IsComplete() const;
    void SetComplete(bool complete);
    bool GetEventStarted() const;
    void SetEventStarted(bool started);

    // On the clock by which its windows are told. -1 without a configuration.
    virtual std::int64_t GetNow() const;

    // What the configuration says of today.
    virtual bool ActiveOnSchedule() const { return _schedule && _schedule->IsActive(); }
    std::int64_t GetScheduledStartTime() const { return _schedule ? _schedule->GetStartTime() : 0; }
    std::int64_t GetScheduledEndTime() const { return _schedule ? _schedule->GetEndTime() : 0; }

    // Whether today's window is that of the present run.
    bool IsEventDuplicate() const { return _schedule && GetStartTime() == _schedule->GetStartTime(); }

    bool IsTimeForNewEvent() const { return ActiveOnSchedule() && !IsEventDuplicate(); }

    // Whether the present run began in one of its windows, be it on another day.
    bool IsOwnRun() const { return _schedule && _schedule->HasWindowAt(GetStartTime()); }

private:
    // They are read each second.
    const std::string _startKey, _endKey, _completedKey, _startedKey;
    std::shared_ptr<const IScheduleConfig> _schedule;
};
