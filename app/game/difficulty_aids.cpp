/*
 * Decides when a player who struggles is offered help, what it is and what it costs. The limits
 * come from sections of the configuration and are held against the player's progress, attempts,
 * coins, stock of boosters and the board in play. The questions about reminders first make sure
 * that level, section and switch are there and answer false otherwise, while the lookups of tiers
 * and offers return null when they find nothing.
 */
#include "app/game/difficulty_aids.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "app/store/inventory_boosters.h"
#include "app/store/offers/player_behavior.h"
#include "app/store/player_currency.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/rules/areas/goals.h"
#include "board/rules/board_model.h"
#include "core/constants/state_keys.h"
#include "engine/base/text.h"
#include "engine/render/picture.h"

static const engine::Register<UnstuckerConfig> unstuckerConfig("UnstuckerConfig");

void UnstuckerRoarburstReward::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, RoarburstReward, ExtraReward); }
void UnstuckerTier::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, ExtraMoves, ExtraMovesIcon, RoarburstRewards);
}
void UnstuckerConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(MaxUnstuckerTier, FailsUntilUnstucker, UnstuckerTierStats);
}
void DesperationTiersConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Active, DynamicFirstTier, PrefailLowLimit, PrefailUpperLimit, AboveUpperLimit, BelowLowerLimit,
                  LevelReq, Rewards);
}
void OutOfMovesOfferConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Enabled, minLevelEnabled, MinConsecutiveLosses, Offers);
}
void PregameBoosterReminderConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Enabled, StartAtLevel, AttemptCount, MinBoosterCount);
}
void InGameBoosterReminderConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Enabled, StartAtLevel, PercentGoalRemaining, MovesLeft, MinBoosterCount);
}
void BoosterReminderConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(PregameBoosters, InGameBoosters); }

engine::Ref<UnstuckerConfig> UnstuckerConfig::instance() { return Shipped<UnstuckerConfig>("UnstuckerConfig"); }

// Tiers are found by their exact name, not by their place in the list: tier 2 looks for "Tier 2".
// The pointer leads into this configuration.
const UnstuckerTier* UnstuckerConfig::GetUnstuckerTier(int tier) const {
    auto found = std::ranges::find(UnstuckerTierStats, "Tier " + std::to_string(tier), &UnstuckerTier::Name);
    return found == UnstuckerTierStats.end() ? nullptr : &*found;
}
// Upper and lower case don't matter, so "Fox" finds "fox". Of several matching entries the first
// one wins.
const UnstuckerRoarburstReward* UnstuckerTier::GetReward(std::string_view animalName) const {
    for (auto& reward : RoarburstRewards)
        if (engine::ToLower(reward.Name) == engine::ToLower(animalName)) return &reward;
    return nullptr;
}

// Needs the section to exist, as it is dereferenced without a test.
static DesperationTiersConfig& Tiers() { return *GameConfig::instance().DesperationTiers; }
bool DesperationManager::IsActive() { return Tiers().Active && PlayerState::MaxLevelCompleted() >= Tiers().LevelReq; }
const InventoryExchange* DesperationManager::GetDesperationTier() {
    auto& rewards = Tiers().Rewards;
    // The last reward repeats once the count runs past the list: with three rewards, counts 0, 1,
    // 2 and 5 pick the places 0, 1, 2 and 2. The test for an empty list must come first, because
    // size() - 1 would wrap around.
    return rewards.empty() ? nullptr : &rewards[std::min(std::size_t(MoreMovesCount()), rewards.size() - 1)];
}
bool DesperationManager::UseDynamicCost() { return Tiers().DynamicFirstTier && MoreMovesCount() == 0; }
// Both limits belong to the outer ranges. With limits of 100 and 500, a player with 100 coins gets
// BelowLowerLimit, one with 500 gets AboveUpperLimit, and one with 300 gets 0.
int DesperationManager::GetDynamicCost() {
    int coins = PlayerState::GetCoinCurrency();
    if (coins <= Tiers().PrefailLowLimit) return Tiers().BelowLowerLimit;
    return coins >= Tiers().PrefailUpperLimit ? Tiers().AboveUpperLimit : 0;
}

bool OutOfMovesOfferConfig::CanShowOffer() const {
    return Enabled && PlayerState::GetInt(GameConst::CONSECUTIVE_LOSSES) >= MinConsecutiveLosses &&
           PlayerState::MaxLevelCompleted() >= minLevelEnabled;
}
const ContextualBundleOffer* OutOfMovesOfferConfig::SelectOffer() const {
    // Sorting works on pointers, so the offers stay in their configured order and the result leads
    // into Offers.
    std::vector<const ContextualBundleOffer*> offers;
    for (auto& offer : Offers) offers.push_back(&offer);
    auto sorted = PlayerBehaviorUtil::CalculateAndSortByPriority(offers, "oom");
    return sorted.empty() ? nullptr : sorted[0];
}

bool PregameBoosterReminderConfig::IsReminderReady(const CurrentLevel* level, PregameItemType boosterType) {
    auto& section = GameConfig::instance().BoosterReminders;
    if (!level || !section || !section->PregameBoosters.Enabled) return false;
    auto& config = section->PregameBoosters;
    // Main levels only, with the first one included: if StartAtLevel is 20, level 20 passes and
    // level 19 doesn't.
    if (level->LevelLocation != LevelLocation::MAIN || level->Num < config.StartAtLevel) return false;
    auto record = PlayerState::GetLevelRecord(level->Name());
    // A level without a record was never attempted, so there is nothing to remind of. Someone with
    // too few of this booster isn't reminded either.
    return record && record->Attempts >= config.AttemptCount &&
           InventoryManager::GetPregameBoosters(boosterType) >= config.MinBoosterCount;
}

bool InGameBoosterReminderConfig::IsReminderReady(BoosterType boosterType) {
    auto& section = GameConfig::instance().BoosterReminders;
    auto& level = GameManager->CurrentLevel;
    auto* play = BoardUtil::InGameModel();
    // Tests the whole way down to the board model before the lines below use it. Outside of a
    // level there may be none, and the answer is false.
    if (!level || !section || !section->InGameBoosters.Enabled || !play || !play->MyBoardModel) return false;
    auto& config = section->InGameBoosters;
    if (level->LevelLocation == LevelLocation::MAIN && level->Num <= config.StartAtLevel) return false;
    // Much of the goal must be open while few moves are left. With limits of 30 and 5, a board at
    // 40 with 4 moves left brings the reminder, but one at 20 with 4 moves, or at 40 with 6,
    // doesn't.
    return InventoryManager::GetPowerups(boosterType) >= config.MinBoosterCount &&
           play->MyBoardModel->Goals.GetPercentGoalRemaining() >= config.PercentGoalRemaining &&
           play->MyMovesModel->MovesLeft() <= config.MovesLeft;
}
