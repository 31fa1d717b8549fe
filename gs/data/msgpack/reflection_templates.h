#pragma once
#include "gs/data/msgpack/registry.h"

namespace gs::data::msgpack {

// Adds the builder for registered classes (gs/data/msgpack/members.h). An object is written as a map of its members,
// sorted by name. Names that the class doesn't have are skipped, and members that the document lacks stay as they are.
void AddReflectionBuilder(TemplateRegistry& registry);

// Lets an IMessagePackable write and read itself.
class IMessagePackableTemplate : public Template {
public:
    explicit IMessagePackableTemplate(const Type& type) : _type(type) {}
    void WriteUntyped(Packer& packer, const Value& value, bool required) const override;
    Value ReadUntyped(Unpacker& unpacker, const Value& to, bool required) const override;
    Value FromObjectUntyped(const Value& from, const Value& to, bool required) const override;

private:
    const Type& _type;
};
}
