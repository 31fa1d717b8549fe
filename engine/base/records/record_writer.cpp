/*
 * Turns a value in memory into JSON text, guided by the Kind that describes its type. WriteValue
 * makes a Writer for one call; its Write picks a form by the kind's group and calls itself for
 * what optionals, records, maps and lists hold. Everything is appended to the caller's string,
 * whose earlier content stays. An indent of 0 gives compact text, a larger one spreads nested
 * containers over lines.
 */
#include "engine/base/record.h"
#include "engine/base/records/value_access.h"
#include "gs/data/text.h"
#include <cmath>
#include <cstring>

namespace engine {

using namespace values;

namespace {

// A whole number or an enumeration of any size.
std::int64_t WholeAt(const void* value, const Kind& kind) {
    std::int64_t whole = 0;
    std::memcpy(&whole, value, kind.size);
    // The bytes fill the low end of the 64 bits, so a signed value is pushed to the top and
    // shifted back, which copies its sign down. With a size of 1, unused is 56: the byte 0xFF
    // becomes -1 if signed and stays 255 if not.
    int unused = 64 - 8 * int(kind.size);
    return kind.isSigned ? std::int64_t(std::uint64_t(whole) << unused) >> unused : whole;
}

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
            // Null when neither the caller nor References::everyday supplied one.
            if (_references)
                _references->Write(_json, from, kind);
            else
                _json += "null";
            break;
        case Kind::Argument: Argument(As<engine::Argument>(from), kind); break;
        // Only the six groups that FloatsOf knows get here, so its result is not null. A new group
        // needs a case of its own above.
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
        // An empty container stays {} or [] even with an indent.
        if (!_indent || !count) return Line(open, close, count, item);
        _json += open;
        _depth++;
        for (std::size_t i = 0; i < count; i++) {
            if (i) _json += ',';
            NewLine();
            item(i);
        }
        // Lowered before the last line break, so that the closing bracket lines up with the line
        // that opened it. At depth 2 and an indent of 4, items start after 8 spaces and the
        // bracket after 4.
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
        // Relies on the order of Kind::Group: what comes before Record is short enough for one
        // line, vectors and colors included. Curve also comes before it but holds lists itself, so
        // it is excluded by name.
        bool isSimple = kind.element->group < Kind::Record && kind.element->group != Kind::Curve;
        if (isSimple)
            Line('[', ']', kind.items->Count(from), item);
        else
            Lines('[', ']', kind.items->Count(from), item);
    }
    void Bool(bool value) { _json += value ? "true" : "false"; }
    void Whole(const void* from, const Kind& kind) {
        auto whole = WholeAt(from, kind);
        // An unsigned value of 64 bits may look negative in `whole`; the cast back restores it, so
        // that the largest gives 18446744073709551615 and not -1.
        if (kind.isSigned)
            gs::data::AppendNumber(_json, whole);
        else
            gs::data::AppendNumber(_json, std::uint64_t(whole));
    }
    template <class T> void Number(T number) {
        // JSON has no literal for infinity or NaN, so these become strings.
        if (!std::isfinite(number)) _json += '"';
        gs::data::AppendNumber(_json, number);
        if (!std::isfinite(number)) _json += '"';
    }
    void Enumerator(const void* from, const Kind& kind) {
        auto whole = WholeAt(from, kind);
        // EnumName takes an int. Without the comparison, 4294967297 would be cut to 1 and get the
        // name of another value. Values without a name are written as numbers.
        auto name = whole == int(whole) ? EnumName(kind.names, int(whole)) : std::string_view();
        if (name.empty())
            Whole(from, kind);
        else
            AppendQuoted(_json, name);
    }
    void Curve(const engine::Curve& curve) {
        // A curve that holds at both ends is just its list of keys, each as [time, value, in,
        // out]. Any other becomes an object that also names both ends.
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
        // The start is kept so that the search below sees only this number; a dot earlier in the
        // text would otherwise suppress the ending.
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

void WriteValue(std::string& json, const void* from, const Kind& kind, int indent, References* references) {
    Writer(json, indent, references).Write(from, kind);
}
}
