#pragma once
#include "core/events/event.h"
#include "events/event_schedule.h"
#include "services/notification_service.h"
#include "services/social/social_events_manager.h"
#include <optional>

class CurrentLevel;

// A live event that runs in the windows of a schedule. SocialEventsManager makes one for each entry of the configuration
// and calls Init whenever the player comes into the world. What must outlive the app stands in the player's state, below
// the event's key.
//
// A kind of event says what begins with a new run (StartEvent) and what it counts (registerForEvents). Its handlers are
// there from Init until it is switched off: the game may stay open for weeks. A run begins and ends with the tick, but
// never begins during a level.
class BaseEvent : public engine::Owner, public INotificationCategoryHandler {
public:
    // For players, in their language.
    virtual std::string Name() const { return {}; }

    // The name under which the server knows it. Empty for those that no server knows.
    virtual std::string EventId() const = 0;

    // What the names of all its values in the player's state begin with.
    virtual std::string EventKey() const = 0;

    // Raised when the event begins, ends, or was found running.
    virtual OzmEvent<>& EventStatusChanged() const = 0;

    virtual std::shared_ptr<engine::Picture> GetIcon() const = 0;

    // Its badge was tapped.
    virtual void Tapped() = 0;

    // Takes up the present run, or begins a new one. It may come again and again. Without a clock that can be trusted
    // nothing happens, and the event waits for the next call.
    virtual void Init();

    // The player's state is another one now. Who keeps a part of it reads that anew.
    virtual void Refresh() {}

    // Ends what is over and begins what is due, without waiting for the next ticks.
    void CatchUp();

    // Whether it is switched on, and the player has come far enough.
    virtual bool IsEnabled() const;

    // Whether it runs now.
    virtual bool IsActive() const;

    // The present run is over. The next one begins with its window.
    virtual void End();

    // In whole seconds, until the window closes.
    virtual std::int64_t TimeLeft() const;

    virtual bool CanCollectReward() const { return false; }

    // The server still has to say what the final rank is worth.
    virtual bool CanCollectLeaderboardRewards() const { return false; }

    // What the player would lose with the present level.
    virtual std::optional<PrefailData> GetPrefailData() const { return std::nullopt; }

    void SetEnabled(bool enabled, int levelRequirement);

    // Another event takes its place. What is stored stays as it is.
    void StepDown() { unregisterForEvents(); }

    const IScheduleConfig* ScheduleConfig() const { return _scheduleConfig.get(); }
    const EventSchedule* Schedule() const { return _eventSchedule.get(); }
    bool Initialized() const { return _initialized; }

    // All of these answer false, and write nothing, before the first Init.
    bool IsComplete() const { return _eventSchedule && _eventSchedule->IsComplete(); }
    void SetComplete(bool complete);
    bool GetEventStarted() const { return _eventSchedule && _eventSchedule->GetEventStarted(); }
    void SetEventStarted(bool started);
    void ClearEventTime();

    // How often the player has begun a level since there is the event. Without a level nothing is counted.
    static int GetLevelAttempts(const CurrentLevel* level, std::string_view eventKey);
    static void IncrementLevelAttempts(const CurrentLevel* level, std::string_view eventKey);

    // The next try of that level is the first one again.
    void ForgetLevelAttempts(const CurrentLevel& level);

protected:
    // Takes up the present run, or begins a new one, whatever the clock is worth.
    void Begin();

    // The player can't take part, so it ends and hears of nothing more.
    void SwitchOff();

    // A new run begins. Its window is stored already.
    virtual void StartEvent() = 0;

    virtual std::unique_ptr<EventSchedule> MakeSchedule() const;
    virtual void setEventTime();
    virtual void loadExistingData();
    virtual void loadNewData();
    virtual void registerForEvents();
    virtual void registerForNotifications() = 0;
    virtual void unregisterForEvents();
    virtual void onTick();

    // When a phone tells that the next window is open. What opens at night is told in the morning.
    std::int64_t TimeOfStartNotice() const;

    // Becomes the one who answers for notices of that category, until another event does.
    void AnswerFor(NotificationCategory category);

    std::shared_ptr<const IScheduleConfig> _scheduleConfig;
    std::unique_ptr<EventSchedule> _eventSchedule;

    // It has begun or was found running, and hasn't ended.
    bool _isActive = false;

    bool _initialized = false;

private:
    bool _enabled = false;
    int _levelRequirement = 0;
};
