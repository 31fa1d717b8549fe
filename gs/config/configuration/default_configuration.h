#pragma once
#include "gs/config/configuration/configuration.h"

namespace gs::environment {
class Environment;
}

namespace gs::configuration {

// Answers the descriptor's "config0".
class DefaultConfiguration : public di::Service, public Configuration, public di::PriorityService {
public:
    explicit DefaultConfiguration(environment::Environment& env);
    data::Dictionary Data() const override { return _data; }
    std::vector<std::string> Labels() const override { return {}; }
    data::Dictionary Overlay() const override { return _overlay; }
    void SetOverlay(const data::Dictionary& overlay) override { _overlay = overlay; }

private:
    const data::Dictionary _data;
    data::Dictionary _overlay;
};
}
