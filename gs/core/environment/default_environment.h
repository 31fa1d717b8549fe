/*
 * Declares the service that keeps the start-up descriptor and an optional instance identifier
 * behind the Environment calls; its Init takes the descriptor and stands beside the one inherited
 * from di::Service, which stays visible.
 */
#pragma once
#include "gs/core/environment/environment.h"
#include <optional>

namespace gs::environment {

class DefaultEnvironment : public di::Service, public Environment {
public:
    using di::Service::Init;

    // Must be called once.
    void Init(const data::Dictionary& startupInfo) override;

    data::Dictionary StartupInfo() const override;
    std::string Qualify(const std::string& name) const override;
    std::string QualifyPath(const std::string& folder) const override;
    std::string QualifyMessage(const std::string& text) const override;

private:
    data::Dictionary _startupInfo;

    // The identifier of the instance.
    std::optional<std::string> _identifier;
};
}
