#pragma once
#include "gs/crm/analytics/crm_v2_analytics.h"
#include "gs/crm/popup/popup.h"
#include "gs/crm/v2/customer_relationship_manager.h"
#include "gs/data/log.h"
#include <optional>

namespace gs::backend {
class Backend;
}
namespace gs::cache {
class CacheManager;
}
namespace gs::configurationv2 {
class ConfigurationV2;
}
namespace gs::dlc {
class DLC;
}
namespace gs::environment {
class Environment;
}
namespace gs::net {
class Network;
class NetworkResponse;
}
namespace gs::state {
class StateManager;
}
namespace gs::system {
class SystemServices;
}
namespace gs::util {
class GSGameObjectFactory;
}

namespace gs::crm {

// Asks the service in the descriptor's "crm.url" which promotions there are for the player, and picks one of them when the
// game reaches a trigger. Each promotion says how often and when it may come; the service remembers over restarts what
// became of it.
class KivoCustomerRelationshipManager : public di::Service,
                                        public CustomerRelationshipManager,
                                        public di::Lifecycle,
                                        public di::PriorityService {
public:
    static constexpr const char* VERSION = "2";

    // Milliseconds that pass between two questions, unless something has changed. After the longer pause a trigger asks.
    static constexpr std::int64_t FetchPause = 60000, LongestPause = 3'600'000;

    KivoCustomerRelationshipManager(environment::Environment& env, system::SystemServices& sys,
                                    backend::Backend& backend, net::Network& network, state::StateManager& stateManager,
                                    gs::analytics::Analytics& analytics, cache::CacheManager& cache,
                                    util::GSGameObjectFactory& objectFactory, dlc::DLC& dlc,
                                    configurationv2::ConfigurationV2& userConfig,
                                    gs::analytics::AnalyticsInnerTracker& innerTracker);
    void OnStartup() override;

    std::shared_ptr<CustomerRelationshipEvent> checkForEvent(const std::string& trigger) override;
    bool isEventAvailable(const std::string& trigger) override;
    std::vector<std::string> GetAvailableTriggers() override;

    // There are none. It is a NotSupportedError.
    void CheckForActions(const std::string& triggerId, engine::Callback<void(const Actions&)> success,
                         engine::Callback<void(const APIError&)> failure) override;

    // Promotions call these when they are shown and when the player has done what they ask for.
    void markSeen(const std::string& trigger, const std::string& eventId, const data::Dictionary& analytics);
    void markComplete(const std::string& trigger, const std::string& eventId, const data::Dictionary& analytics,
                      const data::List& actionIds);

    // Takes over what the service has answered. An answer that is wrong as a whole is an error, and changes nothing.
    void parseResponse(const std::string& body);

    analytics::CRMv2AnalyticsHelper AnalyticsHelper;

private:
    // ---- What the service says: kivo_customer_relationship_manager.cpp
    void init();

    // The further parameters begin with "&", or are empty.
    void getInfo(bool isForced, const std::string& furtherParameters = {});
    void ReadInfo(const net::NetworkResponse& response, int request);

    // Leaves out the promotions that nobody could show.
    void DropBadEvents(const data::Dictionary& events);
    void getFiles();
    void mergeAndTakeMax(const data::Dictionary& old, const data::Dictionary& now, const char* typeName);
    void fireAndForget(const std::string& url, const data::Dictionary& body);

    void OnForeground() { getInfo(false); }
    void OnDeeplink(const std::string& link);
    void onStatusChange();

    // What a link wants to be asked along, without what this client says itself.
    std::string ParametersIn(const std::string& captured) const;

    // ---- The choice: event_selection.cpp
    using Event = std::shared_ptr<CustomerRelationshipEvent>;
    Event innerCheckForEvent(const std::string& trigger, bool isValidation);
    Event getValidEvent(const std::string& trigger, const data::Dictionary& document);
    Event getEventForTriggerTypeRandom(const std::string& trigger, const data::Dictionary& document);
    Event getEventForTriggerTypeSequential(const std::string& trigger, const data::Dictionary& document);
    Event getEventForTriggerTypeWaterFall(const std::string& trigger, const data::Dictionary& document);
    Event buildDefaultCustomerRelationshipEvent(const std::string& trigger, const std::string& id);

    bool isEventValid(const std::string& id, const std::string& trigger);
    bool MayCome(const data::Dictionary& ev, const std::string& id, const std::string& trigger);
    bool IsUsedUp(const data::Dictionary& ev, const std::string& id, const std::string& trigger) const;
    bool HoldsConditions(const data::List& conditions) const;

    // Whether its pictures are there. A promotion without them is dropped until the next answer.
    bool HasFiles(const std::string& id);

    // Until the next answer, with a line in the log.
    void Drop(const std::string& id, const std::exception& error);

    data::Dictionary prepareEvent(const std::string& id, const std::string& trigger);

    // Replaces each name in double braces by its value.
    std::string FillLink(std::string link, const data::Dictionary& context) const;
    data::Dictionary LinkContext(const std::string& id, const std::string& trigger, const data::Dictionary& ev) const;

    environment::Environment& _env;
    system::SystemServices& _sys;
    backend::Backend& _backend;
    net::Network& _network;
    state::StateManager& _stateManager;
    gs::analytics::Analytics& _analytics;
    configurationv2::ConfigurationV2& _userConfig;

    // None while the app ends.
    engine::Ref<popup::PopupFactory> _popupFactory;

    // How often each promotion was shown in this run and in all, when that was last, how often by which trigger in this
    // run, and how often it was completed. Ids come from outside and are keys, not paths.
    data::Dictionary _userSession = data::Dictionary::New(), _userTotal = data::Dictionary::New(),
                     _userCooldowns = data::Dictionary::New(), _userTriggers = data::Dictionary::New(),
                     _userCompletes = data::Dictionary::New();
    data::List _userCompletedActions = data::List::New();

    // How often the game has reached each trigger in this run.
    data::Dictionary _triggerCounts = data::Dictionary::New();

    // What the last answer offers.
    data::Dictionary _events = data::Dictionary::New(), _triggers = data::Dictionary::New();

    data::Dictionary _config = data::Dictionary::New();
    std::string _baseUrl, _analyticsCd;

    // Requests have numbers, so that a late answer never replaces a newer one.
    int _lastRequest = 0, _lastApplied = 0;

    // How often the service has answered in turn that there is no session.
    int _refusals = 0;

    // On the clock of this run. None before the first request.
    std::optional<std::int64_t> _lastFetchCall;

    bool _foregroundSet = false;

    // The triggers under check, each for the one before it, and how many promotions were looked at.
    std::vector<std::string> _checking;
    int _checked = 0;

    log::Logger _logger = LoggerFactory::GetLogger("gs.crm.KivoCustomerRelationshipManager");
};
}
