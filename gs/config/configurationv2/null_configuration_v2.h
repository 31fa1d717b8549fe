#pragma once
#include "gs/config/configurationv2/configuration_v2.h"

namespace gs::configurationv2 {

// Stands in when there is no configuration of the second generation: every setting keeps its default.
class NullConfigurationV2 : public di::Service, public ConfigurationV2 {
public:
    data::Dictionary GsRoot() const override { return data::Dictionary::New(); }
    data::Value GetConfig(const std::string&, const data::msgpack::Template&) override { return {}; }
    data::Value GetConfig(const std::string&, const data::Value& instance, const data::msgpack::Template&) override {
        return instance;
    }
    std::shared_ptr<engine::Asset> GetScriptableConfig(const std::string&,
                                                       std::shared_ptr<engine::Asset> instance) override {
        return instance;
    }
    data::Dictionary GetConfig(const std::string&) override { return {}; }
    void ReleaseConfig(const std::string&, bool) override {}
    std::vector<std::string> Labels() const override { return {}; }

    // Answers within the call, because nothing can have changed.
    void Poll(PollCallback callback, int) override {
        if (callback) callback(ConfigResult());
    }

    std::vector<std::string> RootNames() const override { return {}; }
    void SetConfig(const std::string&, const data::Dictionary&) override {}
    void SetConfig(const std::string&, const data::Value&, const data::msgpack::Template&) override {}
};
}
