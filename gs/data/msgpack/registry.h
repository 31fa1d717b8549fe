#pragma once
#include "gs/data/msgpack/template.h"
#include <unordered_map>
#include <vector>

namespace gs::data::msgpack {

class MemberList;

// Makes templates for a family of types: lists, enumerations, described classes. It looks up the templates of elements
// and members in its registry.
class TemplateBuilder {
public:
    virtual ~TemplateBuilder() = default;
    virtual bool MatchType(const Type& type) const = 0;
    virtual std::shared_ptr<const Template> BuildTemplate(const Type& type) = 0;

    // Takes the listed members only. Types that have no members raise a NotSupportedError.
    virtual std::shared_ptr<const Template> BuildTemplate(const Type& type, const MemberList& members) = 0;
};

// Finds the template of a type. It looks here first, then in the parents. A template that isn't there is built, or
// taken from a base type or an interface. Built are those of containers, enumerations and registered classes
// (gs/data/msgpack/members.h).
class TemplateRegistry {
public:
    // Without a parent the registry gets a new root.
    explicit TemplateRegistry(std::shared_ptr<TemplateRegistry> parent);

    static std::shared_ptr<TemplateRegistry> NewRoot();
    TemplateRegistry(const TemplateRegistry&) = delete;

    // Registers a template. A type that is registered here already is a DuplicateKeyError.
    void Register(const Type& type, std::shared_ptr<const Template> made);

    // Builds the template of the type anew. If no builder takes the type, nothing changes.
    void Register(const Type& type);
    void Register(const Type& type, const MemberList* members);

    // Forgets the type here, not in the parents. False means that it wasn't registered.
    bool Unregister(const Type& type);
    void Unregister();

    // Finds or builds the template of the type. If that is impossible, it raises a MessagePackException.
    std::shared_ptr<const Template> Lookup(const Type& type);

    // Finds only what is registered here, or none.
    std::shared_ptr<const Template> CacheGet(const Type& type) const;

    // Builders are asked in the order in which they were added.
    void AddBuilder(std::unique_ptr<TemplateBuilder> builder) { _builders.push_back(std::move(builder)); }

private:
    struct Root {};
    explicit TemplateRegistry(Root);
    void AddBuiltIns();

    // Searches here, then in the parents.
    std::shared_ptr<const Template> Find(const Type& type) const;

    TemplateBuilder* FindBuilder(const Type& type) const;
    std::shared_ptr<const Template> Build(const Type& type, TemplateBuilder& builder,
                                          const MemberList* members = nullptr);

    std::shared_ptr<TemplateRegistry> _parent;
    std::vector<std::unique_ptr<TemplateBuilder>> _builders;
    std::unordered_map<const Type*, std::shared_ptr<const Template>> _cache;

    // Templates that were replaced or unregistered. They are kept because references in other templates still lead to
    // them.
    std::vector<std::shared_ptr<const Template>> _retired;
};

// Stands for a template while it is being built, so that a type can have members of its own type.
class TemplateReference : public Template {
public:
    TemplateReference(const TemplateRegistry& registry, const Type& targetType)
        : _registry(registry), _targetType(targetType) {}
    void WriteUntyped(Packer& packer, const Value& value, bool required) const override;
    Value ReadUntyped(Unpacker& unpacker, const Value& to, bool required) const override;
    Value FromObjectUntyped(const Value& from, const Value& to, bool required) const override;

private:
    std::shared_ptr<const Template> Actual() const;

    // The registry outlives its templates.
    const TemplateRegistry& _registry;

    const Type& _targetType;

    // Weak, because the template may hold this very reference.
    mutable std::weak_ptr<const Template> _actual;
};

// Writes and reads each value with the template of the value's own type. Register it for a type whose values may have
// different types.
class AnyTemplate : public AbstractTemplate<Value> {
public:
    explicit AnyTemplate(TemplateRegistry& registry) : _registry(registry) {}
    void Write(Packer& packer, const Value& value, bool required) const override;

    // Reads a value of the type that `to` has.
    Value Read(Unpacker& unpacker, const Value& to, bool required) const override;

    Value FromObject(const Value& from, const Value& to, bool required) const override;

private:
    // The registry outlives its templates.
    TemplateRegistry& _registry;
};
}
