#pragma once
#include "core/constants/item_kinds.h"
#include <memory>
#include <string_view>
#include <vector>

class RedeemableItem;

// How the player gets things: as a bonus of the game, as a gift, or in exchange for coins or leaves. Analytics hears of
// each, the audit log of each coin.
//     PlayerState::AddGameBonus(RedeemableItem::Create("Coins", 50), "FirstWin", false);
namespace PlayerState {
using Rewards = std::vector<std::shared_ptr<RedeemableItem>>;

// All of these answer false when something can't be given now, such as more moves when no level is played. Nothing is
// reported of it.
bool AddGameBonus(const std::shared_ptr<RedeemableItem>& item, std::string_view addReason, bool isPurchased);

// Gives several items, whose coins are reported as one sum.
bool AddGameBonus(const Rewards& items, std::string_view addReason, bool isPurchased);

bool AddFriendMailGift(const std::shared_ptr<RedeemableItem>& item, std::string_view senderId);
bool AddFriendClanGift(const std::shared_ptr<RedeemableItem>& item, std::string_view senderId);

// Gives no more than a letter may bring.
bool AddAdminMailGift(const std::shared_ptr<RedeemableItem>& item, std::string_view senderId, bool isRepayment);

// The gift of a letter from outside, or 1440 of it when it is larger. Anybody can write a letter.
std::shared_ptr<RedeemableItem> WithinMail(const std::shared_ptr<RedeemableItem>& item);

// False when the player can't pay, when one of the items can't be given now, or when the player owns all of them for
// good. Then nothing is taken.
bool CanExchange(ResourceType resource, int cost, const Rewards& itemsToAward = {});
bool Exchange(std::string_view exchangeId, ResourceType resource, int totalCost, const Rewards& itemsToAward = {});
}
