#pragma once
#include "engine/base/owner.h"
#include "engine/base/registry.h"
#include <array>
#include <span>

// What every service of the SDK derives from, and how its class gets into the injector's reach. A service is an object
// that one SDK instance has once. Others know it by an interface, which has a name; the instance's binding table says
// which class stands behind the name.
//
// In store.h stand the interface and its name:
//     class Store {
//     public:
//         virtual ~Store() = default;
//         virtual void Commit() = 0;
//         engine::Handlers<> OnStorageLow;
//     };
//     inline const di::Register<Store> storeInterface("gs.store.Store");
//
// In file_store.h stands the class:
//     class FileStore : public di::Service, public Store {
//     public:
//         FileStore(system::SystemServices& sys, environment::Environment& env);
//
// In file_store.cpp stands its registration:
//     const di::Register<FileStore, system::SystemServices, environment::Environment> registered("gs.store.FileStore");
//
// The constructor is given the services that the registration names, in that order. They outlive this one.

namespace gs::di {

class Service : public engine::Owner {
public:
    virtual ~Service() = default;

    // Called right after the constructor. Here a service may call functions that are overridden, and it may fail.
    virtual void Init() {}

    // The last call, made also after a failed Init. The service writes pending changes and leaves whoever knows it. The
    // services that it was given still work.
    virtual void Dispose() {}
};

// A service that wants to know when the instance has started.
class Lifecycle {
public:
    virtual ~Lifecycle() = default;

    // Called once after the bootstrap. From then on the instance is in use.
    virtual void OnStartup() = 0;
};

// A service that is made when the instance starts, not when somebody first asks for it.
class PriorityService {
public:
    virtual ~PriorityService() = default;
};

// Tells the injector how to make a class: which services its constructor takes, and how to call it.
struct Recipe {
    struct Taken {
        const std::type_info* type;

        // Answers null if the service is not of that type.
        void* (*cast)(Service& service);
    };
    Recipe(const std::type_info& made, std::span<const Taken> takes, Service* (*make)(void* const* taken),
           bool isInterface);

    // None if no service of this type is registered.
    static const Recipe* Of(const std::type_info& type);

    const std::type_info& made;
    const std::span<const Taken> takes;

    // Null for an abstract class.
    Service* (*const make)(void* const* taken);

    const bool isInterface;
    const Recipe* const next;
    inline static constinit const Recipe* first = nullptr;
};

// Registers an interface under its name, or a class under its name with the interfaces that its constructor takes.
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
