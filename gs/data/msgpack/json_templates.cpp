/*
 * Writes, reads and copies trees of values whose types are found out only while going through
 * them. JSONValueTemplate looks at the kind of each value, handles the simple ones itself and
 * passes containers to its array or object template, which call it again for every element. This
 * mutual recursion follows the tree to its leaves. The sorted and the raw object template differ
 * only in the order in which they write entries.
 */
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/descent.h"
#include "gs/data/format.h"
#include "gs/data/msgpack/errors.h"
#include "gs/data/sound_keys.h"
#include "gs/data/text.h"

namespace gs::data::msgpack {
namespace {
// The entries are the dictionary itself or its sorted form, so the count and the key repair can
// rely on the dictionary in both cases. Keys that are valid text throughout are written as they
// are, and only the others go through Repair.
template <class Entries> void WriteEntries(Packer& packer, const Dictionary& dictionary, const Entries& entries,
                                           const JSONValueTemplate& values, bool required) {
    packer.WriteMapBegin(dictionary.Count());
    SoundKeys keys(dictionary);
    for (const auto& [key, value] : entries) {
        packer.WriteString(ValidLength(key) == key.size() ? key : keys.Repair(key));
        values.Write(packer, value, required);
    }
    packer.WriteMapEnd();
}

// Empties the given container, or makes a new one if there is none.
template <class Container> Container Emptied(const Container& to, std::size_t room) {
    // A given container is cleared and returned itself, so the caller's own container gets the new
    // content.
    if (!to) return Container::New(room);
    to.Clear();
    return to;
}
}

void JSONArrayTemplate::Write(Packer& packer, const List& list, bool required) const {
    if (!list) return WriteNull(packer, required, "Attempted to write null in JSONArrayTemplate.write");
    packer.WriteArrayBegin(list.Count());
    for (const Value& value : list) _elements.Write(packer, value, required);
    packer.WriteArrayEnd();
}

List JSONArrayTemplate::Read(Unpacker& unpacker, const List& to, bool required) const {
    if (!required && unpacker.TrySkipNil()) return {};
    std::size_t count = unpacker.ReadArrayBegin();
    // Comes after the array has begun, so if that raises an error, the caller's list still has its
    // old content. The announced count is not used as the room directly, but goes through RoomFor
    // first.
    List list = Emptied(to, unpacker.RoomFor(count));
    while (count--) list.Add(_elements.Read(unpacker, {}, false));
    unpacker.ReadArrayEnd(true);
    return list;
}

List JSONArrayTemplate::FromObject(const Value& from, const List& to, bool required) const {
    if (from.IsNull() && !required) return {};
    List source = SourceList(from);
    // Lives until the method returns, so during the conversion of nested containers there is one
    // for each container around them.
    Descent level;
    List list = Emptied(to, source.Count());
    for (const Value& value : source) list.Add(_elements.FromObject(value, {}, false));
    return list;
}

void JSONObjectTemplate::Write(Packer& packer, const Dictionary& dictionary, bool required) const {
    if (!dictionary) return WriteNull(packer, required, "Attempted to write null in JSONObjectTemplate.write");
    WriteEntries(packer, dictionary, dictionary.Sorted(), _values, required);
}

void JSONObjectTemplateRaw::Write(Packer& packer, const Dictionary& dictionary, bool required) const {
    if (!dictionary) return WriteNull(packer, required, "Attempted to write null in JSONObjectTemplateRaw.write");
    // Passes the dictionary itself where the base class passes its sorted form.
    WriteEntries(packer, dictionary, dictionary, _values, required);
}

Dictionary JSONObjectTemplate::Read(Unpacker& unpacker, const Dictionary& to, bool required) const {
    if (!required && unpacker.TrySkipNil()) return {};
    std::size_t count = unpacker.ReadMapBegin();
    Dictionary dictionary = Emptied(to, unpacker.RoomFor(count));
    // Belongs to the key, which is a view that is still needed after its value has been read.
    std::string room;
    while (count--) {
        std::string_view key = unpacker.ReadText(room);
        dictionary.Add(key, _values.Read(unpacker, {}, false));
    }
    unpacker.ReadMapEnd(true);
    return dictionary;
}

Dictionary JSONObjectTemplate::FromObject(const Value& from, const Dictionary& to, bool required) const {
    if (from.IsNull() && !required) return {};
    Dictionary source = SourceDictionary(from);
    Descent level;
    Dictionary dictionary = Emptied(to, source.Count());
    // The values get no container to fill, so nested containers are made anew and only the
    // outermost one can be reused.
    for (auto [key, value] : source) dictionary.Add(key, _values.FromObject(value, {}, false));
    return dictionary;
}

// The container templates keep a reference to this object, which is not complete yet, so they may
// only store it here. The reference is also why a copy would not do: its templates would still
// call the first object.
JSONValueTemplate::JSONValueTemplate(bool raw) : _arrayTemplate(*this) {
    if (raw)
        _objectTemplate = std::make_unique<JSONObjectTemplateRaw>(*this);
    else
        _objectTemplate = std::make_unique<JSONObjectTemplate>(*this);
}

const JSONValueTemplate& JSONValueTemplate::Instance() {
    // Made at the first call and shared by all later ones.
    static const JSONValueTemplate instance;
    return instance;
}

const JSONValueTemplate& JSONValueTemplate::InstanceRaw() {
    static const JSONValueTemplate instance(true);
    return instance;
}

void JSONValueTemplate::Write(Packer& packer, const Value& value, bool required) const {
    switch (value.Kind()) {
    case ValueKind::Null: return WriteNull(packer, required, "Attempted to write null in JSONValueTemplate.write");
    case ValueKind::Boolean: return packer.WriteBoolean(value.As<bool>());
    case ValueKind::Int8: return packer.WriteByte(value.As<std::int8_t>());
    case ValueKind::UInt8: return packer.WriteUByte(value.As<std::uint8_t>());
    case ValueKind::Int16: return packer.WriteShort(value.As<std::int16_t>());
    case ValueKind::UInt16: return packer.WriteUShort(value.As<std::uint16_t>());
    case ValueKind::Int32:
    case ValueKind::Enumeration: return packer.WriteInt(std::int32_t(value.Signed()));
    case ValueKind::UInt32: return packer.WriteUInt(value.As<std::uint32_t>());
    case ValueKind::Int64: return packer.WriteLong(value.As<std::int64_t>());
    case ValueKind::UInt64: return packer.WriteULong(value.As<std::uint64_t>());
    case ValueKind::Single: return packer.WriteFloat(value.As<float>());
    case ValueKind::Double: return packer.WriteDouble(value.As<double>());
    case ValueKind::Text: return packer.WriteString(value.Text());
    case ValueKind::List:
        // Elements inside get false for required, whatever this call was given, so the demand for
        // a value doesn't reach into nested containers.
        if (List list = value.AsList(); list.IsOwn()) return _arrayTemplate.Write(packer, list, false);
        break;
    case ValueKind::Dictionary:
        if (Dictionary dictionary = value.AsDictionary(); dictionary.IsOwn())
            return _objectTemplate->Write(packer, dictionary, false);
        break;
    default: break;
    }
    // Reached by the kinds without a case, and also by lists and dictionaries that are not their
    // own kind of container according to IsOwn.
    throw MessagePackException(Format("Unsupported type {0} in JSONValueTemplate.write", NameOf(value)));
}

// Pays no heed to whether the value is required: a nil gives an empty value in either case.
Value JSONValueTemplate::Read(Unpacker& unpacker, const Value& to, bool) const {
    switch (unpacker.GetNextType()) {
    // The nil must be taken from the input although it carries nothing, or the next read would
    // meet it again.
    case ValueType::Nil: unpacker.ReadNil(); break;
    case ValueType::Boolean: return unpacker.ReadBoolean();
    case ValueType::Integer: return unpacker.ReadInt();
    case ValueType::Long: return unpacker.ReadLong();
    case ValueType::ULong: return unpacker.ReadULong();
    case ValueType::Float: return unpacker.ReadDouble();
    case ValueType::Raw: return unpacker.ReadText();
    // The next type is already known to be an array, so no test for nil is needed and the list can
    // be required.
    case ValueType::Array: return _arrayTemplate.Read(unpacker, FromValue<List>(to), true);
    case ValueType::Map: return _objectTemplate->Read(unpacker, FromValue<Dictionary>(to), true);
    }
    return {};
}

Value JSONValueTemplate::FromObject(const Value& from, const Value& to, bool) const {
    // Only own containers are copied level by level. Everything else, other lists and dictionaries
    // included, is handed back as it came.
    if (List list = from.AsList(); list && list.IsOwn())
        return _arrayTemplate.FromObject(from, FromValue<List>(to), true);
    if (Dictionary dictionary = from.AsDictionary(); dictionary && dictionary.IsOwn())
        return _objectTemplate->FromObject(from, FromValue<Dictionary>(to), true);
    return from;
}
}
