#pragma once
#include "engine/base/ordered_map.h"
#include "gs/data/value.h"
#include "gs/state/type_resolver.h"
#include <memory>

namespace gs::state {

// A named way to make something, as a descriptor lists them: {"class": "game.GiveCoins", ...}. Further keys of the
// entry are for whoever uses the result.
struct Factory {
    data::Dictionary entry;

    // Null if the entry names no class.
    const engine::Type* type = nullptr;
};

// The part that all class factories share, whatever they make.
class ClassFactoryBase {
public:
    void AddFactory(const std::string& name, const data::Dictionary& entry);

    // None if there is no such entry.
    data::Dictionary EntryFor(const std::string& name) const;

    bool CanInstantiate(const std::string& name) const;

protected:
    // What the factory makes. `make` answers a new instance, already as the wanted type. Only code that knows this type
    // can delete it, which is what `drop` is for.
    struct Wanted {
        const std::type_info& type;
        void* (*make)(const engine::Type& type);
        void (*drop)(void* made);
    };

    ClassFactoryBase(std::string factoryName, const environment::Environment& env, bool mustHaveImplementations,
                     const Wanted& wanted);
    void* Make(const std::string& name) const;

private:
    void AddFactory(const std::string& name, const data::Dictionary& entry, const TypeResolver& resolver);
    void* Make(const engine::Type& type) const;
    const std::string _factoryName;
    const environment::Environment& _env;
    const bool _mustHaveImplementations;
    const Wanted& _wanted;
    engine::OrderedMap<Factory> _factories;
};

// Makes objects with the interface T by the names in a section of the descriptor. The section of the factory "asyncOp"
// is "asyncOps". A class that can't be made, or is no T, is refused when its entry is added.
template <class T> class ClassFactory : public ClassFactoryBase {
public:
    ClassFactory(std::string factoryName, const environment::Environment& env, bool mustHaveImplementations)
        : ClassFactoryBase(std::move(factoryName), env, mustHaveImplementations, wanted) {}
    std::unique_ptr<T> Instantiate(const std::string& name) const {
        return std::unique_ptr<T>(static_cast<T*>(Make(name)));
    }

private:
    static constexpr Wanted wanted{typeid(T), [](const engine::Type& type) -> void* { return type.MakeAs<T>(); },
                                   [](void* made) { delete static_cast<T*>(made); }};
};
}
