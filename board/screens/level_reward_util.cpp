#include "board/screens/level_reward_util.h"
#include "app/config/game_config.h"
#include "app/game/post_game_info.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "app/store/reward_kinds.h"
#include <optional>

using enum LevelRewardData::LevelRewardType;

LevelRewardUtil::Rewards LevelRewardUtil::GetFanfareRewards(const PostGameInfo& info) {
    Rewards earned;
    auto& config = GameConfig::instance().LevelRewardConfig;
    if (!config) return earned;
    for (int i = int(PostGameBoardTrackingType::Moves); i <= int(PostGameBoardTrackingType::Roarburst); i++) {
        auto kind = PostGameBoardTrackingType(i);
        int count = info.GetBoardMetricFromType(kind);
        std::optional<LevelRewardData> last;
        for (auto& reward : config->FanfareRewards) {
            if (reward.FanfareType != kind) continue;
            count = std::min(count, reward.MaxReceived);
            last = reward;
            last->Amount = reward.Amount * count;
        }
        if (last && last->Amount >= 1) earned.push_back(*last);
    }
    return earned;
}

std::shared_ptr<RedeemableItem> LevelRewardUtil::getRedeemableItem(const LevelRewardData& reward) {
    if (reward.Type == Boosters) return std::make_shared<BoosterItem>(reward.BoosterSubType, reward.Amount);
    if (reward.Type == Coins) return std::make_shared<CoinsItem>(reward.Amount);
    return nullptr;
}

void LevelRewardUtil::RedeemRewards(const Rewards& rewards, std::string_view reason) {
    PlayerState::Rewards items;
    for (auto& reward : rewards) items.push_back(getRedeemableItem(reward));
    PlayerState::AddGameBonus(items, reason, false);
}

int LevelRewardUtil::PayWin(const PostGameInfo& info, int coinsFound) {
    auto& config = GameConfig::instance().LevelRewardConfig;
    if (!config || !config->Enabled) return 0;
    auto level = LevelRewardConfig::GetRewardsForLevel(info.levelName);
    auto fanfare = GetFanfareRewards(info);
    RedeemRewards(level, "LevelWinReward");
    RedeemRewards(fanfare, "GameboardReward");
    if (coinsFound > 0) PlayerState::AddCoinCurrency(coinsFound, false);
    auto all = CombineRewards(level, fanfare);
    auto coins = std::ranges::find(all, Coins, &LevelRewardData::Type);
    return coins == all.end() || coins->Amount < 1 ? 0 : coins->Amount + coinsFound;
}

LevelRewardUtil::Rewards LevelRewardUtil::CombineRewards(const Rewards& listA, const Rewards& listB) {
    Rewards all;
    for (auto* list : {&listA, &listB})
        for (auto& reward : *list) {
            auto same = std::ranges::find(all, reward.Type, &LevelRewardData::Type);
            if (same == all.end())
                all.push_back(reward);
            else
                same->Amount += reward.Amount;
        }
    return all;
}
