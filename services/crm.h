#pragma once
#include "core/events/event.h"
#include "engine/base/enum.h"
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

class RedeemableItem;

// Promotions that the server picks for a player. An object of this class itself never has any.
class ICrm {
public:
    ENGINE_INNER_ENUM(CrmEventArgs, PopupShown, PopupDismissed, MapBadgeShown, MapBadgeHidden)

    virtual ~ICrm() = default;

    // A promotion has come or gone.
    OzmEvent<CrmEventArgs> GuiEvent;

    // Whether a promotion covers the screen.
    virtual bool IsPopupShown() const { return false; }

    // The badge that stands for the present promotion.
    virtual bool IsBadgeShown() const { return false; }
    virtual void HideBadge() {}

    // Something has happened that may call for a promotion. Answers whether there is one; once it has been handled, or at
    // once without any, the callback comes.
    virtual bool CheckTrigger(std::string_view /*trigger*/, const std::function<void()>& callback) {
        if (callback) callback();
        return false;
    }

    // A finished level may be the moment for one.
    virtual void CheckWonLevelTrigger(int /*level*/) {}
    virtual void CheckLostLevelTrigger(int /*level*/) {}

    // Offers for real money, of which this game has none.
    virtual void ShowSale() {}
    virtual double SaleTimeRemaining() const { return 0; }

    // What comes on top of a purchase.
    virtual std::vector<std::shared_ptr<RedeemableItem>> GetPendingBonus(std::string_view /*requestId*/) const {
        return {};
    }
    virtual void ClearPendingBonus(std::string_view /*requestId*/) {}
};
