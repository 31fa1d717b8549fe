/*
 * Works out and pays what a won level earns. PayWin sets CoinsWon anew from the level's own
 * rewards, and PayBoard adds what was left on the board, so PayWin has to come first. Both use
 * Pay, which redeems a list and answers its coins, and PayFound, which empties the counter of
 * coins found during play.
 */
#include "board/screens/level_reward_util.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "app/store/reward_kinds.h"
#include <optional>

using enum LevelRewardData::LevelRewardType;

LevelRewardUtil::Rewards LevelRewardUtil::GetFanfareRewards(const PostGameInfo& info) {
    Rewards earned;
    auto& config = GameConfig::instance().LevelRewardConfig;
    if (!config) return earned;
    // Walks the enum by value, so a kind is paid only if it lies between Moves and Roarburst.
    for (int i = int(PostGameBoardTrackingType::Moves); i <= int(PostGameBoardTrackingType::Roarburst); i++) {
        auto kind = PostGameBoardTrackingType(i);
        int count = info.GetBoardMetricFromType(kind);
        std::optional<LevelRewardData> last;
        for (auto& reward : config->FanfareRewards) {
            if (reward.FanfareType != kind) continue;
            // With 7 things left, a limit of 5 and an amount of 10, the reward is 50. If several
            // entries fit one kind, the last one counts, and the limits of those before it still
            // apply.
            count = std::min(count, reward.MaxReceived);
            last = reward;
            last->Amount = reward.Amount * count;
        }
        // A count of 0 makes an amount of 0, which is left out.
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

// Answers the coins among them.
static int Pay(const LevelRewardUtil::Rewards& rewards, std::string_view reason) {
    LevelRewardUtil::RedeemRewards(rewards, reason);
    // Combined first, so that coins from several entries are counted together: 50 and 20 answer
    // 70.
    auto all = LevelRewardUtil::CombineRewards(rewards, {});
    auto coins = std::ranges::find(all, Coins, &LevelRewardData::Type);
    return coins == all.end() ? 0 : std::max(coins->Amount, 0);
}

// Coins from the pieces. More may come while the board settles.
static int PayFound() {
    // Emptied as it is read, so PayBoard adds only the coins that came after PayWin.
    int found = std::exchange(GameManager->CoinsEarnedInLevel, 0);
    if (found > 0) PlayerState::AddCoinCurrency(found, false);
    return found;
}

void LevelRewardUtil::PayWin() {
    auto& info = GameManager->PostGameInfo;
    auto& config = GameConfig::instance().LevelRewardConfig;
    // Reset before the config is tested, so the count of an earlier level doesn't stay when
    // rewards are switched off.
    info.CoinsWon = 0;
    if (!config || !config->Enabled) return;
    info.CoinsWon = Pay(LevelRewardConfig::GetRewardsForLevel(info.levelName), "LevelWinReward") + PayFound();
}

void LevelRewardUtil::PayBoard() {
    auto& level = GameManager->CurrentLevel;
    auto& config = GameConfig::instance().LevelRewardConfig;
    // The flag is set before the config is tested, so the first call uses up the board's one
    // payment even when rewards are switched off.
    if (!level || std::exchange(level->IsBoardPaid, true) || !config || !config->Enabled) return;
    auto& info = GameManager->PostGameInfo;
    info.CoinsWon += Pay(GetFanfareRewards(info), "GameboardReward") + PayFound();
    // The feast takes a while, and nobody will pay again.
    PlayerState::UpdateServer();
}

LevelRewardUtil::Rewards LevelRewardUtil::CombineRewards(const Rewards& listA, const Rewards& listB) {
    Rewards all;
    for (auto* list : {&listA, &listB})
        for (auto& reward : *list) {
            // Only the type is compared. The amounts add up in the new list, whose entry keeps the
            // other fields of the first reward of its type, and the lists passed in stay
            // unchanged.
            auto same = std::ranges::find(all, reward.Type, &LevelRewardData::Type);
            if (same == all.end())
                all.push_back(reward);
            else
                same->Amount += reward.Amount;
        }
    return all;
}
