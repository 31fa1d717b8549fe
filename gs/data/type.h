#pragma once
#include <cstdint>
#include <exception>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

// What the data layer knows of a C++ type: its name and its place among the others. There is one descriptor per type,
// so its address is the type's identity. Whoever wants to keep values of a type of their own in a tree names it once,
// beside the type:
//     template <> inline constexpr gs::data::Type gs::data::TypeOf<gs::net::ResultCode>{
//         "gs.net.ResultCode", gs::data::ValueKind::Enumeration};

namespace gs::data {

class Value;
class Dictionary;
class List;
struct Decimal;
struct DateTime;
namespace msgpack {
struct Structure;
}

enum class ValueKind : std::uint8_t {
    Null,
    Boolean,
    // The numbers run from here to Decimal.
    Int8,
    UInt8,
    Int16,
    UInt16,
    Int32,
    UInt32,
    Int64,
    UInt64,
    Single,
    Double,
    Decimal,
    Character,
    Enumeration,
    Date,
    Text,
    Dictionary,
    List,
    // Any other object. It is never written as text or stored.
    Object
};

struct Type {
    enum Fact : std::uint32_t {
        Array = 1,
        Enumeration = 2,
        Interface = 4,
        Abstract = 8,
        Class = 16,
        Primitive = 32,
        Generic = 64,
        MessagePackable = 128
    };

    // The name with its namespace, such as "gs.net.ResultCode".
    std::string_view FullName;

    // How a tree keeps values of this type.
    ValueKind Kind = ValueKind::Object;

    // Flags of Fact.
    std::uint32_t Facts = 0;

    // The base type, or none at the root.
    const Type* Base = nullptr;

    // The interfaces, in the order in which they are tried.
    std::span<const Type* const> Interfaces = {};

    // Gives the name of an enumeration's value. It answers an empty text for a number without a name.
    std::string_view (*MemberName)(std::int32_t) = nullptr;

    // What lies inside objects and containers of this type. Without it, templates can't look into them.
    const msgpack::Structure* Inside = nullptr;

    constexpr bool Is(Fact fact) const { return Facts & fact; }

    // The name without the namespace, such as "ResultCode".
    constexpr std::string_view Name() const { return FullName.substr(FullName.rfind('.') + 1); }
};

template <class T> inline constexpr Type TypeOf = [] {
    static_assert(sizeof(T) == 0, "This type has no name in data trees yet: specialise gs::data::TypeOf for it");
    return Type{};
}();

// The root of all types, which stands for any value at all.
template <> inline constexpr Type TypeOf<Value>{"object"};

template <> inline constexpr Type TypeOf<std::nullptr_t>{"null", ValueKind::Null};
template <> inline constexpr Type TypeOf<bool>{"bool", ValueKind::Boolean, Type::Primitive};
template <> inline constexpr Type TypeOf<std::int8_t>{"int8", ValueKind::Int8, Type::Primitive};
template <> inline constexpr Type TypeOf<std::uint8_t>{"uint8", ValueKind::UInt8, Type::Primitive};
template <> inline constexpr Type TypeOf<std::int16_t>{"int16", ValueKind::Int16, Type::Primitive};
template <> inline constexpr Type TypeOf<std::uint16_t>{"uint16", ValueKind::UInt16, Type::Primitive};
template <> inline constexpr Type TypeOf<std::int32_t>{"int32", ValueKind::Int32, Type::Primitive};
template <> inline constexpr Type TypeOf<std::uint32_t>{"uint32", ValueKind::UInt32, Type::Primitive};
template <> inline constexpr Type TypeOf<std::int64_t>{"int64", ValueKind::Int64, Type::Primitive};
template <> inline constexpr Type TypeOf<std::uint64_t>{"uint64", ValueKind::UInt64, Type::Primitive};
template <> inline constexpr Type TypeOf<float>{"float", ValueKind::Single, Type::Primitive};
template <> inline constexpr Type TypeOf<double>{"double", ValueKind::Double, Type::Primitive};
template <> inline constexpr Type TypeOf<Decimal>{"decimal", ValueKind::Decimal};
template <> inline constexpr Type TypeOf<char32_t>{"char", ValueKind::Character, Type::Primitive};
template <> inline constexpr Type TypeOf<DateTime>{"DateTime", ValueKind::Date};
template <> inline constexpr Type TypeOf<std::string>{"string", ValueKind::Text, Type::Class};
template <> inline constexpr Type TypeOf<Dictionary>{"Dictionary", ValueKind::Dictionary, Type::Class | Type::Generic};
template <> inline constexpr Type TypeOf<List>{"List", ValueKind::List, Type::Class | Type::Generic};

// Copies of a tree share values of these three types.
template <> inline constexpr Type TypeOf<std::function<void()>>{"callback"};
template <> inline constexpr Type TypeOf<const Type*>{"type"};
template <> inline constexpr Type TypeOf<std::exception_ptr>{"error"};

template <std::size_t Size> struct IntegersOf;
template <> struct IntegersOf<1> {
    using Signed = std::int8_t;
    using Unsigned = std::uint8_t;
};
template <> struct IntegersOf<2> {
    using Signed = std::int16_t;
    using Unsigned = std::uint16_t;
};
template <> struct IntegersOf<4> {
    using Signed = std::int32_t;
    using Unsigned = std::uint32_t;
};
template <> struct IntegersOf<8> {
    using Signed = std::int64_t;
    using Unsigned = std::uint64_t;
};

template <class T, bool = std::is_integral_v<T> && !std::is_same_v<T, bool> && !std::is_same_v<T, char32_t>>
struct Stored {
    using Type = T;
};
template <class T> struct Stored<T, true> {
    using Integers = IntegersOf<sizeof(T)>;
    using Type = std::conditional_t<std::is_signed_v<T>, typename Integers::Signed, typename Integers::Unsigned>;
};

// The type by which a tree knows T. C++ has several names for integers of one size, such as long and long long. Here
// they are one type.
template <class T> using StoredAs = typename Stored<T>::Type;
}
