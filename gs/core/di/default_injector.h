#pragma once
#include "engine/base/ordered_map.h"
#include "gs/core/di/injector.h"
#include "gs/data/value.h"
#include "gs/state/type_resolver.h"
#include <memory>

namespace gs::di {

// Makes services by a binding table, which leads from names of interfaces to names of classes. The table may name
// another interface in place of a class: both then share one service. A class with a leading "*" is made anew at each
// request.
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

    // Checks that all classes of the table exist. An APIError names the first one that doesn't.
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

    // Each service stands here under the name it was asked for and under that of its class.
    engine::OrderedMap<Service*> _services;

    // All services in the order in which they were made.
    std::vector<std::unique_ptr<Service>> _made;

    // The names of the services that are being made, each of them for the one before it.
    std::vector<std::string> _building;

    bool _disposing = false;
};
}
