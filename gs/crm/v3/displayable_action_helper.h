#pragma once
#include "engine/base/owner.h"
#include <functional>
#include <string>

namespace gs::dlc {
class DLC;
}
namespace gs::mtx {
class StorekitHandler;
}

namespace gs::crm::v3::actions::displayables::helpers {

// Gives a popup what it needs of its action.
class DisplayableActionHelper {
public:
    explicit DisplayableActionHelper(dlc::DLC& dlc) : _dlc(dlc) {}
    virtual ~DisplayableActionHelper() = default;

    // Where a picture of the document lies on the device. Empty if it isn't there.
    std::string ResolvePath(const std::string& address, bool dlcPriority) const;

private:
    dlc::DLC& _dlc;
};

class SaleActionHelper : public DisplayableActionHelper {
public:
    SaleActionHelper(dlc::DLC& dlc, mtx::StorekitHandler& storekit)
        : DisplayableActionHelper(dlc), _storekit(storekit) {}

    // Empty as long as the store isn't ready. Then the price comes later.
    std::string GetPrice(const std::string& productId, engine::OwnerRef owner,
                         std::function<void(const std::string& price)> later) const;

private:
    mtx::StorekitHandler& _storekit;
};
}
