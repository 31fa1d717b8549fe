#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/data.h"

namespace gs::services {

// The keys under which the server learns about a client.
struct ClientInformationNames {
    static constexpr const char* Version = "version";
    static constexpr const char* ApiVersion = "api";
    static constexpr const char* StateVersion = "state";
    static constexpr const char* AppVersion = "app";
    static constexpr const char* OsVersion = "os";
    static constexpr const char* StoreVersion = "store";
    static constexpr const char* Device = "device";
    static constexpr const char* DeviceModel = "model";
    static constexpr const char* DeviceIdentifier = "id";
    static constexpr const char* DeviceMacAddress = "mac";
    static constexpr const char* DeviceTavik = "tavik";
    static constexpr const char* DevicePlatform = "platform";
    static constexpr const char* Locale = "locale";
    static constexpr const char* GameLocale = "gameLocale";
    static constexpr const char* TimeZone = "tz";
    static constexpr const char* Country = "country";
    static constexpr const char* Arbitrary = "arbitrary";
};

struct InformationChangedArgs {};

// Collects what the server is told about this client, with the identifiers that the game and the platform add.
class ClientInformation {
public:
    virtual ~ClientInformation() = default;
    virtual void SetIdentifier(const std::string& name, const data::Value& value) = 0;
    virtual data::Value GetIdentifier(const std::string& name) const = 0;

    // All information in a single dictionary without levels.
    virtual data::Dictionary GetMap() const = 0;

    engine::Handlers<const InformationChangedArgs&> InformationChanged;
};
inline const di::Register<ClientInformation> clientInformationInterface("gs.services.ClientInformation");
}
