#pragma once
#include "engine/base/callback.h"
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"

namespace gs {

class DeviceInfo;
namespace configurationv2 {
class ConfigurationV2;
}
namespace oob {
class OOBManager;
}
namespace persist {
class Persistence;
}
namespace store {
class Store;
}
namespace system {
class DeeplinkHandlers;
struct GSEventArgs;
}

// All that the game does with the SDK goes through here: GS::Api().
class Client {
public:
    virtual ~Client() = default;
    virtual configurationv2::ConfigurationV2& ConfigV2() = 0;
    virtual persist::Persistence& Persistence() = 0;
    virtual oob::OOBManager& OOB() = 0;
    virtual gs::DeviceInfo& DeviceInfo() = 0;

    // Sets a debug flag of this instance and answers its old value.
    virtual data::Value Debug(std::string_view flag, const data::Value& value) = 0;

    // Links that open the app, including those that came before somebody registered.
    virtual system::DeeplinkHandlers& OnDeepLink() = 0;

    virtual void RegisterGameEvent(const std::string& eventId, engine::OwnerRef owner,
                                   engine::Callback<void(const system::GSEventArgs&)> callback) = 0;

    // Raises one of the events in GSEvent.
    virtual void FireGameEvent(const std::string& eventId) = 0;

    engine::Handlers<> OnStorageLow, OnStorageAvailable, OnStorageFailure;
};
inline const di::Register<Client> clientInterface("gs.Client");
}
