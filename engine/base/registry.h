#pragma once
#include "engine/base/curve.h"
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include "engine/base/ordered_map.h"
#include "engine/base/owner.h"
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

// The one table of types. A type is registered by name in its own .cpp, and its Describe names its fields and
// operations:
//     static const Register<Hud> registered("Hud");
//     void Hud::Describe(Fields& fields) {
//         MenuBase::Describe(fields);
//         ENGINE_FIELDS(PlayButton, Coins, Leaves);
//         fields("Title", _title);
//         fields("PlayPressed", &Hud::PlayPressed);
//     }
// ENGINE_FIELDS takes the fields that data calls as the code does. What has another name there, and what can be called,
// has a line of its own.
// Templates, records, bindings, editors and class names found in data all read this table.

namespace engine {

class Asset;
class Component;
class Fields;
class SceneObject;
class Type;
struct Json;

// How a value of one C++ type is read, written and copied, without knowing the type. KindOf<T>::kind is that of T.
struct Kind {
    enum Group : std::uint8_t {
        Bool,
        Int,
        Float,
        Text,
        Enum,
        Vector2,
        Vector3,
        Vector4,
        Quaternion,
        Color,
        Rect,
        Curve,
        Record,
        Optional,
        List,
        Map,
        Object,
        Component,
        Asset,
        Argument
    };
    Group group = Bool;
    bool isSigned = false;
    std::uint32_t size = 0;

    // The type of a record, of an enumeration, or of what a reference points to.
    const std::type_info* info = nullptr;

    // Records: names the fields.
    void (*describe)(Fields&) = nullptr;

    // Enumerations: the names as written in the declaration.
    const char* names = nullptr;

    // Lists, maps and optionals: the kind of their elements, and how they are walked and filled.
    const Kind* element = nullptr;
    const struct Items* items = nullptr;

    // References: how they are set and read.
    const struct Pointing* points = nullptr;

    // Sets a reference. The target is handed over as SceneObject*, Component* or std::shared_ptr<Asset>*; null makes
    // the reference none. False, and nothing changes: the target is of another type.
    bool Refer(void* reference, void* target) const;

    // What a reference points to now, as SceneObject*, Component* or Asset*, or null.
    void* Target(const void* reference) const;
};

// How references of a kind are set, read and copied.
struct Pointing {
    bool (*refer)(const Kind& kind, void* reference, void* target);
    void* (*target)(const Kind& kind, const void* reference);

    // Null: copying the bytes is enough.
    void (*copy)(void* to, const void* from) = nullptr;
};
inline bool Kind::Refer(void* reference, void* target) const { return points->refer(*this, reference, target); }
inline void* Kind::Target(const void* reference) const { return points->target(*this, reference); }

// Lists, maps and optionals without their element type.
struct Items {
    struct View {
        void* first = nullptr;
        std::size_t count = 0;
    };
    View (*view)(void* container);

    // Bytes from one element to the next.
    std::size_t stride;

    // Replaces the content by so many new elements. A map becomes empty whatever the count.
    void (*reset)(void* container, std::size_t count);

    // Maps only: the key of an element, and the value of a key, which is appended when it is missing.
    std::string_view (*key)(const void* container, std::size_t index) = nullptr;
    void* (*add)(void* container, std::string_view key) = nullptr;

    // Maps that data replaces instead of merging with them: empties the map and answers what to read, which may be made
    // in `room`. Null in all other maps.
    const Json* (*replace)(void* map, const Json& from, Json& room) = nullptr;

    // An optional has 0 or 1.
    std::size_t Count(const void* container) const { return view(const_cast<void*>(container)).count; }

    // The element at a place, in order.
    void* At(void* container, std::size_t index) const {
        return static_cast<char*>(view(container).first) + index * stride;
    }
};

// KindOf<T>::kind is the Kind of T. It is defined in kinds.h.
template <class T> struct KindOf;

// What a bound operation is given: nothing, or one of these.
struct Argument {
    enum Which : std::uint8_t { None, Bool, Int, Float, Text, Object } which = None;
    bool boolean = false;
    int whole = 0;
    float number = 0;
    std::string text;
    Ref<SceneObject> object;

    Argument() = default;

    // A template, since pointers would become a plain bool, too.
    template <class B>
    requires std::is_same_v<B, bool> Argument(B v) : which(Bool), boolean(v) {}
    Argument(int v) : which(Int), whole(v) {}
    Argument(float v) : which(Float), number(v) {}
    Argument(std::string v) : which(Text), text(std::move(v)) {}
    Argument(const char* v) : which(Text), text(v) {}
    Argument(Ref<SceneObject> v) : which(Object), object(v) {}
};

// A named field of a record or a component.
struct Field {
    std::string_view name;
    const Kind* kind;

    // Bytes from the start of the whole object.
    std::ptrdiff_t offset;

    // Where the field lies in an object, which may be given as any of its polymorphic base classes.
    template <class T> void* In(T* object) const { return static_cast<char*>(Whole(object)) + offset; }
    template <class T> const void* In(const T* object) const {
        return static_cast<char*>(Whole(const_cast<T*>(object))) + offset;
    }

private:
    template <class T> static void* Whole(T* object) {
        if constexpr (std::is_polymorphic_v<T>)
            return dynamic_cast<void*>(object);
        else
            return object;
    }
};

// A member function that data can call by name.
struct Operation {
    // The bytes of a member function pointer. Only `call` knows its type.
    struct Member {
        alignas(std::ptrdiff_t) unsigned char bytes[2 * sizeof(std::ptrdiff_t)];
    };

    std::string_view name;
    Argument::Which takes;
    Member member;
    void (*call)(Owner& target, const Member& member, const Argument& argument);

    // The target is of the type that named the operation. One that takes nothing ignores the argument; an argument of
    // the wrong kind makes the call do nothing.
    void Call(Owner& target, const Argument& argument = {}) const { call(target, member, argument); }
};

// Collects what a type's Describe names. It runs once, on a specimen. Of equal names the last one counts, which is that
// of the derived class.
class Fields {
public:
    template <class M>
    requires(!std::is_member_function_pointer_v<M>) void operator()(const char* name, const M& field) {
        // Handed on as not const, or the compiler would take it for a read of what may have no value yet.
        AddField(name, KindOf<M>::kind, const_cast<M*>(&field));
    }

    // For ENGINE_FIELDS: the fields, and their names as the macro wrote them.
    struct Named {
        const Kind* kind;
        void* field;
        template <class M> Named(const M& field) : kind(&KindOf<M>::kind), field(const_cast<M*>(&field)) {}
    };
    void AddNamed(const char* written, std::initializer_list<Named> named);

    template <class T, class R, class... A> void operator()(const char* name, R (T::*operation)(A...));
    template <class T, class R, class... A> void operator()(const char* name, R (T::*operation)(A...) const);

    // The object that the fields named next lie in.
    void Begin(const void* specimen) { _specimen = static_cast<const char*>(specimen); }

    std::vector<Field> fields;
    std::vector<Operation> operations;

private:
    void AddField(std::string_view name, const Kind& kind, void* field);
    void AddOperation(const char* name, Argument::Which takes, const void* function, decltype(Operation::call) call);

    const char* _specimen = nullptr;
};

#define ENGINE_FIELDS(...) fields.AddNamed(#__VA_ARGS__, {__VA_ARGS__})

// What one Describe named, found by name in constant time.
class Members {
public:
    explicit Members(Fields named);
    const std::vector<Field>& AllFields() const { return _fields; }
    const Field* FindField(std::string_view name) const;
    const Operation* FindOperation(std::string_view name) const;

private:
    struct Slot {
        std::uint32_t hash = 0;

        // The member's place, counted from 1. A free slot has 0.
        std::uint32_t place = 0;
    };
    template <class T> static std::vector<Slot> Index(const std::vector<T>& members);
    template <class T>
    static const T* Find(const std::vector<T>& members, const std::vector<Slot>& slots, std::string_view name);

    std::vector<Field> _fields;
    std::vector<Operation> _operations;
    std::vector<Slot> _fieldSlots, _operationSlots;
};

// What a record's Describe names. The record needs no registered name.
const Members& MembersOf(const Kind& record);

// A link in the list of registered types. Nothing runs before the registry is first asked.
struct Registration {
    // What all components share.
    struct Component {
        const std::type_info* info;

        // Lists a specimen's fields and deletes the specimen.
        void (*describe)(Fields& fields, void* specimen);
    };

    Registration(const char* name, const std::type_info& info, void* (*make)(), void (*describe)(Fields&),
                 const Component* component, std::uint8_t hooks, int priority);

    const char* name;
    const std::type_info& info;
    void* (*make)();

    // Set for records only.
    void (*describe)(Fields&);

    // Set for components only.
    const Component* component;
    std::uint8_t hooks;
    int priority;
    const Registration* next;
    inline static constinit const Registration* first = nullptr;
};

// Gives a type its name. Components with a lower priority number are updated first.
template <class T> struct Register : Registration { explicit Register(const char* name, int priority = 0); };

// A registered type. Its table is filled when it is first asked for.
class Type {
public:
    std::string_view Name() const { return _name; }
    const std::type_info& Info() const { return _registration.info; }

    // Whether it is that type or one derived from it. Interfaces count.
    bool Is(const std::type_info& base) const;

    // Its fields and operations, with those of its base classes.
    const std::vector<Field>& AllFields() const { return Table().AllFields(); }
    const Field* FindField(std::string_view name) const { return Table().FindField(name); }
    const Operation* FindOperation(std::string_view name) const { return Table().FindOperation(name); }

    // A new object, to be deleted by whoever knows the type. Null when the type can't be made.
    void* Make() const { return _registration.make ? _registration.make() : nullptr; }

    // The same as a T. Null when it is none.
    template <class T> T* MakeAs() const { return static_cast<T*>(MakeAs(typeid(T))); }

    bool IsComponent() const { return _registration.component; }

    // Which per-frame hooks a component overrides, as a sum of these.
    enum : std::uint8_t { Updates = 1, LateUpdates = 2, FixedUpdates = 4 };
    std::uint8_t Hooks() const { return _registration.hooks; }

    int Priority() const { return _registration.priority; }

    // Null when nothing is registered under that name or for that type.
    static const Type* Find(std::string_view name);
    static const Type* Of(const std::type_info& info);
    template <class T> static const Type* Of() { return Of(typeid(T)); }
    // All registered types, sorted by name.
    static std::vector<const Type*> All();

    // For the registry.
    explicit Type(const Registration& registration) : _registration(registration), _name(registration.name) {}

private:
    void* MakeAs(const std::type_info& base) const;
    const Members& Table() const { return _members ? *_members : Describe(); }
    const Members& Describe() const;

    const Registration& _registration;
    std::string_view _name;
    mutable std::unique_ptr<const Members> _members;
};

// The registered name of a type, never a compiler-made one. Empty when it has none.
std::string_view ClassName(const std::type_info& info);
}

#include "engine/base/kinds.h"
