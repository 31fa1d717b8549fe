#pragma once
#include "core/constants/item_kinds.h"
#include <string_view>

// What the makers of the game learn about how it is played.
class IAnalytics {
public:
    virtual ~IAnalytics() = default;
    virtual void AppError(std::string_view /*errorCode*/, std::string_view /*errorDescription*/) {}

    // What players get, and what they pay for it. Balances are those afterwards.
    virtual void GameBonusWithCurrency(std::string_view /*addReason*/, ResourceType /*currency*/, int /*amount*/) {}
    virtual void GameBonusWithoutCurrency(std::string_view /*bundleId*/, std::string_view /*itemId*/,
                                          int /*itemAmount*/) {}
    virtual void GameBonusWithoutCurrency(std::string_view /*bundleId*/, std::string_view /*itemId*/,
                                          int /*itemAmount*/, int /*balance*/) {}
    virtual void SocialReceiveGift(std::string_view /*senderId*/, std::string_view /*itemId*/, int /*amount*/) {}
    virtual void GameSpendResource(std::string_view /*exchangeId*/, std::string_view /*type*/, int /*amount*/,
                                   int /*balance*/) {}
    virtual void GameItemBuy(ResourceType /*type*/, int /*currencyCost*/, std::string_view /*itemId*/,
                             int /*itemAmount*/, int /*itemBalance*/, std::string_view /*bundleId*/) {}

    // The player has used a booster.
    virtual void GamePowerup(BoosterType /*type*/) {}
    virtual void PregameBooster(PregameItemType /*pregameItem*/) {}
    virtual void UnlockOutfit(int /*id*/) {}
};
