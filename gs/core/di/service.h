#pragma once
#include "engine/base/owner.h"
#include "engine/base/registry.h"
#include <array>
#include <span>

// What every service of the SDK derives from, and how its class gets into the injector's reach. A service is an object
// that one SDK instance has once. Others know it by an interface, which has a name; the instance's binding table says
// which class stands behind the name.
//
//     class Store {                                                           // store.h: the interface and its name
//     public:
//         virtual ~Store() = default;
//         virtual void Commit() = 0;
//         engine::Handlers<> OnStorageLow;                                    // events are plain members
//     };
//     inline const di::Register<Store> storeInterface("gs.store.Store");
//
//     class FileStore : public di::Service, public Store {                    // file_store.h
//     public:
//         FileStore(system::SystemServices& sys, environment::Environment& env);
//
//     const di::Register<FileStore, system::SystemServices, environment::Environment> registered("gs.store.FileStore");    // file_store.cpp
//
// The constructor is given the services that the registration names, in that order. They outlive this one.

namespace gs::di {

class Service : public engine::Owner {
public:
    virtual ~Service() = default;
    // right after the constructor; here a service may call what it overrides, and fail
    virtual void Init() {}
    // the last thing asked of it, also after a failed Init: write what is pending, leave whoever knows it. All it took
    // still works
    virtual void Dispose() {}
};

// Optional sides of a service.
class Lifecycle {
public:
    virtual ~Lifecycle() = default;
    // once, after the bootstrap; from then on the instance is in use
    virtual void OnStartup() = 0;
};
// is made when the instance starts, not when somebody first asks for it
class PriorityService {
public:
    virtual ~PriorityService() = default;
};

// How the injector makes a class: what its constructor takes, and the call of it.
struct Recipe {
    struct Taken {
        const std::type_info* type;
        // null: it is none of that type
        void* (*cast)(Service& service);
    };
    Recipe(const std::type_info& made, std::span<const Taken> takes, Service* (*make)(void* const* taken),
           bool isInterface);
    // none: no class of services
    static const Recipe* Of(const std::type_info& type);

    const std::type_info& made;
    const std::span<const Taken> takes;
    // null for what is abstract
    Service* (*const make)(void* const* taken);
    const bool isInterface;
    const Recipe* const next;
    inline static constinit const Recipe* first = nullptr;
};

// Enters an interface, or a class with the interfaces that its constructor takes, under its name.
template <class T, class... Takes> struct Register : engine::Registration, Recipe {
    explicit Register(const char* name)
        : Registration(name, typeid(T), nullptr, nullptr, nullptr, 0, 0),
          Recipe(typeid(T), taken, Maker(), !std::is_base_of_v<Service, T>) {}

private:
    template <class S> static void* Cast(Service& service) { return dynamic_cast<S*>(&service); }
    static constexpr std::array<Taken, sizeof...(Takes)> taken{Taken{&typeid(Takes), Cast<Takes>}...};

    template <std::size_t... I> static Service* Make(void* const* taken, std::index_sequence<I...>) {
        return new T(*static_cast<Takes*>(taken[I])...);
    }
    static constexpr auto Maker() -> Service* (*)(void* const*) {
        if constexpr (std::is_abstract_v<T> || !std::is_base_of_v<Service, T>)
            return nullptr;
        else
            return [](void* const* taken) { return Make(taken, std::index_sequence_for<Takes...>()); };
    }
};
}
