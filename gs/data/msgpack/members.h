#pragma once
#include "gs/data/msgpack/structure.h"

// Registers C++ classes, so that MessagePack can write and read their objects. A class names its members, a line each:
//     struct Pond {
//         double depth = 1;
//         std::vector<std::string> fish;
//         void Describe(Members& members) {
//             members("depth", depth);
//             members("fish", fish);
//         }
//     };
//     template <> inline constexpr Type gs::data::TypeOf<std::shared_ptr<Pond>> = ClassType<Pond>("garden.Pond");
// A member can be whatever a data tree holds, an object of another such class, a std::vector, an Array or a std::map
// with text keys, each as it is or behind a std::shared_ptr.

namespace gs::data::msgpack {

enum class MemberOption : std::uint8_t {
    // Is neither written nor read.
    IGNORE,
    // A nil in the document leaves the member as it is.
    OPTIONAL,
    // Writing null is an error.
    NOTNULLABLE,
    // Stands for NOTNULLABLE if the member is a number, a boolean or a character, and for OPTIONAL otherwise.
    DEFAULT
};

// A member of a class, as its template sees it.
struct Member {
    std::string Name;
    const Type* ValueType;
    MemberOption Option;

    // Writes and reads this member in place of the template of its type.
    std::shared_ptr<const Template> Override;

    // Where the member lies in its object, and how a value there is read and set.
    std::ptrdiff_t Offset;
    Value (*Read)(const std::shared_ptr<void>& owner, void* part);
    void (*Write)(void* part, Value value);

    Value Get(const std::shared_ptr<void>& object) const { return Read(object, In(object)); }
    void Set(const std::shared_ptr<void>& object, Value value) const { Write(In(object), std::move(value)); }

private:
    void* In(const std::shared_ptr<void>& object) const { return static_cast<char*>(object.get()) + Offset; }
};

// Collects the members of a class. A class that derives from another one hands them on to the other's Describe.
class Members {
public:
    explicit Members(void* object) : _object(static_cast<char*>(object)) {}

    template <class T> void operator()(std::string_view name, T& member, MemberOption option = MemberOption::DEFAULT,
                                       std::shared_ptr<const Template> with = nullptr) {
        All.push_back({std::string(name), &TypeOf<KeptAs<T>>, option, std::move(with),
                       reinterpret_cast<char*>(&member) - _object,
                       [](auto& owner, void* part) { return PartOf<T>(owner, *static_cast<T*>(part)); },
                       [](void* part, Value value) { SetPart(*static_cast<T*>(part), std::move(value)); }});
    }

    // The option of all members that have none of their own.
    MemberOption Option = MemberOption::DEFAULT;

    std::vector<Member> All;

private:
    char* _object;
};

// Names the members to be written and read, in place of all that the class names.
class MemberList {
public:
    struct Entry {
        // Empty in an entry that only fills a gap.
        std::string Name;
        MemberOption Option = MemberOption::IGNORE;
    };
    void Add(std::string_view name, MemberOption option = MemberOption::DEFAULT) { Put(_entries.size(), name, option); }

    // Replaces the entry at the index, or makes it the last one.
    void Put(std::size_t index, std::string_view name, MemberOption option = MemberOption::DEFAULT) {
        if (index >= _entries.size()) _entries.resize(index + 1);
        _entries[index] = {std::string(name), option};
    }
    const std::vector<Entry>& GetList() const { return _entries; }

private:
    std::vector<Entry> _entries;
};

template <class T> constexpr Structure StructureOfClass() {
    using Pointer = std::shared_ptr<T>;
    Structure object;
    object.Make = [](const Value& to) -> Value {
        if (!to.IsNull()) return to;
        if constexpr (std::is_abstract_v<T>)
            throw MessagePackException("Cannot make an object of an abstract class");
        else
            return Value::Hold(std::make_shared<T>());
    };
    if constexpr (std::derived_from<T, IMessagePackable>) {
        object.Packable = [](const Value& value) { return std::shared_ptr<IMessagePackable>(value.As<Pointer>()); };
    } else {
        object.Open = [](const Value& value) { return std::shared_ptr<void>(value.As<Pointer>()); };
        object.Describe = [](void* value, Members& members) { static_cast<T*>(value)->Describe(members); };
    }
    return object;
}
template <class T> inline constexpr Structure ClassStructure = StructureOfClass<T>();

template <class T> constexpr Type ClassType(std::string_view fullName) {
    Type type{fullName, ValueKind::Object, Type::Class};
    if (std::is_abstract_v<T>) type.Facts |= Type::Abstract;
    if (std::derived_from<T, IMessagePackable>) type.Facts |= Type::MessagePackable;
    type.Inside = &ClassStructure<T>;
    return type;
}
}
