#pragma once
#include "engine/base/ordered_map.h"
#include "gs/core/di/injector.h"
#include "gs/data/value.h"
#include "gs/state/type_resolver.h"
#include <memory>

namespace gs::di {

// Makes services by a binding table, from the names of interfaces to names of classes. In place of a class can stand
// another name of the table: both then share one service. A class with a leading "*" is made anew at each request.
class DefaultInjector : public Service, public Injector {
public:
    explicit DefaultInjector(data::Dictionary config);
    ~DefaultInjector() { Dispose(); }

    using Injector::GetService;
    Service& GetService(std::string_view name) override;
    void OverrideService(std::string_view name, Service& service) override;
    std::vector<Service*> Services() const override;
    void LoadPrioritySingletons() override;
    void Dispose() override;

    bool ProvidesService(std::string_view name) const { return _config.Has(name); }
    template <class T> bool ProvidesService() const { return ProvidesService(NameOf(typeid(T))); }
    // an APIError names the first class of the table that doesn't exist
    void RunServicesAvailabilityCheck() const;
    static std::string GetServiceName(const data::Value& classOrName);

    const data::Dictionary& Config() const { return _config; }
    const std::string& PackagePrefix() const { return _resolver.NS(); }
    void SetPackagePrefix(std::string prefix) { _resolver.SetNS(std::move(prefix)); }
    void AddAssembly(const std::string& path) { _resolver.AddAssembly(path); }

private:
    Service& Construct(std::string_view name);
    const Recipe& RecipeFor(std::string_view name, const std::string& className) const;
    std::vector<void*> Take(const Recipe& recipe, std::string_view name, const std::string& className);
    Service& Build(const Recipe& recipe, std::string_view name, const std::string& className);

    const data::Dictionary _config;
    state::TypeResolver _resolver;
    // each under the name it was asked for and that of its class
    engine::OrderedMap<Service*> _services;
    // in order of creation
    std::vector<std::unique_ptr<Service>> _made;
    // the names that are being built, each for the one before it
    std::vector<std::string> _building;
    bool _disposing = false;
};
}
