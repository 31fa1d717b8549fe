#pragma once
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <string>

namespace gs::environment {

// Holds what one SDK instance was started with, and keeps its names, folders and log lines apart from those of other
// instances in the process.
class Environment {
public:
    virtual ~Environment() = default;
    virtual void Init(const data::Dictionary& startupInfo) = 0;

    // The start-up descriptor.
    virtual data::Dictionary StartupInfo() const = 0;

    virtual std::string Qualify(const std::string& name) const = 0;

    // Makes the folder if it is missing.
    virtual std::string QualifyPath(const std::string& folder) const = 0;

    virtual std::string QualifyMessage(const std::string& text) const = 0;
};
inline const di::Register<Environment> environmentInterface("gs.environment.Environment");
}
