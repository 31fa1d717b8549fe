#pragma once
#include "app/store/offers/contextual_bundle_offer.h"
#include "core/records/config.h"
#include "core/records/prices.h"
#include <optional>

class CurrentLevel;

// How the game helps players who are stuck in a level.

// Power that the meter of an animal begins with.
struct UnstuckerRoarburstReward {
    // The animal's.
    std::string Name;

    int RoarburstReward = 0;

    // -1 is none.
    int ExtraReward = -1;

    int GetRewardAmount() const { return RoarburstReward + (ExtraReward == -1 ? 0 : ExtraReward); }
    void Describe(engine::Fields& fields);
};

struct UnstuckerTier {
    // "Tier 1" and so on.
    std::string Name;

    int ExtraMoves = 0;
    std::shared_ptr<engine::Picture> ExtraMovesIcon;
    std::vector<UnstuckerRoarburstReward> RoarburstRewards;

    // Null when there is nothing for that animal.
    const UnstuckerRoarburstReward* GetReward(std::string_view animalName) const;

    void Describe(engine::Fields& fields);
};

// What players get who lose again and again: one tier more after each few losses.
class UnstuckerConfig : public CorvaneConfig {
public:
    // None without content/UnstuckerConfig.record.
    static engine::Ref<UnstuckerConfig> instance();
    void Describe(engine::Fields& fields) override;

    const UnstuckerTier* GetUnstuckerTier(int tier) const;

    int MaxUnstuckerTier = 3, FailsUntilUnstucker = 3;
    std::vector<UnstuckerTier> UnstuckerTierStats;
};

// What more moves cost: the section "DesperationTiers" of the game's configuration.
struct DesperationTiersConfig {
    bool Active = false;

    // The first purchase in a level costs what suits the player's coins.
    bool DynamicFirstTier = false;

    // With so many coins the cost is low or high.
    int PrefailLowLimit = 16, PrefailUpperLimit = 400;
    int AboveUpperLimit = 21, BelowLowerLimit = 16;

    // The highest completed level from which on it counts.
    int LevelReq = 15;

    // The offers, one after the other.
    std::vector<InventoryExchange> Rewards;

    void Describe(engine::Fields& fields);
};

class DesperationManager {
public:
    // How often moves were bought in this level.
    static int MoreMovesCount() { return *_moreMovesCount; }
    static void SetMoreMovesCount(int count) { *_moreMovesCount = count; }

    // A new board begins without any.
    static void Reset() { SetMoreMovesCount(0); }

    static bool IsActive();

    // The present offer; the last one stays. Null without any.
    static const InventoryExchange* GetDesperationTier();

    static bool UseDynamicCost();

    // 0 between both limits.
    static int GetDynamicCost();

private:
    static inline constinit engine::Global<int> _moreMovesCount;
};

// Offers for players who have no moves left: the section "OutOfMovesOffers".
struct OutOfMovesOfferConfig {
    bool Enabled = false;

    // The highest completed level from which on there are offers, and the losses in a row that they wait for.
    int minLevelEnabled = 0, MinConsecutiveLosses = 2;

    std::vector<ContextualBundleOffer> Offers;

    bool CanShowOffer() const;

    // The one that suits the player best. Null without any.
    const ContextualBundleOffer* SelectOffer() const;

    void Describe(engine::Fields& fields);
};

// Reminds players before a level of the boosters that they own.
struct PregameBoosterReminderConfig {
    bool Enabled = false;
    int StartAtLevel = 0, AttemptCount = 0, MinBoosterCount = 0;
    static bool IsReminderReady(const CurrentLevel* level, PregameItemType boosterType);
    void Describe(engine::Fields& fields);
};

// The same in a main level after StartAtLevel, when much is left to do and few moves remain.
struct InGameBoosterReminderConfig {
    bool Enabled = false;
    int StartAtLevel = 0;

    // From 0 to 100.
    float PercentGoalRemaining = 0;

    int MovesLeft = 0, MinBoosterCount = 0;
    static bool IsReminderReady(BoosterType boosterType);
    void Describe(engine::Fields& fields);
};

// The section "BoosterReminders".
struct BoosterReminderConfig {
    PregameBoosterReminderConfig PregameBoosters;
    InGameBoosterReminderConfig InGameBoosters;
    void Describe(engine::Fields& fields);
};
