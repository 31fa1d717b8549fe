#pragma once
#include "app/rewards/reward_pool.h"
#include "engine/base/enum.h"

// Reaching this level fills the chest.
struct SpiritChestMilestone {
    int Level = 0;

    // It pays its own rewards in place of one of the pool.
    bool RewardOverride = false;
    std::vector<SerializedRedeemableItem> Rewards;

    void Describe(engine::Fields& fields);
};

// The section "SpiritChest" of the game's configuration: a chest in the world that players fill by coming to certain
// levels of the main path. Beyond the configured ones there is another each few levels.
struct SpiritChestConfig {
    bool Enabled = false;

    // From one level to the next that is not configured.
    int DefaultLevelIncrement = 1;

    // Whoever comes to the first level must return to the world, where the chest explains itself.
    bool ForceFTUE = false;

    // By their levels.
    std::vector<SpiritChestMilestone> Milestones;

    std::vector<PooledReward> RewardPool;

    void Describe(engine::Fields& fields);

    // How far the player is with one of the levels: the chest names it, it was reached, and was paid.
    ENGINE_INNER_ENUM(SpiritChestProgress, None, Started, Completed, Collected)

    static SpiritChestProgress GetProgress(int level);

    // Goes on by one step. Other changes are ignored.
    static void SetProgress(int level, SpiritChestProgress progress);

    // All levels with that progress.
    static std::vector<int> GetMilestones(SpiritChestProgress progress);

    // The one above that level.
    static int GetNextMilestone(int currentLevel);

    // Whether the chest stands in the world. When no level is left that could fill it, it goes once it is empty.
    static bool IsShowable();

    // Whether the chest explains itself to whoever comes to that level.
    static bool IsFirstLevel(int level);

    // What the level pays. Each question draws anew from the pool.
    static std::vector<SerializedRedeemableItem> DrawRewards(int level);
};
