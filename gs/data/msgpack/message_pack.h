#pragma once
#include "gs/data/msgpack/registry.h"

namespace gs::data::msgpack {

// Turns values into MessagePack and back, in one call:
//     std::string bytes = MessagePack::Global().Write(tree);
//     Dictionary same = MessagePack::Global().ReadAs<Dictionary>(bytes);
// Besides trees these can be numbers, texts, dates, containers and objects of registered classes
// (gs/data/msgpack/members.h), the last two by shared pointers: Write(ToValue(pond)), ReadAs<std::shared_ptr<Pond>>(...).
// Every call writes or reads exactly one value. What follows it in the input stays unread. Streams are neither flushed
// nor closed.
class MessagePack {
public:
    MessagePack() : MessagePack(std::make_shared<TemplateRegistry>(nullptr)) {}
    explicit MessagePack(std::shared_ptr<TemplateRegistry> registry) : _registry(std::move(registry)) {}

    // A MessagePack that also finds the templates registered here, but keeps its own to itself.
    MessagePack Child() const { return MessagePack(std::make_shared<TemplateRegistry>(_registry)); }

    static MessagePack& Global();

    TemplateRegistry& Registry() const { return *_registry; }

    // The template of a type. None if it is for other values than T.
    template <class T> std::shared_ptr<const AbstractTemplate<T>> Lookup(const Type& type = TypeOf<T>) const {
        return std::dynamic_pointer_cast<const AbstractTemplate<T>>(_registry->Lookup(type));
    }

    MessagePackPacker CreatePacker(std::ostream& stream) const { return MessagePackPacker(stream); }
    MessagePackBufferPacker CreateBufferPacker() const { return {}; }
    Unpacker CreateUnpacker(std::istream& stream) const { return Unpacker(stream, _registry); }

    // The bytes must stay in place as long as the unpacker is used.
    BufferUnpacker CreateBufferUnpacker(std::string_view bytes) const { return BufferUnpacker(bytes, _registry); }

    // Writes one value, with the given template or with that of the value's own type.
    std::string Write(const Value& value) const;
    std::string Write(const Value& value, const Template& with) const;
    void Write(std::ostream& stream, const Value& value) const;
    void Write(std::ostream& stream, const Value& value, const Template& with) const;

    // Reads one value, with the given template or with that of the type. `to` may be filled in place and answered.
    Value Read(std::string_view bytes, const Template& with, const Value& to = {}) const;
    Value Read(std::istream& stream, const Template& with, const Value& to = {}) const;
    Value Read(std::string_view bytes, const Type& type, const Value& to = {}) const;
    Value Read(std::istream& stream, const Type& type, const Value& to = {}) const;
    Value Read(Unpacker& unpacker, const Type& type, const Value& to = {}) const;

    // Reads a value as a T. A value of another type is an InvalidCastError.
    template <class T, class Source> T ReadAs(Source&& source, const T& to = T()) const {
        Value target = ToValue(to);
        return FromValue<T>(Read(source, target.IsNull() ? TypeOf<StoredAs<T>> : target.GetType(), target));
    }

    // Makes a value of the type from a data tree.
    Value FromObject(const Value& from, const Template& with, const Value& to = {}) const {
        return with.FromObjectUntyped(from, to, false);
    }
    Value FromObject(const Value& from, const Type& type, const Value& to = {}) const {
        return FromObject(from, *_registry->Lookup(type), to);
    }
    template <class T> T FromObjectAs(const Value& from, const T& to = T()) const {
        Value target = ToValue(to);
        return FromValue<T>(FromObject(from, target.IsNull() ? TypeOf<StoredAs<T>> : target.GetType(), target));
    }

private:
    std::shared_ptr<TemplateRegistry> _registry;
};
}
