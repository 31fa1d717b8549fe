/*
 * Describes the fields of both kinds of booster and handles the unlocking of those for the time
 * before a level. tryGiveOneTimeAward asks IsUnlocked and then hands over to GiveOneTimeAward,
 * which keeps a mark for each kind in the player's state, so it can be called again without giving
 * twice.
 */
#include "app/store/booster_definitions.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/state_keys.h"
#include "engine/base/registry.h"

void BoosterDefinition::Describe(engine::Fields& fields) {
    fields("_type", Type);
    fields("_unlockAtLevel", UnlockAtLevel);
    fields("_oneTimeAward", OneTimeAward);
}

void PregameBoosterDefinition::Describe(engine::Fields& fields) { ENGINE_FIELDS(Type, UnlockLevel, OneTimeReward); }

// The result points into the configuration's own list, so it must not outlive that list. If a kind
// is listed twice, the first entry counts.
const PregameBoosterDefinition* PregameBoosterDefinition::GetBooster(PregameItemType type) {
    auto& boosters = GameConfig::instance().PregameBoosters;
    auto found = std::ranges::find(boosters, type, &PregameBoosterDefinition::Type);
    return found == boosters.end() ? nullptr : &*found;
}

bool PregameBoosterDefinition::IsUnlocked() const {
    // A kind with UnlockLevel 10 is open from CurrentLevel 9 on. The test for 0 is needed because
    // a level of -1 would otherwise pass for everybody.
    return GameManager->IsTestBoard || (UnlockLevel >= 0 && PlayerState::CurrentLevel() >= UnlockLevel - 1);
}

void PregameBoosterDefinition::tryGiveOneTimeAward() const {
    if (IsUnlocked()) PlayerState::GiveOneTimeAward(engine::NameOf(Type), OneTimeReward);
}

void PlayerState::GiveOneTimeAward(std::string_view kind, const SerializedRedeemableItem& award) {
    auto key = StateKey(GameConst::PLAYER_ONE_TIME_AWARD_PREFIX, kind);
    if (!HasState() || HasValue(key)) return;
    auto reward = RedeemableItem::Create(award);
    // An entry that can't be read names no award, and takes that of its kind from nobody. One that only a later version
    // of the game can give waits for that.
    if (!reward->HasGiver()) return;
    // The mark is set before the bonus is added, so whatever the bonus sets off already finds the
    // award as given.
    SetValue(key, 1);
    AddGameBonus(reward, key, false);
}
