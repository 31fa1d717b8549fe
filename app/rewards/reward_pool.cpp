/*
 * Draws rewards by weight from a configured list and notes in the player's state when each was
 * last drawn. SelectRewards drives the rest: it gathers what can be given and isn't resting, lets
 * chance pick one, starts that entry's rest and repeats. The rest begins with the draw, whether or
 * not the caller hands the reward out.
 */
#include "app/rewards/reward_pool.h"
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/redeemable_item.h"
#include "core/log/log.h"
#include "core/util/time.h"
#include "engine/base/random.h"
#include "engine/base/registry.h"
#include "gs/data/format.h"

void PooledReward::Describe(engine::Fields& fields) { ENGINE_FIELDS(reward, ratio, cooldown); }

void RewardContainer::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, DurationSeconds, Items); }

const RewardContainer* RewardContainer::GetReward(std::string_view name) {
    auto& all = GameConfig::instance().NamedRewards;
    auto found = std::ranges::find(all, name, &RewardContainer::Name);
    return found == all.end() ? nullptr : &*found;
}

// The pool keeps a reference to the list and hands out pointers into it, so the list must outlive
// both.
RewardPool::RewardPool(const std::vector<PooledReward>& rewards, std::string playerStateKey)
    : _rewards(rewards), _playerStateKey(std::move(playerStateKey)) {}

// Entries that are the same in all they say rest together.
std::string RewardPool::KeyOf(const PooledReward& entry) const {
    // The key is built from the entry's contents, not its position: reordering the list keeps the
    // rests, while a changed ratio or cooldown starts without one.
    auto id = gs::data::Format("{0}:{1}:{2}:{3}", entry.reward.Id, entry.reward.Count, entry.ratio, entry.cooldown);
    return StateKey(_playerStateKey, id, "last_used");
}

// A clock that was set back ends the rest.
bool RewardPool::IsOnCooldown(const PooledReward& entry) const {
    std::int64_t last = PlayerState::GetLong(KeyOf(entry)), now = CGUtil::GetUTCSeconds();
    // 0 means not drawn or cleared. Drawn at 100 with a cooldown of 60, an entry rests through 159
    // and is free at 160.
    return last != 0 && last <= now && now - last < entry.cooldown;
}
void RewardPool::SetOnCooldown(const PooledReward& entry) const {
    PlayerState::SetValue(KeyOf(entry), entry.cooldown ? CGUtil::GetUTCSeconds() : 0);
}
void RewardPool::ClearCooldowns() const {
    Log::Debug("RewardPool", "RewardPool: Clear cooldowns");
    for (auto& entry : _rewards) PlayerState::SetValue(KeyOf(entry), std::int64_t(0));
}

bool RewardPool::IsPresent(const SerializedRedeemableItem& reward) {
    auto item = RedeemableItem::Create(reward);
    return item->Amount() > 0 && item->HasGiver() && item->CanRedeem() && !item->IsOwned();
}

std::vector<const PooledReward*> RewardPool::GetAvailableRewards() const {
    std::vector<const PooledReward*> available;
    for (auto& entry : _rewards)
        if (IsPresent(entry.reward) && !IsOnCooldown(entry)) available.push_back(&entry);
    return available;
}

const PooledReward* RewardPool::SelectRandomReward(const std::vector<const PooledReward*>& rewards) {
    std::int64_t total = 0;
    for (auto* entry : rewards) total += std::max(entry->ratio, 0);
    if (total <= 0 || !std::in_range<int>(total)) return nullptr;
    int left = engine::Random->Range(0, int(total));
    // With ratios 3 and 1, a draw of 2 leaves -1 at the first entry, which wins; a 3 leaves 0
    // there and -1 at the second. Negative ratios count as 0.
    for (auto* entry : rewards) {
        left -= std::max(entry->ratio, 0);
        if (left < 0) return entry;
    }
    return nullptr;
}

std::vector<SerializedRedeemableItem> RewardPool::SelectRewards(int numPicks) const {
    std::vector<SerializedRedeemableItem> picks;
    bool isAnew = false;
    while (int(picks.size()) < numPicks) {
        auto available = GetAvailableRewards();
        if (available.empty()) {
            ClearCooldowns();
            // Two empty rounds in a row mean that clearing didn't help, so the loop ends. A pick
            // resets the flag, which lets a pool with a single resting entry fill three picks with
            // the same reward.
            if (std::exchange(isAnew, true)) break;
            continue;
        }
        auto* drawn = SelectRandomReward(available);
        if (!drawn) break;
        SetOnCooldown(*drawn);
        picks.push_back(drawn->reward);
        Log::Debug("RewardPool", "RewardPool: selected - {0}:{1}", drawn->reward.Id, drawn->reward.Count);
        isAnew = false;
    }
    return picks;
}
