#pragma once
#include "core/engine.h"
#include "gs/crm/popup/popup.h"
#include "services/crm.h"

namespace gs::crm {
class CustomerRelationshipEvent;
}

// Shows the promotions that the server picks: one at a time over the whole game, or one as a badge at its edge. Then it
// does what the player has chosen. What the server may ask for is listed in promotion_links.cpp.
class GSCustomerRelationshipManager : public Component, public ICrm {
public:
    // Why the player gets something.
    static constexpr const char* CRM_POWERUP_EXCHANGE_ID = "crm_store_powerup";
    static constexpr const char* CRM_WEBURL_INCENTIVE = "crm_weburl_incentive";
    static constexpr const char* CRM_FB_CONNECT_INCENTIVE = "crm_fb_connect_incentive";
    static constexpr const char* CRM_GIFT_ITEM = "crm_gift_item";
    static constexpr const char* CRM_GIFT_MULTI_ITEM = "crm_gift_multi_item";

    bool IsPopupShown() const override { return _isPopupShown; }
    bool IsBadgeShown() const override { return bool(_badge); }
    void HideBadge() override;
    bool CheckTrigger(std::string_view trigger, const std::function<void()>& callback) override;
    void CheckWonLevelTrigger(int level) override;
    void CheckLostLevelTrigger(int level) override;
    std::vector<std::shared_ptr<RedeemableItem>> GetPendingBonus(std::string_view requestId) const override;
    void ClearPendingBonus(std::string_view requestId) override;

    void OnCreated() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

private:
    using Event = std::shared_ptr<gs::crm::CustomerRelationshipEvent>;
    using Callback = std::function<void()>;
    using Popup = engine::Ref<gs::popup::Popup>;

    // Answers whether the event had one more promotion. It may still be one that can't be shown now.
    bool checkNextEvent(const Event& event, const Callback& callback);

    // Answers whether a popup has taken the callback over.
    bool displayEvent(const Event& event, const Callback& callback);

    void showBadge(const Popup& popup);
    void PlaceBadge();
    void hideBadgeInternal();
    void OnBadgeClick(const Event& event, const std::string& button);
    void handlePopupFromBadge();

    void showFullPagePopup(const Popup& popup, bool hasPrice);
    void dismissFullPagePopup();

    // Closes it as if nobody had asked for anything.
    void GiveUpPopup();

    void OnPopupClick(const Event& event, const Callback& callback, const std::string& button);
    void OnDeepLink(const Event& event, const Callback& callback);

    void OnMenuStateExited();
    void OnMenuPushed(const std::string& name);

    // It would lie above the dark that a lesson brings.
    void OnTutorialPlayed(const std::string&) { HideBadge(); }

    Popup _badge, _dismissablePopup;

    // At scale 1.
    int _badgeHeight = 0;

    // The menu that lies between the popup and the game, and whether it could be opened.
    Ref<SceneObject> _blocker;
    bool _isBlocking = false;

    Callback _dismissCallback;
    bool _isPopupShown = false;
    std::int64_t _shownInFrame = 0;
};
