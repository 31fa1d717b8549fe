/*
 * Answers how many boosters of one kind the player has, what they cost and whether they are
 * unlocked, and carries out buying and using them. It holds only the definition and the tutorial's
 * flag; what the player owns is read from the inventory at each call. Prices and contents come
 * from the exchange that getExchange picks by type, and its callers each deal with there being
 * none.
 */
#include "board/powers/boosters/booster_game_model.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_rewards.h"
#include "app/store/reward_kinds.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/log/assert.h"
#include "core/log/log.h"
#include "core/records/prices.h"
#include "services/analytics.h"
#include "services/service_manager.h"

static const engine::Register<BoosterGameModel> registeredBoosterGameModel("BoosterGameModel");

int BoosterGameModel::Amount() const {
    constexpr int whileTesting = 99;
    if (GameManager->IsTestBoard) return whileTesting;
    // The flag counts as one more: 3 owned and one from a tutorial make 4.
    return InventoryManager::GetPowerups(Type()) + int(_hasTutorialInventory);
}

void BoosterGameModel::SetHasTutorialInventory(bool has) {
    // The exchange returns the old value, so the event is raised only when the flag really
    // changes.
    if (std::exchange(_hasTutorialInventory, has) != has) PlayerChange::Raise(GlobalEvent->BoosterChanged, Type());
}

bool BoosterGameModel::IsUnlocked() const {
    if (GameManager->IsTestBoard || _hasTutorialInventory) return true;
    // A negative level never unlocks by progress. With 12, the booster is there once level 12 is
    // completed, and already while main level 12 is being played.
    return UnlockAtLevel() >= 0 && (PlayerState::MaxLevelCompleted() >= UnlockAtLevel() ||
                                    CurrentLevel::IsNumAndLocation(UnlockAtLevel(), LevelLocation::MAIN));
}

const InventoryExchange* BoosterGameModel::getExchange() const {
    auto& config = GameConfig::instance();
    switch (Type()) {
    case BoosterType::ROCKET: return config.AddRocketsExchange.Content().get();
    case BoosterType::CROSS: return config.AddCrossesExchange.Content().get();
    case BoosterType::RAINBOW: return config.AddRainbowsExchange.Content().get();
    case BoosterType::ROARBURST_METER: return config.AddRoarburstMeterExchange.Content().get();
    case BoosterType::SWAP_PIECE: return config.AddSwapAnimalExchange.Content().get();
    case BoosterType::BOMB: return config.AddBombsExchange.Content().get();
    default: Log::Error(this, "Unrecognized booster: {0}", engine::NameOf(Type())); return nullptr;
    }
}

int BoosterGameModel::Cost() const {
    constexpr int withoutExchange = 100;
    if (auto* exchange = getExchange()) {
        Assert::That(exchange->Resource == ResourceType::Coins,
                     "You should only be able to buy a booster with hard currency.");
        return exchange->Cost;
    }
    Log::Warning(this, "Undefined exchange for " + std::string(engine::NameOf(Type())));
    // Only a number to show: without an exchange, TryToPurchase refuses, so this price is never
    // charged.
    return withoutExchange;
}

int BoosterGameModel::AmountSold() const {
    auto* exchange = getExchange();
    // Only the first item of the exchange is counted. Without an exchange or items, the answer is
    // 1.
    return exchange && !exchange->Items.empty() ? exchange->Items.front().Count : 1;
}

bool BoosterGameModel::TryToPurchase() {
    auto* exchange = getExchange();
    if (!exchange) return false;
    PlayerChange purchase;
    auto rewards = RedeemableItem::Create(exchange->Items);
    // The rewards are made first because the exchange takes them along with the price. If it
    // fails, nothing is added to the purchase totals.
    if (!PlayerState::Exchange(exchange->Id, exchange->Resource, exchange->Cost, rewards)) return false;
    for (auto& reward : rewards) {
        // An exchange may hold other kinds of reward, and those don't count as boosters purchased.
        if (!dynamic_cast<BoosterItem*>(reward.get())) continue;
        PlayerState::IncrementInt(
            InventoryManager::LifetimeKey(reward->Type(), GameConst::PLAYER_LIFETIME_BOOSTERS_PURCHASED),
            reward->Amount());
        // The reward is captured by value, so the report doesn't depend on the local list.
        PlayerChange::Tell([reward] { ServiceManager::Analytics().BoosterPurchased(reward->Amount()); });
    }
    return true;
}

void BoosterGameModel::ConsumeOne() {
    // With none owned, nothing is taken. That can happen on a test board, where Amount says 99
    // whatever the inventory holds.
    if (InventoryManager::GetPowerups(Type()) > 0) InventoryManager::ConsumePowerup(Type());
}

void BoosterGameModel::tryGiveOneTimeAward() {
    if (IsUnlocked()) PlayerState::GiveOneTimeAward(engine::NameOf(Type()), _data.OneTimeAward);
}
