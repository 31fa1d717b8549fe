#pragma once
#include "engine/base/curve.h"
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include "engine/base/ordered_map.h"
#include "engine/base/owner.h"
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

// The one table of types. A type is registered by name in its own .cpp, and its Describe names its fields and operations, a line each:
//     static const Register<Hud> registered("Hud");
//     void Hud::Describe(Fields& fields) {
//         MenuBase::Describe(fields);
//         fields("PlayButton", PlayButton);
//         fields("PlayPressed", &Hud::PlayPressed);
//     }
// Templates, records, bindings, editors and class names found in data all read this table.

namespace engine {

class Asset;
class Component;
class Fields;
class SceneObject;
class Type;

// How a value of one C++ type is read, written and copied, without knowing the type.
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
        Asset
    };
    Group group = Bool;
    bool isSigned = false;
    std::uint32_t size = 0;
    const std::type_info* (*info)() = nullptr;              // of a record, an enumeration, or what a reference points to
    void (*describe)(Fields&) = nullptr;                    // of a record
    const char* (*names)() = nullptr;                       // of an enumeration, as written in its declaration
    const Kind* element = nullptr;                          // of a list, a map's values, an optional
    const struct Items* items = nullptr;                    // how such a container is walked and filled
    void (*copy)(void* to, const void* from) = nullptr;     // null: the bytes
    bool (*equal)(const void* a, const void* b) = nullptr;  // null: the bytes, or field by field
    void (*refer)(void* reference, void* target) = nullptr; // points a reference to an object, component or shared asset
    void* (*target)(const void* reference) = nullptr;       // what it points to now, or null
};

// Containers without their element type.
struct Items {
    std::size_t (*count)(const void* container);
    void* (*at)(void* container, std::size_t index);                   // in order
    std::string_view (*key)(const void* container, std::size_t index); // maps only
    void* (*add)(void* container, std::string_view key);               // appends (a map: finds or appends) and answers the element
    void (*clear)(void* container);
};

template <class T, class = void> struct KindOf;

// What a bound operation is given: nothing, or one of these.
struct Argument {
    enum Which : std::uint8_t { None, Bool, Int, Float, Text, Object } which = None;
    bool boolean = false;
    int whole = 0;
    float number = 0;
    std::string text;
    Ref<SceneObject> object;

    Argument() = default;
    Argument(bool v) : which(Bool), boolean(v) {}
    Argument(int v) : which(Int), whole(v) {}
    Argument(float v) : which(Float), number(v) {}
    Argument(std::string v) : which(Text), text(std::move(v)) {}
    Argument(const char* v) : which(Text), text(v) {}
    Argument(Ref<SceneObject> v) : which(Object), object(v) {}
};

struct Field {
    const char* name;
    const Kind* kind;
    std::ptrdiff_t offset; // from the start of the whole object
    void* In(void* object) const { return static_cast<char*>(object) + offset; }
    const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};

struct Operation {
    const char* name;
    Argument::Which takes;
    void (Owner::*member)();
    void (*call)(Owner& target, void (Owner::*member)(), const Argument& argument); // converts the argument when it can; else nothing happens
};

// Collects what a type's Describe names. It runs once, on a specimen.
class Fields {
public:
    template <class M>
    requires(!std::is_member_function_pointer_v<M>) void operator()(const char* name, const M& field) { AddField(name, KindOf<M>::kind, &field); }
    template <class T, class R> void operator()(const char* name, R (T::*operation)());
    template <class T, class R, class A> void operator()(const char* name, R (T::*operation)(A));

    void Begin(const void* specimen) { _specimen = static_cast<const char*>(specimen); }
    std::vector<Field> fields;
    std::vector<Operation> operations;

private:
    void AddField(const char* name, const Kind& kind, const void* field);
    void AddOperation(const Operation& operation);
    const char* _specimen = nullptr;
};

// A registered type. Its table is filled when it is first asked for.
class Type {
public:
    std::string_view Name() const;
    const std::type_info& Info() const;
    const std::vector<Field>& AllFields() const;
    const Field* FindField(std::string_view name) const;
    const Operation* FindOperation(std::string_view name) const;
    void* Make() const;                   // new T(), to be deleted by who knows the type; null when it can't be made
    template <class T> T* MakeAs() const; // only when it is a T
    bool IsComponent() const;
    enum : std::uint8_t { Updates = 1, LateUpdates = 2, FixedUpdates = 4 };
    std::uint8_t Hooks() const; // of a component: which per-frame hooks it overrides, as a sum of these
    int Priority() const;

    static const Type* Find(std::string_view name); // none: not registered
    static const Type* Of(const std::type_info& info);
    template <class T> static const Type* Of() { return Of(typeid(T)); }
    static std::vector<const Type*> All(); // by name
};
std::string_view ClassName(const std::type_info& info); // the registered name, never a compiler-made one; empty when there is none
}
