#pragma once
#include "app/config/events/shop_configs.h"
#include "core/constants/tutorials.h"
#include "events/shops/base_collection_event.h"
#include "services/live_events.h"

// A mine opens for a day and offers some goods. Each find on the board, in levels that are won, lowers their price from
// stage to stage, in the end to nothing. Whoever takes them has done with the mine for that day.
class MineEvent : public BaseCollectionEvent, public IMineEvent {
public:
    static constexpr auto BUNDLE_KEY = ".bundle", FIRST_BUNDLE = "first_bundle",
                          NOTIFICATION_LINK_CONTEXT = "event/vov", FEATURE = GameConst::TUT_FEATURE_VOV_EVENT;

    // Also while it is closed. None where the configuration has no mine.
    static engine::Ref<MineEvent> instance();
    std::string Name() const override;

    void SetConfig(const MineConfig& config);

    // The goods of the day. Null before the mine has opened.
    const MineBundle* Bundle() const { return _bundle; }

    float GetDiscount() const override { return _bundle ? _bundle->GetDiscount(NumCollected) : 0; }
    float GetCompletionPercentage() const;

    // The colour of the pieces that count, or none.
    BlockColors GetActiveColorForEvent() const;

    // The goods are the player's.
    void CollectReward();

    std::string EventKey() const override { return "vov_event"; }
    OzmEvent<>& EventStatusChanged() const override;
    void Tapped() override;
    bool IsEnabled() const override;
    bool IsActive() const override;
    void End() override;
    bool CanCollectReward() const override { return IsActive() && GetDiscount() >= 1; }
    bool IsGoalReached() const override { return _bundle && GetCollected() >= _bundle->GetGoalAmount(); }
    std::shared_ptr<engine::Picture> GetGoalSprite() const override;
    std::vector<NotificationDispatchInfo> SetupNotifications(const DynamicDelayNotificationData& data) override;

protected:
    void loadExistingData() override;
    void loadNewData() override;
    void registerForEvents() override;
    void registerForNotifications() override;
    void unregisterForEvents() override;
    void onTick() override;
    void onCollect(const std::shared_ptr<BlockModel>& piece, const std::string& animal) override;
    void onFeedback() override;
    void onWinLevel(const std::string& animal, int movesLeft) override;
    void onLoseLevel() override { LevelProgress = 0; }
    void onStartLevel(LevelLocation) override {
        LevelProgress = 0;
        NumCollected = GetCollected();
    }

private:
    using CollectionMode = MineBundle::CollectionMode;
    void onCombine(BlockTypes first, BlockTypes second);
    void onCreate(BlockTypes type, BlockColors color);
    bool Counts(CollectionMode mode) const;

    // Its day has passed. Free goods still wait until they are taken.
    bool IsOver() const { return IsTimeOver() && GetDiscount() < 1; }
    void Count();

    // What the level has brought is the player's.
    void AddLevel();
    std::string GoalName() const;
    MineConfig _config;
    const MineBundle* _bundle = nullptr;
};
