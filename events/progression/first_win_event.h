#pragma once
#include "events/progression/progression_event.h"

// What a level is worth by the number of tries. NONE stands for no medal at all.
ENGINE_ENUM(Medal, GOLD, SILVER, BRONZE, GENERIC, NONE)

// Only levels that are won at the first try count.
class FirstWinEvent : public ProgressionEvent {
public:
    static engine::Ref<FirstWinEvent> instance();

    std::string Name() const override;
    std::string EventKey() const override { return "fist_win_event"; }
    OzmEvent<>& EventStatusChanged() const override;
    std::vector<NotificationDispatchInfo> SetupNotifications(const DynamicDelayNotificationData& data) override;

    // The golden medal is at stake.
    std::optional<PrefailData> GetPrefailData() const override;

    // That of the present level.
    virtual Medal GetMedalForLevel() const { return GetMedalForAttempts(GetAttempts()); }

    const char* RewardText() const override { return "fw_event_reward_text"; }
    bool HasChest(bool isLastStage) const override { return isLastStage; }

    static Medal GetMedalForAttempts(int attempts);
    static std::shared_ptr<engine::Picture> GetSpriteForMedal(Medal medal);
    static std::string GetTextForMedal(Medal medal);

protected:
    const char* Announcement() const override;
    void registerForNotifications() override;
    void onWinLevel(const std::string& animal, int movesLeft) override;
};
