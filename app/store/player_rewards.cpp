/*
 * Gives rewards to the player and tells analytics and the audit log about them. Bonuses, gifts and
 * exchanges each have their own path, but all of them give an item through Grant, which calls its
 * Redeem. Balances are read around that call, and the reports that carry them are handed to
 * PlayerChange::Tell with copies of the values. An exchange first asks CanExchange, then gives
 * what takes effect elsewhere, then takes the price, and at last gives and reports what stays with
 * the player.
 */
#include "app/store/player_rewards.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/store/audit_logger.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "app/store/reward_kinds.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "core/util/numbers.h"
#include "services/analytics.h"
#include "services/service_manager.h"

namespace {

// A bonus with this reason skips the audit of earned coins, but ReportBonus still tells analytics.
constexpr std::string_view developerReason = "DEVELOPER";

using PlayerState::Rewards;
using Reward = std::shared_ptr<RedeemableItem>;

bool IsCoins(const RedeemableItem& item) { return item.Type() == engine::NameOf(ResourceType::Coins); }

// What stays with the player can always be given. The rest takes effect elsewhere, in a level or in the story.
bool StaysWithPlayer(const RedeemableItem& item) {
    return item.AnalyticsType() == AnalyticsItemType::Storable || item.AnalyticsType() == AnalyticsItemType::Durable;
}

// False when it can't be given now. An amount below 1 is nothing to give.
bool Grant(RedeemableItem& item, bool isPurchased) {
    // The amount is tested first, so Redeem never runs for less than 1. Such an item counts as
    // given and doesn't make a whole bonus or gift fail.
    if (item.Amount() < 1 || item.Redeem(isPurchased)) return true;
    Log::Warning("PlayerState", "This can't be given now: " + item.Type());
    return false;
}

// Coins that came, with the balance before them.
void AuditEarned(const Reward& coins, int before, std::string_view reason) {
    // The balance after is read here, in the capture, and not when the lambda runs, since later
    // rewards may have changed it by then. The reason is copied because a string_view doesn't keep
    // its text alive.
    PlayerChange::Tell([=, after = PlayerState::GetCoinCurrency(), reason = std::string(reason)] {
        ServiceManager::AuditLogger().AuditEarnedCurrency(ResourceType::Coins, before, coins->Amount(), after, reason);
    });
}

bool GrantBonus(const Reward& item, std::string_view reason, bool isPurchased) {
    int before = PlayerState::GetCoinCurrency();
    if (!Grant(*item, isPurchased)) return false;
    if (IsCoins(*item) && reason != developerReason) AuditEarned(item, before, reason);
    // Grant also answers true for amounts below 1, so the amount is tested again. Otherwise a
    // negative one would lower the lifetime count.
    if (item->Amount() >= 1 && (dynamic_cast<BoosterItem*>(item.get()) || dynamic_cast<PregameItem*>(item.get())))
        PlayerState::IncrementInt(
            InventoryManager::LifetimeKey(item->Type(), GameConst::PLAYER_LIFETIME_BOOSTERS_BONUS), item->Amount());
    return true;
}

// Of what stays with the player, analytics learns the balance.
void ReportWithoutCurrency(const Reward& item, std::string_view bundleId) {
    // The balance is read at the call, so callers give the item first if the new balance is to be
    // reported. The lambda's copy of the shared pointer keeps the item alive.
    PlayerChange::Tell([=, balance = item->Balance(), bundleId = std::string(bundleId)] {
        auto& analytics = ServiceManager::Analytics();
        if (StaysWithPlayer(*item))
            analytics.GameBonusWithoutCurrency(bundleId, item->Type(), item->Amount(), balance);
        else
            analytics.GameBonusWithoutCurrency(bundleId, item->Type(), item->Amount());
    });
}

void ReportBonus(const Rewards& items, std::string_view bundleId) {
    // The calendar reports its days itself.
    if (bundleId == GameConst::CALENDAR_ANALYTICS_BUNDLE_ID) return;
    int coins = 0;
    // With 50 coins, a storable item and 30 more coins, analytics gets one report for the item and
    // a single one for 80 coins.
    for (auto& item : items) {
        if (IsCoins(*item))
            coins = CGUtil::Sum(coins, item->Amount());
        else if (item->AnalyticsType() != AnalyticsItemType::Transient)
            ReportWithoutCurrency(item, bundleId);
    }
    if (coins > 0)
        PlayerChange::Tell([coins, bundleId = std::string(bundleId)] {
            ServiceManager::Analytics().GameBonusWithCurrency(bundleId, ResourceType::Coins, coins);
        });
}

bool AddGift(const Reward& item, std::string_view from, std::string_view reason, bool isRepayment) {
    if (!item) return false;
    PlayerChange gift;
    int before = PlayerState::GetCoinCurrency();
    if (!Grant(*item, false)) return false;
    bool isCoins = IsCoins(*item);
    // Only the name told to analytics marks a repayment. Redeem gets false for isPurchased either
    // way, and the audit keeps the item's own type.
    std::string sender(from), type = isCoins && isRepayment ? "delayed_paid_coins" : item->Type();
    PlayerChange::Tell([=] { ServiceManager::Analytics().SocialReceiveGift(sender, type, item->Amount()); });
    if (!isCoins) return true;
    AuditEarned(item, before, reason);
    PlayerChange::Tell([=, after = PlayerState::GetCoinCurrency()] {
        ServiceManager::AuditLogger().AuditGiftFulfilled(item->Type(), sender, before, after);
    });
    return true;
}

// Analytics wants a price for each item of a bundle: 1 coin for each but the first, while there are any.
std::vector<int> ShareOut(int cost, int count) {
    if (cost < count)
        Log::Warning("PlayerState", "An exchange bundle needs to have less items than the cost, one or more items will "
                                    "be categorized as gifts!! ");
    if (!count) Log::Warning("PlayerState", "An exchange shouldn't have 0 items! ");
    // The first item takes what the others leave, so the shares add up to the cost. A cost of 100
    // for 3 items gives 98, 1, 1. A cost of 2 for 3 items gives 0, 1, 1, and the item with 0 is
    // the one that looks like a gift.
    std::vector<int> shares;
    for (int i = 0; i < count; i++) {
        shares.push_back(i ? std::min(cost, 1) : std::max(0, cost - count + 1));
        cost -= shares.back();
    }
    return shares;
}

void BuyForLeaves(const std::string& exchangeId, int cost, const Rewards& items) {
    // Exchange has already taken the price, so this is the balance that is left.
    PlayerChange::Tell([=, balance = PlayerState::GetLeavesBalance()] {
        ServiceManager::Analytics().GameSpendResource(exchangeId, "Leaves", cost, balance);
    });
    for (auto& item : items) {
        if (StaysWithPlayer(*item)) Grant(*item, false);
        ReportWithoutCurrency(item, exchangeId);
    }
}

// The balance passed in is the one before the price, and each item's entry continues where the
// last one ended. From 500 coins with shares 98, 1, 1 the audit reads 500 to 402, 402 to 401, 401
// to 400.
void BuyForCoins(const std::string& exchangeId, int cost, int balance, const Rewards& items) {
    auto shares = ShareOut(cost, int(items.size()));
    std::string bundleId = items.size() < 2 ? "" : exchangeId;
    for (std::size_t i = 0; i < items.size(); i++) {
        auto& item = items[i];
        // Read inside the loop, so a second item of the same kind starts from the count that the
        // first one left.
        int share = shares[i], oldCount = item->Balance();
        if (StaysWithPlayer(*item)) Grant(*item, false);
        int newCount = item->Balance();
        PlayerChange::Tell([=] {
            ServiceManager::Analytics().GameItemBuy(ResourceType::Coins, share, item->Type(), item->Amount(), newCount,
                                                    bundleId);
        });
        PlayerChange::Tell([=] {
            ServiceManager::AuditLogger().AuditCurrencySpent(ResourceType::Coins, item->Type(), oldCount, balance,
                                                             item->Amount(), share, newCount, balance - share);
        });
        // The lambdas above hold their own copies, so this moves only the next item's starting
        // balance.
        balance -= share;
    }
}
}

namespace PlayerState {

bool AddGameBonus(const Reward& item, std::string_view addReason, bool isPurchased) {
    return AddGameBonus(Rewards{item}, addReason, isPurchased);
}
// Each item stands alone: one that fails neither stops the others nor takes them back. If 1 of 3
// is refused or null, the other 2 are given and reported, and the answer is false. An empty list
// answers true.
bool AddGameBonus(const Rewards& items, std::string_view addReason, bool isPurchased) {
    PlayerChange bonus;
    Rewards given;
    for (auto& item : items) {
        if (!item)
            Log::Error("PlayerState", "Null item found in: " + std::string(addReason));
        else if (GrantBonus(item, addReason, isPurchased))
            given.push_back(item);
    }
    ReportBonus(given, addReason);
    return given.size() == items.size();
}

bool AddFriendMailGift(const Reward& item, std::string_view senderId) { return AddGift(item, senderId, "Mail", false); }
bool AddFriendClanGift(const Reward& item, std::string_view senderId) { return AddGift(item, senderId, "Clan", false); }
bool AddAdminMailGift(const Reward& item, std::string_view senderId, bool isRepayment) {
    return AddGift(WithinMail(item), senderId, "Mail", isRepayment);
}
// The larger item itself stays unchanged, as a new one of the same type is made: 5000 becomes
// 1440, 1440 stays. Null passes through, and AddGift refuses it.
Reward WithinMail(const Reward& item) {
    constexpr int most = 1440;
    return item && item->Amount() > most ? RedeemableItem::Create(item->Type(), most) : item;
}

bool CanExchange(ResourceType resource, int cost, const Rewards& itemsToAward) {
    int balance = GetCurrencyByType(resource);
    // A type other than coins or leaves has a balance of 0, so with a cost of at least 1 it is
    // always refused here.
    if (cost < 1 || balance < cost) {
        Log::Debug("PlayerState", "Cannot add to inventory, not enough currency of type {0} (balance={1}, cost {2})",
                   engine::NameOf(resource), balance, cost);
        return false;
    }
    // An exchange without items passes if the player can pay. With items, at least one must bring
    // something new.
    bool canGiveAll = true, givesAnything = itemsToAward.empty();
    for (auto& item : itemsToAward) {
        bool isKnown = item && !dynamic_cast<NullRedeemableItem*>(item.get());
        if (isKnown && item->HasGiver()) {
            // One such item is enough: an owned outfit alone is refused, but together with a
            // useful item it may be sold.
            givesAnything |= item->Amount() >= 1 && !item->IsOwned();
            continue;
        }
        // The loop goes on after this, so that every item that can't be given is named.
        canGiveAll = false;
        if (isKnown)
            Log::Warning("PlayerState", "Nobody is there to give what is sold: " + item->Type());
        else
            ServiceManager::Analytics().AppError("invalid_exchange", "Null redemption item");
    }
    return canGiveAll && givesAnything;
}

bool Exchange(std::string_view exchangeId, ResourceType resource, int totalCost, const Rewards& itemsToAward) {
    if (!CanExchange(resource, totalCost, itemsToAward)) return false;
    PlayerChange purchase;
    // Where it takes effect elsewhere, it can still be refused. So it comes before the price.
    for (auto& item : itemsToAward)
        if (!StaysWithPlayer(*item) && !Grant(*item, false)) return false;
    int balance = GetCurrencyByType(resource);
    // This gives no answer when it refuses, so CanExchange must have checked the cost and the
    // balance before. The line above keeps the old balance for the audit.
    ConsumeByType(resource, totalCost);
    // CanExchange lets only leaves and coins through, so the other branch means coins.
    if (resource == ResourceType::Leaves)
        BuyForLeaves(std::string(exchangeId), totalCost, itemsToAward);
    else
        BuyForCoins(std::string(exchangeId), totalCost, balance, itemsToAward);
    return true;
}
}
