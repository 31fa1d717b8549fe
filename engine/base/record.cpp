#include "engine/base/record.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "gs/data/text.h"
#include <cmath>
#include <cstring>
#include <limits>

namespace engine {

namespace {

// Values that are a few floats side by side, with the names of these.
struct Floats {
    const char* names[4];
    int count;

    // How many a list must give at least. The rest becomes what it is in a new value.
    int fewest;
};
const Floats* FloatsOf(const Kind& kind) {
    static constexpr Floats two{{"x", "y"}, 2, 2};
    static constexpr Floats three{{"x", "y", "z"}, 3, 2};
    static constexpr Floats four{{"x", "y", "z", "w"}, 4, 4};
    static constexpr Floats color{{"r", "g", "b", "a"}, 4, 3};
    static constexpr Floats rect{{"x", "y", "width", "height"}, 4, 4};
    switch (kind.group) {
    case Kind::Vector2: return &two;
    case Kind::Vector3: return &three;
    case Kind::Vector4:
    case Kind::Quaternion: return &four;
    case Kind::Color: return &color;
    case Kind::Rect: return &rect;
    default: return nullptr;
    }
}

template <class T> T& As(void* value) { return *static_cast<T*>(value); }
template <class T> const T& As(const void* value) { return *static_cast<const T*>(value); }
bool IsBits(const Kind& kind) { return kind.items == &kinds::BitItems; }
std::string_view KeyOf(const Kind& kind, const void* container, std::size_t index) {
    return kind.items->key ? kind.items->key(container, index) : std::string_view();
}
const void* ItemOf(const Kind& kind, const void* container, std::size_t index) {
    return kind.items->At(const_cast<void*>(container), index);
}

// A whole number or an enumeration of any size.
std::int64_t WholeAt(const void* value, const Kind& kind) {
    std::int64_t whole = 0;
    std::memcpy(&whole, value, kind.size);
    int unused = 64 - 8 * int(kind.size);
    return kind.isSigned ? std::int64_t(std::uint64_t(whole) << unused) >> unused : whole;
}

class Reader {
public:
    Reader(std::string_view file, UnknownKeys unknown, References* references, Case enumNames)
        : _file(file), _unknown(unknown), _references(references ? references : References::everyday),
          _enumNames(enumNames) {}

    // Whether everything fitted that was read so far.
    bool Fitted() const { return _fitted; }

    // False when the value didn't fit, which has been logged.
    bool Read(void* to, const Kind& kind, const Json& from) {
        if (kind.group >= Kind::Object && kind.group <= Kind::Asset) {
            if (_references) _references->Read(to, kind, from, _file);
            return true;
        }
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
        std::uint64_t most = ~std::uint64_t(0) >> (64 - bits + kind.isSigned);
        bool negative = from.text[0] == '-';
        if (from.text.find_first_of(".eE") == std::string::npos) {
            for (char digit : std::string_view(from.text).substr(negative)) {
                auto next = std::uint64_t(digit - '0');
                if (size > (~std::uint64_t(0) - next) / 10) return Fail(from, expected());
                size = size * 10 + next;
            }
        } else {
            // 3.0 and 1e3 are whole numbers too.
            double number = std::abs(from.number);
            if (std::trunc(number) != number || number >= 18446744073709551616.0) return Fail(from, expected());
            size = std::uint64_t(number);
        }
        // Below zero there is one more number with a sign, and none without.
        if (size > most + (negative && kind.isSigned) || (negative && size && !kind.isSigned))
            return Fail(from, expected());
        std::uint64_t whole = negative ? 0 - size : size;
        std::memcpy(to, &whole, kind.size);
        return true;
    }

    bool Number(void* to, const Kind& kind, const Json& from) {
        double number = from.number;
        double most = kind.size == 4 ? double(std::numeric_limits<float>::max()) : std::numeric_limits<double>::max();
        // What JSON has no number for is written as text.
        if (from.kind == Json::Text) {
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
        engine::Curve curve;
        for (auto& item : keys->items) {
            float values[4] = {};
            bool fits = item.kind == Json::List && (item.items.size() == 2 || item.items.size() == 4);
            for (std::size_t i = 0; fits && i < item.items.size(); i++)
                fits = Read(values + i, KindOf<float>::kind, item.items[i]);
            if (!fits) return Fail(item, "a key, as [time, value] or [time, value, tangent in, tangent out]");
            if (!curve.Keys.empty() && values[0] < curve.Keys.back().time)
                return Fail(item, "a key that is later than the one before");
            curve.Keys.push_back({values[0], values[1], values[2], values[3]});
        }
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
        for (std::size_t i = 0; i < from.keys.size(); i++) {
            if (auto* field = members.FindField(from.keys[i]))
                Read(static_cast<char*>(to) + field->offset, *field->kind, from.items[i]);
            else if (_unknown == UnknownKeys::Report)
                Fail(from.items[i], "one of the record's fields, not '" + from.keys[i] + "'");
        }
        return true;
    }

    bool Optional(void* to, const Kind& kind, const Json& from) {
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
            bool bit = false;
            Read(IsBits(kind) ? &bit : kind.items->At(to, i), *kind.element, from.items[i]);
            if (IsBits(kind)) As<std::vector<bool>>(to)[i] = bit;
        }
        return true;
    }

    bool Map(void* to, const Kind& kind, const Json& from) {
        if (from.kind != Json::Object) return Fail(from, "names with values in { }");
        Json room;
        const Json* data = kind.items->replace ? kind.items->replace(to, from, room) : &from;
        if (!data) return true;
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

class Writer {
public:
    Writer(std::string& json, int indent, References* references)
        : _json(json), _indent(indent), _references(references ? references : References::everyday) {}

    void Write(const void* from, const Kind& kind) {
        switch (kind.group) {
        case Kind::Bool: Bool(As<bool>(from)); break;
        case Kind::Int: Whole(from, kind); break;
        case Kind::Float:
            if (kind.size == 4)
                Number(As<float>(from));
            else
                Number(As<double>(from));
            break;
        case Kind::Text: AppendQuoted(_json, As<std::string>(from)); break;
        case Kind::Enum: Enumerator(from, kind); break;
        case Kind::Curve: Curve(As<engine::Curve>(from)); break;
        case Kind::Optional:
            if (kind.items->Count(from))
                Write(ItemOf(kind, from, 0), *kind.element);
            else
                _json += "null";
            break;
        case Kind::Record: {
            auto& fields = FieldsOf(kind);
            Lines('{', '}', fields.size(), [&](std::size_t i) {
                Key(fields[i].name);
                Write(static_cast<const char*>(from) + fields[i].offset, *fields[i].kind);
            });
            break;
        }
        case Kind::List: List(from, kind); break;
        case Kind::Map:
            Lines('{', '}', kind.items->Count(from), [&](std::size_t i) {
                Key(KeyOf(kind, from, i));
                Write(ItemOf(kind, from, i), *kind.element);
            });
            break;
        case Kind::Object:
        case Kind::Component:
        case Kind::Asset:
            if (_references)
                _references->Write(_json, from, kind);
            else
                _json += "null";
            break;
        case Kind::Argument: Argument(As<engine::Argument>(from), kind); break;
        default: {
            auto* values = static_cast<const float*>(from);
            Line('[', ']', std::size_t(FloatsOf(kind)->count), [&](std::size_t i) { Number(values[i]); });
        }
        }
    }

private:
    // Writes a container on one line, or with a line for each item.
    template <class F> void Line(char open, char close, std::size_t count, F item) {
        _json += open;
        for (std::size_t i = 0; i < count; i++) {
            if (i) _json += _indent ? ", " : ",";
            item(i);
        }
        _json += close;
    }
    template <class F> void Lines(char open, char close, std::size_t count, F item) {
        if (!_indent || !count) return Line(open, close, count, item);
        _json += open;
        _depth++;
        for (std::size_t i = 0; i < count; i++) {
            if (i) _json += ',';
            NewLine();
            item(i);
        }
        _depth--;
        NewLine();
        _json += close;
    }
    void NewLine() {
        _json += '\n';
        _json.append(std::size_t(_depth * _indent), ' ');
    }
    void Key(std::string_view key) {
        AppendQuoted(_json, key);
        _json += _indent ? ": " : ":";
    }

    void List(const void* from, const Kind& kind) {
        auto item = [&](std::size_t i) {
            if (IsBits(kind))
                Bool(As<std::vector<bool>>(from)[i]);
            else
                Write(ItemOf(kind, from, i), *kind.element);
        };
        bool isSimple = kind.element->group < Kind::Record && kind.element->group != Kind::Curve;
        if (isSimple)
            Line('[', ']', kind.items->Count(from), item);
        else
            Lines('[', ']', kind.items->Count(from), item);
    }
    void Bool(bool value) { _json += value ? "true" : "false"; }
    void Whole(const void* from, const Kind& kind) {
        auto whole = WholeAt(from, kind);
        if (kind.isSigned)
            gs::data::AppendNumber(_json, whole);
        else
            gs::data::AppendNumber(_json, std::uint64_t(whole));
    }
    template <class T> void Number(T number) {
        if (!std::isfinite(number)) _json += '"';
        gs::data::AppendNumber(_json, number);
        if (!std::isfinite(number)) _json += '"';
    }
    void Enumerator(const void* from, const Kind& kind) {
        auto whole = WholeAt(from, kind);
        auto name = whole == int(whole) ? EnumName(kind.names, int(whole)) : std::string_view();
        if (name.empty())
            Whole(from, kind);
        else
            AppendQuoted(_json, name);
    }
    void Curve(const engine::Curve& curve) {
        bool holds = curve.Before == CurveEnd::Hold && curve.After == CurveEnd::Hold;
        if (!holds) _json += R"({"keys":)";
        Line('[', ']', curve.Keys.size(), [&](std::size_t i) {
            const float values[] = {curve.Keys[i].time, curve.Keys[i].value, curve.Keys[i].in, curve.Keys[i].out};
            Line('[', ']', 4, [&](std::size_t part) { Number(values[part]); });
        });
        if (holds) return;
        _json += R"(,"before":)";
        Write(&curve.Before, KindOf<CurveEnd>::kind);
        _json += R"(,"after":)";
        Write(&curve.After, KindOf<CurveEnd>::kind);
        _json += '}';
    }
    void Argument(const engine::Argument& argument, const Kind& kind) {
        switch (argument.which) {
        case engine::Argument::None: _json += "null"; break;
        case engine::Argument::Bool: Bool(argument.boolean); break;
        case engine::Argument::Int: gs::data::AppendNumber(_json, argument.whole); break;
        case engine::Argument::Text: AppendQuoted(_json, argument.text); break;
        case engine::Argument::Float: {
            auto start = _json.size();
            Number(argument.number);
            // Without this, 5 would be read as a whole number.
            if (_json.find_first_of(".EN", start) == std::string::npos) _json += ".0";
            break;
        }
        case engine::Argument::Object:
            _json += R"({"object":)";
            Write(&argument.object, *kind.element);
            _json += '}';
        }
    }

    std::string& _json;
    int _indent, _depth = 0;
    References* _references;
};
}

bool ReadValue(void* to, const Kind& kind, const Json& from, std::string_view file, UnknownKeys unknown,
               References* references, Case enumNames) {
    Reader reader(file, unknown, references, enumNames);
    reader.Read(to, kind, from);
    return reader.Fitted();
}
void WriteValue(std::string& json, const void* from, const Kind& kind, int indent, References* references) {
    Writer(json, indent, references).Write(from, kind);
}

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
        if (to == from) return;
        if (IsBits(kind)) {
            As<std::vector<bool>>(to) = As<std::vector<bool>>(from);
            return;
        }
        kind.items->reset(to, kind.items->Count(from));
        for (std::size_t i = 0, count = kind.items->Count(from); i < count; i++) {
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
        for (std::size_t i = 0; i < count; i++)
            if (KeyOf(kind, a, i) != KeyOf(kind, b, i) ||
                !EqualValues(ItemOf(kind, a, i), ItemOf(kind, b, i), *kind.element))
                return false;
        return true;
    }
    default: break;
    }
    if (auto* floats = FloatsOf(kind))
        return std::equal(static_cast<const float*>(a), static_cast<const float*>(a) + floats->count,
                          static_cast<const float*>(b));
    return !std::memcmp(a, b, kind.size);
}
}
