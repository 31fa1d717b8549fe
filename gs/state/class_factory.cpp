#include "gs/state/class_factory.h"
#include "gs/core/environment/environment.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::state {

using data::Format;

ClassFactoryBase::ClassFactoryBase(std::string factoryName, const environment::Environment& env,
                                   bool mustHaveImplementations, const Wanted& wanted)
    : _factoryName(std::move(factoryName)), _env(env), _mustHaveImplementations(mustHaveImplementations),
      _wanted(wanted) {
    auto section = data::Data::Opt<data::Dictionary>(env.StartupInfo(), {_factoryName + "s"});
    if (!section) return;
    TypeResolver resolver(env);
    for (auto [name, entry] : section) {
        if (!entry.IsDictionary()) throw APIError(Format("Invalid spec for {0} named '{1}'", _factoryName, name));
        AddFactory(std::string(name), entry.AsDictionary(), resolver);
    }
}

void ClassFactoryBase::AddFactory(const std::string& name, const data::Dictionary& entry) {
    AddFactory(name, entry, TypeResolver(_env));
}

void ClassFactoryBase::AddFactory(const std::string& name, const data::Dictionary& entry,
                                  const TypeResolver& resolver) {
    Factory factory{entry};
    const data::Value* named = entry.Find("class");
    if (named && named->IsText()) {
        factory.type = &resolver.Resolve(std::string(named->Text()));
    } else if (auto* given = named ? named->Held<const data::Type*>() : nullptr) {
        // Code can also put the class itself there.
        factory.type = &resolver.Resolve(std::string((*given)->FullName));
    }
    if (factory.type) _wanted.drop(Make(*factory.type));
    if (!factory.type && _mustHaveImplementations)
        throw APIError(Format("Spec for '{0}' missing class attribute", name));
    _factories[name] = std::move(factory);
}

data::Dictionary ClassFactoryBase::EntryFor(const std::string& name) const {
    auto* factory = _factories.Find(name);
    return factory ? factory->entry : nullptr;
}

bool ClassFactoryBase::CanInstantiate(const std::string& name) const {
    auto* factory = _factories.Find(name);
    return factory && factory->type;
}

void* ClassFactoryBase::Make(const std::string& name) const {
    auto* factory = _factories.Find(name);
    if (!factory) throw APIError(Format("{0} named '{1}' not found", _factoryName, name));
    if (!factory->type) throw APIError(Format("Spec for '{0}' missing class attribute", name));
    return Make(*factory->type);
}

void* ClassFactoryBase::Make(const engine::Type& type) const {
    // The text names a SyncOp, whatever the factory makes.
    static constexpr const char* Failure = "Unable to instantiate SyncOp {0}";
    if (!type.Is(_wanted.type))
        throw APIError(Format("Class {0} must implement interface {1}", type.Name(), engine::ClassName(_wanted.type)));
    void* made = nullptr;
    try {
        made = _wanted.make(type);
    } catch (...) {
        const data::Value details[] = {type.Name(), std::current_exception()};
        throw APIError(Failure, details);
    }
    if (!made) throw APIError(Format(Failure, type.Name()));
    return made;
}
}
