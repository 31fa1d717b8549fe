#pragma once
#include "gs/core/di/default_injector.h"
#include "gs/core/state_version.h"

namespace gs {

// Builds the injector of an SDK instance: which class stands behind each service follows from the descriptor's
// "version" and "platform", then from its "di".
class GSInjectorBuilder {
public:
    // The calling module joins the descriptor's "assemblyPaths".
    static std::unique_ptr<di::DefaultInjector> Create(const data::Dictionary& descriptor,
                                                       const std::string& callingModule);

    static std::unique_ptr<di::DefaultInjector> CreateInjector(const data::Dictionary& descriptor);
    static bool validVersion(StateVersion version) { return version != StateVersion::Undefined; }
};
}
