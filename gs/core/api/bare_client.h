/*
 * Implements Client on top of references to the config, the system services and the injector. It
 * owns none of them, so they must outlive it. The constructor also takes the store, but there is
 * no field for it, and services that a method looks up in the injector don't appear among the
 * parameters.
 */
#pragma once
#include "gs/core/client.h"
#include "gs/core/di/injector.h"

namespace gs::system {
class SystemServices;
}

namespace gs::api {

// The client of an SDK that has only its system services and device storage.
class BareClient : public di::Service, public Client {
public:
    BareClient(configurationv2::ConfigurationV2& configV2, store::Store& store, system::SystemServices& sys,
               di::Injector& injector);
    configurationv2::ConfigurationV2& ConfigV2() override { return _configV2; }
    persist::Persistence& Persistence() override;
    oob::OOBManager& OOB() override;
    gs::DeviceInfo& DeviceInfo() override;
    data::Value Debug(std::string_view flag, const data::Value& value) override;
    system::DeeplinkHandlers& OnDeepLink() override;
    void RegisterGameEvent(const std::string& eventId, engine::OwnerRef owner,
                           engine::Callback<void(const system::GSEventArgs&)> callback) override;
    void FireGameEvent(const std::string& eventId) override;

private:
    configurationv2::ConfigurationV2& _configV2;
    system::SystemServices& _sys;
    di::Injector& _injector;
};
}
