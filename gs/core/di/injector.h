#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include <string>
#include <vector>

namespace gs::di {

struct ServiceCreatedEventArgs {
    // under which it was asked for
    std::string ServiceName;
};

// Makes and owns all services of one SDK instance. A service that needs another one in every case names it in its
// registration; this is for those that are needed late, seldom or by name.
class Injector {
public:
    virtual ~Injector() = default;

    // The service behind an interface, made now if need be. It lives as long as the instance. Refusals are APIErrors.
    template <class T> T& GetService() {
        T* service = dynamic_cast<T*>(&GetService(NameOf(typeid(T))));
        if (!service) RefuseType(typeid(T));
        return *service;
    }
    virtual Service& GetService(std::string_view name) = 0;

    // Puts a service in place that somebody else owns, and ends.
    template <class T> void InitService(T& service) {
        OverrideService(NameOf(typeid(T)), dynamic_cast<Service&>(service));
    }
    virtual void OverrideService(std::string_view name, Service& service) = 0;

    // those made so far that are a T: what a service took comes before it
    template <class T> std::vector<T*> IterateServices() const {
        std::vector<T*> found;
        for (Service* service : Services())
            if (T* it = dynamic_cast<T*>(service)) found.push_back(it);
        return found;
    }
    virtual std::vector<Service*> Services() const = 0;
    virtual void LoadPrioritySingletons() = 0;
    // of all services, the newest first
    virtual void Dispose() = 0;

    // never for those that are made anew at each request
    engine::Handlers<const ServiceCreatedEventArgs&> OnServiceCreated;

    static std::string_view NameOf(const std::type_info& type) { return engine::ClassName(type); }

private:
    [[noreturn]] static void RefuseType(const std::type_info& type);
};
inline const Register<Injector> injectorInterface("gs.di.Injector");
}
