#pragma once
#include "gs/core/di/service.h"
#include "gs/crm/v3/customer_relationship_action.h"
#include "gs/data/log.h"
#include "gs/state/class_factory.h"

namespace gs::crm::v3::actions::mappers {

// A kind of action, and the class that does it.
struct CustomerRelationshipActionDefinition {
    std::string actionType, className;
};

// Through this a game brings kinds of its own.
class CustomerRelationshipActionsMapper {
public:
    virtual ~CustomerRelationshipActionsMapper() = default;
    virtual std::vector<CustomerRelationshipActionDefinition> GetDefinitions() const = 0;
};
inline const di::Register<CustomerRelationshipActionsMapper>
    actionsMapperInterface("gs.crm.v3.actions.mappers.CustomerRelationshipActionsMapper");

class DefaultCustomerRelationshipActionsMapper : public di::Service, public CustomerRelationshipActionsMapper {
public:
    std::vector<CustomerRelationshipActionDefinition> GetDefinitions() const override { return {}; }
};
}

namespace gs::crm::v3::actions::factories {

// Makes actions of what the service sends, and of what an earlier run has stored. Of kinds with the same name the last one
// counts: those of the descriptor's "crmV3Actions", then the SDK's own, then the mapper's.
class CustomerRelationshipActionsFactory {
public:
    using Action = std::shared_ptr<CustomerRelationshipAction>;

    CustomerRelationshipActionsFactory(const ActionParams& services, net::Network& network,
                                       const environment::Environment& env,
                                       const mappers::CustomerRelationshipActionsMapper& mapper,
                                       std::string eventsTrackingUrl);

    // An unknown kind becomes a MissingAction. An action of which something is missing is a DataError.
    Action BuildAction(const data::Dictionary& definition) const;
    Action RestoreAction(const data::Dictionary& stored) const;

    std::string GenerateEventId() const;

private:
    Action Build(const ActionParams& params, std::unique_ptr<events::ActionEventsTracker> tracker) const;
    const ActionParams _services;
    net::Network& _network;
    const std::string _eventsTrackingUrl;
    state::ClassFactory<CustomerRelationshipAction> _factory;
};
}
