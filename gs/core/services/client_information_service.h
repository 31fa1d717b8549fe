#pragma once
#include "gs/core/oob/oob_manager.h"
#include "gs/core/services/client_information.h"
#include "gs/core/system/system_services.h"
#include "gs/state/persist/persistence.h"
#include <optional>

namespace gs::environment {
class Environment;
}
namespace gs::state {
class StateManager;
}
namespace gs::system {
class SystemAdapter;
}

namespace gs::services {

// Knows the facts of the device, and keeps the identifiers that the game and the platform add.
class LocalClientInformationService : public di::Service, public ClientInformation, public persist::Persistable {
public:
    // The identifier under which an app keeps its token for push notifications.
    static constexpr const char* PushNotificationDeviceIdentifier = "deviceToken";

    LocalClientInformationService(environment::Environment& env, system::SystemServices& sys,
                                  persist::DeviceOnlyPersistence& persistence, system::SystemAdapter& adapter);
    void Init() override;

    void SetIdentifier(const std::string& name, const data::Value& value) override;
    data::Value GetIdentifier(const std::string& name) const override;
    data::Dictionary GetMap() const override;

    std::uint32_t PersistableVersion() const override { return 0; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

protected:
    // Something has changed.
    virtual void SetDirty() { InformationChanged.Invoke({}); }

    virtual std::optional<std::string> SocialId() const { return {}; }
    std::string OsVersion() const;

    environment::Environment& _env;
    system::SystemServices& _sys;
    data::Dictionary _identifiers = data::Dictionary::New();

private:
    persist::DeviceOnlyPersistence& _persistence;
    system::SystemAdapter& _adapter;
    std::shared_ptr<persist::PersistenceHandle> _handle;
};

// Tells the server all of it with every request, until the server has acknowledged it as it is now.
class ClientInformationService : public LocalClientInformationService, public oob::OOBSource {
public:
    static constexpr int APIVersion = 2;
    static constexpr const char* OOB_KEY = "h";

    ClientInformationService(environment::Environment& env, system::SystemServices& sys,
                             persist::DeviceOnlyPersistence& persistence, system::SystemAdapter& adapter,
                             oob::OOBManager& oob, state::StateManager& state)
        : LocalClientInformationService(env, sys, persistence, adapter), _oob(oob), _state(state) {}
    void Init() override;
    void Dispose() override { _oob.Unregister(OOB_KEY); }
    data::Value oobBuildRequest() override;
    void oobProcessResponse(const data::Value& part) override;

protected:
    void SetDirty() override;
    std::optional<std::string> SocialId() const override;

private:
    data::Dictionary BuildRequest() const;
    oob::OOBManager& _oob;
    state::StateManager& _state;

    // What the server has to know, and what it was sent last.
    data::Dictionary _oobRequest, _oobSent;

    // The server knows it all.
    bool _oobDone = false;
};
}
