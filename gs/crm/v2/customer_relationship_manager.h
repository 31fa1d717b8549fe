#pragma once
#include "engine/base/callback.h"
#include "gs/core/di/service.h"
#include "gs/data/errors.h"
#include <memory>
#include <string>
#include <vector>

namespace gs::crm::v3::actions {
class CustomerRelationshipAction;
}

namespace gs::crm {

// A promotion that the server has picked for the player.
class CustomerRelationshipEvent;

// Finds the promotion that belongs to a moment of the game, which is called a trigger.
class CustomerRelationshipManager {
public:
    virtual ~CustomerRelationshipManager() = default;

    // None when there is none. The check counts.
    virtual std::shared_ptr<CustomerRelationshipEvent> checkForEvent(const std::string& trigger) = 0;

    // Whether there would be one now. This doesn't count.
    virtual bool isEventAvailable(const std::string& trigger) = 0;

    virtual std::vector<std::string> GetAvailableTriggers() = 0;

    using Actions = std::vector<std::shared_ptr<v3::actions::CustomerRelationshipAction>>;
    virtual void CheckForActions(const std::string& triggerId, engine::Callback<void(const Actions&)> success,
                                 engine::Callback<void(const APIError&)> failure) = 0;
};
inline const di::Register<CustomerRelationshipManager>
    customerRelationshipManagerInterface("gs.crm.CustomerRelationshipManager");

// Never has a promotion.
class NullCustomerRelationshipManager : public di::Service, public CustomerRelationshipManager {
public:
    std::shared_ptr<CustomerRelationshipEvent> checkForEvent(const std::string&) override { return nullptr; }
    bool isEventAvailable(const std::string&) override { return false; }
    std::vector<std::string> GetAvailableTriggers() override { return {}; }
    void CheckForActions(const std::string&, engine::Callback<void(const Actions&)>,
                         engine::Callback<void(const APIError&)>) override {}
};
}
