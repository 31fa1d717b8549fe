#pragma once
#include "gs/crm/analytics/analytics.h"
#include "gs/crm/analytics/analytics_server_url.h"
#include "gs/data/log.h"
#include "gs/state/persist/persistence.h"
#include "gs/state/state_manager.h"
#include <memory>
#include <span>
#include <vector>

namespace gs::configuration {
class Configuration;
}
namespace gs::configurationv2 {
class ConfigurationV2;
}
namespace gs::connection::checker {
class ConnectionChecker;
}
namespace gs::environment {
class Environment;
}
namespace gs::net {
class Network;
class NetworkResponse;
}
namespace gs::services {
class ClientInformation;
}
namespace gs::system {
class SystemServices;
}

namespace gs::analytics {

class PlatformHelper;

// Posts what players do to the tracking service in the descriptor's "analytics.url", five events at a time. A post waits
// on the device until the service has answered, also over restarts.
//
// Events belong to a session, which is named by the second of its start, and are numbered in it. A post that comes twice
// after a lost answer has the same names, so the service can tell.
class DefaultAnalytics : public di::Service,
                         public Analytics,
                         public persist::Persistable,
                         public di::Lifecycle,
                         public di::PriorityService {
public:
    static constexpr const char* Folder = "/lorvex_tracking/";
    static constexpr int DefaultMaxEvents = 5;
    static constexpr int DefaultMaxOfflineRequests = 60;

    // Seconds in the background after which a new session begins.
    static constexpr double DefaultSessionTimeOut = 60;

    static constexpr const char* ANLTCS_LIB_VERSION = "2.9.3";

    DefaultAnalytics(environment::Environment& env, system::SystemServices& system, net::Network& network,
                     persist::DeviceOnlyPersistence& persistence, state::StateManager& stateMgr,
                     services::ClientInformation& info, configuration::Configuration& configuration,
                     configurationv2::ConfigurationV2& configurationV2,
                     connection::checker::ConnectionChecker& checker);
    ~DefaultAnalytics() override;
    void Init() override;
    void OnStartup() override { StartSession(); }
    void Dispose() override { Keep(); }

    // Adds the time and the app's version to the values. An event that comes before the first session waits for it.
    void TrackEvent(const std::string& eventId, const data::Dictionary& values) override;

    void TrackMTX(const MTXTrackingData& purchase, engine::Callback<void(bool)> done) override;
    void Flush() override;

    // Adds numbers to an event of the same name that still waits, if all values to validate are equal. Otherwise it
    // becomes an event of its own.
    void TrackCumulativeEvent(const std::string& eventId, const data::Dictionary& values,
                              std::span<const std::string> keysToValidate,
                              std::span<const std::string> keysToAccumulate);

    void StartSession();
    void EndSession();
    std::string GetAdvertisingId() const;
    static const char* getVersion() { return ANLTCS_LIB_VERSION; }

    std::uint32_t PersistableVersion() const override { return 0; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

private:
    static constexpr const char* STATE = "state";
    static constexpr const char* STATE_PENDING = "pending";
    static constexpr const char* STATE_ERROR = "withError";

    void ReadConfiguration();
    void OnForeground();
    void OnBackground();
    void ConnectionStatusChanged(bool isAvailable);

    bool CanTrack(const std::string& eventId) const;
    bool IsSampledOut(const std::string& eventId) const;
    void TrackPurchase(const data::Dictionary& values);
    void AddToBatch(const std::string& eventId, const data::Dictionary& values);
    void PostFullBatch();
    void InnerTrackEvent();
    void trackABGroups(const std::vector<std::string>& labels);

    // Posts fields to the service, and keeps them until it has answered.
    void SendTrack(const data::Dictionary& postParams);
    void SendToServer(const std::string& number, const data::Dictionary& request);
    void OnReceiveNetworkCallback(const net::NetworkResponse& response, const std::string& number);
    void CheckPendings();
    void KeepForResend(const std::string& number);

    // The record changes many times in a frame, and is handed to the store once.
    void MarkChanged();
    void Keep();

    // Seconds since 1970, without a fraction.
    double Now() const;
    std::string NowText() const;

    environment::Environment& _env;
    system::SystemServices& _system;
    net::Network& _network;
    persist::DeviceOnlyPersistence& _persistence;
    state::StateManager& _stateMgr;
    services::ClientInformation& _info;
    configuration::Configuration& _configuration;
    configurationv2::ConfigurationV2& _configurationV2;
    connection::checker::ConnectionChecker& _checker;
    std::shared_ptr<persist::PersistenceHandle> _handle;
    std::unique_ptr<PlatformHelper> _platformHelper;
    log::Logger _logger = LoggerFactory::GetLogger("gs.analytics.DefaultAnalytics");

    // Posts that the service hasn't answered, by their numbers: {"url", "postParams", "getParams", "state"}.
    data::Dictionary _serverCallData = data::Dictionary::New();

    // The next post's number. It is stored.
    std::uint32_t _serverCallsCounter = 1;

    // Events that wait for their post: {"eventId", "eventData"}.
    data::List _eventsTracked = data::List::New();

    // Counts the events of this run.
    int _eventCount = 0;

    // Names the session. Empty before the first one.
    std::string _startSessionDate;

    // Below 0 the app was never in the background.
    double _onBackgroundTime = -1;

    std::string _appId, _appVersion, _tavik;
    AnalyticsServerUrl _serverUrl;
    bool _connectionAvailable = false, _isChanged = false;

    // Whether the last post got no answer. Then only new ones are sent, and what waits follows once one is answered.
    bool _isSilent = false;

    // Settings of the server.
    int _maxEvents = DefaultMaxEvents, _maxOfflineRequests = DefaultMaxOfflineRequests;
    double _sessionTimeOut = DefaultSessionTimeOut;
    data::Dictionary _sampling = data::Dictionary::New();
    bool _trackAB = true, _trackABV2 = true, _ignoreConnectivityStatus = false, _compressRequests = false;
};
}
