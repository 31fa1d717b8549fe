#pragma once
#include "engine/base/callback.h"
#include "gs/config/configuration/configuration.h"
#include "gs/config/configurationv2/config_result.h"

namespace engine {
class Asset;
}
namespace gs::data::msgpack {
class Template;
}

namespace gs::configurationv2 {

// The remote configuration of the second generation: named roots, read as trees or decoded into objects.
class ConfigurationV2 {
public:
    using PollCallback = engine::Callback<void(const ConfigResult&)>;

    virtual ~ConfigurationV2() = default;

    // The root "__gs", which holds settings of the SDK itself.
    virtual data::Dictionary GsRoot() const = 0;

    virtual data::Value GetConfig(const std::string& root, const data::msgpack::Template& with) = 0;

    // Decodes the root into the given instance.
    virtual data::Value GetConfig(const std::string& root, const data::Value& instance,
                                  const data::msgpack::Template& with) = 0;

    virtual std::shared_ptr<engine::Asset> GetScriptableConfig(const std::string& root,
                                                               std::shared_ptr<engine::Asset> instance) = 0;
    virtual data::Dictionary GetConfig(const std::string& root) = 0;

    // Tells that the root need not stay in memory.
    virtual void ReleaseConfig(const std::string& root, bool recompute) = 0;

    virtual std::vector<std::string> Labels() const = 0;

    // Asks the server for changes. A time-out below 0 stands for the usual one.
    virtual void Poll(PollCallback callback, int timeoutMilliseconds) = 0;

    virtual std::vector<std::string> RootNames() const = 0;

    // Replaces a root on this device only.
    virtual void SetConfig(const std::string& root, const data::Dictionary& config) = 0;
    virtual void SetConfig(const std::string& root, const data::Value& value, const data::msgpack::Template& with) = 0;

    engine::Handlers<const configuration::ConfigChangedArgs&> ConfigChanged;
};
inline const di::Register<ConfigurationV2> configurationV2Interface("gs.configurationv2.ConfigurationV2");
}
