/*
 * Keeps the player's coins and leaves in the player state and changes them on request. Coins lie
 * in two purses, bought and free, behind CoinCurrency, while leaves are a single number. Spending
 * and earning check the amount first, then move the balance together with a lifetime counter, and
 * raise the event of the balance after the writes. Refused spending changes no balance but still
 * raises that event; refused earning raises none.
 */
#include "app/store/player_currency.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/store/audit_logger.h"
#include "app/store/coin_currency.h"
#include "app/store/inventory_boosters.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/numbers.h"
#include "services/service_manager.h"

static void Warn(std::string_view text) { Log::Warning("PlayerState", text); }

// The bought purse pays first and the free one pays what is left. With 30 bought and 50 free, a
// price of 40 empties the first and takes 10 from the second.
static void ConsumeCoins(int amount) {
    PlayerChange spending;
    int purchased = CoinCurrency::Get(true), free = CoinCurrency::Get(false);
    // Summed in 64 bits, because two large purses could overflow an int and make a rich player
    // look poor.
    if (std::int64_t(purchased) + free < amount) {
        Warn("Cannot consume more resource than you have.");
    } else if (amount < 1) {
        Warn("Trying to consume a non-positive number of resource, ignored.");
    } else {
        int remainder = CoinCurrency::Consume(true, amount);
        CoinCurrency::Consume(false, remainder);
        PlayerState::IncrementInt(GameConst::PLAYER_LIFETIME_USED_COINS, amount);
        // The lambda copies both balances as they were read before the spending, so the audit gets
        // the old ones whenever it runs.
        PlayerChange::Tell([=] {
            ServiceManager::AuditLogger().AuditConsume(purchased, amount, free, remainder, ResourceType::Coins);
        });
    }
    PlayerChange::Raise(GlobalEvent->CoinsChanged);
}

static void ConsumeLeaves(int amount) {
    int balance = PlayerState::GetLeavesBalance();
    if (balance < amount) {
        Warn("Cannot consume more leaves than you have.");
    } else if (amount < 1) {
        Warn("Trying to consume a non-positive number of leaves, ignored.");
    } else {
        PlayerState::SetValue(GameConst::PLAYER_LEAVES, balance - amount);
        PlayerState::IncrementInt(GameConst::PLAYER_LIFETIME_USED_LEAVES, amount);
    }
    PlayerChange::Raise(GlobalEvent->LeavesChanged);
}

static bool CanAdd(int amount) {
    if (amount < 1) Warn("Cannot add a 0 or negative balance!");
    return amount >= 1;
}

namespace PlayerState {

int GetCurrencyByType(ResourceType type) {
    if (type == ResourceType::Leaves) return GetLeavesBalance();
    if (type == ResourceType::Coins) return GetCoinCurrency();
    Warn("No balance for resource type: " + std::string(engine::NameOf(type)));
    return 0;
}
int GetCoinCurrency() { return CGUtil::Sum(CoinCurrency::Get(true), CoinCurrency::Get(false)); }
int GetLeavesBalance() { return GetInt(GameConst::PLAYER_LEAVES); }

void ConsumeByType(ResourceType type, int amount) {
    if (type == ResourceType::Leaves) return ConsumeLeaves(amount);
    if (type == ResourceType::Coins) return ConsumeCoins(amount);
    Warn("Cannot consume for resource type: " + std::string(engine::NameOf(type)));
}

void AddCoinCurrency(int amountToAdd, bool isPurchased) {
    if (!CanAdd(amountToAdd)) return;
    PlayerChange earning;
    CoinCurrency::Set(isPurchased, CGUtil::Sum(CoinCurrency::Get(isPurchased), amountToAdd));
    IncrementInt(isPurchased ? GameConst::PLAYER_LIFETIME_PAID_COINS : GameConst::PLAYER_LIFETIME_BONUS_COINS,
                 amountToAdd);
    PlayerChange::Raise(GlobalEvent->CoinsChanged);
}

void AddLeaves(int amountToAdd) {
    if (!CanAdd(amountToAdd)) return;
    // The balance and the lifetime total grow by the same amount, but ConsumeLeaves lowers only
    // the balance. LeavesCollected carries the gain, LeavesChanged just tells that the balance
    // moved.
    IncrementInt(GameConst::PLAYER_LEAVES, amountToAdd);
    IncrementInt(GameConst::PLAYER_LIFETIME_LEAVES, amountToAdd);
    PlayerChange::Raise(GlobalEvent->LeavesChanged);
    PlayerChange::Raise(GlobalEvent->LeavesCollected, amountToAdd);
}

int LifetimeLeaves() { return GetInt(GameConst::PLAYER_LIFETIME_LEAVES); }
int LifetimeUsedLeaves() { return GetInt(GameConst::PLAYER_LIFETIME_USED_LEAVES); }

void DebugClearCoinCurrency() {
    PlayerChange clearing;
    for (bool isPurchased : {true, false}) CoinCurrency::Set(isPurchased, 0);
    PlayerChange::Raise(GlobalEvent->CoinsChanged);
}
// The lifetime totals stay, so after this the balance no longer equals the leaves won minus the
// leaves spent.
void DebugClearLeaves() {
    SetValue(GameConst::PLAYER_LEAVES, 0);
    PlayerChange::Raise(GlobalEvent->LeavesChanged);
}
void DebugClearPreGameBoosters() {
    const auto types = {PregameItemType::BombSpawnBooster, PregameItemType::ButterflyMultiplierBooster,
                        PregameItemType::RainbowSpawnBooster};
    for (auto type : types)
        SetValue(InventoryManager::LifetimeKey(engine::NameOf(type), GameConst::PLAYER_LIFETIME_BOOSTERS_PURCHASED), 0);
    // Raised in a second loop, once all three counts are 0, so that a listener reading them
    // together finds no old one.
    for (auto type : types) PlayerChange::Raise(GlobalEvent->PregameBoostersChanged, type);
}
}
