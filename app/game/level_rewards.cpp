/*
 * Works out which rewards a level pays and which picture each of them has. GetRewardsForLevel
 * starts from the default rewards, raises their coins by difficulty and then lets an override for
 * the named level replace the list. The Describe methods name the fields of the configuration.
 */
#include "app/game/level_rewards.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "engine/render/picture.h"

using enum LevelRewardData::LevelRewardType;

void LevelRewardData::Describe(engine::Fields& fields) { ENGINE_FIELDS(Amount, Type, BoosterSubType); }
void FanfareRewardData::Describe(engine::Fields& fields) {
    LevelRewardData::Describe(fields);
    ENGINE_FIELDS(FanfareType, MaxReceived);
}
void LevelRewardOverride::Describe(engine::Fields& fields) { ENGINE_FIELDS(LevelName, Rewards); }
void LevelRewardConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Enabled, DefaultRewards, FanfareRewards, LevelRewardOverrides);
}

static std::string_view IconOf(BoosterType booster) {
    switch (booster) {
    case BoosterType::ROCKET: return "target_booster";
    case BoosterType::CROSS: return "square_powerup";
    case BoosterType::RAINBOW: return "rainbow_booster";
    case BoosterType::ROARBURST_METER: return "roarburst_booster";
    case BoosterType::SWAP_PIECE: return "swap_booster";
    case BoosterType::BOMB: return "bomb_booster";
    case BoosterType::NONE: break;
    }
    return {};
}
static std::string_view IconOf(const LevelRewardData& reward) {
    switch (reward.Type) {
    case Coins: return "goldCoin";
    case Gems: break;
    case Boosters: return IconOf(reward.BoosterSubType);
    case VOV: return "icn_miley";
    case FS: return "icn_bahbah";
    case FirstWin: return "icn_medals_gold";
    case LostLore: return "adventure_guide_story";
    }
    // An empty name means no picture, and GetIcon turns it into null instead of loading anything.
    return {};
}
std::shared_ptr<engine::Picture> LevelRewardData::GetIcon() const {
    auto icon = IconOf(*this);
    return icon.empty() ? nullptr : engine::Resources->Load<engine::Picture>("Pictures/Rewards/" + std::string(icon));
}

std::vector<LevelRewardData> LevelRewardConfig::GetRewardsForLevel(std::string_view levelName) {
    auto& config = GameConfig::instance().LevelRewardConfig;
    if (!config) return {};
    int factor = 1;
    if (CurrentLevel::IsLocationAndDifficulty(LevelLocation::MAIN, LevelDifficulty::HARD)) factor = 2;
    if (CurrentLevel::IsLocationAndDifficulty(LevelLocation::MAIN, LevelDifficulty::SUPERHARD)) factor = 3;
    // This is a copy, so the factor never touches the configuration. Default coins of 50 become
    // 100 with factor 2 and 150 with factor 3; other rewards keep their amounts.
    auto rewards = config->DefaultRewards;
    for (auto& reward : rewards)
        if (reward.Type == Coins) reward.Amount *= factor;
    // An override comes after the factor and replaces the whole list, so its coins aren't
    // multiplied. An empty one pays nothing, and of several with the same name the last counts.
    for (auto& level : config->LevelRewardOverrides)
        if (level.LevelName == levelName) rewards = level.Rewards;
    return rewards;
}
