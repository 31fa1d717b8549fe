#pragma once
#include "events/progression/progression_event.h"

// The days of the server, from midnight to midnight. Times are kept as texts.
class OutOfLevelsSchedule : public EventSchedule {
public:
    explicit OutOfLevelsSchedule(const std::string& eventKey)
        : EventSchedule(eventKey, nullptr), _startKey(eventKey + START_TS), _endKey(eventKey + END_TS) {}
    std::int64_t GetStartTime() const override;
    void SetStartTime(std::int64_t time) override;
    std::int64_t GetSavedEndTime() const override;
    void SaveEndTime(std::int64_t time) override;
    std::int64_t GetNow() const override;
    bool ActiveOnSchedule() const override { return GetStartTime() <= GetNow() && !IsSavedTimeExpired(); }

private:
    const std::string _startKey, _endKey;
};

// For players who have won all levels: a hunt brings them other levels. Each win there is a key, and some numbers of keys
// open a chest. A hunt takes as many days as it needs. Who has opened all chests rests until midnight, or buys new levels
// at once. When the game gets new main levels, what was begun can still be finished on that day.
class OutOfLevelsEvent : public ProgressionEvent {
public:
    // What stands behind the event's key in the names of its values.
    static constexpr auto MAX_LEVEL = ".max_lvl", EXTENDED = ".extended", LEVELS = ".lvls",
                          LEVEL_ATTEMPTS = ".attempts";

    // Also one that doesn't run. None where the configuration has no such event.
    static engine::Ref<OutOfLevelsEvent> instance();
    std::string Name() const override;

    void SetConfig(const OutOfLevelsEventConfig& config);
    const OutOfLevelsEventConfig& Config() const { return _config; }

    static bool IsOutOfLevels();

    // All chests are open, and the next levels come at midnight.
    bool IsOnCooldown() const { return IsComplete() && IsOutOfLevels(); }

    bool GetEventExtended() const;

    // The player has seen a page that tells of the present levels.
    bool IsTold = false;

    // New main levels have come while the player had keys to win.
    bool CanExtendEvent() const;

    // The highest main level that was won when the present levels were dealt. 0 without them.
    int GetMaxLevel() const;

    // The level to play next, or an empty text.
    std::string GetLevel() const;

    // How often a level was begun since it was dealt.
    void IncrementAttempts(std::string_view levelName);
    int GetAttempts(std::string_view levelName) const;

    // Buys new levels. Who can't pay is led to the store.
    bool PurchaseReset();

    std::string EventKey() const override { return "out_of_levels_event"; }
    OzmEvent<>& EventStatusChanged() const override;
    void Init() override;
    void Refresh() override;
    bool IsEnabled() const override;
    bool IsActive() const override;

    // Of a rest, or of the last day. 0 for a hunt, which has no end.
    std::int64_t TimeLeft() const override;
    void Tapped() override;
    void End() override;
    bool CanCollectReward() const override;
    const char* RewardText() const override { return "outoflevels_event_reward_text"; }
    bool HasChest(bool) const override { return false; }
    std::optional<PrefailData> GetPrefailData() const override;
    std::vector<NotificationDispatchInfo> SetupNotifications(const DynamicDelayNotificationData& data) override;

protected:
    std::unique_ptr<EventSchedule> MakeSchedule() const override;
    void StartEvent() override;
    void setEventTime() override;
    void loadExistingData() override;
    void loadNewData() override;
    void registerForNotifications() override;
    void onTick() override;
    void onWinLevel(const std::string& animal, int movesLeft) override;
    void onStartLevel(LevelLocation location) override;

    // Who has opened all chests only rests until the next levels.
    bool IsAllPaid() const override { return false; }

private:
    void KeepEndWithinADay();
    void Resume();

    // New levels, with a word about them.
    void DealForToday();
    void PayAll();
    void SetEventExtended(bool extended);
    void SetMaxLevel(int level);
    void selectLevels();
    void saveLevels();
    void fetchLevels();
    OutOfLevelsEventConfig _config;

    // In the order in which they are played.
    std::vector<std::string> _levels;
};
