#pragma once
#include "gs/core/util/exponential_back_off.h"
#include "gs/crm/v2/customer_relationship_manager.h"
#include "gs/crm/v3/crm_v3_analytics.h"
#include "gs/crm/v3/customer_relationship_actions_factory.h"
#include "gs/crm/v3/customer_relationship_session.h"
#include "gs/state/persist/persistence.h"
#include <map>

namespace gs::backend {
class Backend;
}

namespace gs::crm::v3 {

// The third generation of promotions: the service itself answers a trigger with what is to be done. An app chooses it in the
// descriptor's "di": {"gs.crm.CustomerRelationshipManager": "gs.crm.v3.KivoCustomerRelationshipManager"}.
//     crm.CheckForActions("shop", [](auto& actions) { for (auto& action : actions) if (action->CanExecute()) ... }, ...);
// As long as an action of a trigger is under way, the trigger brings nothing else.
class KivoCustomerRelationshipManager : public di::Service,
                                        public CustomerRelationshipManager,
                                        public di::Lifecycle,
                                        public di::PriorityService,
                                        public persist::Persistable {
public:
    static constexpr int ERROR_CODE_NOT_INITIALIZED = 1;

    KivoCustomerRelationshipManager(environment::Environment& env, system::SystemServices& sys,
                                    backend::Backend& backend, net::Network& network, state::StateManager& stateManager,
                                    dlc::DLC& dlc, services::ClientInformation& info, persist::Persistence& persistence,
                                    actions::mappers::CustomerRelationshipActionsMapper& mapper,
                                    mtx::StorekitHandler& storekit, gs::analytics::AnalyticsInnerTracker& innerTracker);
    void Init() override;
    void OnStartup() override;

    // The popup that is open goes, too.
    void Dispose() override;

    // These belong to the second generation. They are a NotSupportedError.
    std::shared_ptr<CustomerRelationshipEvent> checkForEvent(const std::string& trigger) override;
    bool isEventAvailable(const std::string& trigger) override;
    std::vector<std::string> GetAvailableTriggers() override;

    void CheckForActions(const std::string& triggerId, engine::Callback<void(const Actions&)> success,
                         engine::Callback<void(const APIError&)> failure) override;

    std::uint32_t PersistableVersion() const override { return 0; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

private:
    using Action = std::shared_ptr<actions::CustomerRelationshipAction>;
    using Answer = engine::Callback<void(const net::NetworkResponse& response)>;

    void Post(const std::string& url, Answer answer, bool isCheck = false);

    // Tells the service of this device, until it answers.
    void Introduce();
    void OnIntroduced(const net::NetworkResponse& response);
    void RetryInitialization();

    void FetchAssets(const data::Dictionary& answer);
    void GetAssetList();
    Actions BuildActions(const std::string& triggerId, const data::Dictionary& answer);

    void OnActionStarted(actions::CustomerRelationshipAction& action);

    // Nothing more is to be expected of it.
    void OnActionOver(actions::CustomerRelationshipAction& action);
    void Keep();

    environment::Environment& _env;
    system::SystemServices& _sys;
    backend::Backend& _backend;
    net::Network& _network;
    state::StateManager& _stateManager;
    dlc::DLC& _dlc;
    services::ClientInformation& _info;
    persist::Persistence& _persistence;
    std::shared_ptr<persist::PersistenceHandle> _handle;
    analytics::CRMv3AnalyticsHelper _analyticsHelper;
    const std::string _gamesUrl, _devicesUrl;
    const actions::factories::CustomerRelationshipActionsFactory _factory;
    util::ExponentialBackOff _backOff;

    std::shared_ptr<const CustomerRelationshipSession> _session;
    bool _initialized = false;
    system::CancelAction _cancelInit, _cancelAssets;
    std::string _assetBundleId;

    // Actions that were handed out and haven't started. Whoever got them may drop them, even while their popup arrives.
    std::vector<Action> _offered;

    // Actions under way, by their triggers, and those of an earlier run that only have to be reported.
    std::map<std::string, std::vector<Action>> _triggersInProgress;
    std::vector<Action> _orphans;

    // The last one that was over. Its own functions may still be running.
    Action _leaving;

    log::Logger _logger = LoggerFactory::GetLogger("gs.crm.v3.KivoCustomerRelationshipManager");
};
}
