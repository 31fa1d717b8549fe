#pragma once
#include "gs/core/di/default_injector.h"
#include "gs/core/state_version.h"

namespace gs {

// Builds the injector of an SDK instance. The descriptor's "version" and "platform" decide which class stands behind
// each service. Entries of its "di" replace these choices.
class GSInjectorBuilder {
public:
    // Also adds the calling module to the descriptor's "assemblyPaths".
    static std::unique_ptr<di::DefaultInjector> Create(const data::Dictionary& descriptor,
                                                       const std::string& callingModule);

    static std::unique_ptr<di::DefaultInjector> CreateInjector(const data::Dictionary& descriptor);
    static bool validVersion(StateVersion version) { return version != StateVersion::Undefined; }
};
}
