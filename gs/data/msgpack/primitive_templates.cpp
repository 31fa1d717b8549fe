/*
 * Writes and reads single numbers, characters, texts and dates, and vectors of them. The overloads
 * of WriteOne and ReadOne hold what differs between the types; one template class adds the
 * handling of nil for single values, another the frame of an array around the same overloads.
 * Converted takes such values from a data tree instead of from bytes. The templates keep no state,
 * so RegisterPrimitives can enter the same objects in every registry it is given.
 */
#include "gs/data/msgpack/primitive_templates.h"
#include "gs/data/convert.h"
#include "gs/data/date_text.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/data/msgpack/structure.h"

namespace gs::data::msgpack {
namespace {
// How one value is written. All numbers go the same way.
template <class T> void WriteOne(Packer& packer, const T& value) { packer.Write(value); }
void WriteOne(Packer& packer, char32_t value) {
    // A character beyond 16 bits is refused, because no reader would take it.
    packer.Write(Convert(std::uint32_t(value), TypeOf<std::uint16_t>).As<std::uint16_t>());
}
void WriteOne(Packer& packer, const Value& text) {
    if (text.IsNull())
        packer.WriteNil();
    else
        packer.Write(text.Text());
}
void WriteOne(Packer& packer, DateTime date) {
    std::string text;
    AppendDate(text, date);
    packer.Write(text);
}

// The type of the target picks the overload, and with it the unpacker's method, so a template
// needs no switch over types.
void ReadOne(Unpacker& unpacker, bool& value) { value = unpacker.ReadBoolean(); }
void ReadOne(Unpacker& unpacker, std::int8_t& value) { value = unpacker.ReadByte(); }
void ReadOne(Unpacker& unpacker, std::uint8_t& value) { value = unpacker.ReadUByte(); }
void ReadOne(Unpacker& unpacker, std::int16_t& value) { value = unpacker.ReadShort(); }
void ReadOne(Unpacker& unpacker, std::uint16_t& value) { value = unpacker.ReadUShort(); }
void ReadOne(Unpacker& unpacker, std::int32_t& value) { value = unpacker.ReadInt(); }
void ReadOne(Unpacker& unpacker, std::uint32_t& value) { value = unpacker.ReadUInt(); }
void ReadOne(Unpacker& unpacker, std::int64_t& value) { value = unpacker.ReadLong(); }
void ReadOne(Unpacker& unpacker, std::uint64_t& value) { value = unpacker.ReadULong(); }
void ReadOne(Unpacker& unpacker, float& value) { value = unpacker.ReadFloat(); }
void ReadOne(Unpacker& unpacker, double& value) { value = unpacker.ReadDouble(); }
// Reads the 16-bit code that WriteOne leaves for a character.
void ReadOne(Unpacker& unpacker, char32_t& value) { value = unpacker.ReadUShort(); }
// A Value can be null, so nil stays apart from an empty text here.
void ReadOne(Unpacker& unpacker, Value& text) { text = unpacker.TrySkipNil() ? Value() : Value(unpacker.ReadText()); }
// A std::string has no null, so nil and an empty text both end up empty.
void ReadOne(Unpacker& unpacker, std::string& text) {
    text.clear();
    if (!unpacker.TrySkipNil()) text = unpacker.ReadText();
}
void ReadOne(Unpacker& unpacker, DateTime& date) {
    date = Convert(unpacker.ReadText(), TypeOf<DateTime>).As<DateTime>();
}

template <class T> T Converted(const Value& from) { return FromValue<T>(Convert(from, TypeOf<T>)); }

// Every value has a text. That of a container is its JSON. A text may be missing, so it is kept as a Value.
template <> Value Converted(const Value& from) {
    if (from.IsDictionary() || from.IsList()) return JSON::Stringify(from);
    return from.Kind() == ValueKind::Object ? Value(Format("{0}", from)) : Convert(from, TypeOf<std::string>);
}
// Goes through the version for Value, so that elements of a vector become text by the same rules
// as a single text.
template <> std::string Converted(const Value& from) { return FromValue<std::string>(Converted<Value>(from)); }
template <> DateTime Converted(const Value& from) {
    return ToUtc(FromValue<DateTime>(Convert(from, TypeOf<DateTime>)));
}

template <class T> class PrimitiveTemplate : public AbstractTemplate<T> {
public:
    void Write(Packer& packer, const T& value, bool) const override { WriteOne(packer, value); }
    T Read(Unpacker& unpacker, const T&, bool required) const override {
        T value{};
        // Without `required`, a nil is consumed here and leaves T{}, such as 0 or false. With it,
        // the nil is left to ReadOne: the text overloads still accept it, the others pass it to
        // the unpacker's typed read.
        if (required || !unpacker.TrySkipNil()) ReadOne(unpacker, value);
        return value;
    }
    T FromObject(const Value& from, const T&, bool required) const override {
        return required || !from.IsNull() ? Converted<T>(from) : T();
    }
};

template <class T> class PrimitiveArrayTemplate : public AbstractTemplate<std::shared_ptr<std::vector<T>>> {
    using Array = std::shared_ptr<std::vector<T>>;

public:
    void Write(Packer& packer, const Array& array, bool required) const override {
        if (!array) return WriteNull(packer, required);
        packer.WriteArrayBegin(array->size());
        for (const T& value : *array) WriteOne(packer, value);
        packer.WriteArrayEnd();
    }
    Array Read(Unpacker& unpacker, const Array& to, bool required) const override {
        if (!required && unpacker.TrySkipNil()) return nullptr;
        std::size_t count = unpacker.ReadArrayBegin();
        // The count is only what the document claims, so the memory reserved follows RoomFor and
        // the vector grows further as elements really arrive.
        Array array = Target(to, count, unpacker.RoomFor(count));
        for (std::size_t i = 0; i < count; ++i) {
            T value{};
            ReadOne(unpacker, value);
            Put(*array, i, std::move(value));
        }
        unpacker.ReadArrayEnd(true);
        return array;
    }
    Array FromObject(const Value& from, const Array& to, bool required) const override {
        if (!required && from.IsNull()) return nullptr;
        // The source is a list from here on, with its length known, so the whole count can be
        // reserved, unlike in Read.
        List source = SourceList(from);
        Array array = Target(to, source.Count(), source.Count());
        for (std::size_t i = 0; i < source.Count(); ++i) Put(*array, i, Converted<T>(source[i]));
        return array;
    }

private:
    // An array of the right length is filled in place.
    static Array Target(const Array& to, std::size_t count, std::size_t room) {
        // A vector of 3 is refilled for 3 elements, and whoever holds it sees the new ones. For 4
        // elements a new vector is made and the old one keeps its content. If reading fails
        // midway, a refilled vector stays partly overwritten.
        if (to && to->size() == count) return to;
        auto made = std::make_shared<std::vector<T>>();
        made->reserve(room);
        return made;
    }
    static void Put(std::vector<T>& array, std::size_t index, T value) {
        // Serves both results of Target: a new vector starts empty, so the index equals its size
        // at each step, while in a refilled one the index stays below the size.
        if (index == array.size())
            array.push_back(std::move(value));
        else
            array[index] = std::move(value);
    }
};

// Each template exists once and serves all registries.
template <class Made> std::shared_ptr<const Template> Shared() {
    // Made on the first call for this type; the language lets only one thread do it while others
    // wait.
    static const std::shared_ptr<const Template> made = std::make_shared<Made>();
    return made;
}
template <class... T> void RegisterArrays(TemplateRegistry& registry) {
    (registry.Register(TypeOf<std::shared_ptr<std::vector<T>>>, Shared<PrimitiveArrayTemplate<T>>()), ...);
}
template <class... T> void RegisterScalars(TemplateRegistry& registry) {
    (registry.Register(TypeOf<T>, Shared<PrimitiveTemplate<T>>()), ...);
}
}

void RegisterPrimitives(TemplateRegistry& registry) {
    RegisterScalars<bool, std::int8_t, std::uint8_t, std::int16_t, std::uint16_t, std::int32_t, std::uint32_t,
                    std::int64_t, std::uint64_t, float, double, char32_t, DateTime>(registry);
    // Registered with Value as its C++ type, so that a missing text survives as null. The vectors
    // below hold std::string instead, where a nil element turns into an empty text.
    registry.Register(TypeOf<std::string>, Shared<PrimitiveTemplate<Value>>());
    RegisterArrays<bool, std::int8_t, std::uint8_t, std::int16_t, std::uint16_t, std::int32_t, std::uint32_t,
                   std::int64_t, std::uint64_t, float, double, char32_t, std::string, DateTime>(registry);
}
}
