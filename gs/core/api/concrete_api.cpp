/*
 * Puts the services of the SDK behind one object. The constructor ties events of the state
 * manager, configuration, backend, wallet, store and connection checker to events of the client,
 * so a listener needs to know only the client. Social operations and SyncOp go to the state
 * manager, AsyncOp goes to a manager of its own, and deep links and game events go to the system
 * services. The other methods look up their service in the injector with each call and keep no
 * reference to it.
 */
#include "gs/core/api/concrete_api.h"
#include "gs/clients/chat/chat_manager.h"
#include "gs/clients/clan/clan_manager.h"
#include "gs/clients/display/display_manager.h"
#include "gs/clients/friends/friend_manager.h"
#include "gs/clients/gifting/gifting.h"
#include "gs/clients/id/identity_manager.h"
#include "gs/clients/idmapper/id_mapper.h"
#include "gs/clients/inbox/inbox.h"
#include "gs/clients/leaderboard/leaderboard_manager.h"
#include "gs/clients/pvp/pvp_event_manager.h"
#include "gs/clients/rating/rating.h"
#include "gs/clients/reward/reward_manager.h"
#include "gs/clients/skirmish/skirmish_manager.h"
#include "gs/clients/trading/trading.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/backend/backend.h"
#include "gs/core/debug/debug.h"
#include "gs/core/events/server_events.h"
#include "gs/core/log/discreet.h"
#include "gs/core/metrics/metrics_service.h"
#include "gs/core/oob/oob_manager.h"
#include "gs/core/servertime/server_time.h"
#include "gs/core/services/server_information.h"
#include "gs/core/system/system_services.h"
#include "gs/crm/analytics/analytics.h"
#include "gs/crm/v2/customer_relationship_manager.h"
#include "gs/quest/quest_manager.h"
#include "gs/state/currency/currency.h"
#include "gs/state/dlc/dlc.h"
#include "gs/state/persist/persistence.h"
#include "gs/state/store/store.h"

namespace gs::api {

using data::Data;

namespace {
// The types stand in the order of the constructor's parameters. Services that are only looked up
// later are missing here, so a client can be built without asking for them.
const di::Register<ConcreteAPI, state::StateManager, configuration::Configuration, configurationv2::ConfigurationV2,
                   store::Store, connection::checker::ConnectionChecker, di::Injector, system::SystemServices,
                   currency::Wallet, backend::Backend>
    registered("gs.api.ConcreteAPI");

// Raises an event of the client whenever the service raises its own.
template <class... Args>
void PassOn(engine::Handlers<Args...>& from, engine::OwnerRef client, engine::Handlers<Args...>& to) {
    // The target is captured by reference, so it must live as long as the registration. Here it is
    // an event of the client, which is also the owner. Both sides share the same Args, so a pair
    // of events with different arguments doesn't compile. The arguments are handed on without
    // being moved.
    from.Register(client, [&to](Args... args) { to.Invoke(args...); });
}
}

ConcreteAPI::ConcreteAPI(state::StateManager& stateManager, configuration::Configuration& config,
                         configurationv2::ConfigurationV2& configV2, store::Store& store,
                         connection::checker::ConnectionChecker& connectionChecker, di::Injector& injector,
                         system::SystemServices& sys, currency::Wallet& wallet, backend::Backend& backend)
    : _stateMgr(stateManager), _config(config), _configV2(configV2), _injector(injector), _sys(sys),
      _deviceInfo(&sys.DeviceInfo()) {
    // The backend, the wallet, the store and the connection checker serve only as sources of
    // events here and aren't kept in fields.
    PassOn(config.AfterChange, this, OnConfigChange);
    PassOn(config.OnLabelsChange, this, OnConfigLabelsChange);
    PassOn(stateManager.OnChange, this, OnStateChange);
    PassOn(stateManager.OnRecovered, this, OnStateRecovered);
    PassOn(stateManager.OnChangeInternal, this, OnStateChangeInternal);
    PassOn(stateManager.OnSRCVInternal, this, OnSRCVInternal);
    PassOn(stateManager.OnStateException, this, OnStateException);
    PassOn(stateManager.OnBranch, this, OnStateBranch);
    PassOn(stateManager.OnSocialConnect, this, OnSocialConnect);
    PassOn(stateManager.OnSocialDisconnect, this, OnSocialDisconnect);
    PassOn(stateManager.OnFullUpdateRequested, this, OnStateFullUpdateRequested);
    PassOn(backend.OnClientIdChange, this, OnClientIdChange);
    PassOn(wallet.OnRefresh, this, OnWalletRefresh);
    PassOn(store.OnStorageLow, this, OnStorageLow);
    PassOn(store.OnStorageAvailable, this, OnStorageAvailable);
    PassOn(store.OnStorageFailure, this, OnStorageFailure);
    PassOn(connectionChecker.OnConnectionStatusChange, this, OnConnectionStatusChange);
}

std::optional<std::string> ConcreteAPI::ClientId() {
    // Read from the map at each call instead of being remembered, so a new id shows as soon as the
    // map has it. Without such an entry the result is empty.
    return Data::GetProperty<std::string>(_injector.GetService<services::ServerInformation>().GetMap(), "clientId");
}

void ConcreteAPI::SocialConnect(const std::string& network, const std::string& networkId, engine::OwnerRef owner,
                                Done callback) {
    // Whoever asked for a reset gets it once.
    data::Value reset = Debug(debug::DebugFlags::RESET_SOCIAL_STATE, false);
    data::Dictionary parameters = Data::Obj("n", network, "i", networkId);
    // The result of Debug is a Value that needn't be a bool, so its type is tested before As is
    // called. The key is left out unless a reset is wanted, instead of being sent as false.
    if (reset.Is<bool>() && reset.As<bool>()) parameters.Set("r", true);
    _logger.Debug("SocialConnect({0}, {1}), reset={2}", network, log::EndOf(networkId), reset);
    // The three social operations are ordinary operations of the state manager under fixed names,
    // and their outcome reaches the caller through the callback. The OnSocialConnect event comes
    // separately, by way of the constructor's registration.
    _stateMgr.AsyncOp("_sc", parameters, owner, std::move(callback));
}

void ConcreteAPI::SocialSync(engine::OwnerRef owner, Done callback) {
    _logger.Debug("SocialSync()");
    // There is nothing to say beyond the name of the operation, so null stands in for the
    // parameters.
    _stateMgr.AsyncOp("_ss", nullptr, owner, std::move(callback));
}

void ConcreteAPI::SocialDisconnect(engine::OwnerRef owner, Done callback) {
    _logger.Debug("SocialDisconnect()");
    _stateMgr.AsyncOp("_sd", nullptr, owner, std::move(callback));
}

void ConcreteAPI::SyncOp(const std::string& name, const data::Dictionary& data) {
    // The level is asked first because the arguments are worked out before Debug is entered:
    // without the test, Discreet would go through the data even when nothing is logged.
    if (_logger.IsDebugEnabled()) _logger.Debug("SyncOp({0}, {1})", name, log::Discreet(data));
    _stateMgr.SyncOp(name, data);
}

std::unique_ptr<async::AsyncOpHandler> ConcreteAPI::AsyncOp(const std::string& name, const data::Dictionary& data,
                                                            engine::OwnerRef owner, AsyncOpCallback callback) {
    if (_logger.IsDebugEnabled()) _logger.Debug("AsyncOp({0}, {1})", name, log::Discreet(data));
    // Unlike the social operations this one goes to the AsyncOpManager and not to _stateMgr. The
    // caller owns the handler that comes back.
    return _injector.GetService<async::AsyncOpManager>().AsyncOp(name, data, owner, std::move(callback));
}

// The constructor got the wallet too, but used it only for its refresh event, so it is looked up
// here like the others.
currency::Wallet& ConcreteAPI::Wallet() { return _injector.GetService<currency::Wallet>(); }
data::Dictionary ConcreteAPI::Cohort() { return _injector.GetService<services::ServerInformation>().Cohort(); }
// The caller sees only the general interface, but the lookup is for MandatoryPersistence. Code
// that needs another kind of persistence can't get it by this method.
persist::Persistence& ConcreteAPI::Persistence() { return _injector.GetService<persist::MandatoryPersistence>(); }
servertime::ServerTime& ConcreteAPI::ServerTime() { return _injector.GetService<servertime::ServerTime>(); }
events::ServerEvents& ConcreteAPI::ServerEvents() { return _injector.GetService<events::ServerEvents>(); }
quest::QuestManager& ConcreteAPI::QuestManager() { return _injector.GetService<quest::QuestManager>(); }
analytics::Analytics& ConcreteAPI::Analytics() { return _injector.GetService<analytics::Analytics>(); }
crm::CustomerRelationshipManager& ConcreteAPI::CRM() {
    return _injector.GetService<crm::CustomerRelationshipManager>();
}
dlc::DLC& ConcreteAPI::DLC() { return _injector.GetService<dlc::DLC>(); }
oob::OOBManager& ConcreteAPI::OOB() { return _injector.GetService<oob::OOBManager>(); }

id::IdentityManager& ConcreteAPI::IdentityManager() { return _injector.GetService<id::IdentityManager>(); }
display::DisplayManager& ConcreteAPI::DisplayManager() { return _injector.GetService<display::DisplayManager>(); }
friends::FriendManager& ConcreteAPI::FriendManager() { return _injector.GetService<friends::FriendManager>(); }
idmapper::IdMapper& ConcreteAPI::IdMapper() { return _injector.GetService<idmapper::IdMapper>(); }
clan::ClanManager& ConcreteAPI::ClanManager() { return _injector.GetService<clan::ClanManager>(); }
chat::ChatManager& ConcreteAPI::ChatManager() { return _injector.GetService<chat::ChatManager>(); }
gifting::Gifting& ConcreteAPI::Gifting() { return _injector.GetService<gifting::Gifting>(); }
trading::Trading& ConcreteAPI::Trading() { return _injector.GetService<trading::Trading>(); }
// The path starts at the global namespace, so it names the type independently of this method,
// which is called inbox like the namespace. The lowercase methods below do the same.
inbox::Inbox& ConcreteAPI::inbox() { return _injector.GetService<::gs::inbox::Inbox>(); }
pvp::PVPEventManager& ConcreteAPI::pvp() { return _injector.GetService<::gs::pvp::PVPEventManager>(); }
leaderboard::LeaderboardManager& ConcreteAPI::leaderboard() {
    return _injector.GetService<::gs::leaderboard::LeaderboardManager>();
}
skirmish::SkirmishManager& ConcreteAPI::skirmish() { return _injector.GetService<::gs::skirmish::SkirmishManager>(); }
reward::RewardManager& ConcreteAPI::reward() { return _injector.GetService<::gs::reward::RewardManager>(); }
rating::Rating& ConcreteAPI::Rating() { return _injector.GetService<rating::Rating>(); }
void ConcreteAPI::Gauge(const std::string& name, const data::Value& value) {
    _injector.GetService<metrics::MetricsService>().Gauge(name, value);
}
void ConcreteAPI::Counter(const std::string& name, float inc) {
    _injector.GetService<metrics::MetricsService>().Counter(name, inc);
}
// Nothing is returned to hold on to, so the name is all that ties a start to its EndBenchmark.
// Both must be given the same one.
void ConcreteAPI::StartBenchmark(const std::string& name) {
    _injector.GetService<metrics::MetricsService>().StartBenchmark(name);
}
void ConcreteAPI::EndBenchmark(const std::string& name) {
    _injector.GetService<metrics::MetricsService>().EndBenchmark(name);
}

void ConcreteAPI::SetIdentifier(const std::string& name, const data::Value& value) {
    // ClientInformation is also the service whose map a config poll sends, and whose change event
    // makes the next poll say "changed".
    _injector.GetService<services::ClientInformation>().SetIdentifier(name, value);
}
data::Value ConcreteAPI::GetIdentifier(const std::string& name) {
    return _injector.GetService<services::ClientInformation>().GetIdentifier(name);
}

data::Value ConcreteAPI::Debug(std::string_view flag, const data::Value& value) {
    // The result is handed back because callers can depend on it: SocialConnect sets its flag to
    // false and reads from the result whether a reset was wanted.
    return _injector.GetService<debug::Debug>().SetDebug(flag, value);
}

// This is the list of the system services itself, not an event of the client that is raised again
// like those in the constructor. Whoever registers here is registered there directly.
system::DeeplinkHandlers& ConcreteAPI::OnDeepLink() { return _sys.OnDeeplink; }
void ConcreteAPI::RegisterGameEvent(const std::string& eventId, engine::OwnerRef owner,
                                    engine::Callback<void(const system::GSEventArgs&)> callback) {
    // The callback is moved on, so the client keeps nothing of it. The owner goes along with it to
    // the system services.
    _sys.registerGSEventHandler(eventId, owner, std::move(callback));
}
// Goes to the same system services as RegisterGameEvent, with the id as the only link between the
// two. The caller has no way to add data of its own to the event.
void ConcreteAPI::FireGameEvent(const std::string& eventId) { _sys.NotifyEvent(eventId); }
}
