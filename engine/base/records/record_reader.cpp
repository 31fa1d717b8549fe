/*
 * Reads parsed JSON over values that already exist, led by their Kind. ReadValue makes one Reader
 * per call; its Read picks a method by the kind's group, and the methods for composite values call
 * Read again for their parts. Misfits end in Fail, which logs them and clears _fitted. That flag
 * is the result of the whole, because records, lists and maps answer true even when something
 * inside them didn't fit.
 */
#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/base/records/value_access.h"
#include "engine/base/text.h"
#include <cmath>
#include <cstring>
#include <limits>

namespace engine {

using namespace values;

namespace {

// Holds the settings of one ReadValue call. The file name is only a view and must outlast it. Once
// cleared, _fitted stays false.
class Reader {
public:
    Reader(std::string_view file, UnknownKeys unknown, References* references, Case enumNames)
        : _file(file), _unknown(unknown), _references(references ? references : References::everyday),
          _enumNames(enumNames) {}

    // Whether everything fitted that was read so far.
    bool Fitted() const { return _fitted; }

    // False when the value didn't fit, which has been logged.
    bool Read(void* to, const Kind& kind, const Json& from) {
        // This relies on the order of the groups in Kind: those from Object to Asset are
        // references. It stands before the test for null, so that References also gets to handle
        // null. The answer is true whatever came of it, and _fitted doesn't change.
        if (kind.group >= Kind::Object && kind.group <= Kind::Asset) {
            if (_references) _references->Read(to, kind, from, _file);
            return true;
        }
        // A number, truth value or record keeps what it has, and that counts as fitting.
        if (from.kind == Json::Null) {
            Empty(to, kind);
            return true;
        }
        switch (kind.group) {
        case Kind::Bool:
            if (from.kind != Json::Bool) return Fail(from, "true or false");
            As<bool>(to) = from.boolean;
            return true;
        case Kind::Int: return Whole(to, kind, from);
        case Kind::Float: return Number(to, kind, from);
        case Kind::Text:
            if (from.kind != Json::Text) return Fail(from, "a text in quotes");
            As<std::string>(to) = from.text;
            return true;
        case Kind::Enum: return Enumerator(to, kind, from);
        case Kind::Curve: return Curve(As<engine::Curve>(to), from);
        case Kind::Record: return Record(to, kind, from);
        case Kind::Optional: return Optional(to, kind, from);
        case Kind::List: return List(to, kind, from);
        case Kind::Map: return Map(to, kind, from);
        case Kind::Argument: return Argument(As<engine::Argument>(to), kind, from);
        // What is left is made of floats. The result of FloatsOf is used unchecked, so a new group
        // needs a case of its own above.
        default: return Parts(static_cast<float*>(to), *FloatsOf(kind), from);
        }
    }

private:
    bool Fail(const Json& at, const std::string& expected) {
        Log->Error(std::string(_file) + ":" + ToText(std::int64_t(at.line)) + ": expected " + expected);
        _fitted = false;
        return false;
    }

    void Empty(void* value, const Kind& kind) {
        if (kind.group == Kind::Text) As<std::string>(value).clear();
        if (kind.group == Kind::Curve) As<engine::Curve>(value) = {};
        if (kind.group == Kind::Argument) As<engine::Argument>(value) = {};
        // Covers optionals, lists and maps, which have `items`.
        if (kind.items) kind.items->reset(value, 0);
    }

    // A whole number is taken from its text, since a double would lose the last digits of large ones.
    bool Whole(void* to, const Kind& kind, const Json& from) {
        int bits = 8 * int(kind.size);
        auto expected = [&] {
            return "a whole number that fits " + ToText(std::int64_t(bits)) +
                   (kind.isSigned ? " bits" : " bits without a sign");
        };
        if (from.kind != Json::Number) return Fail(from, expected());
        // The number without its sign, and the largest one that fits.
        std::uint64_t size = 0;
        // For 8 bits with a sign the shift is 57 and leaves 127; without a sign it is 56 and
        // leaves 255.
        std::uint64_t most = ~std::uint64_t(0) >> (64 - bits + kind.isSigned);
        bool negative = from.text[0] == '-';
        if (from.text.find_first_of(".eE") == std::string::npos) {
            for (char digit : std::string_view(from.text).substr(negative)) {
                auto next = std::uint64_t(digit - '0');
                // Tested before multiplying, as the product could wrap around.
                // 18446744073709551615 still passes; with a last digit of 6 it is refused.
                if (size > (~std::uint64_t(0) - next) / 10) return Fail(from, expected());
                size = size * 10 + next;
            }
        } else {
            // 3.0 and 1e3 are whole numbers too.
            double number = std::abs(from.number);
            // The bound is 2 to the 64th. It must be tested before the conversion, which is
            // undefined for a double that doesn't fit.
            if (std::trunc(number) != number || number >= 18446744073709551616.0) return Fail(from, expected());
            size = std::uint64_t(number);
        }
        // Below zero there is one more number with a sign, and none without.
        if (size > most + (negative && kind.isSigned) || (negative && size && !kind.isSigned))
            return Fail(from, expected());
        // Negation wraps to two's complement, so the low bytes are right for each size: -1 has all
        // bits set, however many are copied. Copying from the front takes the low bytes on a
        // little-endian machine.
        std::uint64_t whole = negative ? 0 - size : size;
        std::memcpy(to, &whole, kind.size);
        return true;
    }

    bool Number(void* to, const Kind& kind, const Json& from) {
        double number = from.number;
        double most = kind.size == 4 ? double(std::numeric_limits<float>::max()) : std::numeric_limits<double>::max();
        // What JSON has no number for is written as text.
        if (from.kind == Json::Text) {
            // Only infinities and NaN may come as text; "1.5" in quotes is refused.
            auto special = ToNumber(from.text);
            if (!special || std::isfinite(*special)) return Fail(from, "a number");
            number = *special;
        } else if (from.kind != Json::Number) {
            return Fail(from, "a number");
        } else if (std::abs(number) > most) {
            return Fail(from, "a smaller number");
        }
        if (kind.size == 4)
            As<float>(to) = float(number);
        else
            As<double>(to) = number;
        return true;
    }

    bool Enumerator(void* to, const Kind& kind, const Json& from) {
        // A number is checked for its size alone, not for whether a name belongs to it.
        if (from.kind == Json::Number) return Whole(to, kind, from);
        auto value = from.kind == Json::Text ? EnumValue(kind.names, from.text, _enumNames) : std::nullopt;
        if (!value) return Fail(from, kind.names[0] ? std::string("one of ") + kind.names : "a number");
        std::int64_t whole = *value;
        std::memcpy(to, &whole, kind.size);
        return true;
    }

    bool Parts(float* to, const Floats& floats, const Json& from) {
        auto& number = KindOf<float>::kind;
        if (from.kind == Json::Object) {
            bool fits = true;
            // Each part is read straight into place, so parts that fit are kept even when another
            // doesn't.
            for (int i = 0; i < floats.count; i++)
                if (auto* part = from.Find(floats.names[i])) fits &= Read(to + i, number, *part);
            return fits;
        }
        int given = int(from.items.size());
        if (from.kind != Json::List || given < floats.fewest || given > floats.count)
            return Fail(from, "a list of " + ToText(std::int64_t(floats.count)) + " numbers");
        // What may be left out keeps these: z, and the alpha of a colour.
        float values[4] = {0, 0, 0, 1};
        for (int i = 0; i < given; i++)
            if (!Read(values + i, number, from.items[std::size_t(i)])) return false;
        std::copy_n(values, floats.count, to);
        return true;
    }

    // [[0, 0], [1, 5]] goes straight from key to key. Ends other than Hold are written beside the keys:
    //     {"keys": [...], "before": "Repeat", "after": "PingPong"}
    bool Curve(engine::Curve& to, const Json& from) {
        const Json* keys = from.kind == Json::Object ? from.Find("keys") : &from;
        if (!keys || keys->kind != Json::List) return Fail(from, "a curve's keys, as [[time, value], ...]");
        // Built aside and moved over at the end, so a curve that fails anywhere leaves the old one
        // whole. It also means that ends which aren't given take a new curve's defaults, not those
        // the old curve had.
        engine::Curve curve;
        for (auto& item : keys->items) {
            float values[4] = {};
            bool fits = item.kind == Json::List && (item.items.size() == 2 || item.items.size() == 4);
            for (std::size_t i = 0; fits && i < item.items.size(); i++)
                fits = Read(values + i, KindOf<float>::kind, item.items[i]);
            if (!fits) return Fail(item, "a key, as [time, value] or [time, value, tangent in, tangent out]");
            // Equal times are allowed; they make a jump, for which the slope below is 0 instead of
            // a division by zero.
            if (!curve.Keys.empty() && values[0] < curve.Keys.back().time)
                return Fail(item, "a key that is later than the one before");
            curve.Keys.push_back({values[0], values[1], values[2], values[3]});
        }
        // Keys given as pairs get the slope to their neighbour as tangent: [[0, 0], [2, 10]] has
        // slope 5, so the first key's `out` and the second's `in` become 5. Keys with four numbers
        // keep their own. The first `in` and last `out` of pairs stay 0.
        for (std::size_t i = 0; i + 1 < curve.Keys.size(); i++) {
            auto& a = curve.Keys[i];
            auto& b = curve.Keys[i + 1];
            float slope = b.time > a.time ? (b.value - a.value) / (b.time - a.time) : 0;
            if (keys->items[i].items.size() == 2) a.out = slope;
            if (keys->items[i + 1].items.size() == 2) b.in = slope;
        }
        auto& end = KindOf<CurveEnd>::kind;
        if (from.kind == Json::Object) {
            if (auto* before = from.Find("before"); before && !Read(&curve.Before, end, *before)) return false;
            if (auto* after = from.Find("after"); after && !Read(&curve.After, end, *after)) return false;
        }
        to = std::move(curve);
        return true;
    }

    bool Record(void* to, const Kind& kind, const Json& from) {
        if (from.kind != Json::Object) return Fail(from, "a record in { }");
        auto& members = MembersOf(kind);
        // Goes on after a misfit, so that one read logs all of them. The results of Read can be
        // dropped because _fitted remembers.
        for (std::size_t i = 0; i < from.keys.size(); i++) {
            if (auto* field = members.FindField(from.keys[i]))
                Read(static_cast<char*>(to) + field->offset, *field->kind, from.items[i]);
            else if (_unknown == UnknownKeys::Report)
                Fail(from.items[i], "one of the record's fields, not '" + from.keys[i] + "'");
        }
        return true;
    }

    bool Optional(void* to, const Kind& kind, const Json& from) {
        // An empty optional needs a value to read into, which is taken away again if the read
        // fails. One that had a value keeps it and is read over, so a record inside merges.
        bool had = kind.items->Count(to);
        if (!had) kind.items->reset(to, 1);
        if (Read(kind.items->At(to, 0), *kind.element, from)) return true;
        if (!had) kind.items->reset(to, 0);
        return false;
    }

    // All elements are made before the first is read, so that they stay where they are. Whoever reads a reference in
    // one may remember its place.
    bool List(void* to, const Kind& kind, const Json& from) {
        if (from.kind != Json::List) return Fail(from, "a list in [ ]");
        kind.items->reset(to, from.items.size());
        for (std::size_t i = 0; i < from.items.size(); i++) {
            // A packed bit has no address, so it is read here and then stored. An element that
            // doesn't fit keeps what the reset gave it, and the list keeps its full length.
            bool bit = false;
            Read(IsBits(kind) ? &bit : kind.items->At(to, i), *kind.element, from.items[i]);
            if (IsBits(kind)) As<std::vector<bool>>(to)[i] = bit;
        }
        return true;
    }

    bool Map(void* to, const Kind& kind, const Json& from) {
        if (from.kind != Json::Object) return Fail(from, "names with values in { }");
        // `room` lives until the reading is done, since `replace` may answer with data that it put
        // there. A null answer means that nothing is left to read.
        Json room;
        const Json* data = kind.items->replace ? kind.items->replace(to, from, room) : &from;
        if (!data) return true;
        // All keys are added before any value is read, because adding could move items whose place
        // a reader of references remembers. The second pass counts on `add` answering the item
        // that is already there.
        for (auto& key : data->keys) kind.items->add(to, key);
        for (std::size_t i = 0; i < data->keys.size(); i++)
            Read(kind.items->add(to, data->keys[i]), *kind.element, data->items[i]);
        return true;
    }

    bool Argument(engine::Argument& to, const Kind& kind, const Json& from) {
        engine::Argument argument;
        if (from.kind == Json::Bool) {
            argument = from.boolean;
        } else if (from.kind == Json::Text) {
            argument = from.text;
        } else if (from.kind == Json::Number && from.text.find_first_of(".eE") == std::string::npos) {
            argument = 0;
            if (!Read(&argument.whole, KindOf<int>::kind, from)) return false;
        } else if (from.kind == Json::Number) {
            argument = 0.f;
            if (!Read(&argument.number, KindOf<float>::kind, from)) return false;
        } else if (auto* object = from.Find("object")) {
            to = {};
            to.which = engine::Argument::Object;
            // The object is read where it stays, since whoever reads references may remember its place.
            return Read(&to.object, *kind.element, *object);
        } else {
            return Fail(from, "true, false, a number, a text or {\"object\": a path}");
        }
        to = std::move(argument);
        return true;
    }

    std::string_view _file;
    UnknownKeys _unknown;
    References* _references;
    Case _enumNames;
    bool _fitted = true;
};
}

bool ReadValue(void* to, const Kind& kind, const Json& from, std::string_view file, UnknownKeys unknown,
               References* references, Case enumNames) {
    Reader reader(file, unknown, references, enumNames);
    // The answer of Read speaks only for the outermost value. For [1, "x"] read into a list of
    // whole numbers it is true, while Fitted is false.
    reader.Read(to, kind, from);
    return reader.Fitted();
}
}
