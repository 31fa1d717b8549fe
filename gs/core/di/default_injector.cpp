#include "gs/core/di/default_injector.h"
#include "engine/base/log.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::di {

using data::Format;

namespace {
// Registered because messages name this class.
const engine::Register<DefaultInjector> registered("gs.di.DefaultInjector");
}

DefaultInjector::DefaultInjector(data::Dictionary config) : _config(std::move(config)), _resolver({}, "") {}

Service& DefaultInjector::GetService(std::string_view name) {
    if (auto* known = _services.Find(name)) return **known;
    // Services that are asked for while another one is being made count too, or two of them could make each other
    // without end.
    if (std::ranges::find(_building, name) != _building.end())
        throw APIError("Circular dependency detected while building service " + std::string(name));
    struct Building {
        std::vector<std::string>& names;
        ~Building() { names.pop_back(); }
    };
    _building.emplace_back(name);
    Building building{_building};
    return Construct(name);
}

Service& DefaultInjector::Construct(std::string_view name) {
    const data::Value* bound = _config.Find(name);
    if (!bound || !bound->IsText()) throw APIError("Undefined service " + std::string(name));
    std::string className(bound->Text());
    // The table names another interface in place of a class.
    if (className != name && _config.Has(className)) return GetService(className);

    bool isTransient = className.starts_with('*');
    if (isTransient) className.erase(0, 1);
    const Recipe& recipe = RecipeFor(name, className);
    Service& service = Build(recipe, name, className);
    if (isTransient) return service;
    _services[name] = &service;
    _services[NameOf(recipe.made)] = &service;
    OnServiceCreated.Invoke({std::string(name)});
    return service;
}

const Recipe& DefaultInjector::RecipeFor(std::string_view name, const std::string& className) const {
    auto refuse = [&](std::string_view why) {
        throw APIError(Format("Service '{0}' class '{1}' {2}", name, className, why));
    };
    const engine::Type* type = _resolver.TryResolve(className);
    if (!type) refuse("not found (or not public) using assembly paths " + _resolver.JoinedPaths());
    const Recipe* recipe = Recipe::Of(type->Info());
    if (!recipe) refuse("does not have any public constructors");
    if (recipe->isInterface) refuse("is an interface");
    if (!recipe->make) refuse("is an abstract class");
    return *recipe;
}

std::vector<void*> DefaultInjector::Take(const Recipe& recipe, std::string_view name, const std::string& className) {
    std::vector<void*> taken;
    for (auto& wanted : recipe.takes) {
        Service& found = GetService(NameOf(*wanted.type));
        taken.push_back(wanted.cast(found));
        if (!taken.back())
            throw APIError(Format("Unable to coerce type {0} to constructor argument #{1} of type {2} while "
                                  "constructing service '{3}' class '{4}'",
                                  NameOf(typeid(found)), taken.size() - 1, NameOf(*wanted.type), name, className));
    }
    return taken;
}

Service& DefaultInjector::Build(const Recipe& recipe, std::string_view name, const std::string& className) {
    std::vector<void*> taken = Take(recipe, name, className);
    std::unique_ptr<Service> service;
    try {
        service.reset(recipe.make(taken.data()));
        service->Init();
    } catch (...) {
        const data::Value details[] = {name, className, std::current_exception()};
        if (service) engine::Guard("disposing a service that failed", [&] { service->Dispose(); });
        throw APIError("Service '{0}' class '{1}' constructor threw error: {2}", details);
    }
    _made.push_back(std::move(service));
    return *_made.back();
}

void DefaultInjector::OverrideService(std::string_view name, Service& service) { _services[name] = &service; }

std::vector<Service*> DefaultInjector::Services() const {
    std::vector<Service*> services;
    for (auto& [name, service] : _services)
        if (std::ranges::find(services, service) == services.end()) services.push_back(service);
    return services;
}

std::string DefaultInjector::GetServiceName(const data::Value& classOrName) {
    if (classOrName.IsText()) return std::string(classOrName.Text());
    if (auto* type = classOrName.Held<const data::Type*>()) return std::string((*type)->FullName);
    throw APIError(
        Format("ClassOrName of type {0} is not accepted in Injector.getService()", classOrName.GetType().FullName));
}

void DefaultInjector::LoadPrioritySingletons() {
    for (auto [name, bound] : _config) {
        const engine::Type* type = _resolver.TryResolve(GetServiceName(bound));
        if (type && type->Is(typeid(PriorityService))) GetService(name);
    }
}

void DefaultInjector::RunServicesAvailabilityCheck() const {
    for (auto [name, bound] : _config) {
        std::string className = GetServiceName(bound);
        if (className.starts_with('*')) className.erase(0, 1);
        if (!_resolver.TryResolve(className)) throw APIError(Format("Service {0} not found", className));
    }
}

void DefaultInjector::Dispose() {
    if (std::exchange(_disposing, true)) return;
    // All services stay until the last one is disposed, because they still use each other.
    std::vector<std::unique_ptr<Service>> ended;
    while (!_made.empty()) {
        ended.push_back(std::move(_made.back()));
        _made.pop_back();
        engine::Guard("disposing a service", [&] { ended.back()->Dispose(); });
    }
    _services.Clear();
    for (auto& service : ended) service.reset();
    _disposing = false;
}
}
