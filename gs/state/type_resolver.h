#pragma once
#include "engine/base/registry.h"
#include <string>
#include <string_view>
#include <vector>

namespace gs::environment {
class Environment;
}

namespace gs::state {

// Turns class names that stand in data into classes. All code modules share one table of types, so the list of modules
// serves whoever reads an error.
class TypeResolver {
public:
    // with the descriptor's "assemblyPaths" and "package"
    explicit TypeResolver(const environment::Environment& env);
    TypeResolver(const std::vector<std::string>& assemblyPaths, std::string packagePrefix);

    const std::string& NS() const { return _ns; }
    void SetNS(std::string packagePrefix) { _ns = std::move(packagePrefix); }
    const std::vector<std::string>& AssemblyPaths() const { return _assemblyPaths; }
    // for messages
    std::string JoinedPaths() const;
    // last; one that is there already moves
    void AddAssembly(const std::string& assembly);

    // ".file.Disk" in the package "gs" is "gs.file.Disk"
    std::string QualifyClassName(const std::string& name) const;
    // null: no such class
    const engine::Type* TryResolve(const std::string& name) const;
    // an APIError: no such class
    const engine::Type& Resolve(const std::string& name) const;

private:
    std::vector<std::string> _assemblyPaths;
    std::string _ns;
};
}
