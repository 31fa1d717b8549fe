#include "gs/clients/companion/udp_companion_service.h"
#include "engine/base/log.h"
#include "gs/config/configuration/configuration.h"
#include "gs/core/backend/backend.h"
#include "gs/core/companion/companion_timeout_service.h"
#include "gs/core/device_info.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/discreet.h"
#include "gs/core/metrics/metrics_service.h"
#include "gs/core/util/optional_text.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

namespace gs::companion {

using data::Data;
using data::JSON;

namespace {
const di::Register<UDPCompanionService, environment::Environment, system::SystemServices, configuration::Configuration,
                   metrics::MetricsService, CompanionTimeoutService, backend::Backend, CompanionMessagesNotifier>
    registered("gs.companion.UDPCompanionService");

constexpr std::size_t ShownLetters = 4;
}

UDPCompanionService::UDPCompanionService(environment::Environment& env, system::SystemServices& sys,
                                         configuration::Configuration& configuration, metrics::MetricsService& metrics,
                                         CompanionTimeoutService& timeout, backend::Backend& backend,
                                         CompanionMessagesNotifier& notifier)
    : _env(env), _sys(sys), _configuration(configuration), _metrics(metrics), _timeout(timeout), _backend(backend),
      _notifier(notifier) {}

void UDPCompanionService::Init() {
    auto device = _sys.DeviceInfo().DeviceIdentifier();
    _appDescriptor = Data::Obj("id", "gs", "gameId", Data::Get<std::string>(_env.StartupInfo(), "gameId"), "version",
                               _sys.AppVersion(), "device", device, "deviceModel", _sys.DeviceInfo().DeviceModel(),
                               "clientId", ValueOf(_backend.ClientId()));
    try {
        _broadcasts.emplace(CompanionSetting::OZM_COMPANION_PORT,
                            Data::Opt<std::string>(_env.StartupInfo(), "companion.address", "0.0.0.0"));
    } catch (const std::exception&) {
        _logger.Warn("UdpClient create error {0}", std::current_exception());
    }
    if (auto object = engine::SceneObject::Make("gsUDPCompanionService")) {
        object->SetPersistent(true);
        _display = object->Add<CompanionDisplay>();
        _display->SetDeviceId(device.substr(0, ShownLetters));
    }
    _sys.OnUpdate.Register(this, &UDPCompanionService::Listen);
}

data::Dictionary UDPCompanionService::GSConfig() const { return _configuration.Data(); }

void UDPCompanionService::Dispose() {
    _broadcasts.reset();
    _connection.reset();
    if (_display) engine::Destroy(_display->Object());
}

void UDPCompanionService::Listen() {
    try {
        while (auto datagram = _broadcasts ? _broadcasts->Receive() : std::nullopt) HandleDatagram(*datagram);
    } catch (const std::exception&) {
        _logger.Warn("Broadcast receive error {0}", std::current_exception());
    }
    if (_connection) ReadConnection();
}

void UDPCompanionService::HandleDatagram(const engine::Datagram& datagram) {
    std::string text = SocketDataReader::StripPrefix(datagram.Bytes);
    _logger.Debug("Broadcast receive: {0}", text);
    data::Value value = JSON::LaxParse(text);
    if (!CompanionUtils::FromCompanionApp(value)) return;
    auto message = value.AsDictionary();
    if (CompanionUtils::IsAnnounceMsg(message)) {
        try {
            _broadcasts->Send(SocketDataReader::StringToBytesWithPrefix(JSON::Stringify(_appDescriptor)),
                              datagram.Address, CompanionSetting::OZM_COMPANION_PORT);
        } catch (const std::exception&) {
            _logger.Warn("UdpClient create error {0}", std::current_exception());
        }
    }
    _logger.Debug("Broadcast received");
    auto id = Data::GetProperty<std::string>(message, CompanionUtils::ID_KEY);
    if (!id) return _logger.Warn("missing broadcast msg id");
    _logger.Info("handling broadcast msg with id: {0}", *id);
    if (*id == CompanionCommand::CONNECT) Connect(message, datagram.Address);
}

void UDPCompanionService::Connect(const data::Dictionary& order, const std::string& sender) {
    auto address = Data::Get<std::string>(order, CompanionUtils::IP_KEY);
    int port = Data::Get<int>(order, CompanionUtils::PORT_KEY);
    if (address != sender) throw APIError("The order names another address than its sender's");
    _logger.Debug("TcpListener connection started");
    _timeout.CancelTimeout();
    _metrics.Start();
    _connection.reset();
    _reader = {};
    try {
        _connection = std::make_unique<engine::TcpConnection>(address, port);
    } catch (const std::exception&) {
        _logger.Warn("Error on end accepting client {0}", std::current_exception());
    }
    if (_display) _display->SetVisible(true);
}

void UDPCompanionService::ReadConnection() {
    try {
        auto bytes = _connection->Receive();
        if (!bytes) return Reset();
        engine::Ref<UDPCompanionService> self(this);
        for (auto& message : _reader.Take(*bytes)) {
            ProcessMessage(message);
            // Whoever hears of a message may end the SDK.
            if (!self || !_connection) return;
        }
    } catch (const std::exception&) {
        bool wasThere = _connection && _connection->IsConnected();
        _logger.Warn(wasThere ? "Error reading stream {0}" : "Error on end accepting client {0}",
                     std::current_exception());
        _connection.reset();
        if (wasThere) Reset();
    }
}

void UDPCompanionService::Reset() {
    _connection.reset();
    _metrics.Stop();
    _metrics.Clear();
    if (_display) _display->SetVisible(false);
}

void UDPCompanionService::ProcessMessage(const std::string& text) {
    auto message = JSON::Parse<data::Dictionary>(text);
    auto id = message ? Data::GetProperty<std::string>(message, CompanionUtils::ID_KEY) : std::nullopt;
    if (!id) return;
    _logger.Debug("Processing data {0}", log::Discreet(message));
    engine::Ref<UDPCompanionService> self(this);
    engine::Guard("an order of the companion", [&] { _notifier.Notify(*id, message); });
    if (!self) return;
    if (*id == CompanionCommand::READ_CONFIGURATION || *id == CompanionCommand::RESET_CONFIGURATION) {
        auto keyPaths = Data::Opt<data::Value>(message, "keyPaths").AsDictionary();
        auto config = GSConfig();
        Send(Data::Obj(CompanionUtils::ID_KEY, CompanionCommand::CONFIGURATION, CompanionUtils::CONFIG_KEY,
                       keyPaths ? CompanionUtils::GetConfigFromKeyPaths(config, keyPaths) : config));
    } else if (*id == CompanionCommand::READ_METRICS) {
        Send(Data::Obj(CompanionUtils::ID_KEY, CompanionCommand::METRICS, CompanionUtils::METRICS_KEY,
                       _metrics.Summary()));
    } else if (*id == CompanionCommand::PING) {
        Send(Data::Obj(CompanionUtils::ID_KEY, CompanionCommand::PONG));
    } else if (*id != CompanionCommand::UPDATE_CONFIGURATION && *id != CompanionCommand::SHOW_STATS) {
        _logger.Warn("Unknown command {0}", *id);
    }
}

void UDPCompanionService::Send(const data::Dictionary& message) {
    if (!_connection || !_connection->IsConnected()) return;
    try {
        _connection->Send(SocketDataReader::StringToBytesWithPrefix(JSON::Stringify(message)));
    } catch (const std::exception&) {
        _logger.Debug("Error sending client socket data", std::current_exception());
    }
}
}
