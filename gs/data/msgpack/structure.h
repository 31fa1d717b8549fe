#pragma once
#include "gs/data/array.h"
#include "gs/data/msgpack/errors.h"
#include "gs/data/msgpack/packable.h"
#include "gs/data/msgpack/template.h"
#include <concepts>
#include <map>
#include <span>

// Tells templates what lies inside containers and classes, so that one template serves all lists, and another all
// classes. How a class names its members stands in gs/data/msgpack/members.h.

namespace gs::data::msgpack {

class Members;

struct Structure {
    struct Entry {
        // Empty in lists.
        std::string_view key;
        Value value;
    };

    // Answers the given object, or a new one in place of null. A container is emptied first.
    Value (*Make)(const Value& to) = nullptr;

    // Classes only: the object itself, and its members. A class that writes itself has no members here.
    std::shared_ptr<void> (*Open)(const Value& object) = nullptr;
    void (*Describe)(void* object, Members& members) = nullptr;
    std::shared_ptr<IMessagePackable> (*Packable)(const Value& object) = nullptr;

    // Containers only. Lists have no key type. If the keys are no texts, only the two types are there.
    const Type* Element = nullptr;
    const Type* Key = nullptr;
    std::vector<Entry> (*Walk)(const Value& container) = nullptr;
    void (*Add)(const Value& container, std::string_view key, Value element) = nullptr;

    // Arrays only: their lengths, which can be changed.
    std::span<std::size_t> (*Lengths)(const Value& array) = nullptr;
};

// What a Value holds for a part of an object: a leaf as it is, anything else by a shared pointer.
template <class T> struct Kept {
    using Type = std::conditional_t<std::is_constructible_v<Value, const T&>, StoredAs<T>, std::shared_ptr<T>>;
};
template <class T> struct Kept<std::shared_ptr<T>> { using Type = std::shared_ptr<T>; };
template <class T> using KeptAs = typename Kept<T>::Type;
template <class T> constexpr bool IsReferred = std::is_same_v<KeptAs<T>, std::shared_ptr<T>>;

// Answers a part of an object. What is referred to stays in its place, and the owner lives on with it.
template <class T>
Value PartOf(const std::shared_ptr<void>& owner, std::conditional_t<IsReferred<T>, T&, const T&> part) {
    if constexpr (IsReferred<T>)
        return Value::Hold(std::shared_ptr<T>(owner, &part));
    else
        return ToValue(part);
}

template <class T> void SetPart(T& part, Value value) {
    if constexpr (IsReferred<T>) {
        auto content = FromValue<std::shared_ptr<T>>(value);
        value = nullptr;
        if (content.get() == &part) return;
        if (!content)
            part = T();
        else if (content.use_count() == 1)
            // Nobody else has it.
            part = std::move(*content);
        else
            part = *content;
    } else {
        if constexpr (std::is_enum_v<T>)
            // The document may come from a program whose enumeration has more values.
            if (!value.IsNull() && std::int64_t(T(value.Signed())) != value.Signed())
                throw MessagePackException(std::to_string(value.Signed()) + " out of range for " +
                                           std::string(value.GetType().Name()));
        part = FromValue<T>(value);
    }
}

template <class Container> Value Emptied(const Value& to) {
    if (to.IsNull()) return Value::Hold(std::make_shared<Container>());
    *to.As<std::shared_ptr<Container>>() = Container();
    return to;
}

template <class T> std::vector<T>& ElementsOf(std::vector<T>& list) { return list; }
template <class T, std::size_t Rank> std::vector<T>& ElementsOf(Array<T, Rank>& array) { return array.Elements; }

template <class Container> constexpr Structure StructureOfList() {
    using Pointer = std::shared_ptr<Container>;
    using Element = typename std::decay_t<decltype(ElementsOf(std::declval<Container&>()))>::value_type;
    Structure list;
    list.Make = Emptied<Container>;
    list.Element = &TypeOf<KeptAs<Element>>;
    list.Walk = [](const Value& value) {
        auto container = value.As<Pointer>();
        std::vector<Structure::Entry> entries;
        entries.reserve(ElementsOf(*container).size());
        for (auto&& element : ElementsOf(*container)) entries.push_back({{}, PartOf<Element>(container, element)});
        return entries;
    };
    list.Add = [](const Value& value, std::string_view, Value from) {
        Element element{};
        SetPart(element, std::move(from));
        ElementsOf(*value.As<Pointer>()).push_back(std::move(element));
    };
    if constexpr (requires(Container & array) { array.Lengths; })
        list.Lengths = [](const Value& array) { return std::span<std::size_t>(array.As<Pointer>()->Lengths); };
    return list;
}

template <class Key, class Element> constexpr Structure StructureOfMap() {
    using Map = std::map<Key, Element>;
    using Pointer = std::shared_ptr<Map>;
    Structure map;
    map.Element = &TypeOf<KeptAs<Element>>;
    map.Key = &TypeOf<KeptAs<Key>>;
    if constexpr (std::is_same_v<Key, std::string>) {
        map.Make = Emptied<Map>;
        map.Walk = [](const Value& value) {
            auto container = value.As<Pointer>();
            std::vector<Structure::Entry> entries;
            entries.reserve(container->size());
            for (auto& [key, element] : *container) entries.push_back({key, PartOf<Element>(container, element)});
            return entries;
        };
        map.Add = [](const Value& value, std::string_view key, Value from) {
            Element element{};
            SetPart(element, std::move(from));
            if (!value.As<Pointer>()->emplace(key, std::move(element)).second)
                throw DuplicateKeyError("The key is there already: " + std::string(key));
        };
    }
    return map;
}
template <class Container> inline constexpr Structure ListStructure = StructureOfList<Container>();
template <class Key, class Element> inline constexpr Structure MapStructure = StructureOfMap<Key, Element>();

// The name of a container's type, such as "List<Pond>", put together when the program is compiled.
struct ContainerName {
    constexpr ContainerName(std::initializer_list<std::string_view> parts) {
        for (std::string_view part : parts)
            for (char letter : part) text[length++] = letter;
    }
    constexpr operator std::string_view() const { return {text, length}; }

    char text[128]{};
    std::size_t length = 0;
};
template <class T> inline constexpr ContainerName ListName{"List<", TypeOf<KeptAs<T>>.Name(), ">"};
template <class T> inline constexpr ContainerName ArrayName{"Array<", TypeOf<KeptAs<T>>.Name(), ">"};
template <class Key, class T>
inline constexpr ContainerName MapName{"Dictionary<", TypeOf<KeptAs<Key>>.Name(), ", ", TypeOf<KeptAs<T>>.Name(), ">"};

constexpr Type ContainerType(std::string_view name, const Structure& inside, std::uint32_t facts = 0) {
    Type type{name, ValueKind::Object, Type::Class | Type::Generic | facts};
    type.Inside = &inside;
    return type;
}
}

namespace gs::data {
template <class T> inline constexpr Type TypeOf<std::shared_ptr<std::vector<T>>> =
    msgpack::ContainerType(msgpack::ListName<T>, msgpack::ListStructure<std::vector<T>>);
template <class T, std::size_t Rank> inline constexpr Type TypeOf<std::shared_ptr<Array<T, Rank>>> =
    msgpack::ContainerType(msgpack::ArrayName<T>, msgpack::ListStructure<Array<T, Rank>>, Type::Array);
template <class Key, class T>
inline constexpr Type TypeOf<std::shared_ptr<std::map<Key, T>>> = msgpack::ContainerType(msgpack::MapName<Key, T>,
                                                                                         msgpack::MapStructure<Key, T>);
}
