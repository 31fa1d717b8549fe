/*
 * Copies and compares values whose type is known only at run time, through their Kind. Both
 * functions choose by the kind's group and call themselves for the fields of records and the items
 * of containers. Both pointers must lead to live values of exactly that kind.
 */
#include "engine/base/record.h"
#include "engine/base/records/value_access.h"
#include <cstring>

namespace engine {

using namespace values;

void CopyValue(void* to, const void* from, const Kind& kind) {
    switch (kind.group) {
    case Kind::Text: As<std::string>(to) = As<std::string>(from); break;
    case Kind::Curve: As<Curve>(to) = As<Curve>(from); break;
    case Kind::Argument: As<Argument>(to) = As<Argument>(from); break;
    case Kind::Asset: kind.points->copy(to, from); break;
    case Kind::Record:
        for (auto& field : FieldsOf(kind))
            CopyValue(static_cast<char*>(to) + field.offset, static_cast<const char*>(from) + field.offset,
                      *field.kind);
        break;
    case Kind::Optional:
    case Kind::List:
    case Kind::Map:
        // A container copied onto itself would be reset before its items are read.
        if (to == from) return;
        // std::vector<bool> packs its bits, so its elements have no address to copy through and it
        // is assigned whole.
        if (IsBits(kind)) {
            As<std::vector<bool>>(to) = As<std::vector<bool>>(from);
            return;
        }
        kind.items->reset(to, kind.items->Count(from));
        for (std::size_t i = 0, count = kind.items->Count(from); i < count; i++) {
            // Maps get each item by adding its key, in the order of the source. Lists and
            // optionals have theirs from the reset.
            void* item = kind.items->key ? kind.items->add(to, KeyOf(kind, from, i)) : kind.items->At(to, i);
            CopyValue(item, ItemOf(kind, from, i), *kind.element);
        }
        break;
    // Numbers, and handles, which are plain data.
    default: std::memcpy(to, from, kind.size);
    }
}

bool EqualValues(const void* a, const void* b, const Kind& kind) {
    switch (kind.group) {
    case Kind::Text: return As<std::string>(a) == As<std::string>(b);
    case Kind::Curve: return As<Curve>(a) == As<Curve>(b);
    // Compared as numbers, not bytes: 0 equals -0, and NaN differs even from itself.
    case Kind::Float: return kind.size == 4 ? As<float>(a) == As<float>(b) : As<double>(a) == As<double>(b);
    case Kind::Asset: return kind.Target(a) == kind.Target(b);
    case Kind::Argument: {
        auto& x = As<Argument>(a);
        auto& y = As<Argument>(b);
        return x.which == y.which && x.boolean == y.boolean && x.whole == y.whole && x.number == y.number &&
               x.text == y.text && x.object == y.object;
    }
    case Kind::Record:
        for (auto& field : FieldsOf(kind))
            if (!EqualValues(static_cast<const char*>(a) + field.offset, static_cast<const char*>(b) + field.offset,
                             *field.kind))
                return false;
        return true;
    case Kind::Optional:
    case Kind::List:
    case Kind::Map: {
        if (IsBits(kind)) return As<std::vector<bool>>(a) == As<std::vector<bool>>(b);
        auto count = kind.items->Count(a);
        if (count != kind.items->Count(b)) return false;
        // Goes place by place, so the same keys at different places make two maps unequal.
        for (std::size_t i = 0; i < count; i++)
            if (KeyOf(kind, a, i) != KeyOf(kind, b, i) ||
                !EqualValues(ItemOf(kind, a, i), ItemOf(kind, b, i), *kind.element))
                return false;
        return true;
    }
    default: break;
    }
    // Groups of floats follow the same number rules as single ones; what remains is compared byte
    // for byte.
    if (auto* floats = FloatsOf(kind))
        return std::equal(static_cast<const float*>(a), static_cast<const float*>(a) + floats->count,
                          static_cast<const float*>(b));
    return !std::memcmp(a, b, kind.size);
}
}
