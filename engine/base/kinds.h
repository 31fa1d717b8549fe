#pragma once
#include "engine/base/registry.h"
#include <cstring>

// How the registry comes to know C++ types. Every template here only converts types; the work is done in registry.cpp and record.cpp.

namespace engine {

namespace kinds {

template <class T> const std::type_info* Info() { return &typeid(T); }
template <class E> const char* Names() { return NamesOf(E()); }

template <class T> [[gnu::cold]] void Describe(Fields& fields) {
    T specimen;
    fields.Begin(&specimen);
    specimen.Describe(fields);
}
void DescribeBounds(Fields& fields);

template <class Container> struct ItemsOf; // of lists, maps and optionals
template <class T> struct ItemsOf<std::vector<T>> {
    using List = std::vector<T>;
    static std::size_t Count(const void* list) { return static_cast<const List*>(list)->size(); }
    static void* At(void* list, std::size_t index) { return static_cast<List*>(list)->data() + index; }
    static void* Add(void* list, std::string_view) { return &static_cast<List*>(list)->emplace_back(); }
    static void Clear(void* list) { static_cast<List*>(list)->clear(); }
    static constexpr Items items{Count, At, nullptr, Add, Clear};
};
template <class T> struct ItemsOf<OrderedMap<T>> {
    using Map = OrderedMap<T>;
    static std::size_t Count(const void* map) { return static_cast<const Map*>(map)->Count(); }
    static void* At(void* map, std::size_t index) { return &static_cast<Map*>(map)->begin()[std::ptrdiff_t(index)].second; }
    static std::string_view Key(const void* map, std::size_t index) { return static_cast<const Map*>(map)->begin()[std::ptrdiff_t(index)].first; }
    static void* Add(void* map, std::string_view key) { return &(*static_cast<Map*>(map))[key]; }
    static void Clear(void* map) { static_cast<Map*>(map)->Clear(); }
    static constexpr Items items{Count, At, Key, Add, Clear};
};
template <class T> struct ItemsOf<std::optional<T>> {
    using Optional = std::optional<T>;
    static std::size_t Count(const void* optional) { return static_cast<const Optional*>(optional)->has_value(); }
    static void* At(void* optional, std::size_t) { return &**static_cast<Optional*>(optional); }
    static void* Add(void* optional, std::string_view) { return &static_cast<Optional*>(optional)->emplace(); }
    static void Clear(void* optional) { static_cast<Optional*>(optional)->reset(); }
    static constexpr Items items{Count, At, nullptr, Add, Clear};
};
extern const Items BitItems; // of std::vector<bool>, whose elements have no address

template <class T> bool ReferObject(void* reference, void* target) {
    *static_cast<Ref<T>*>(reference) = static_cast<T*>(target);
    return true;
}
template <class T> void* ObjectOf(const void* reference) { return static_cast<const Ref<T>*>(reference)->Get(); }

// C is engine::Component and A is engine::Asset, which need to be complete only where such a field is described.
template <class T, class C> bool ReferComponent(void* reference, void* target) {
    auto* component = static_cast<C*>(target);
    auto* wanted = dynamic_cast<T*>(component);
    if (component && !wanted) return false;
    *static_cast<Ref<T>*>(reference) = wanted ? Ref<T>(wanted, component->GetLife()) : Ref<T>();
    return true;
}
template <class T, class C> void* ComponentOf(const void* reference) { return dynamic_cast<C*>(static_cast<const Ref<T>*>(reference)->Get()); }

template <class T, class A> bool ReferAsset(void* reference, void* target) {
    std::shared_ptr<T> wanted;
    if (auto* asset = static_cast<std::shared_ptr<A>*>(target); asset && *asset) {
        wanted = std::dynamic_pointer_cast<T>(*asset);
        if (!wanted) return false;
    }
    *static_cast<std::shared_ptr<T>*>(reference) = std::move(wanted);
    return true;
}
template <class T> void CopyAsset(void* to, const void* from) { *static_cast<std::shared_ptr<T>*>(to) = *static_cast<const std::shared_ptr<T>*>(from); }
template <class T, class A> void* AssetOf(const void* reference) { return static_cast<A*>(static_cast<const std::shared_ptr<T>*>(reference)->get()); }
}

// Whatever has no kind of its own is a record.
template <class T> struct KindOf {
    static_assert(
        requires(T & record, Fields& fields) { record.Describe(fields); }, "a record names its fields in a member function void Describe(Fields&)");
    static constexpr Kind kind{.group = Kind::Record, .size = sizeof(T), .info = kinds::Info<T>, .describe = kinds::Describe<T>};
};
template <class T>
requires std::is_arithmetic_v<T>
struct KindOf<T> {
    static constexpr Kind kind{.group = std::is_same_v<T, bool> ? Kind::Bool
                                        : std::is_integral_v<T> ? Kind::Int
                                                                : Kind::Float,
                               .isSigned = std::is_signed_v<T>,
                               .size = sizeof(T)};
};
template <class E>
requires std::is_enum_v<E>
struct KindOf<E> {
    static constexpr Kind kind{
        .group = Kind::Enum, .isSigned = std::is_signed_v<std::underlying_type_t<E>>, .size = sizeof(E), .info = kinds::Info<E>, .names = kinds::Names<E>};
};
template <Kind::Group group, class T> struct PlainKind { static constexpr Kind kind{.group = group, .size = sizeof(T)}; };
template <> struct KindOf<std::string> : PlainKind<Kind::Text, std::string> {};
template <> struct KindOf<Vector2> : PlainKind<Kind::Vector2, Vector2> {};
template <> struct KindOf<Vector3> : PlainKind<Kind::Vector3, Vector3> {};
template <> struct KindOf<Vector4> : PlainKind<Kind::Vector4, Vector4> {};
template <> struct KindOf<Quaternion> : PlainKind<Kind::Quaternion, Quaternion> {};
template <> struct KindOf<Color> : PlainKind<Kind::Color, Color> {};
template <> struct KindOf<Rect> : PlainKind<Kind::Rect, Rect> {};
template <> struct KindOf<Curve> : PlainKind<Kind::Curve, Curve> {};
template <> struct KindOf<Bounds> {
    static constexpr Kind kind{.group = Kind::Record, .size = sizeof(Bounds), .info = kinds::Info<Bounds>, .describe = kinds::DescribeBounds};
};

template <Kind::Group group, class Container, class T> struct ContainerKind {
    static constexpr Kind kind{.group = group, .size = sizeof(Container), .element = &KindOf<T>::kind, .items = &kinds::ItemsOf<Container>::items};
};
template <class T> struct KindOf<std::vector<T>> : ContainerKind<Kind::List, std::vector<T>, T> {};
template <class T> struct KindOf<OrderedMap<T>> : ContainerKind<Kind::Map, OrderedMap<T>, T> {};
template <class T> struct KindOf<std::optional<T>> : ContainerKind<Kind::Optional, std::optional<T>, T> {};
template <> struct KindOf<std::vector<bool>> {
    static constexpr Kind kind{.group = Kind::List, .size = sizeof(std::vector<bool>), .element = &KindOf<bool>::kind, .items = &kinds::BitItems};
};

template <class T> struct KindOf<Ref<T>> {
    static constexpr Kind kind{.group = Kind::Component,
                               .size = sizeof(Ref<T>),
                               .info = kinds::Info<T>,
                               .refer = kinds::ReferComponent<T, Component>,
                               .target = kinds::ComponentOf<T, Component>};
};
template <class T>
requires std::is_same_v<T, SceneObject>
struct KindOf<Ref<T>> {
    static constexpr Kind kind{
        .group = Kind::Object, .size = sizeof(Ref<T>), .info = kinds::Info<T>, .refer = kinds::ReferObject<T>, .target = kinds::ObjectOf<T>};
};
template <class T>
requires std::is_same_v<T, Argument>
struct KindOf<T> { // what a binding hands over; its element is the kind of its object
    static constexpr Kind kind{.group = Kind::Argument, .size = sizeof(T), .element = &KindOf<decltype(T::object)>::kind};
};
template <class T> struct KindOf<std::shared_ptr<T>> {
    static constexpr Kind kind{.group = Kind::Asset,
                               .size = sizeof(std::shared_ptr<T>),
                               .info = kinds::Info<T>,
                               .refer = kinds::ReferAsset<T, Asset>,
                               .target = kinds::AssetOf<T, Asset>,
                               .copy = kinds::CopyAsset<T>};
};

namespace kinds {

std::optional<int> WholeOf(const Argument& argument); // none: the argument is no such value
std::optional<float> NumberOf(const Argument& argument);

template <class A = void> constexpr Argument::Which Takes() {
    if constexpr (std::is_void_v<A>)
        return Argument::None;
    else if constexpr (std::is_same_v<A, bool>)
        return Argument::Bool;
    else if constexpr (std::is_integral_v<A>)
        return Argument::Int;
    else if constexpr (std::is_floating_point_v<A>)
        return Argument::Float;
    else if constexpr (std::is_same_v<A, std::string> || std::is_same_v<A, std::string_view>)
        return Argument::Text;
    else {
        static_assert(std::is_same_v<A, Ref<SceneObject>>, "an operation takes nothing or one boolean, whole number, float, text or Ref<SceneObject>");
        return Argument::Object;
    }
}
// Hands the argument on as an A, when it is or can become one.
template <class A, class F> void Pass(const Argument& argument, F&& call) {
    constexpr auto takes = Takes<A>();
    if constexpr (takes == Argument::Int) {
        if (auto whole = WholeOf(argument); whole && std::in_range<A>(*whole)) call(A(*whole));
    } else if constexpr (takes == Argument::Float) {
        if (auto number = NumberOf(argument)) call(A(*number));
    } else if (argument.which == takes) {
        if constexpr (takes == Argument::Bool) call(argument.boolean);
        if constexpr (takes == Argument::Text) call(argument.text);
        if constexpr (takes == Argument::Object) call(argument.object);
    }
}

template <class T, class C> T& TargetOf(Owner& owner) {
    if constexpr (std::is_base_of_v<Owner, T>)
        return static_cast<T&>(owner);
    else
        return dynamic_cast<T&>(static_cast<C&>(owner)); // an interface that a component also is
}

// A member function is called as exactly what it is, whatever it returns.
template <class T, class F, class... A> void Call(Owner& owner, const Operation::Member& member, const Argument& argument) {
    T& target = TargetOf<T, Component>(owner);
    F function;
    std::memcpy(&function, &member, sizeof function);
    if constexpr (sizeof...(A) == 0)
        (target.*function)();
    else
        Pass<std::remove_cvref_t<A>...>(argument, [&](const auto& value) { (target.*function)(value); });
}
template <class T, class... A, class F> Operation Describe(const char* name, F function) {
    static_assert(sizeof...(A) <= 1, "an operation takes at most one argument");
    static_assert(sizeof(F) == sizeof(Operation::Member));
    Operation operation{name, Takes<std::remove_cvref_t<A>...>(), {}, Call<T, F, A...>};
    std::memcpy(&operation.member, &function, sizeof function);
    return operation;
}

template <class T> void* Make() { return new T(); }

// Which per-frame hooks T overrides. An override that can't be named from here, being private or overloaded, is one too.
template <class T> constexpr std::uint8_t HooksOf() {
    using Hook = void (T::IsComponent::*)();
    std::uint8_t hooks = Type::Updates | Type::LateUpdates | Type::FixedUpdates;
    if constexpr (requires { requires std::is_same_v<decltype(&T::OnUpdate), Hook>; }) hooks &= ~Type::Updates;
    if constexpr (requires { requires std::is_same_v<decltype(&T::OnLateUpdate), Hook>; }) hooks &= ~Type::LateUpdates;
    if constexpr (requires { requires std::is_same_v<decltype(&T::OnFixedUpdate), Hook>; }) hooks &= ~Type::FixedUpdates;
    return hooks;
}
}

template <class T, class R, class... A> void Fields::operator()(const char* name, R (T::*operation)(A...)) {
    AddOperation(kinds::Describe<T, A...>(name, operation));
}
template <class T, class R, class... A> void Fields::operator()(const char* name, R (T::*operation)(A...) const) {
    AddOperation(kinds::Describe<T, A...>(name, operation));
}

template <class T> Register<T>::Register(const char* name, int priority) : Registration{name, typeid(T), nullptr, nullptr, false, 0, priority, first} {
    if constexpr (std::is_default_constructible_v<T>) {
        make = kinds::Make<T>;
        if constexpr (requires(T & specimen, Fields & fields) { specimen.Describe(fields); }) describe = kinds::Describe<T>;
    }
    if constexpr (requires { typename T::IsComponent; }) {
        isComponent = true;
        hooks = kinds::HooksOf<T>();
    }
    first = this;
}
}
