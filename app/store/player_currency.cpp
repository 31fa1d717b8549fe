#include "app/store/player_currency.h"
#include "app/player/player_state.h"
#include "app/store/audit_logger.h"
#include "app/store/coin_currency.h"
#include "app/store/inventory_boosters.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/numbers.h"
#include "services/analytics.h"
#include "services/service_manager.h"

static void Warn(std::string_view text) { Log::Warning("PlayerState", text); }

static void ConsumeCoins(int amount) {
    int purchased = CoinCurrency::Get(true), free = CoinCurrency::Get(false);
    if (std::int64_t(purchased) + free < amount) {
        Warn("Cannot consume more resource than you have.");
    } else if (amount < 1) {
        Warn("Trying to consume a non-positive number of resource, ignored.");
    } else {
        int remainder = CoinCurrency::Consume(true, amount);
        int leak = CoinCurrency::Consume(false, remainder);
        auto& audit = ServiceManager::AuditLogger();
        audit.AuditConsume(purchased, amount, free, remainder, ResourceType::Coins);
        PlayerState::IncrementInt(GameConst::PLAYER_LIFETIME_USED_COINS, amount);
        // This happens when a balance is below zero, or when a handler of the first change has spent some coins too.
        if (leak) {
            Warn(gs::data::Format("Currency leak! Consumed {0} {1}.  Remainder({2})", amount, "Coins", leak));
            audit.AuditCurrencyLeak(amount, leak, ResourceType::Coins);
            ServiceManager::Analytics().AppError("currency_leak", "freeRemainder = " + std::to_string(leak));
        }
    }
    GlobalEvent->CoinsChanged.Invoke();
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
    GlobalEvent->LeavesChanged.Invoke();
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
    CoinCurrency::Set(isPurchased, CGUtil::Sum(CoinCurrency::Get(isPurchased), amountToAdd));
    IncrementInt(isPurchased ? GameConst::PLAYER_LIFETIME_PAID_COINS : GameConst::PLAYER_LIFETIME_BONUS_COINS,
                 amountToAdd);
    GlobalEvent->CoinsChanged.Invoke();
}

void AddLeaves(int amountToAdd) {
    if (!CanAdd(amountToAdd)) return;
    IncrementInt(GameConst::PLAYER_LEAVES, amountToAdd);
    IncrementInt(GameConst::PLAYER_LIFETIME_LEAVES, amountToAdd);
    GlobalEvent->LeavesChanged.Invoke();
    GlobalEvent->LeavesCollected.Invoke(amountToAdd);
}

int LifetimeLeaves() { return GetInt(GameConst::PLAYER_LIFETIME_LEAVES); }
int LifetimeUsedLeaves() { return GetInt(GameConst::PLAYER_LIFETIME_USED_LEAVES); }

void DebugClearCoinCurrency() {
    for (bool isPurchased : {true, false}) CoinCurrency::Set(isPurchased, 0);
    GlobalEvent->CoinsChanged.Invoke();
}
void DebugClearLeaves() {
    SetValue(GameConst::PLAYER_LEAVES, 0);
    GlobalEvent->LeavesChanged.Invoke();
}
void DebugClearPreGameBoosters() {
    const auto types = {PregameItemType::BombSpawnBooster, PregameItemType::ButterflyMultiplierBooster,
                        PregameItemType::RainbowSpawnBooster};
    for (auto type : types)
        SetValue(InventoryManager::LifetimeKey(engine::NameOf(type), GameConst::PLAYER_LIFETIME_BOOSTERS_PURCHASED), 0);
    for (auto type : types) GlobalEvent->PregameBoostersChanged.Invoke(type);
}
}
