/*
 * Keeps a badge active for as long as the CRM service reports sale time left, and opens the sale
 * on a click. The tick rewrites the countdown and corrects the visibility once it disagrees with
 * that time.
 */
#include "core/util/objects.h"
#include "core/util/time.h"
#include "engine/render/text/label.h"
#include "events/badges/event_badge_controller.h"
#include "services/crm.h"
#include "services/service_manager.h"

namespace {

// A sale, with the time that is left.
class CrmSaleTimedBadgeController : public EventBadgeController {
public:
    void OnClick() override {
        auto& crm = ServiceManager::CRM();
        // The time is asked again here, since the sale may have run out after the last tick.
        if (crm.SaleTimeRemaining() > 0 && !crm.IsPopupShown()) crm.ShowSale();
    }

protected:
    void setVisible() override { Object().SetActive(ServiceManager::CRM().SaleTimeRemaining() > 0); }
    void onTick() override {
        auto left = ServiceManager::CRM().SaleTimeRemaining();
        if (left > 0) CGUtil::SetText(TimerLabel, CGUtil::GetTimerString(left));
        if (Object().Active() != (left > 0)) setVisible();
    }
};
const Register<CrmSaleTimedBadgeController> registered("CrmSaleTimedBadgeController");
}
