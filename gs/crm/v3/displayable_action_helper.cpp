/*
 * Finds where a popup's picture lies on the device, and asks the store for a price, either at once
 * or once the store is initialized.
 */
#include "gs/crm/v3/displayable_action_helper.h"
#include "gs/clients/mtx/storekit_handler.h"
#include "gs/crm/promotion_limits.h"
#include "gs/state/dlc/dlc.h"

namespace gs::crm::v3::actions::displayables::helpers {

std::string DisplayableActionHelper::ResolvePath(const std::string& address, bool dlcPriority) const {
    auto name = FileNameOf(address);
    if (name.empty()) return {};
    auto path = _dlc.ResolvePath(name, dlcPriority);
    return IsInPlace(path, name) ? path : "";
}

std::string SaleActionHelper::GetPrice(const std::string& productId, engine::OwnerRef owner,
                                       std::function<void(const std::string&)> later) const {
    if (_storekit.IsReady()) return _storekit.GetPrice(productId).value_or("");
    // The callback holds the store and not this helper, so it doesn't matter to it whether the
    // helper still exists when it runs.
    _storekit.OnInitialized.Register(owner, [store = &_storekit, productId, later = std::move(later)] {
        if (store->IsReady()) later(store->GetPrice(productId).value_or(""));
    });
    return {};
}
}
