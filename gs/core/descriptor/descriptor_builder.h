#pragma once
#include "gs/core/descriptor/descriptor_environment.h"
#include "gs/core/platform/platform_options.h"
#include "gs/core/state_version.h"
#include <optional>

namespace gs::descriptor {

// Puts a start-up descriptor together and sees to it that nothing is missing:
//     GS::Init(DescriptorBuilder().SetVersion(StateVersion::v2).SetGameId("garden")...Build(), ...);
class DescriptorBuilder {
public:
    DescriptorBuilder();
    DescriptorBuilder& SetVersion(StateVersion version);
    DescriptorBuilder& SetGameId(std::string gameId);

    // Adds to the configuration. Plain values that it has already stay.
    DescriptorBuilder& AppendConfig0(const data::Dictionary& config);
    DescriptorBuilder& AppendState0(const data::Dictionary& state);

    // Needed on the web.
    DescriptorBuilder& SetSocialId(std::string socialId);

    // Needed everywhere but on the web.
    DescriptorBuilder& SetDeviceId(std::string deviceId);

    DescriptorBuilder& SetEnvironment(DescriptorEnvironment environment);

    // The package completes class names that begin with a dot.
    DescriptorBuilder& SetPackage(std::string package);

    DescriptorBuilder& SetLocale(std::string locale);
    DescriptorBuilder& SetStore(platform::PlatformOptions::STORE store);
    DescriptorBuilder& SetAppId(std::int64_t appId);

    // Only the web needs it.
    DescriptorBuilder& SetAppVersion(std::string appVersion);

    // Adds an operation that this device does itself, by the name of its class.
    DescriptorBuilder& AddAsyncOp(const std::string& name, const std::string& className);

    // Adds another entry to the descriptor. Adding a key twice is an Error.
    DescriptorBuilder& AddValue(const std::string& key, const data::Value& value);

    // Puts the descriptor together. If something is missing, an Error names it.
    data::Dictionary Build() const;

private:
    void CheckMandatoryFields() const;
    const std::string _platform;
    StateVersion _version = StateVersion::Undefined;
    std::string _gameId, _socialId, _deviceId, _package, _locale, _store, _appId, _appVersion;
    std::optional<DescriptorEnvironment> _environment;
    data::Dictionary _config0, _state0;
    data::Dictionary _asyncOps;
    data::Dictionary _customConfig;
};
}
