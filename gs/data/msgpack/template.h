#pragma once
#include "gs/data/msgpack/packer.h"
#include "gs/data/msgpack/unpacker.h"

namespace gs::data::msgpack {

// Writes the values of one type to a packer, reads them back, and makes them from data trees. A template never changes
// once it is made. `to` is an existing value that may be filled and answered, or null. `required` says that there must
// be a value. Without it, null is written as nil, and nil is read as null. With it, writing null is a
// MessagePackException.
class Template {
public:
    virtual ~Template() = default;
    virtual void WriteUntyped(Packer& packer, const Value& value, bool required) const = 0;
    virtual Value ReadUntyped(Unpacker& unpacker, const Value& to, bool required) const = 0;
    virtual Value FromObjectUntyped(const Value& from, const Value& to, bool required) const = 0;
};

// Turns a value of any type that has a name in data trees into a Value. An empty reference becomes null.
template <class T> Value ToValue(const T& value) {
    if constexpr (std::is_constructible_v<Value, const T&>) {
        return Value(value);
    } else {
        if constexpr (requires { value == nullptr; })
            if (value == nullptr) return Value();
        return Value::Hold(value);
    }
}

// Turns a Value back into a T. Null becomes an empty T, or zero. A value of another type is an InvalidCastError.
template <class T> T FromValue(const Value& value) { return value.IsNull() ? T() : value.As<T>(); }

// What templates do with null: write nil, or refuse it where there must be a value.
void WriteNull(Packer& packer, bool required, const char* refusal = "Attempted to write null");

// The name of the value's type for messages. Containers from outside the SDK have names of their own.
std::string_view NameOf(const Value& value);

// What a template makes its container or object from. Any other value is a MessagePackException.
List SourceList(const Value& from);
Dictionary SourceDictionary(const Value& from);

// The base of every template. Where values may be missing, T must be able to say so: take Value for texts, and a shared
// pointer for arrays and classes.
template <class T> class AbstractTemplate : public Template {
    static_assert(!std::is_same_v<T, std::string>, "A missing text would be written as an empty one");

public:
    virtual void Write(Packer& packer, const T& value, bool required) const = 0;
    virtual T Read(Unpacker& unpacker, const T& to, bool required) const = 0;
    virtual T FromObject(const Value& from, const T& to, bool required) const = 0;

    void WriteUntyped(Packer& packer, const Value& value, bool required) const override {
        Write(packer, FromValue<T>(value), required);
    }
    Value ReadUntyped(Unpacker& unpacker, const Value& to, bool required) const override {
        return ToValue(Read(unpacker, FromValue<T>(to), required));
    }
    Value FromObjectUntyped(const Value& from, const Value& to, bool required) const override {
        return ToValue(FromObject(from, FromValue<T>(to), required));
    }
};
}
