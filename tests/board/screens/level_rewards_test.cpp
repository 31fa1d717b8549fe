/*
 * Checks how leftovers on the board are turned into rewards, how rewards are merged by type and
 * how they are paid out.
 */
#include "app/game/post_game_info.h"
#include "app/store/player_currency.h"
#include "board/screens/level_reward_util.h"
#include "gs/data/json.h"
#include "tests/support/player_test.h"

namespace {

class LevelRewardUtilTest : public PlayerTest {
protected:
    // Each reward ends with a space, so expected texts do too, and no rewards give an empty text.
    static std::string Text(const LevelRewardUtil::Rewards& rewards) {
        std::string text;
        for (auto& reward : rewards)
            text += std::to_string(reward.Amount) + " " + std::string(engine::NameOf(reward.Type)) + " ";
        return text;
    }
};

// The caps of one kind add up, and its last entry pays.
TEST_F(LevelRewardUtilTest, WhatIsLeftOnTheBoardPays) {
    client->ReceiveConfig(gs::data::JSON::Parse<gs::data::Dictionary>(R"({"LevelRewardConfig": {"FanfareRewards": [
        {"Amount": 2, "FanfareType": "Moves", "MaxReceived": 5},
        {"Amount": 9, "FanfareType": "BombBreaker", "MaxReceived": 10},
        {"Amount": 3, "FanfareType": "BombBreaker", "MaxReceived": 3, "Type": "Boosters"}]}})"));
    PostGameInfo info;
    EXPECT_EQ(Text(LevelRewardUtil::GetFanfareRewards(info)), "");
    // Seven moves count only up to MaxReceived, so 5 times 2 makes 10. An entry without a Type
    // pays Coins.
    info.MovesRemaining = 7;
    info.BombBreakersLeft = 4;
    EXPECT_EQ(Text(LevelRewardUtil::GetFanfareRewards(info)), "10 Coins 9 Boosters ");
    // A negative count gives no entry at all, rather than one of zero or less.
    info.MovesRemaining = -1;
    EXPECT_EQ(Text(LevelRewardUtil::GetFanfareRewards(info)), "9 Boosters ");
}

TEST_F(LevelRewardUtilTest, RewardsOfOneTypeAreOne) {
    using enum LevelRewardData::LevelRewardType;
    // The 50 and 20 coins of the two lists become one entry of 70.
    auto all = LevelRewardUtil::CombineRewards({{50, Coins}, {1, Boosters}}, {{20, Coins}});
    EXPECT_EQ(Text(all), "70 Coins 1 Boosters ");
    int before = PlayerState::GetCoinCurrency();
    LogLines log;
    LevelRewardUtil::RedeemRewards({{5, Gems}, {7, Coins}}, "LevelWinReward");
    EXPECT_EQ(PlayerState::GetCoinCurrency(), before + 7);
    // Gems are not paid but logged, and the coins listed after them still arrive.
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Null item found in: LevelWinReward"});
}
}
