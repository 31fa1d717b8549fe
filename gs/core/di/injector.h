#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include <string>
#include <vector>

namespace gs::di {

struct ServiceCreatedEventArgs {
    // The name under which the service was asked for.
    std::string ServiceName;
};

// Makes and owns all services of one SDK instance. A service that always needs another one names it in its
// registration. Ask the injector only for services that are needed late, rarely or by name.
class Injector {
public:
    virtual ~Injector() = default;

    // The service behind an interface. It is made now if need be and lives as long as the instance. An impossible
    // request is an APIError.
    template <class T> T& GetService() {
        T* service = dynamic_cast<T*>(&GetService(NameOf(typeid(T))));
        if (!service) RefuseType(typeid(T));
        return *service;
    }
    virtual Service& GetService(std::string_view name) = 0;

    // Provides a service that somebody else owns, and ends.
    template <class T> void InitService(T& service) {
        OverrideService(NameOf(typeid(T)), dynamic_cast<Service&>(service));
    }
    virtual void OverrideService(std::string_view name, Service& service) = 0;

    // All services made so far that are a T. A service comes after those that it needed.
    template <class T> std::vector<T*> IterateServices() const {
        std::vector<T*> found;
        for (Service* service : Services())
            if (T* it = dynamic_cast<T*>(service)) found.push_back(it);
        return found;
    }
    virtual std::vector<Service*> Services() const = 0;
    virtual void LoadPrioritySingletons() = 0;

    // Disposes all services, the newest first.
    virtual void Dispose() = 0;

    // Raised for each new service, except for those that are made anew at each request.
    engine::Handlers<const ServiceCreatedEventArgs&> OnServiceCreated;

    static std::string_view NameOf(const std::type_info& type) { return engine::ClassName(type); }

private:
    [[noreturn]] static void RefuseType(const std::type_info& type);
};
inline const Register<Injector> injectorInterface("gs.di.Injector");
}
