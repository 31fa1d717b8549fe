/*
 * Gives callers one object through which they reach many services of the SDK. Calls about
 * configuration and the user's state are answered inline from references that the constructor
 * received, so their results come from those services at the time of the call and aren't stored
 * here. The device information takes another way: it is handed in through SetDeviceInfo, which has
 * to happen before DeviceInfo is called. The object holds these services by reference or pointer
 * and owns none of them, so they must outlive it.
 */
#pragma once
#include "gs/core/client.h"
#include "gs/core/di/injector.h"
#include "gs/data/log.h"

namespace gs::backend {
// The class needs Backend, Store and SystemServices only as references, so a declaration of each
// is enough here; code that calls their members must include their headers.
class Backend;
}
namespace gs::store {
class Store;
}
namespace gs::system {
class SystemServices;
}

namespace gs::api {

// Hands each call on to the service that it is for, and raises the events of all of them as its own.
class ConcreteAPI : public di::Service, public Client {
public:
    // store, connectionChecker, wallet and backend have no member of their own below, so a method
    // that needs one later must get it another way. The other five are kept as references and must
    // live as long as this object.
    ConcreteAPI(state::StateManager& stateManager, configuration::Configuration& config,
                configurationv2::ConfigurationV2& configV2, store::Store& store,
                connection::checker::ConnectionChecker& connectionChecker, di::Injector& injector,
                system::SystemServices& sys, currency::Wallet& wallet, backend::Backend& backend);

    std::optional<std::string> ClientId() override;
    data::Dictionary Config() override { return _config.Data(); }
    std::vector<std::string> ConfigLabels() override { return _config.Labels(); }
    configurationv2::ConfigurationV2& ConfigV2() override { return _configV2; }
    data::Dictionary State() override { return _stateMgr.UserState(); }
    void Update() override { _stateMgr.Update(); }
    std::optional<std::string> SocialId() override { return _stateMgr.SocialId(); }
    void SetSocialId(const std::optional<std::string>& id) override { _stateMgr.SetSocialId(id); }
    bool IsSocialConnected() override { return _stateMgr.IsSocialConnected(); }
    bool IsSocialConfirmed() override { return _stateMgr.IsSocialConfirmed(); }
    std::string SocialNetwork() override { return _stateMgr.SocialNetwork(); }
    std::string SocialNetworkId() override { return _stateMgr.SocialNetworkId(); }
    void SocialConnect(const std::string& network, const std::string& networkId, engine::OwnerRef owner,
                       Done callback) override;
    void SocialSync(engine::OwnerRef owner, Done callback) override;
    void SocialDisconnect(engine::OwnerRef owner, Done callback) override;
    void SyncOp(const std::string& name, const data::Dictionary& data) override;
    std::unique_ptr<async::AsyncOpHandler> AsyncOp(const std::string& name, const data::Dictionary& data,
                                                   engine::OwnerRef owner, AsyncOpCallback callback) override;
    currency::Wallet& Wallet() override;
    data::Dictionary Cohort() override;
    persist::Persistence& Persistence() override;
    servertime::ServerTime& ServerTime() override;
    events::ServerEvents& ServerEvents() override;
    quest::QuestManager& QuestManager() override;
    oob::OOBManager& OOB() override;
    analytics::Analytics& Analytics() override;
    crm::CustomerRelationshipManager& CRM() override;
    id::IdentityManager& IdentityManager() override;
    display::DisplayManager& DisplayManager() override;
    friends::FriendManager& FriendManager() override;
    idmapper::IdMapper& IdMapper() override;
    clan::ClanManager& ClanManager() override;
    chat::ChatManager& ChatManager() override;
    gifting::Gifting& Gifting() override;
    trading::Trading& Trading() override;
    ::gs::inbox::Inbox& inbox() override;
    ::gs::pvp::PVPEventManager& pvp() override;
    ::gs::leaderboard::LeaderboardManager& leaderboard() override;
    ::gs::skirmish::SkirmishManager& skirmish() override;
    ::gs::reward::RewardManager& reward() override;
    rating::Rating& Rating() override;
    dlc::DLC& DLC() override;
    gs::DeviceInfo& DeviceInfo() override { return *_deviceInfo; }
    // Keeps the address and not a copy, so the object passed in must live as long as DeviceInfo
    // may be called. A later call replaces it for those who ask afterwards; a reference handed out
    // before still points to the earlier one.
    void SetDeviceInfo(gs::DeviceInfo& deviceInfo) { _deviceInfo = &deviceInfo; }
    void Gauge(const std::string& name, const data::Value& value) override;
    void Counter(const std::string& name, float inc) override;
    void StartBenchmark(const std::string& name) override;
    void EndBenchmark(const std::string& name) override;
    void SetIdentifier(const std::string& name, const data::Value& value) override;
    data::Value GetIdentifier(const std::string& name) override;
    data::Value Debug(std::string_view flag, const data::Value& value) override;
    system::DeeplinkHandlers& OnDeepLink() override;
    void RegisterGameEvent(const std::string& eventId, engine::OwnerRef owner,
                           engine::Callback<void(const system::GSEventArgs&)> callback) override;
    void FireGameEvent(const std::string& eventId) override;

    // For the SDK's own parts.
    engine::Handlers<const StateEventArgs&> OnStateChangeInternal, OnSRCVInternal;

private:
    state::StateManager& _stateMgr;
    configuration::Configuration& _config;
    configurationv2::ConfigurationV2& _configV2;
    di::Injector& _injector;
    system::SystemServices& _sys;
    // A pointer, unlike the references above, because it is set apart from construction and can be
    // set anew; a reference could not be bound again.
    gs::DeviceInfo* _deviceInfo;
    log::Logger _logger = LoggerFactory::GetLogger("gs.api.ConcreteAPI");
};
}
