/*
 * Reads achievements out of the dictionaries that define them. AchievementData keeps the raw map
 * and parses it anew on each call, so callers get their own lists and should hold on to them
 * rather than ask repeatedly.
 */
#include "app/rewards/achievement_data.h"
#include "app/store/redeemable_item.h"
#include "gs/data/data.h"

using gs::data::Data, gs::data::Dictionary;

// The number may stand under "value" or "amount", and "value" wins: {"type": "coins", "amount":
// 50} gives 50. With neither it is 0.
AchievementReward::AchievementReward(std::string_view id, const Dictionary& map)
    : RewardID(id), ItemId(Data::Opt<std::string>(map, "type")),
      Value(Data::Opt<int>(map, "value", Data::Opt<int>(map, "amount"))) {}

std::shared_ptr<RedeemableItem> AchievementReward::Item() const { return RedeemableItem::Create(ItemId, Value); }

std::string AchievementData::Unlock() const { return Data::Opt<std::string>(_map, "unlock.eval"); }

std::vector<AchievementRequirement> AchievementData::GetRequirements() const {
    std::vector<AchievementRequirement> requirements;
    // Without a "completion" section the loop runs over an empty dictionary, and the list is
    // empty.
    for (auto [id, value] : Data::Opt<Dictionary>(_map, "completion", Dictionary::New())) {
        auto map = value.AsDictionary();
        requirements.push_back({std::string(id), Data::Opt<int>(map, "target", 100),
                                Data::Opt<std::string>(map, "eval"), Data::Opt<std::string>(map, "label")});
    }
    return requirements;
}

std::vector<AchievementReward> AchievementData::GetRewards() const {
    std::vector<AchievementReward> rewards;
    // Rewards not chosen yet are dropped here, so the list can be shorter than the section.
    for (auto [id, value] : Data::Opt<Dictionary>(_map, "rewards", Dictionary::New()))
        if (AchievementReward reward(id, value.AsDictionary()); !reward.IsNone()) rewards.push_back(std::move(reward));
    return rewards;
}
