/*
 * Answers which template writes and reads a type, through a chain of registries where the nearest
 * entry wins. Lookup tries registered entries, types that pack themselves, builders, bases and
 * interfaces in that order, and keeps what it makes or adopts in this registry's cache. While a
 * template is being built, a TemplateReference holds its place there and later finds the finished
 * one. Replaced templates move to _retired, which keeps the weak pointers of resolved references
 * valid.
 */
#include "gs/data/msgpack/registry.h"
#include "gs/data/format.h"
#include "gs/data/msgpack/container_templates.h"
#include "gs/data/msgpack/errors.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/primitive_templates.h"
#include "gs/data/msgpack/reflection_templates.h"

namespace gs::data::msgpack {

// The other constructor doesn't register the primitives, because Find reaches them through the
// parents.
TemplateRegistry::TemplateRegistry(Root) {
    RegisterPrimitives(*this);
    AddBuiltIns();
}

TemplateRegistry::TemplateRegistry(std::shared_ptr<TemplateRegistry> parent)
    : _parent(parent ? std::move(parent) : NewRoot()) {
    AddBuiltIns();
}

std::shared_ptr<TemplateRegistry> TemplateRegistry::NewRoot() {
    return std::shared_ptr<TemplateRegistry>(new TemplateRegistry(Root()));
}

// Adds what every registry starts with.
void TemplateRegistry::AddBuiltIns() {
    Register(TypeOf<Dictionary>, std::make_shared<JSONObjectTemplate>(JSONValueTemplate::Instance()));
    Register(TypeOf<List>, std::make_shared<JSONArrayTemplate>(JSONValueTemplate::Instance()));
    AddContainerBuilders(*this);
    AddReflectionBuilder(*this);
}

void TemplateRegistry::Register(const Type& type, std::shared_ptr<const Template> made) {
    if (!made) throw ArgumentNullError("Template object is null");
    // emplace leaves an existing entry alone, so a duplicate changes nothing. The key is the
    // address of the Type, not its name.
    if (!_cache.emplace(&type, std::move(made)).second) throw DuplicateKeyError(std::string(type.FullName));
}

void TemplateRegistry::Register(const Type& type) {
    if (auto builder = FindBuilder(type)) Build(type, *builder);
}

void TemplateRegistry::Register(const Type& type, const MemberList* members) {
    if (!members) throw ArgumentNullError("MemberList object is null");
    if (auto builder = FindBuilder(type)) Build(type, *builder, members);
}

bool TemplateRegistry::Unregister(const Type& type) {
    // extract takes the entry out without destroying the template. A reference that has already
    // resolved goes on using it from _retired, while one that hasn't will search the cache for the
    // type.
    auto entry = _cache.extract(&type);
    if (entry) _retired.push_back(std::move(entry.mapped()));
    return bool(entry);
}

void TemplateRegistry::Unregister() {
    while (!_cache.empty()) Unregister(*_cache.begin()->first);
}

std::shared_ptr<const Template> TemplateRegistry::CacheGet(const Type& type) const {
    auto found = _cache.find(&type);
    return found == _cache.end() ? nullptr : found->second;
}

std::shared_ptr<const Template> TemplateRegistry::Find(const Type& type) const {
    for (auto registry = this; registry; registry = registry->_parent.get())
        if (auto found = registry->CacheGet(type)) return found;
    return nullptr;
}

std::shared_ptr<const Template> TemplateRegistry::Lookup(const Type& type) {
    if (auto found = Find(type)) return found;
    if (type.Is(Type::MessagePackable)) return _cache[&type] = std::make_shared<IMessagePackableTemplate>(type);
    if (auto builder = FindBuilder(type)) return Build(type, *builder);

    auto adopt = [&](const Type& from) {
        auto found = Find(from);
        // The next lookup is then direct. The entry also counts as registered here, so registering
        // a template for the type is a DuplicateKeyError until it is unregistered. Unregistering
        // the base leaves it in place.
        if (found) _cache[&type] = found;
        return found;
    };
    // The nearest base wins. If C derives from B and B from A, and only A has a template, C gets
    // A's and B gets no entry. The walk stops before Value, so a template for Value isn't adopted
    // this way.
    for (auto base = type.Base; base && base != &TypeOf<Value>; base = base->Base)
        if (auto found = adopt(*base)) return found;
    for (auto interface : type.Interfaces)
        if (auto found = adopt(*interface)) return found;
    throw MessagePackException(
        Format("Cannot find template for type: {0}. Try to add [MessagePack] attribute to the definition, call "
               "MessagePack.register(Type), or register a custom Template.",
               type.FullName));
}

TemplateBuilder* TemplateRegistry::FindBuilder(const Type& type) const {
    for (auto& builder : _builders)
        if (builder->MatchType(type)) return builder.get();
    return nullptr;
}

std::shared_ptr<const Template> TemplateRegistry::Build(const Type& type, TemplateBuilder& builder,
                                                        const MemberList* members) {
    // The copy restores the cache on failure, and still has the old template after the reference
    // has taken its place.
    auto before = _cache;
    // If a class Pond has a member of type Pond, the nested lookup finds this reference and stops.
    // Without it, Lookup would build Pond again and again.
    _cache[&type] = std::make_shared<TemplateReference>(*this, type);
    try {
        auto built = members ? builder.BuildTemplate(type, *members) : builder.BuildTemplate(type);
        if (auto old = before.find(&type); old != before.end()) _retired.push_back(old->second);
        _cache[&type] = built;
        return built;
    } catch (...) {
        // Templates built on the way go too, because they may hold the reference, which would never find its template.
        _cache = std::move(before);
        throw;
    }
}

std::shared_ptr<const Template> TemplateReference::Actual() const {
    auto actual = _actual.lock();
    if (!actual) {
        actual = _registry.CacheGet(_targetType);
        // Finding itself means that Build hasn't stored the finished template yet. Forwarding to
        // it would recurse without end.
        if (!actual || actual.get() == this) throw MessagePackException("Actual template have not been created");
        _actual = actual;
    }
    return actual;
}

void TemplateReference::WriteUntyped(Packer& packer, const Value& value, bool required) const {
    Actual()->WriteUntyped(packer, value, required);
}
Value TemplateReference::ReadUntyped(Unpacker& unpacker, const Value& to, bool) const {
    return Actual()->ReadUntyped(unpacker, to, false);
}
Value TemplateReference::FromObjectUntyped(const Value& from, const Value& to, bool) const {
    return Actual()->FromObjectUntyped(from, to, false);
}

void AnyTemplate::Write(Packer& packer, const Value& value, bool required) const {
    if (!value.IsNull()) return _registry.Lookup(value.GetType())->WriteUntyped(packer, value, required);
    if (required) throw MessagePackException("Attempted to write null");
    packer.WriteNil();
}

Value AnyTemplate::Read(Unpacker& unpacker, const Value& to, bool required) const {
    // Nil is tried before `to` is checked, so an optional nil can be read even when nothing gives
    // the type.
    if (!required && unpacker.TryReadNil()) return Value();
    if (to.IsNull()) throw MessagePackException("convert into unknown type is invalid");
    Value value = unpacker.Read(to);
    if (required && value.IsNull()) throw MessagePackException("Unexpected nil value");
    return value;
}

Value AnyTemplate::FromObject(const Value&, const Value&, bool) const {
    throw MessagePackException("AnyTemplate.fromObject() not implemented yet");
}
}
