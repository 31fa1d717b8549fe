#pragma once
#include "core/constants/item_kinds.h"
#include "core/constants/level_kinds.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Fields;
class Picture;
}

struct LevelRewardData {
    // Stored as numbers: never change one.
    ENGINE_INNER_ENUM(LevelRewardType, Coins, Gems, Boosters, VOV, FS, FirstWin, LostLore)

    int Amount = 0;
    LevelRewardType Type = LevelRewardType::Coins;

    // Which booster, if it is one.
    BoosterType BoosterSubType = BoosterType::CROSS;

    void Describe(engine::Fields& fields);

    // None for a reward without a picture.
    std::shared_ptr<engine::Picture> GetIcon() const;
};

// So much for each of what was left on the board.
struct FanfareRewardData : LevelRewardData {
    PostGameBoardTrackingType FanfareType = PostGameBoardTrackingType::Moves;
    int MaxReceived = 0;
    void Describe(engine::Fields& fields);
};

struct LevelRewardOverride {
    std::string LevelName;
    std::vector<LevelRewardData> Rewards;
    void Describe(engine::Fields& fields);
};

// What a won level pays: the section "LevelRewardConfig" of the game's configuration.
struct LevelRewardConfig {
    bool Enabled = false;
    std::vector<LevelRewardData> DefaultRewards;

    // Counted while the moves that are left go off.
    std::vector<FanfareRewardData> FanfareRewards;

    std::vector<LevelRewardOverride> LevelRewardOverrides;

    // Hard main levels pay twice as many coins, and very hard ones three times. What a level has of its own counts as it
    // is.
    static std::vector<LevelRewardData> GetRewardsForLevel(std::string_view levelName);

    void Describe(engine::Fields& fields);
};
