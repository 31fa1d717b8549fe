#pragma once
#include "engine/base/registry.h"
#include <string>
#include <string_view>
#include <vector>

namespace gs::environment {
class Environment;
}

namespace gs::state {

// Turns class names found in data into classes. All code modules share one table of types, so the list of modules is
// only for whoever reads an error message.
class TypeResolver {
public:
    // Takes "assemblyPaths" and "package" from the start-up descriptor.
    explicit TypeResolver(const environment::Environment& env);
    TypeResolver(const std::vector<std::string>& assemblyPaths, std::string packagePrefix);

    const std::string& NS() const { return _ns; }
    void SetNS(std::string packagePrefix) { _ns = std::move(packagePrefix); }
    const std::vector<std::string>& AssemblyPaths() const { return _assemblyPaths; }

    // The list of modules as text for messages.
    std::string JoinedPaths() const;

    // Adds a module at the end of the list. One that is in the list already moves there.
    void AddAssembly(const std::string& assembly);

    // Completes a name that begins with a dot: ".file.Disk" in the package "gs" is "gs.file.Disk".
    std::string QualifyClassName(const std::string& name) const;

    // Answers null if there is no such class.
    const engine::Type* TryResolve(const std::string& name) const;

    // Raises an APIError if there is no such class.
    const engine::Type& Resolve(const std::string& name) const;

private:
    std::vector<std::string> _assemblyPaths;
    std::string _ns;
};
}
