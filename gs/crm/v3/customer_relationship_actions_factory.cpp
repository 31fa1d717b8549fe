/*
 * Turns definitions from the service and stored records of earlier runs into actions that wait for
 * their session. The constructor fills a table that leads from a kind to its class. BuildAction
 * and RestoreAction each complete a copy of the common parameters, and Build then makes the action
 * and joins it with its tracker.
 */
#include "gs/crm/v3/customer_relationship_actions_factory.h"
#include "gs/core/device_info.h"
#include "gs/core/environment/environment.h"
#include "gs/crm/v3/displayable_action.h"
#include "gs/data/data.h"

namespace gs::crm::v3::actions {

using data::Data;

static const di::Register<mappers::DefaultCustomerRelationshipActionsMapper>
    registered("gs.crm.v3.actions.mappers.DefaultCustomerRelationshipActionsMapper");

namespace factories {

CustomerRelationshipActionsFactory::CustomerRelationshipActionsFactory(
    const ActionParams& services, net::Network& network, const environment::Environment& env,
    const mappers::CustomerRelationshipActionsMapper& mapper, std::string eventsTrackingUrl)
    : _services(services), _network(network), _eventsTrackingUrl(std::move(eventsTrackingUrl)),
      _factory("crmV3Action", env, true) {
    auto add = [&](const std::string& type, const std::string& className) {
        _factory.AddFactory(type, Data::Obj("class", className));
    };
    add(displayables::DisplayableAction::TYPE, "gs.crm.v3.actions.displayables.DisplayableAction");
    add(displayables::SaleAction::TYPE, "gs.crm.v3.actions.displayables.SaleAction");
    add(MissingAction::TYPE, "gs.crm.v3.actions.MissingAction");
    // Comes last, so a mapper that names "sale" puts its own class in place of SaleAction.
    for (auto& definition : mapper.GetDefinitions()) add(definition.actionType, definition.className);
}

std::string CustomerRelationshipActionsFactory::GenerateEventId() const {
    // With a Tavik of "ab" at 1500 milliseconds this gives "ab_1500".
    return _services.System.DeviceInfo().Tavik() + "_" + std::to_string(_services.System.EpochMilliseconds());
}

CustomerRelationshipActionsFactory::Action
CustomerRelationshipActionsFactory::BuildAction(const data::Dictionary& definition) const {
    ActionParams params = _services;
    params.Data = definition;
    params.EventId = GenerateEventId();
    return Build(params, std::make_unique<events::ActionEventsTracker>());
}

CustomerRelationshipActionsFactory::Action
CustomerRelationshipActionsFactory::RestoreAction(const data::Dictionary& stored) const {
    ActionParams params = _services;
    params.Data = Data::Get<data::Dictionary>(stored, "rdata");
    params.EventId = Data::Get<std::string>(stored, "evid");
    // Undoes the int() in Persist, so stored actions depend on the numbers of the states.
    params.State = ActionLifecycleState(Data::Get<int>(stored, "st"));
    auto action = Build(params, events::ActionEventsTracker::FromObj(Data::Get<data::Dictionary>(stored, "et")));
    // Init doesn't take the trigger id, so it is set here, before AttachSession can set off a
    // report that contains it.
    action->SetTriggerId(Data::Get<std::string>(stored, "tid"));
    return action;
}

CustomerRelationshipActionsFactory::Action
CustomerRelationshipActionsFactory::Build(const ActionParams& params,
                                          std::unique_ptr<events::ActionEventsTracker> tracker) const {
    constexpr int mostRetries = 10;
    tracker->Init(params.System, _network, _eventsTrackingUrl, mostRetries);
    auto type = Data::Opt<std::string>(params.Data, "type");
    if (!_factory.CanInstantiate(type)) {
        type = MissingAction::TYPE;
        // Written back, so that Init and a later Persist see the kind that is really made.
        params.Data.Set("type", type);
    }
    Action action = _factory.Instantiate(type);
    // Init has to run before SetEventsTracker, which asks whether the action was restored. The
    // other way round a restored action would pass for a new one there and make its start report
    // again.
    action->Init(params);
    action->SetEventsTracker(std::move(tracker));
    return action;
}
}
}
