/*
 * Keeps track of which levels fill the chest and what each pays. Progress is stored per level in
 * the player's state under one common key, so it can be read for one level or searched across
 * them. The milestones from the configuration must be sorted by level, since the lookups take the
 * first as the lowest.
 */
#include "app/rewards/spirit_chest.h"
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "engine/base/registry.h"
#include "gs/data/convert.h"

using Progress = SpiritChestConfig::SpiritChestProgress;
static constexpr auto MILESTONES = "main.events.spirit_chest.milestones";
static constexpr auto POOL = "main.events.spirit_chest.pool";

void SpiritChestMilestone::Describe(engine::Fields& fields) { ENGINE_FIELDS(Level, RewardOverride, Rewards); }

void SpiritChestConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Enabled, DefaultLevelIncrement, ForceFTUE, Milestones, RewardPool);
}

static const SpiritChestConfig& Config() {
    // Without the section an empty configuration stands in: it is disabled, so the chest neither
    // shows nor explains itself.
    static const SpiritChestConfig none;
    auto& section = GameConfig::instance().SpiritChest;
    return section ? *section : none;
}

Progress SpiritChestConfig::GetProgress(int level) {
    return Progress(PlayerState::GetInt(StateKey(MILESTONES, level)));
}

void SpiritChestConfig::SetProgress(int level, Progress progress) {
    // From Started only Completed is accepted; a repeated Started or a jump to Collected changes
    // nothing.
    if (int(progress) == int(GetProgress(level)) + 1) PlayerState::SetValue(StateKey(MILESTONES, level), int(progress));
}

std::vector<int> SpiritChestConfig::GetMilestones(Progress progress) {
    std::vector<int> levels;
    auto stored = PlayerState::GetValue(MILESTONES).AsDictionary();
    if (!stored) return levels;
    for (auto [key, value] : stored) {
        auto level = gs::data::TryConvert<int>(gs::data::Value(key));
        // Goes through stored levels only, so a level that was never written is missing even when
        // None is asked for.
        if (level && gs::data::TryConvert<int>(value).value_or(0) == int(progress)) levels.push_back(*level);
    }
    return levels;
}

int SpiritChestConfig::GetNextMilestone(int currentLevel) {
    auto& config = Config();
    auto above = std::ranges::find_if(config.Milestones, [=](auto& each) { return each.Level > currentLevel; });
    bool isBeforeFirst = above == config.Milestones.begin();
    if (isBeforeFirst && above != config.Milestones.end()) return above->Level;
    int step = std::max(config.DefaultLevelIncrement, 1);
    int last = isBeforeFirst ? 0 : std::prev(above)->Level;
    // Counts whole steps from the last configured level. With milestones 10 and 23 and a step of
    // 5, level 12 gives 15; level 21 gives 25, which the next milestone cuts to 23.
    int next = last + (currentLevel - last) / step * step + step;
    return above == config.Milestones.end() ? next : std::min(next, above->Level);
}

bool SpiritChestConfig::IsShowable() {
    auto& config = Config();
    return config.Enabled && !config.Milestones.empty() &&
           PlayerState::CurrentLevel() >= config.Milestones.front().Level &&
           (GetNextMilestone(PlayerState::CurrentLevel()) <= GameConfig::MaxPlayableLevel() ||
            !GetMilestones(SpiritChestProgress::Completed).empty());
}

bool SpiritChestConfig::IsFirstLevel(int level) {
    auto& config = Config();
    return config.Enabled && config.ForceFTUE && !config.Milestones.empty() && level == config.Milestones.front().Level;
}

std::vector<SerializedRedeemableItem> SpiritChestConfig::DrawRewards(int level) {
    auto& config = Config();
    for (auto& milestone : config.Milestones)
        if (milestone.Level == level && milestone.RewardOverride) return milestone.Rewards;
    // The :: is needed because the member RewardPool hides the class here. The draw also starts a
    // cooldown in the player's state.
    return ::RewardPool(config.RewardPool, POOL).SelectRewards(1);
}
