#pragma once
#include "app/config/events/catwalk_config.h"
#include "core/constants/tutorials.h"
#include "events/shops/base_collection_event.h"
#include "services/live_events.h"

class RedeemableItem;

// For some days a month, pieces on the board carry a ball of yarn. Those of won levels lead stage by stage along a
// catwalk, at whose end the player opens a crate with clothes of the present fashion. An animal that wears what is in
// vogue brings some more. What is left when the time is over can be bought for a while.
class CatwalkEvent : public BaseCollectionEvent, public ICatwalkEvent {
public:
    static constexpr auto LINE_KEY = ".line", CATWALK_KEY = ".cw", LASTCHANCE_KEY = ".lastchance",
                          FIRST_LINE = "fashion_name_1", NOTIFICATION_LINK_CONTEXT = "event/fashion",
                          FEATURE = GameConst::TUT_FEATURE_FS_EVENT;

    // Also while it is closed. None where the configuration has no catwalk.
    static engine::Ref<CatwalkEvent> instance();
    std::string Name() const override;

    void SetConfig(const CatwalkEventConfig& config);
    const CatwalkEventConfig& Config() const { return _config; }

    // The present fashion, and the present catwalk of it. Null while there is none.
    const FashionLine* Line() const { return _fashionLine; }
    const Catwalk* GetCatwalk() const;
    bool IsCatwalkComplete() const override;

    // ------------------------------------------------------------------ Stages
    // Where somebody with so many pieces stands: the number of the stage, how many pieces of it there are, how many it
    // needs, and that as a share. Beyond the last stage all of them are 0.
    int GetTierIndex(int collected) const { return PlaceOf(collected).index; }
    int GetTierNumerator(int collected) const { return PlaceOf(collected).numerator; }
    int GetTierDenominator(int collected) const { return PlaceOf(collected).denominator; }
    float GetFillForCollected(int collected) const;

    int GetTierDenominatorForIndex(int index) const;

    // A stage more than the player has seen.
    bool IsProgressMade() const override;
    int GetLastCollected() const { return _lastCollected; }
    void SyncLastCollected() { _lastCollected = NumCollected; }

    // What the clothes have added in the present level.
    int NumBonus = 0;

    // ------------------------------------------------------------------ The board
    // So many pieces carry one since the level began. What begins with one isn't among them.
    int OnBoard = 0;

    int GetMaxOnBoardStarting() const;
    float GetSpawnRateStarting() const;
    int GetMaxOnBoard() const;
    float GetSpawnRate() const;
    bool CanSpawnBahBahPiece() const;

    // ------------------------------------------------------------------ Rewards
    using Rewards = std::vector<std::shared_ptr<RedeemableItem>>;

    // Those that the player hasn't got, in this window or before.
    Rewards GetAvailableRewards() const;
    bool GetRewardCollected(std::string_view id) const;

    // The player gets it for the present catwalk, and the next one begins. After the last one the event is over, as
    // it is when nothing is left to give: then the reward is none.
    void CollectReward(const std::shared_ptr<RedeemableItem>& item);

    // What is left is sold, after the time of the event.
    bool IsActiveLastChance() const { return LastChanceTimeLeft() > 0; }
    std::int64_t LastChanceTimeLeft() const;
    void SetLastChanceComplete() { _lastChanceEndTime = -1; }

    // What the player's favourite wears. None without clothes.
    std::shared_ptr<engine::Picture> GetTrendIcon() const;

    // Whether a fashion was ever found again after a start.
    static bool GetLineLoaded(std::string_view lineName);

    std::string EventKey() const override { return "fs_event"; }
    OzmEvent<>& EventStatusChanged() const override;
    void Tapped() override;
    bool IsEnabled() const override;
    bool IsActive() const override;
    void End() override;
    bool IsGoalReached() const override { return IsCatwalkComplete(); }
    bool CanCollectReward() const override { return IsActive() && IsCatwalkComplete(); }
    std::shared_ptr<engine::Picture> GetGoalSprite() const override;
    std::vector<NotificationDispatchInfo> SetupNotifications(const DynamicDelayNotificationData& data) override;

protected:
    void loadExistingData() override;
    void loadNewData() override;
    void registerForNotifications() override;
    void onTick() override;
    void onCollect(const std::shared_ptr<BlockModel>& piece, const std::string& animal) override;
    void onFeedback() override;
    void onWinLevel(const std::string& animal, int movesLeft) override;
    void onLoseLevel() override;
    void onStartLevel(LevelLocation location) override;

private:
    // All 0 without a catwalk.
    struct Place {
        int index = 0, numerator = 0, denominator = 0;
        bool isBeyond = false;
    };
    Place PlaceOf(int collected) const;

    // Whether the next run would have anything to win.
    bool HasFashionLeft() const;
    const FashionLine* selectFashionLine() const;
    bool IsInVogue(const std::string& animal) const;

    // Counts what the present level has brought so far.
    void AddLevel(const std::string& animal);
    bool canOfferLastChance() const;

    // Its days have passed. A crate that was earned still waits until it is opened.
    bool IsOver() const { return IsTimeOver() && !IsCatwalkComplete(); }
    void offerLastChance();

    CatwalkEventConfig _config;
    const FashionLine* _fashionLine = nullptr;

    // What the player has seen of the way: all that there was when the present level began.
    int _lastCollected = 0;

    // In seconds since 1970. -1 while nothing is sold.
    std::int64_t _lastChanceEndTime = -1;
};
