/*
 * Collects the registrations scattered over the program into one table of types, and works out
 * which fields and operations each type has. Registration objects only link themselves into a
 * list; the first lookup, and later ones that find the list grown, turn new links into Type
 * objects through Types(). A type's members are described on first use, on a specimen, and kept in
 * a Members with hash slots for lookup by name. PlaceOfBase answers questions of inheritance for
 * Is and MakeAs.
 */
#include "engine/base/registry.h"
#include "engine/base/log.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <typeindex>
#include <unordered_map>

namespace engine {

namespace {

// Names are short and asked for all the time, so they are read eight bytes at a time.
std::uint32_t HashOf(std::string_view name) {
    constexpr std::uint64_t Factor = 0x9E3779B97F4A7C15;
    std::uint64_t hash = name.size() * Factor, part = 0;
    const char* at = name.data();
    std::size_t left = name.size();
    // Runs only while more than 8 bytes are left, because the last 8 are read separately below. A
    // name of 12 bytes is read as bytes 0 to 7 and then 4 to 11: the overlap avoids reading past
    // the end. Names under 8 bytes are put together byte by byte.
    for (; left > 8; at += 8, left -= 8) {
        std::memcpy(&part, at, 8);
        hash = (hash ^ part) * Factor;
        hash ^= hash >> 32;
    }
    part = 0;
    if (name.size() >= 8)
        std::memcpy(&part, name.data() + name.size() - 8, 8);
    else
        for (std::size_t i = 0; i < left; i++) part = part << 8 | static_cast<unsigned char>(at[i]);
    hash = (hash ^ part) * Factor;
    return std::uint32_t(hash >> 32);
}

template <class T> void AddOrReplace(std::vector<T>& members, const T& member) {
    for (auto& known : members)
        if (known.name == member.name) {
            // The member keeps its old place in the list, so a derived class that names a field
            // again changes the entry but not the order.
            known = member;
            return;
        }
    members.push_back(member);
}

// All registered types. It grows when further registrations turn up, and never forgets: types stay what they are
// through every reset.
struct Registry {
    std::unordered_map<std::string_view, const Type*> byName;
    std::unordered_map<std::type_index, const Type*> byInfo;
    const Registration* seen = nullptr;

    void TakeNew() {
        std::vector<const Registration*> added;
        // The list runs from the newest link to the oldest, so the walk stops at the head seen
        // last time. With C, B, A in the list and A seen, it collects C and B, and the loop below
        // enters B before C.
        for (auto* registration = Registration::first; registration != seen; registration = registration->next)
            added.push_back(registration);
        seen = Registration::first;
        for (auto registration = added.rbegin(); registration != added.rend(); ++registration) {
            auto* type = new Type(**registration);
            // emplace leaves an existing entry alone, so the type registered first keeps the name.
            // The other one can still be found by its type info.
            if (!byName.emplace(type->Name(), type).second)
                Log->Error("two types are registered as " + std::string(type->Name()));
            if (!byInfo.emplace(type->Info(), type).second)
                Log->Error("the type " + std::string(type->Name()) + " is registered twice");
        }
    }
};
Registry& Types() {
    static auto* registry = new Registry;
    // A changed head means that registrations were added since the last lookup, for instance by a
    // library loaded later.
    if (registry->seen != Registration::first) registry->TakeNew();
    return *registry;
}
}

Registration::Registration(const char* name, const std::type_info& info, void* (*make)(), void (*describe)(Fields&),
                           const Component* component, std::uint8_t hooks, int priority)
    : name(name), info(info), make(make), describe(describe), component(component), hooks(hooks), priority(priority),
      next(first) {
    // Together with next(first) this puts the new link at the head. It works in whatever order the
    // static objects are constructed, because `first` is constant-initialized. The object must
    // stay alive, since its Type keeps a reference to it.
    first = this;
}

void Fields::AddField(std::string_view name, const Kind& kind, void* field) {
    // The offset is measured from the object last given to Begin, so Begin has to come before the
    // fields.
    AddOrReplace(fields, {name, &kind, static_cast<char*>(field) - _specimen});
}
void Fields::AddNamed(const char* written, std::initializer_list<Named> named) {
    // Takes apart the text the macro made of its arguments, such as "PlayButton, Coins", and pairs
    // the names with the fields by order. The names remain views into that text, which must
    // therefore outlive the table, as a string literal does.
    std::string_view names = written;
    for (auto& one : named) {
        names.remove_prefix(std::min(names.size(), names.find_first_not_of(", ")));
        auto name = names.substr(0, names.find_first_of(", "));
        names.remove_prefix(name.size());
        AddField(name, *one.kind, one.field);
    }
}
void Fields::AddOperation(const char* name, Argument::Which takes, const void* function,
                          decltype(Operation::call) call) {
    Operation operation{name, takes, {}, call};
    // The type of the member function is lost here; `call` has to be the function made for the
    // same type, as it turns the bytes back.
    std::memcpy(&operation.member, function, sizeof operation.member);
    AddOrReplace(operations, operation);
}

Members::Members(Fields named) : _fields(std::move(named.fields)), _operations(std::move(named.operations)) {
    _fieldSlots = Index(_fields);
    _operationSlots = Index(_operations);
}
template <class T> std::vector<Members::Slot> Members::Index(const std::vector<T>& members) {
    // The size is a power of two, so that a mask can replace the division, and at least twice the
    // number of members: 3 members get 8 slots. There is always a free slot, which is what ends
    // the search in Find.
    std::size_t size = 2;
    while (size < members.size() * 2) size *= 2;
    std::vector<Slot> slots(size);
    for (std::size_t i = 0; i < members.size(); i++) {
        auto hash = HashOf(members[i].name);
        auto at = hash & (size - 1);
        while (slots[at].place) at = (at + 1) & (size - 1);
        slots[at] = {hash, std::uint32_t(i + 1)};
    }
    return slots;
}
template <class T>
const T* Members::Find(const std::vector<T>& members, const std::vector<Slot>& slots, std::string_view name) {
    auto hash = HashOf(name);
    // Must probe as Index does: from the hash's slot onward, wrapping at the end, until a free
    // slot shows that the name is missing. Comparing hashes first spares most string comparisons.
    for (auto at = hash & (slots.size() - 1); slots[at].place; at = (at + 1) & (slots.size() - 1)) {
        if (slots[at].hash != hash) continue;
        const T& member = members[slots[at].place - 1];
        if (member.name == name) return &member;
    }
    return nullptr;
}
const Field* Members::FindField(std::string_view name) const { return Find(_fields, _fieldSlots, name); }
const Operation* Members::FindOperation(std::string_view name) const {
    return Find(_operations, _operationSlots, name);
}

const Members& MembersOf(const Kind& record) {
    static auto* known = new std::unordered_map<const Kind*, std::unique_ptr<const Members>>;
    // Kinds are told apart by address, so a copy of a Kind would be described anew. The reference
    // stays valid even if the map grows before it is filled.
    auto& members = (*known)[&record];
    if (!members) {
        Fields named;
        Guard("describing a record", [&] { record.describe(named); });
        members = std::make_unique<const Members>(std::move(named));
    }
    return *members;
}

const Members& Type::Describe() const {
    Fields named;
    Guard("describing a type", [&] {
        if (_registration.describe) _registration.describe(named);
        if (auto* component = _registration.component)
            if (void* specimen = MakeAs(*component->info)) component->describe(named, specimen);
    });
    _members = std::make_unique<const Members>(std::move(named));
    return *_members;
}

// 0 is a yes as well: the base then lies at the very start of the object.
bool Type::Is(const std::type_info& base) const { return kinds::PlaceOfBase(Info(), base) >= 0; }
void* Type::MakeAs(const std::type_info& base) const {
    auto place = kinds::PlaceOfBase(Info(), base);
    // The base is checked before anything is made, because an object of the wrong type could not
    // be handed to the caller, who is to delete it.
    void* made = place < 0 ? nullptr : Make();
    return made ? static_cast<char*>(made) + place : nullptr;
}

const Type* Type::Find(std::string_view name) {
    auto& types = Types().byName;
    auto found = types.find(name);
    return found == types.end() ? nullptr : found->second;
}
const Type* Type::Of(const std::type_info& info) {
    auto& types = Types().byInfo;
    auto found = types.find(info);
    return found == types.end() ? nullptr : found->second;
}
std::vector<const Type*> Type::All() {
    std::vector<const Type*> all;
    for (auto& [name, type] : Types().byName) all.push_back(type);
    std::sort(all.begin(), all.end(), [](const Type* a, const Type* b) { return a->Name() < b->Name(); });
    return all;
}
std::string_view ClassName(const std::type_info& info) {
    const Type* type = Type::Of(info);
    return type ? type->Name() : std::string_view();
}

namespace kinds {

// The compiler's own tables of base classes answer this for types that only data brings together, and without an object
// too. Compilers for phones and computers write them alike (the Itanium C++ ABI), but few libraries offer to read them.
std::ptrdiff_t PlaceOfBase(const std::type_info& type, const std::type_info& base) {
    struct Plain {};
    struct Single : Plain {};
    struct Other {};
    struct Several : Plain, Other {};
    struct SingleTable {
        const void *functions, *name;
        const std::type_info* base;
    };
    struct SeveralTable {
        const void *functions, *name;
        unsigned flags, count;
        struct {
            const std::type_info* type;
            long place; // above eight bits, of which the first tells a virtual base, and the second a public one
        } bases[1];
    };

    if (type == base) return 0;
    // The class of a type_info object tells which table follows it. Single and Several exist only
    // to get hold of the two classes to compare with. A single public base at the start of the
    // object needs no offset, so the search just goes on there.
    if (typeid(type) == typeid(typeid(Single)))
        return PlaceOfBase(*reinterpret_cast<const SingleTable&>(type).base, base);
    if (typeid(type) != typeid(typeid(Several))) return -1;
    auto& table = reinterpret_cast<const SeveralTable&>(type);
    for (auto* part = table.bases; part != table.bases + table.count; part++) {
        // Only public bases that are not virtual count; the place of a virtual one can't be known
        // without an object. A place of 0x1002 has the low bits 2, so it passes, and gives an
        // offset of 16, to which the place within that base is added.
        auto place = (part->place & 3) == 2 ? PlaceOfBase(*part->type, base) : -1;
        if (place >= 0) return (part->place >> 8) + place;
    }
    return -1;
}

void DescribeBounds(Fields& fields) {
    // Only the offsets outlast this function, so a local object will do.
    Bounds specimen;
    fields.Begin(&specimen);
    fields("center", specimen.center);
    fields("size", specimen.size);
}

template void Call<Owner, Component, void (Owner::*)()>(Owner&, const Operation::Member&, const Argument&);
template void Call<Owner, Component, void (Owner::*)(bool), bool>(Owner&, const Operation::Member&, const Argument&);
template void Call<Owner, Component, void (Owner::*)(int), int>(Owner&, const Operation::Member&, const Argument&);
template void Call<Owner, Component, void (Owner::*)(float), float>(Owner&, const Operation::Member&, const Argument&);
template void Call<Owner, Component, void (Owner::*)(std::string), std::string>(Owner&, const Operation::Member&,
                                                                                const Argument&);
template void Call<Owner, Component, void (Owner::*)(const std::string&), const std::string&>(Owner&,
                                                                                              const Operation::Member&,
                                                                                              const Argument&);

// Bits have no address, so there is only a count here, and At must not be used. IsBits recognizes
// such lists by the address of BitItems.
static Items::View ViewBits(void* bits) { return {nullptr, static_cast<std::vector<bool>*>(bits)->size()}; }
static void ResetBits(void* bits, std::size_t count) { static_cast<std::vector<bool>*>(bits)->assign(count, false); }
const Items BitItems{ViewBits, 0, ResetBits};

std::optional<int> WholeOf(const Argument& argument) {
    if (argument.which == Argument::Int) return argument.whole;
    // Both limits are powers of two and exact as floats. The upper one is excluded because it is
    // one more than the largest int. NaN fails the comparisons, so the cast below only sees
    // numbers that fit: 3.0 gives 3, while 2.5 gives nothing.
    bool fits = argument.which == Argument::Float && argument.number >= -2147483648.f && argument.number < 2147483648.f;
    if (fits && std::trunc(argument.number) == argument.number) return int(argument.number);
    return {};
}
std::optional<float> NumberOf(const Argument& argument) {
    if (argument.which == Argument::Float) return argument.number;
    // Whole numbers beyond 16777216 may be rounded, as a float has 24 bits of precision.
    if (argument.which == Argument::Int) return float(argument.whole);
    return {};
}
}
}
