/*
 * Finds engine types by names that data may give without their package. Names are completed first
 * and looked up then, while the modules are gathered aside for the error that Resolve raises.
 */
#include "gs/state/type_resolver.h"
#include "gs/core/environment/environment.h"
#include "gs/core/modules.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::state {
namespace {
std::vector<std::string> PathsOf(const data::Dictionary& startupInfo) {
    std::vector<std::string> paths;
    // Without a list there are no paths, and an entry that is no text is passed over.
    if (auto list = data::Data::Opt<data::List>(startupInfo, "assemblyPaths"))
        for (const data::Value& path : list)
            if (path.IsText()) paths.emplace_back(path.Text());
    return paths;
}
}

TypeResolver::TypeResolver(const environment::Environment& env)
    : TypeResolver(PathsOf(env.StartupInfo()), data::Data::Opt<std::string>(env.StartupInfo(), "package")) {}

TypeResolver::TypeResolver(const std::vector<std::string>& assemblyPaths, std::string packagePrefix)
    : _ns(std::move(packagePrefix)) {
    for (auto& path : assemblyPaths) AddAssembly(path);
    // These come after the descriptor's modules. One that is named in both stands here, as
    // AddAssembly moves it.
    for (auto module : {Modules::Adapter, Modules::Plugins, Modules::Json, Modules::Sdk, Modules::Game,
                        Modules::GamePlugins, Modules::SdkFullName})
        AddAssembly(module);
}

std::string TypeResolver::JoinedPaths() const {
    std::string joined;
    for (auto& path : _assemblyPaths) joined.append(joined.empty() ? "" : " **/** ").append(path);
    return joined;
}

void TypeResolver::AddAssembly(const std::string& assembly) {
    // Erased first, so each name stands once: adding "a" to "a", "b" gives "b", "a".
    std::erase(_assemblyPaths, assembly);
    _assemblyPaths.push_back(assembly);
}

std::string TypeResolver::QualifyClassName(const std::string& name) const {
    return name.starts_with('.') ? _ns + name : name;
}

const engine::Type* TypeResolver::TryResolve(const std::string& name) const {
    return engine::Type::Find(QualifyClassName(name));
}

const engine::Type& TypeResolver::Resolve(const std::string& name) const {
    if (auto* type = TryResolve(name)) return *type;
    // The message gives the completed name, as that is what was looked for.
    throw APIError(
        data::Format("Unable to locate type {0} in assembly path {1}", QualifyClassName(name), JoinedPaths()));
}
}
