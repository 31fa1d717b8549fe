#pragma once
#include "app/config/events/schedule_config.h"
#include "events/leaderboard_event.h"

// What a race is like, as the server lists it.
struct MeadowRaceConfig {
    std::string EventId;
    TimedScheduleConfig Schedule;
    std::vector<ProgressionEventMilestone> Milestones;

    // For a win at the first try, the second and so on. The last entry counts for all others.
    std::vector<int> PointsForAttempt;

    // For each place, from the first on.
    std::vector<LeaderboardEvent::Rewards> Rewards;

    int GetPointsForAttempt(int attempt) const;
};

// A race for points against four others, whom the server finds. The fewer tries a level takes, the more it brings; first
// tries also earn medals, which open gifts on the way.
class MeadowRaceEvent : public LeaderboardEvent {
public:
    static engine::Ref<MeadowRaceEvent> instance();

    void SetConfig(MeadowRaceConfig config);
    const MeadowRaceConfig& GetConfig() const { return _config; }

    // From the server's list. Without a start and an end there is no race.
    void InitFromJson(const std::string& eventId, const std::string& subId, const gs::data::Dictionary& entry);

    std::string Name() const override;
    std::string EventId() const override { return _config.EventId; }
    std::string EventKey() const override;
    OzmEvent<>& EventStatusChanged() const override;
    void Tapped() override;
    std::optional<PrefailData> GetPrefailData() const override;
    std::vector<NotificationDispatchInfo> SetupNotifications(const DynamicDelayNotificationData&) override {
        return {};
    }
    const char* RewardText() const override { return "razirevizez_event_reward_text"; }
    bool HasChest(bool) const override { return false; }

    // Of the last win.
    Medal LastMedalEarned() const { return _lastMedalEarned; }

protected:
    const char* Announcement() const override;
    void loadNewData() override;
    void registerForNotifications() override {}
    void onWinLevel(const std::string& animal, int movesLeft) override;

    // Each race counts for itself.
    bool IsInCharge() const override { return true; }

    // The race goes on when all gifts are taken.
    bool IsAllPaid() const override { return false; }

private:
    void addPoints(int points);
    MeadowRaceConfig _config;
    std::string _subId;
    Medal _lastMedalEarned = Medal::NONE;
};
