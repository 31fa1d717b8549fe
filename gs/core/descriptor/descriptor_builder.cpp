/*
 * Collects settings through chained setters and makes one descriptor dictionary from them. Build
 * checks the mandatory fields, writes the common ones, adds those that depend on the platform, and
 * then merges in the environment, the asynchronous operations and the custom values. A setter
 * replaces what was set before, while AppendConfig0 and AppendState0 merge into what is there.
 */
#include "gs/core/descriptor/descriptor_builder.h"
#include "engine/base/log.h"
#include "gs/core/util/platform_utils.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::descriptor {

using data::Data;
using util::PlatformUtils;

data::Dictionary ServerEndpoint::ToObj() const {
    // A port of -1 means that there is none, and the key is then left out altogether.
    return port == -1 ? Data::Obj("url", url) : Data::Obj("url", url, "port", port);
}
data::Dictionary DescriptorEnvironment::ToObj() const { return Data::Obj("http", server.ToObj(), "crm", crm.ToObj()); }

// Config and state start out with content, which is why CheckMandatoryFields doesn't ask for them.
DescriptorBuilder::DescriptorBuilder()
    : _platform(PlatformUtils::GetPlatform()), _config0(Data::Obj("__gs", Data::Obj())),
      _state0(Data::Obj("currentLevel", 0, "maxLevel", 0, "hasPaid", 0, "inventory", Data::Obj(), "ftue",
                        Data::Obj("level", 1, "updatedAt", 0), "levels", Data::Obj())),
      _asyncOps(Data::Obj()), _customConfig(Data::Obj()) {}

DescriptorBuilder& DescriptorBuilder::SetVersion(StateVersion version) {
    _version = version;
    return *this;
}
DescriptorBuilder& DescriptorBuilder::SetGameId(std::string gameId) {
    _gameId = std::move(gameId);
    return *this;
}
DescriptorBuilder& DescriptorBuilder::AppendConfig0(const data::Dictionary& config) {
    // The result becomes the base for the next call, so several calls add up.
    _config0 = Data::MergeData(config, _config0);
    return *this;
}
DescriptorBuilder& DescriptorBuilder::AppendState0(const data::Dictionary& state) {
    _state0 = Data::MergeData(state, _state0);
    return *this;
}
DescriptorBuilder& DescriptorBuilder::SetSocialId(std::string socialId) {
    _socialId = std::move(socialId);
    return *this;
}
DescriptorBuilder& DescriptorBuilder::SetDeviceId(std::string deviceId) {
    _deviceId = std::move(deviceId);
    return *this;
}
DescriptorBuilder& DescriptorBuilder::SetEnvironment(DescriptorEnvironment environment) {
    _environment = std::move(environment);
    return *this;
}
DescriptorBuilder& DescriptorBuilder::SetPackage(std::string package) {
    _package = std::move(package);
    return *this;
}
DescriptorBuilder& DescriptorBuilder::SetLocale(std::string locale) {
    _locale = std::move(locale);
    return *this;
}
DescriptorBuilder& DescriptorBuilder::SetStore(platform::PlatformOptions::STORE store) {
    // Kept in the form that GetStore gives. If that is empty, the store counts as missing when the
    // descriptor is built.
    _store = platform::PlatformOptions::GetStore(store);
    return *this;
}
DescriptorBuilder& DescriptorBuilder::SetAppId(std::int64_t appId) {
    // Kept as text so that empty can mean "never set". An id of 0 becomes "0" and passes the
    // check.
    _appId = std::to_string(appId);
    return *this;
}
DescriptorBuilder& DescriptorBuilder::SetAppVersion(std::string appVersion) {
    _appVersion = std::move(appVersion);
    // The warning doesn't reject the value. Build still prefers it to the version that the
    // platform reports.
    if (_platform != PlatformUtils::PLATFORM_WEB)
        engine::Log->Warning("Warning, setting app version is made automatically except for WEBGL!");
    return *this;
}
DescriptorBuilder& DescriptorBuilder::AddAsyncOp(const std::string& name, const std::string& className) {
    // A second operation of the same name replaces the first, whereas AddValue throws on a
    // repeated key.
    _asyncOps.Set(name, Data::Obj("class", className));
    return *this;
}
DescriptorBuilder& DescriptorBuilder::AddValue(const std::string& key, const data::Value& value) {
    // Looks among the custom values only. A key that Build writes itself, such as "locale", passes
    // here and meets the descriptor's own entry in the merge.
    if (_customConfig.Has(key)) throw Error(data::Format("Custom config property {0} already exists", key));
    _customConfig.Set(key, value);
    return *this;
}

// Throws at the first missing field in the order of the table, so if game id and locale are both
// absent, only the game id is named. The web needs a social id and other platforms a device id.
// The package isn't checked and may stay empty, and neither is the app version, which has a
// fallback.
void DescriptorBuilder::CheckMandatoryFields() const {
    bool isWeb = _platform == PlatformUtils::PLATFORM_WEB;
    struct {
        bool missing;
        const char* name;
    } fields[] = {
        {_version == StateVersion::Undefined, "version"},
        {_gameId.empty(), "game id"},
        {!_environment, "environment"},
        {isWeb && _socialId.empty(), "social id"},
        {!isWeb && _deviceId.empty(), "device id"},
        {_locale.empty(), "locale"},
        {_store.empty(), "store"},
        {_appId.empty(), "appId"},
    };
    for (auto& [missing, name] : fields)
        if (missing) throw Error(data::Format("Mandatory field missing: {0}", name));
}

data::Dictionary DescriptorBuilder::Build() const {
    // Must come first, because the environment is dereferenced below without another check.
    CheckMandatoryFields();
    data::Dictionary descriptor =
        Data::Obj("version", _version, "gameId", _gameId, "config0", _config0, "state0", _state0, "appVersion",
                  _appVersion.empty() ? PlatformUtils::GetAppVersion() : _appVersion, "platform", _platform, "locale",
                  _locale, "store", _store, "package", _package, "appId", _appId);
    if (_platform == PlatformUtils::PLATFORM_WEB) {
        // On the web the social id also serves as the device identifier, and a value from
        // SetDeviceId is not used.
        Data::AddAll(descriptor, Data::Obj("osVersion", "web", "socialId", _socialId, "deviceIdentifier", _socialId));
    } else {
        data::Dictionary device = PlatformUtils::GetDeviceInfo();
        Data::AddAll(descriptor,
                     Data::Obj("osVersion", Data::Get<std::string>(device, "osVersion"), "deviceModel",
                               Data::Get<std::string>(device, "deviceModel"), "deviceIdentifier", _deviceId));
    }
    // Merged one after another, each into the result of the one before. The custom values come
    // last and so meet a descriptor that already has "http", "crm" and "asyncOps".
    for (const data::Dictionary& more : {_environment->ToObj(), Data::Obj("asyncOps", _asyncOps), _customConfig})
        descriptor = Data::MergeData(more, descriptor);
    return descriptor;
}
}
