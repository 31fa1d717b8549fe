/*
 * Turns C++ types into constant tables that code without templates can work with. KindOf<T>::kind
 * is chosen by specialization at compile time and holds a group, a size and, where needed,
 * functions on void pointers that walk, fill, refer to or describe a value. Containers point to
 * the kind of their element, so nested types form a chain. Operations take a similar path: a
 * member function travels as bytes beside a Call that knows its true type, and Register<T> gathers
 * what a whole type offers. A void pointer carries no type, so these functions need exactly the
 * object they were made for.
 */
#pragma once
#include "engine/base/registry.h"
#include <cstring>

// How the registry comes to know C++ types. Every template here only converts types; the work is done in registry.cpp
// and record.cpp.

namespace engine {

namespace kinds {

// At which byte the base class begins in each object of the type. Below 0 if it is no base, or a virtual one, whose place
// differs.
std::ptrdiff_t PlaceOfBase(const std::type_info& type, const std::type_info& base);

// Collects the fields of a record from a specimen of it.
template <class T> void Describe(Fields& fields) {
    T specimen{};
    // Begin must learn where the specimen starts before Describe hands over its fields, and the
    // specimen has to live until Describe returns.
    fields.Begin(&specimen);
    specimen.Describe(fields);
}
void DescribeBounds(Fields& fields);

// How each type of container is walked and filled.
template <class Container> struct ItemsOf;
template <class T> struct ItemsOf<std::vector<T>> {
    using List = std::vector<T>;
    // The address holds only until the list is reset or grows. An empty list may give a null
    // address beside its count of 0.
    static Items::View View(void* list) { return {static_cast<List*>(list)->data(), static_cast<List*>(list)->size()}; }
    // A new list is swapped in instead of resizing the old one, so no old element survives and T
    // needs neither a move nor a copy. The former elements die with the temporary.
    static void Reset(void* list, std::size_t count) { List(count).swap(*static_cast<List*>(list)); }
    static constexpr Items items{View, sizeof(T), Reset};
};
template <class T> struct ItemsOf<OrderedMap<T>> {
    using Map = OrderedMap<T>;
    // The view starts at the value inside the first entry, not at the entry itself. As the items
    // step by the size of a whole entry, each step lands on the next value: with entries of 40
    // bytes, value 2 lies 80 bytes after value 0. An empty map has no first entry to look into,
    // hence the null.
    static Items::View View(void* map) {
        auto& entries = *static_cast<Map*>(map);
        return {entries.Empty() ? nullptr : &entries.begin()->second, entries.Count()};
    }
    // The count is ignored, because an entry can't exist without a key. The map is only emptied
    // here and then filled through Add.
    static void Reset(void* map, std::size_t) { static_cast<Map*>(map)->Clear(); }
    // The index isn't checked and must be below the count of the view. The text belongs to the
    // map's entry and is good only while that entry stays.
    static std::string_view Key(const void* map, std::size_t index) {
        return static_cast<const Map*>(map)->begin()[std::ptrdiff_t(index)].first;
    }
    static void* Add(void* map, std::string_view key) { return &(*static_cast<Map*>(map))[key]; }
    static constexpr Items items{View, sizeof(typename Map::Entry), Reset, Key, Add};
};
template <class T> struct ItemsOf<std::optional<T>> {
    using Optional = std::optional<T>;
    // An optional is treated as a list of no or one element.
    static Items::View View(void* optional) {
        auto& value = *static_cast<Optional*>(optional);
        return {value ? &*value : nullptr, value.has_value()};
    }
    // Any count but 0 makes one fresh value, even where one stood before, so nothing of the old
    // value shines through.
    static void Reset(void* optional, std::size_t count) {
        *static_cast<Optional*>(optional) = count ? Optional(std::in_place) : Optional();
    }
    static constexpr Items items{View, sizeof(T), Reset};
};

// Those of std::vector<bool>, whose elements have no address.
extern const Items BitItems;

// C is engine::Component and A is engine::Asset, which need to be complete only where such a field is described.
// Handles of all types are the same plain data, so one way to set them serves all classes of components.
struct Handle {
    // A handle left as it starts, with a null target, is what a cleared reference is set to.
    void* target = nullptr;
    Life life;
};
// The target is a C. Its real type tells where the referenced type begins in the whole object, and
// that address is stored. If the object starts at 1000 and the wanted base lies 16 bytes in, the
// handle gets 1016, wherever the C part is. An object without such a base returns false and leaves
// the reference as it was; a null target clears it and succeeds.
template <class C> bool ReferComponent(const Kind& kind, void* reference, void* target) {
    Handle handle;
    if (auto* component = static_cast<C*>(target)) {
        auto place = PlaceOfBase(typeid(*component), *kind.info);
        if (place < 0) return false;
        handle = {static_cast<char*>(dynamic_cast<void*>(component)) + place, component->GetLife()};
    }
    // The type of the Ref isn't known here, so it is written as bytes. The members of Handle must
    // therefore stand in the same order as those of Ref.
    std::memcpy(reference, &handle, sizeof handle);
    return true;
}
// The life is asked before the target is used, and a dead one gives null. The way from the
// referenced type to its C part is added by hand, since the type is known only through the kind: a
// target at 1016 whose C part begins 8 bytes in gives 1024.
template <class C> void* ComponentOf(const Kind& kind, const void* reference) {
    Handle handle;
    std::memcpy(&handle, reference, sizeof handle);
    return handle.life.Alive() ? static_cast<char*>(handle.target) + PlaceOfBase(*kind.info, typeid(C)) : nullptr;
}
// An interface has no C part at a fixed place, so the cast searches the living object at run time.
// It gives null if the object is no C.
template <class T, class C> void* ComponentOfInterface(const Kind&, const void* reference) {
    return dynamic_cast<C*>(static_cast<const Ref<T>*>(reference)->Get());
}
template <class C> constexpr Pointing PointsToComponent{ReferComponent<C>, ComponentOf<C>};
template <class T, class C> constexpr Pointing PointsToInterface{ReferComponent<C>, ComponentOfInterface<T, C>};
template <class T, class C> constexpr const Pointing* PointsTo() {
    // ReferComponent and ComponentOf copy a Ref as a Handle byte by byte, which is valid only
    // under these two conditions.
    static_assert(sizeof(Ref<T>) == sizeof(Handle) && std::is_trivially_copyable_v<Ref<T>>);
    if constexpr (std::is_base_of_v<C, T>)
        return &PointsToComponent<C>;
    else
        return &PointsToInterface<T, C>;
}

// The target must already be a T, as nothing is checked at run time, so Refer can't fail.
template <class T> struct PointsToObject {
    static bool Refer(const Kind&, void* reference, void* target) {
        *static_cast<Ref<T>*>(reference) = static_cast<T*>(target);
        return true;
    }
    static void* Target(const Kind&, const void* reference) { return static_cast<const Ref<T>*>(reference)->Get(); }
    static constexpr Pointing how{Refer, Target};
};

template <class T, class A> struct PointsToAsset {
    using Shared = std::shared_ptr<T>;
    // Here the target is the address of a shared pointer to an A, not the asset itself, so that
    // the reference can share its ownership. A null address and an empty pointer both clear the
    // reference.
    static bool Refer(const Kind&, void* reference, void* target) {
        auto* asset = static_cast<std::shared_ptr<A>*>(target);
        auto wanted = asset ? std::dynamic_pointer_cast<T>(*asset) : nullptr;
        // An asset of another type is refused before anything is written, so the old reference
        // stays.
        if (asset && *asset && !wanted) return false;
        *static_cast<Shared*>(reference) = std::move(wanted);
        return true;
    }
    // The result is a plain pointer that keeps nothing alive. It is converted to A first, because
    // the caller sees a void pointer and may cast it back to A only.
    static void* Target(const Kind&, const void* reference) {
        return static_cast<A*>(static_cast<const Shared*>(reference)->get());
    }
    // Owners are counted, so a shared pointer can't be copied as bytes the way a Ref can.
    static void Copy(void* to, const void* from) { *static_cast<Shared*>(to) = *static_cast<const Shared*>(from); }
    static constexpr Pointing how{Refer, Target, Copy};
};
}

// Whatever has no kind of its own is a record.
template <class T> struct KindOf {
    // A type that nothing below supports, such as a raw pointer, ends up here too and is stopped
    // with this message.
    static_assert(
        requires(T & record, Fields& fields) { record.Describe(fields); },
        "a record names its fields in a member function void Describe(Fields&)");
    static constexpr Kind kind{
        .group = Kind::Record, .size = sizeof(T), .info = &typeid(T), .describe = kinds::Describe<T>};
};
template <class T>
requires std::is_arithmetic_v<T>
struct KindOf<T> {
    // Bool is asked first because it counts as an integral type as well. A std::uint8_t becomes an
    // Int that is unsigned and has a size of 1; float and double differ only in size.
    static constexpr Kind kind{.group = std::is_same_v<T, bool> ? Kind::Bool
                                        : std::is_integral_v<T> ? Kind::Int
                                                                : Kind::Float,
                               .isSigned = std::is_signed_v<T>,
                               .size = sizeof(T)};
};
template <class E>
requires std::is_enum_v<E>
struct KindOf<E> {
    // NamesOf is found by the type of its argument and has to work at compile time. The value
    // passed is merely the enum's zero.
    static constexpr Kind kind{.group = Kind::Enum,
                               .isSigned = std::is_signed_v<std::underlying_type_t<E>>,
                               .size = sizeof(E),
                               .info = &typeid(E),
                               .names = NamesOf(E())};
};
// For types whose group already tells how to read them; the size is all that is added.
template <Kind::Group group, class T> struct PlainKind {
    static constexpr Kind kind{.group = group, .size = sizeof(T)};
};
template <> struct KindOf<std::string> : PlainKind<Kind::Text, std::string> {};
template <> struct KindOf<Vector2> : PlainKind<Kind::Vector2, Vector2> {};
template <> struct KindOf<Vector3> : PlainKind<Kind::Vector3, Vector3> {};
template <> struct KindOf<Vector4> : PlainKind<Kind::Vector4, Vector4> {};
template <> struct KindOf<Quaternion> : PlainKind<Kind::Quaternion, Quaternion> {};
template <> struct KindOf<Color> : PlainKind<Kind::Color, Color> {};
template <> struct KindOf<Rect> : PlainKind<Kind::Rect, Rect> {};
template <> struct KindOf<Curve> : PlainKind<Kind::Curve, Curve> {};
// Its fields come from a free function, so Bounds itself needs no Describe member.
template <> struct KindOf<Bounds> {
    static constexpr Kind kind{
        .group = Kind::Record, .size = sizeof(Bounds), .info = &typeid(Bounds), .describe = kinds::DescribeBounds};
};

// The element is linked by address. A std::vector<std::optional<int>> thus gives a List, whose
// element is an Optional, whose element is an Int.
template <Kind::Group group, class Container, class T> struct ContainerKind {
    static constexpr Kind kind{.group = group,
                               .size = sizeof(Container),
                               .element = &KindOf<T>::kind,
                               .items = &kinds::ItemsOf<Container>::items};
};
template <class T> struct KindOf<std::vector<T>> : ContainerKind<Kind::List, std::vector<T>, T> {};
template <class T> struct KindOf<OrderedMap<T>> : ContainerKind<Kind::Map, OrderedMap<T>, T> {};
template <class T> struct KindOf<std::optional<T>> : ContainerKind<Kind::Optional, std::optional<T>, T> {};
template <> struct KindOf<std::vector<bool>> {
    static constexpr Kind kind{.group = Kind::List,
                               .size = sizeof(std::vector<bool>),
                               .element = &KindOf<bool>::kind,
                               .items = &kinds::BitItems};
};

// This serves components and interfaces alike; PointsTo tells them apart. T must be complete where
// its kind is used, for typeid and for the question about its base.
template <class T> struct KindOf<Ref<T>> {
    static constexpr Kind kind{.group = Kind::Component,
                               .size = sizeof(Ref<T>),
                               .info = &typeid(T),
                               .points = kinds::PointsTo<T, Component>()};
};
// The constraint makes this one win over the general Ref. It remains a template so that
// SceneObject has to be complete only where the kind is used, not here.
template <class T>
requires std::is_same_v<T, SceneObject>
struct KindOf<Ref<T>> {
    static constexpr Kind kind{
        .group = Kind::Object, .size = sizeof(Ref<T>), .info = &typeid(T), .points = &kinds::PointsToObject<T>::how};
};

// What a binding hands over. The element is the kind of the argument's object.
template <class T>
requires std::is_same_v<T, Argument>
struct KindOf<T> {
    static constexpr Kind kind{
        .group = Kind::Argument, .size = sizeof(T), .element = &KindOf<decltype(T::object)>::kind};
};
// Any shared pointer is taken for an asset, and one to a type not derived from Asset doesn't
// compile.
template <class T> struct KindOf<std::shared_ptr<T>> {
    static constexpr Kind kind{.group = Kind::Asset,
                               .size = sizeof(std::shared_ptr<T>),
                               .info = &typeid(T),
                               .points = &kinds::PointsToAsset<T, Asset>::how};
};

namespace kinds {

// The argument as a number, or none when it is no such value.
std::optional<int> WholeOf(const Argument& argument);
std::optional<float> NumberOf(const Argument& argument);

// Which kind of argument an operation with a parameter of type A takes.
template <class A = void> constexpr Argument::Which Takes() {
    // For an operation without parameters the caller expands an empty pack, which leaves A at
    // void. Bool has to come before the whole numbers, as it is one of them.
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
        static_assert(std::is_same_v<A, Ref<SceneObject>>,
                      "an operation takes nothing or one boolean, whole number, float, text or Ref<SceneObject>");
        return Argument::Object;
    }
}

// Calls with the argument as an A, when it is one or can become one.
template <class A, class F> void Pass(const Argument& argument, F&& call) {
    // What is taken is known at compile time, so only the branch that fits A is compiled. An
    // argument that doesn't fit is dropped silently, without a call.
    constexpr auto takes = Takes<A>();
    if constexpr (takes == Argument::Int) {
        // A number outside A's range isn't wrapped: 300 for a std::uint8_t, or -1 for an unsigned
        // parameter, makes no call.
        if (auto whole = WholeOf(argument); whole && std::in_range<A>(*whole)) call(A(*whole));
    } else if constexpr (takes == Argument::Float) {
        if (auto number = NumberOf(argument)) call(A(*number));
    } else if (argument.which == takes) {
        if constexpr (takes == Argument::Bool) call(argument.boolean);
        if constexpr (takes == Argument::Text) call(argument.text);
        if constexpr (takes == Argument::Object) call(argument.object);
    }
}

// Calls a member function as exactly what it is, whatever it returns. T is Owner, or an interface that a component also
// is.
template <class T, class C, class F, class... A>
void Call(Owner& owner, const Operation::Member& member, const Argument& argument) {
    F function;
    // The bytes say nothing about their type, so F must be the very type that was stored.
    // Fields::operator() ensures this by using one F for both the function and its Call.
    std::memcpy(&function, &member, sizeof function);
    auto call = [&](const auto&... value) {
        // An interface needn't be related to Owner, so the object is first taken as a C and then
        // searched for its T. The reference cast throws std::bad_cast if there is none.
        if constexpr (std::is_same_v<T, Owner>)
            (owner.*function)(value...);
        else
            (dynamic_cast<T&>(static_cast<C&>(owner)).*function)(value...);
    };
    if constexpr (sizeof...(A) == 0)
        call();
    else
        Pass<std::remove_cvref_t<A>...>(argument, call);
}

// The usual ones are compiled only once.
extern template void Call<Owner, Component, void (Owner::*)()>(Owner&, const Operation::Member&, const Argument&);
extern template void Call<Owner, Component, void (Owner::*)(bool), bool>(Owner&, const Operation::Member&,
                                                                         const Argument&);
extern template void Call<Owner, Component, void (Owner::*)(int), int>(Owner&, const Operation::Member&,
                                                                       const Argument&);
extern template void Call<Owner, Component, void (Owner::*)(float), float>(Owner&, const Operation::Member&,
                                                                           const Argument&);
extern template void Call<Owner, Component, void (Owner::*)(std::string), std::string>(Owner&, const Operation::Member&,
                                                                                       const Argument&);
extern template void
Call<Owner, Component, void (Owner::*)(const std::string&), const std::string&>(Owner&, const Operation::Member&,
                                                                                const Argument&);

// A member function of a class derived from Owner is also one of Owner, to be called on that class's objects only. So
// one way to call serves all classes.
template <class T> using CalledOn = std::conditional_t<std::is_base_of_v<Owner, T>, Owner, T>;

// The alias names the component base class itself. Asking T for it lets this header use that class
// without knowing its definition.
template <class T>
concept ComponentClass = requires {
    typename T::IsComponent;
};

// Which per-frame hooks T overrides. An override that can't be named from here, being private or overloaded, is one
// too.
template <class T> constexpr std::uint8_t HooksOf() {
    if constexpr (ComponentClass<T>) {
        using Hook = void (T::IsComponent::*)();
        // All bits start set, and one is cleared only on proof that the hook is inherited
        // untouched, since the address of an inherited member has the type of the class that
        // declares it. If T overrides only OnUpdate, &T::OnUpdate is a void (T::*)() and its bit
        // stays, while the other two still belong to the base and are cleared. A name that can't
        // be used fails the inner requires, so its bit stays as well.
        std::uint8_t hooks = Type::Updates | Type::LateUpdates | Type::FixedUpdates;
        if constexpr (requires { requires std::is_same_v<decltype(&T::OnUpdate), Hook>; }) hooks &= ~Type::Updates;
        if constexpr (requires { requires std::is_same_v<decltype(&T::OnLateUpdate), Hook>; })
            hooks &= ~Type::LateUpdates;
        if constexpr (requires { requires std::is_same_v<decltype(&T::OnFixedUpdate), Hook>; })
            hooks &= ~Type::FixedUpdates;
        return hooks;
    }
    return 0;
}
}

template <class T, class R, class... A> void Fields::operator()(const char* name, R (T::*operation)(A...)) {
    static_assert(sizeof...(A) <= 1, "an operation takes at most one argument");
    using F = R (kinds::CalledOn<T>::*)(A...);
    // The cast compiles only if Owner is neither a virtual nor an ambiguous base of T.
    F function = static_cast<F>(operation);
    AddOperation(name, kinds::Takes<std::remove_cvref_t<A>...>(), &function,
                 kinds::Call<kinds::CalledOn<T>, Component, F, A...>);
}
// Const is part of a member function's type, so const operations need an overload and an F of
// their own.
template <class T, class R, class... A> void Fields::operator()(const char* name, R (T::*operation)(A...) const) {
    static_assert(sizeof...(A) <= 1, "an operation takes at most one argument");
    using F = R (kinds::CalledOn<T>::*)(A...) const;
    F function = static_cast<F>(operation);
    AddOperation(name, kinds::Takes<std::remove_cvref_t<A>...>(), &function,
                 kinds::Call<kinds::CalledOn<T>, Component, F, A...>);
}

namespace kinds {

// How a registered type is made and described. Null where it can't be.
template <class T> void* Make() { return new T(); }
// An abstract class, or one without a default constructor, gets null, and Make is never compiled
// for it.
template <class T> constexpr auto MakerOf() -> void* (*)() {
    if constexpr (std::is_default_constructible_v<T>) return Make<T>;
    return nullptr;
}

// Describes a specimen of a component and deletes it.
template <class C> void DescribeComponent(Fields& fields, void* specimen) {
    // Taking ownership first deletes the specimen even if Describe throws. The pointer must be
    // that of the C part, as a cast from void adjusts nothing.
    std::unique_ptr<C> component(static_cast<C*>(specimen));
    // The cast to void finds the start of the whole object, the same point from which
    // ReferComponent counts places.
    fields.Begin(dynamic_cast<void*>(component.get()));
    component->Describe(fields);
}
// It depends on the base class only, so all component classes share one instance.
template <class C> constexpr Registration::Component SharedByComponents{&typeid(C), DescribeComponent<C>};
template <class T> constexpr const Registration::Component* SharedOf() {
    if constexpr (ComponentClass<T>) return &SharedByComponents<typename T::IsComponent>;
    return nullptr;
}
// Components get null here because DescribeComponent serves them. So does a type without a
// Describe member, or one of which no specimen can be made.
template <class T> constexpr auto DescriberOf() -> void (*)(Fields&) {
    constexpr bool described = requires(T & specimen, Fields & fields) { specimen.Describe(fields); };
    if constexpr (described && !ComponentClass<T> && std::is_default_constructible_v<T>) return Describe<T>;
    return nullptr;
}
}

// All that depends on T is worked out here and passed on as plain data and function pointers, so T
// must be complete where it is registered.
template <class T> Register<T>::Register(const char* name, int priority)
    : Registration(name, typeid(T), kinds::MakerOf<T>(), kinds::DescriberOf<T>(), kinds::SharedOf<T>(),
                   kinds::HooksOf<T>(), priority) {}
}
