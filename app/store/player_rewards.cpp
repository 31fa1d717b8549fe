#include "app/store/player_rewards.h"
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

constexpr int largestAdminGift = 1440;
constexpr std::string_view developerReason = "DEVELOPER";

using PlayerState::Rewards;
using Reward = std::shared_ptr<RedeemableItem>;

bool IsCoins(const RedeemableItem& item) { return item.Type() == engine::NameOf(ResourceType::Coins); }

void Grant(RedeemableItem& item, bool isPurchased) {
    if (item.Amount() >= 1) item.Redeem(isPurchased);
}

void GrantBonus(const Reward& item, std::string_view reason, bool isPurchased) {
    if (!item) return;
    int before = PlayerState::GetCoinCurrency();
    Grant(*item, isPurchased);
    if (IsCoins(*item) && reason != developerReason)
        ServiceManager::AuditLogger().AuditEarnedCurrency(ResourceType::Coins, before, item->Amount(),
                                                          PlayerState::GetCoinCurrency(), reason);
    if (item->Amount() >= 1 && (dynamic_cast<BoosterItem*>(item.get()) || dynamic_cast<PregameItem*>(item.get())))
        PlayerState::IncrementInt(
            InventoryManager::LifetimeKey(item->Type(), GameConst::PLAYER_LIFETIME_BOOSTERS_BONUS), item->Amount());
}

// Of what stays with the player, analytics learns the balance.
void ReportWithoutCurrency(const RedeemableItem& item, std::string_view bundleId) {
    auto& analytics = ServiceManager::Analytics();
    if (item.AnalyticsType() == AnalyticsItemType::Storable || item.AnalyticsType() == AnalyticsItemType::Durable)
        analytics.GameBonusWithoutCurrency(bundleId, item.Type(), item.Amount(), item.Balance());
    else
        analytics.GameBonusWithoutCurrency(bundleId, item.Type(), item.Amount());
}

void ReportBonus(const Rewards& items, std::string_view bundleId) {
    int coins = 0;
    for (auto& item : items) {
        if (!item)
            Log::Error("PlayerState", "Null item found in: " + std::string(bundleId));
        else if (bundleId == GameConst::CALENDAR_ANALYTICS_BUNDLE_ID)
            // The calendar reports its days itself.
            continue;
        else if (IsCoins(*item))
            coins = CGUtil::Sum(coins, item->Amount());
        else if (item->AnalyticsType() != AnalyticsItemType::Transient)
            ReportWithoutCurrency(*item, bundleId);
    }
    if (coins > 0) ServiceManager::Analytics().GameBonusWithCurrency(bundleId, ResourceType::Coins, coins);
}

void AddGift(const Reward& item, std::string_view sender, std::string_view reason, bool isRepayment) {
    if (!item) return;
    int before = PlayerState::GetCoinCurrency();
    Grant(*item, false);
    bool isCoins = IsCoins(*item);
    ServiceManager::Analytics().SocialReceiveGift(sender, isCoins && isRepayment ? "delayed_paid_coins" : item->Type(),
                                                  item->Amount());
    if (!isCoins) return;
    int after = PlayerState::GetCoinCurrency();
    auto& audit = ServiceManager::AuditLogger();
    audit.AuditEarnedCurrency(ResourceType::Coins, before, item->Amount(), after, reason);
    audit.AuditGiftFulfilled(item->Type(), sender, before, after);
}

// Analytics wants a price for each item of a bundle: 1 coin for each but the first, while there are any.
std::vector<int> ShareOut(int cost, int count) {
    if (cost < count)
        Log::Warning("PlayerState", "An exchange bundle needs to have less items than the cost, one or more items will "
                                    "be categorized as gifts!! ");
    if (!count) Log::Warning("PlayerState", "An exchange shouldn't have 0 items! ");
    std::vector<int> shares;
    for (int i = 0; i < count; i++) {
        shares.push_back(i ? std::min(cost, 1) : std::max(0, cost - count + 1));
        cost -= shares.back();
    }
    return shares;
}

void BuyForLeaves(std::string_view exchangeId, int cost, const Rewards& items) {
    ServiceManager::Analytics().GameSpendResource(exchangeId, "Leaves", cost, PlayerState::GetLeavesBalance());
    for (auto& item : items) {
        Grant(*item, false);
        ReportWithoutCurrency(*item, exchangeId);
    }
}

void BuyForCoins(std::string_view exchangeId, int cost, int balance, const Rewards& items) {
    auto shares = ShareOut(cost, int(items.size()));
    for (std::size_t i = 0; i < items.size(); i++) {
        auto& item = *items[i];
        int oldCount = item.Balance();
        Grant(item, false);
        int newCount = item.Balance();
        ServiceManager::Analytics().GameItemBuy(ResourceType::Coins, shares[i], item.Type(), item.Amount(), newCount,
                                                items.size() < 2 ? "" : exchangeId);
        ServiceManager::AuditLogger().AuditCurrencySpent(ResourceType::Coins, item.Type(), oldCount, balance,
                                                         item.Amount(), shares[i], newCount, balance - shares[i]);
        balance -= shares[i];
    }
}
}

namespace PlayerState {

void AddGameBonus(const Reward& item, std::string_view addReason, bool isPurchased) {
    AddGameBonus(Rewards{item}, addReason, isPurchased);
}
void AddGameBonus(const Rewards& items, std::string_view addReason, bool isPurchased) {
    for (auto& item : items) GrantBonus(item, addReason, isPurchased);
    ReportBonus(items, addReason);
}

void AddFriendMailGift(const Reward& item, std::string_view senderId) { AddGift(item, senderId, "Mail", false); }
void AddFriendClanGift(const Reward& item, std::string_view senderId) { AddGift(item, senderId, "Clan", false); }
void AddAdminMailGift(const Reward& item, std::string_view senderId, bool isRepayment) {
    bool isTooLarge = item && item->Amount() > largestAdminGift;
    AddGift(isTooLarge ? RedeemableItem::Create(item->Type(), largestAdminGift) : item, senderId, "Mail", isRepayment);
}

bool CanExchange(ResourceType resource, int cost, const Rewards& itemsToAward) {
    int balance = GetCurrencyByType(resource);
    if (cost < 1 || balance < cost) {
        Log::Debug("PlayerState", "Cannot add to inventory, not enough currency of type {0} (balance={1}, cost {2})",
                   engine::NameOf(resource), balance, cost);
        return false;
    }
    bool canGiveAll = true;
    for (auto& item : itemsToAward) {
        bool isKnown = item && !dynamic_cast<NullRedeemableItem*>(item.get());
        if (isKnown && item->HasGiver()) continue;
        canGiveAll = false;
        if (isKnown)
            Log::Warning("PlayerState", "Nobody is there to give what is sold: " + item->Type());
        else
            ServiceManager::Analytics().AppError("invalid_exchange", "Null redemption item");
    }
    return canGiveAll;
}

bool Exchange(std::string_view exchangeId, ResourceType resource, int totalCost, const Rewards& itemsToAward) {
    if (!CanExchange(resource, totalCost, itemsToAward)) return false;
    int balance = GetCurrencyByType(resource);
    ConsumeByType(resource, totalCost);
    if (resource == ResourceType::Leaves)
        BuyForLeaves(exchangeId, totalCost, itemsToAward);
    else
        BuyForCoins(exchangeId, totalCost, balance, itemsToAward);
    return true;
}
}
