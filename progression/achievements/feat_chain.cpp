/*
 * Turns quest definitions into the tiers of a feat and picks the one tier of a chain that the
 * player sees. Neither tiers nor chains store a state: it is asked of the achievement service each
 * time, by the tier's id. A chain remembers just its current tier, so CheckProgress has to run
 * after states have changed.
 */
#include "progression/feat_chain.h"
#include "core/log/log.h"
#include "gs/data/data.h"
#include "services/achievement_service.h"
#include "services/service_manager.h"

using gs::data::Data;

// The order of the tests decides. A formula with both "event" and "wins" is an Event, and "wins"
// with "stats" counts as AnimalWins only without "global". What fits nowhere is a Collection.
static FeatType TypeOf(std::string_view formula) {
    auto contains = [&](const char* word) { return formula.find(word) != formula.npos; };
    if (contains("event")) return FeatType::Event;
    if (contains("login")) return FeatType::DailyLogin;
    if (contains("animal_lvl")) return FeatType::RankUps;
    if (contains("wins") && contains("stats") && !contains("global")) return FeatType::AnimalWins;
    return FeatType::Collection;
}

// Only the first requirement sets the type and the target. A definition without requirements still
// gives a tier, with the defaults DailyLogin and 1.
std::shared_ptr<FeatTier> FeatTier::GenerateFeatTier(const std::string& achievementId,
                                                     const gs::data::Dictionary& questData) {
    auto icon = Data::Opt<std::string>(questData, "icon");
    if (achievementId.empty() || icon.empty()) return nullptr;
    if (!Data::Has<int>(questData, "order")) Log::Debug("FeatTier", "No order id for quest: " + achievementId);
    if (!Data::Has<std::string>(questData, "chain")) Log::Debug("FeatTier", "No chain id for quest: " + achievementId);
    auto tier = std::make_shared<FeatTier>();
    tier->AchievementId = achievementId;
    tier->Order = Data::Opt<int>(questData, "order");
    tier->Icon = icon;
    tier->ChainId = Data::Opt<std::string>(questData, "chain", achievementId);
    tier->Name = Data::Opt<std::string>(questData, "name", achievementId);
    tier->TargetId = Data::Opt<std::string>(questData, "target");
    AchievementData data(achievementId, questData);
    for (auto& reward : data.GetRewards()) tier->Rewards.push_back(reward.Item());
    auto requirements = data.GetRequirements();
    if (requirements.empty()) return tier;
    tier->FeatType = TypeOf(requirements.front().Evaluation);
    // A target of 0 or less becomes 1, so the bar has something to fill.
    tier->ProgressTarget = std::max(requirements.front().Target, 1);
    return tier;
}

FeatChain::FeatChain(std::vector<std::shared_ptr<FeatTier>> featTiers) : _featTiers(std::move(featTiers)) {
    // Tiers of equal order stay as they came: 2, 0, 0 becomes 0, 0, 2 with the two zeros in their
    // old order.
    std::ranges::stable_sort(_featTiers, {}, [](auto& tier) { return tier->Order; });
    CheckProgress();
}

void FeatChain::CheckProgress() {
    using enum AchievementState;
    _current = nullptr;
    // Stops at the first tier that can be worked on or claimed, and otherwise keeps the last one
    // that was paid. Granted, granted, in progress gives the third; granted, locked gives the
    // first; all locked gives none.
    for (auto& tier : _featTiers) {
        auto state = AchievementExtensions::GetState(tier);
        if (state == RewardsGranted) _current = tier;
        if (state != Available && state != InProgress && state != Completed) continue;
        _current = tier;
        return;
    }
}

AchievementState AchievementExtensions::GetState(const std::shared_ptr<FeatTier>& tier) {
    return tier ? ServiceManager::Achievement().GetAchievementState(tier->AchievementId) : AchievementState::Locked;
}
void AchievementExtensions::Collect(const std::shared_ptr<FeatTier>& tier) {
    if (tier) ServiceManager::Achievement().CollectAchievement(tier->AchievementId);
}
// Takes the first requirement, the same one that ProgressTarget comes from. With a target of 10, a
// completed feat measured at 0 answers 10 and one at 12 answers 12. Before completion the measured
// number is passed on unchanged.
int AchievementExtensions::Progress(const std::shared_ptr<FeatTier>& tier) {
    if (!tier) return 0;
    auto all = ServiceManager::Achievement().GetProgress(tier->AchievementId);
    int progress = all.empty() ? 0 : all.front().Progress, target = tier->ProgressTarget;
    auto state = GetState(tier);
    bool isReached = state == AchievementState::Completed || state == AchievementState::RewardsGranted;
    return isReached ? std::max(progress, target) : progress;
}
