#pragma once
#include "gs/config/configuration/configuration.h"
#include "gs/core/di/service.h"

namespace gs::configuration {

// There is no remote configuration, and so no change either. The second configuration's usual class reads this one, so
// whoever binds it also binds gs.configurationv2.NullConfigurationV2, or takes the class below.
class NullConfiguration : public di::Service, public Configuration {
public:
    data::Dictionary Data() const override { return nullptr; }
    std::vector<std::string> Labels() const override { return {}; }
    data::Dictionary Overlay() const override { return nullptr; }
    void SetOverlay(const data::Dictionary&) override {}
};

// Has fixed settings, for programs that need neither a server nor files.
class HardcodedConfiguration : public di::Service, public Configuration {
public:
    // Anything but a dictionary stands for an empty one.
    explicit HardcodedConfiguration(const data::Value& tree = {});

    data::Dictionary Data() const override { return _data; }
    std::vector<std::string> Labels() const override { return _labels; }
    data::Dictionary Overlay() const override { return nullptr; }
    void SetOverlay(const data::Dictionary&) override {}

    // Whoever changes something says when all is done.
    void SetData(const data::Dictionary& tree) { _data = tree; }
    void SetLabels(std::vector<std::string> labels) { _labels = std::move(labels); }
    void NotifyUpdate();

private:
    data::Dictionary _data;
    std::vector<std::string> _labels;
};
}
