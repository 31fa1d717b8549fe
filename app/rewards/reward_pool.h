#pragma once
#include "core/records/rewards.h"
#include <cstdint>

// A reward of a pool, as the configuration writes it.
struct PooledReward {
    SerializedRedeemableItem reward;

    // How often it is drawn, compared with the others.
    int ratio = 0;

    // Seconds for which it isn't drawn again.
    std::int64_t cooldown = 0;

    void Describe(engine::Fields& fields);
};

// Draws rewards by chance. What was drawn rests for a while; the player's state remembers until when.
//     auto picks = RewardPool(config.RewardPool, "main.events.calendar.pool").SelectRewards(1);
// What the player can't use yet, or has for good, isn't drawn.
class RewardPool {
public:
    RewardPool(const std::vector<PooledReward>& rewards, std::string playerStateKey);

    // Fewer than asked for, when there is nothing left that could be drawn. If all of them rest, all begin anew.
    std::vector<SerializedRedeemableItem> SelectRewards(int numPicks) const;

    std::vector<const PooledReward*> GetAvailableRewards() const;

    // False for an empty one: without an amount, not known to this version of the game, or owned for good already.
    static bool IsPresent(const SerializedRedeemableItem& reward);

    // None where no ratio is above 0.
    static const PooledReward* SelectRandomReward(const std::vector<const PooledReward*>& rewards);

private:
    std::string KeyOf(const PooledReward& reward) const;
    bool IsOnCooldown(const PooledReward& reward) const;
    void SetOnCooldown(const PooledReward& reward) const;
    void ClearCooldowns() const;
    const std::vector<PooledReward>& _rewards;
    std::string _playerStateKey;
};

// Rewards under a name, for others to refer to.
struct RewardContainer {
    std::string Name;
    int DurationSeconds = 0;
    std::vector<SerializedRedeemableItem> Items;
    void Describe(engine::Fields& fields);

    // From the game's configuration. None when there is no such name.
    static const RewardContainer* GetReward(std::string_view name);
};
