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
//     template <> inline constexpr gs::data::Type gs::data::TypeOf<gs::net::ResultCode>{"gs.net.ResultCode", gs::data::ValueKind::Enumeration};

namespace gs::data {

class Value;
class Dictionary;
class List;
struct Decimal;
struct DateTime;

enum class ValueKind : std::uint8_t {
    Null,
    Boolean,
    // the numbers run from here to Decimal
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
    // anything else; it never reaches text or storage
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

    // with its namespace: "gs.net.ResultCode"
    std::string_view FullName;
    // how its values lie in a tree
    ValueKind Kind = ValueKind::Object;
    // flags of Fact
    std::uint32_t Facts = 0;
    // none at the root
    const Type* Base = nullptr;
    // in the order in which they are tried
    std::span<const Type* const> Interfaces = {};
    // of an enumeration; empty for a number without a name
    std::string_view (*MemberName)(std::int32_t) = nullptr;

    constexpr bool Is(Fact fact) const { return Facts & fact; }
    // "ResultCode"
    constexpr std::string_view Name() const { return FullName.substr(FullName.rfind('.') + 1); }
};

template <class T> inline constexpr Type TypeOf = [] {
    static_assert(sizeof(T) == 0, "This type has no name in data trees yet: specialise gs::data::TypeOf for it");
    return Type{};
}();

// the root: any value at all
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
// copies of a tree share these three
template <> inline constexpr Type TypeOf<std::function<void()>>{"callback"};
template <> inline constexpr Type TypeOf<const Type*>{"type"};
template <> inline constexpr Type TypeOf<std::exception_ptr>{"error"};

// The same number under another C++ name (long and long long) is one type here.
template <class T, bool = std::is_integral_v<T> && !std::is_same_v<T, bool> && !std::is_same_v<T, char32_t>>
struct Stored {
    using Type = T;
};
template <class T> struct Stored<T, true> {
    template <class Signed, class Unsigned> using Pick = std::conditional_t<std::is_signed_v<T>, Signed, Unsigned>;
    using Type =
        std::conditional_t<sizeof(T) == 1, Pick<std::int8_t, std::uint8_t>,
                           std::conditional_t<sizeof(T) == 2, Pick<std::int16_t, std::uint16_t>,
                                              std::conditional_t<sizeof(T) == 4, Pick<std::int32_t, std::uint32_t>,
                                                                 Pick<std::int64_t, std::uint64_t>>>>;
};
template <class T> using StoredAs = typename Stored<T>::Type;
}
