#pragma once
#include "app/config/events/event_configs.h"
#include "core/events/event.h"
#include "gs/data/value.h"
#include "services/live_events.h"

class CurrentLevel;
namespace engine {
class Picture;
}

// A live event with a single window, which its entry in the configuration names. SocialEventsManager makes one for each
// entry, asks each second whether its time has come or is over, and tells it of levels. What must outlive the app stands
// in one record of the player's state.
class SocialEvent : public engine::Owner, public ISocialEvent {
public:
    std::string Name() const override = 0;

    virtual std::shared_ptr<engine::Picture> GetIcon() const { return nullptr; }

    // Takes up the run that the player knows, or begins a new one.
    virtual void Init();

    // The player's state is another one now. Reads the record anew, unless it says the same.
    void Refresh();

    // Its time has come, and the player far enough.
    bool IsOpen() const;

    // The clock can be trusted, too.
    bool IsActive() const override;

    virtual bool GoalsMet() const { return false; }
    virtual bool IsComplete() const { return GoalsMet() && _rewardsReceived; }

    bool CanShowIntro() const override { return IsActive() && !_seenIntroDialog; }
    bool CanShowRewards() const override { return !_rewardsReceived && GoalsMet(); }

    // Chain what there is to see on GameManager->ActionFSM.
    void ShowIntro() override {}
    virtual void ShowRewards() {}

    // The service has found its time to come, or to be over.
    bool CheckChangeToActive() const { return !_activated && IsActive(); }
    bool CheckChangeToInactive() const { return _activated && !IsActive(); }
    virtual void SetActive(bool active) { _activated = active; }

    virtual void HandleLevelStart(const CurrentLevel&) {}

    // The last goal of a level is met. Its end follows after the feast, unless the app ends before.
    virtual void HandleLevelWon(const CurrentLevel&) {}
    virtual void HandleLevelComplete(bool /*won*/, const CurrentLevel&) {}

    // Whoever leaves a level is told what that costs. Then exactly one of the callbacks comes.
    virtual bool ShouldWarnOnGameEnd() const { return false; }
    virtual void ShowWarningOnGameEnd(std::function<void()> /*accept*/, std::function<void()> /*decline*/) {}

    // In UTC.
    std::int64_t GetStartTime() const { return _startTime; }
    std::int64_t GetEndTime() const { return _endTime; }

    // In whole seconds. 0 outside of the time that they count.
    std::int64_t TimeLeft() const override;
    std::int64_t TimeToStart() const override;

    int MinLevel() const { return _config._minLevel; }
    bool IntroSeen() const { return _seenIntroDialog; }
    bool RewardsReceived() const { return _rewardsReceived; }

    // Are written at once when they become true.
    void SetIntroSeen(bool seen) override;
    void SetRewardsReceived(bool received);

    virtual void PrintEventStatus() const;

    // What a piece counts as for events that collect: all bombs are "bomb_breaker", whatever their colour.
    static std::string GoalNameFromBlockName(std::string_view blockName);

protected:
    explicit SocialEvent(SocialEventConfig config) : _config(std::move(config)) {}

    // In seconds of UTC, or the start in milliseconds.
    void SetWindow(std::int64_t start, std::int64_t duration);

    // The key of the record in the player's state. A value of it follows after a dot.
    std::string _eventDataTag() const;
    void savePersistedData() const;
    virtual gs::data::Dictionary ToPersistedObject() const;
    virtual void LoadPersistedData();

    // Writes down what a won level has brought, until its end counts it. After a kill the next start does.
    void Keep(int finds);
    int _kept = 0;

    // As bonuses of the game, under the name of the event's class.
    using Reward = std::shared_ptr<RedeemableItem>;
    void GiveRewards(const std::vector<Reward>& rewards) const;

private:
    SocialEventConfig _config;
    std::int64_t _startTime = 0, _endTime = 0;
    bool _seenIntroDialog = false, _rewardsReceived = false, _activated = false;
};
