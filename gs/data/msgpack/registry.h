#pragma once
#include "gs/data/msgpack/template.h"
#include <unordered_map>
#include <vector>

namespace gs::data::msgpack {

class MemberList; // which members of a class to write, in place of what its descriptor says

// Makes templates for a family of types: lists, enumerations, described classes. It looks up the templates of elements and members in its registry.
class TemplateBuilder {
public:
    virtual ~TemplateBuilder() = default;
    virtual bool MatchType(const Type& type, bool requireAttribute) const = 0;
    virtual std::shared_ptr<const Template> BuildTemplate(const Type& type) = 0;
    virtual std::shared_ptr<const Template> BuildTemplate(const Type& type, const MemberList& members) = 0;
};

// Finds the template of a type. Types are looked up here, then in the parents; what is unknown is built, or taken from a base type or interface.
class TemplateRegistry {
public:
    explicit TemplateRegistry(std::shared_ptr<TemplateRegistry> parent); // none: a new root
    static std::shared_ptr<TemplateRegistry> NewRoot();
    TemplateRegistry(const TemplateRegistry&) = delete;

    void Register(const Type& type, std::shared_ptr<const Template> made); // a type registered here already is a DuplicateKeyError
    void Register(const Type& type);                                       // builds it anew; when no builder takes the type, nothing changes
    void Register(const Type& type, const MemberList* members);
    bool Unregister(const Type& type); // here, not in the parents; false: it wasn't there
    void Unregister();

    std::shared_ptr<const Template> Lookup(const Type& type);         // none to be found or built: a MessagePackException
    std::shared_ptr<const Template> CacheGet(const Type& type) const; // only what is registered here, or none

    void AddBuilder(std::unique_ptr<TemplateBuilder> builder) { _builders.push_back(std::move(builder)); } // asked after those before it

private:
    struct Root {};
    explicit TemplateRegistry(Root);
    void AddBuiltIns();
    std::shared_ptr<const Template> Find(const Type& type) const; // here or in the parents
    TemplateBuilder* FindBuilder(const Type& type) const;
    std::shared_ptr<const Template> Build(const Type& type, TemplateBuilder& builder, const MemberList* members = nullptr);

    std::shared_ptr<TemplateRegistry> _parent;
    std::vector<std::unique_ptr<TemplateBuilder>> _builders;
    std::unordered_map<const Type*, std::shared_ptr<const Template>> _cache;
    std::vector<std::shared_ptr<const Template>> _retired; // replaced or unregistered; references in other templates still lead to them
};

// Stands for a template while it is being built, so that a type can have members of its own type.
class TemplateReference : public Template {
public:
    TemplateReference(const TemplateRegistry& registry, const Type& targetType) : _registry(registry), _targetType(targetType) {}
    void WriteUntyped(Packer& packer, const Value& value, bool required) const override;
    Value ReadUntyped(Unpacker& unpacker, const Value& to, bool required) const override;
    Value FromObjectUntyped(const Value& from, const Value& to, bool required) const override;

private:
    std::shared_ptr<const Template> Actual() const;
    const TemplateRegistry& _registry; // outlives its templates
    const Type& _targetType;
    mutable std::weak_ptr<const Template> _actual; // weak, for it may hold this reference itself
};

// Writes and reads each value by the template of the value's own type. Register it for a type whose values may be of several.
class AnyTemplate : public AbstractTemplate<Value> {
public:
    explicit AnyTemplate(TemplateRegistry& registry) : _registry(registry) {}
    void Write(Packer& packer, const Value& value, bool required) const override;
    Value Read(Unpacker& unpacker, const Value& to, bool required) const override; // the type comes from `to`
    Value FromObject(const Value& from, const Value& to, bool required) const override;

private:
    TemplateRegistry& _registry; // outlives its templates
};
}
