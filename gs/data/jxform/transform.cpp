/*
 * Applies a delta to a document in one pass and writes the new document as it goes, without
 * holding either in memory as a tree. Transform reads the header and then copies a replacement or
 * lets Transformer walk from the root map, going down through Descend at each RECUR. The next
 * operation is always read ahead, and GoOn moves past it once its new value has been taken. Output
 * is written before the fingerprint can be checked, so it counts only if Transform returns
 * normally.
 */
#include "gs/data/jxform/transform.h"
#include "gs/data/format.h"
#include "gs/data/msgpack/packer.h"
#include "gs/data/text.h"

namespace gs::data::jxform {
namespace {
using enum JXformOpType;
using msgpack::ValueType;

class JXformPacker : public msgpack::MessagePackPacker {
public:
    using MessagePackPacker::MessagePackPacker;

    // Copies one value as it stands.
    void AppendFrom(JXformUnpacker& unpacker) {
        unpacker.CopyRaw(*_output);
        // The raw copy goes past the packer's own writing methods, so the value has to be taken
        // off the open container's count by hand.
        _stack.ReduceCount();
    }
};

std::string_view NameOf(ValueType type) {
    // The type is the index, so the order must be that of ValueType.
    static constexpr std::string_view names[] = {"NIL", "BOOLEAN", "INTEGER", "FLOAT", "ARRAY",
                                                 "MAP", "RAW",     "LONG",    "ULONG"};
    return names[std::size_t(type)];
}

template <class... T> [[noreturn]] void Refuse(std::string_view format, const T&... arguments) {
    throw TransformException(Format(format, arguments...));
}

// How many entries or elements the new container has.
std::size_t Adjusted(std::size_t count, const JXformNodeHeader& node, const std::string& path) {
    // Reckoned with a sign and in 64 bits: 3 values and an adjustment of -5 give -2, which is
    // refused instead of turning into a huge size.
    std::int64_t adjusted = std::int64_t(count) + node.SizeAdjustment;
    if (adjusted < 0) Refuse("A container would have {0} values: {1}", adjusted, path);
    return std::size_t(adjusted);
}

// Walks the old document and the delta side by side. A path names the container at hand in messages.
class Transformer {
public:
    Transformer(JXformUnpacker& source, JXformUnpacker& delta, bool hasOldValues, JXformPacker& output)
        : _source(source), _delta(delta), _hasOldValues(hasOldValues), _output(output) {}

    void TransformObject(const std::string& path) {
        JXformNodeHeader node = _delta.ReadNodeHeader();
        if (!node.IsObject) Refuse("Non-object JXform node: {0}", path);
        std::size_t left = _source.ReadMapBegin();
        // The size stands in front of the entries, so it has to come from the node header before
        // any operation has been seen.
        _output.WriteMapBegin(Adjusted(left, node, path));

        JXformObjectOpcode next = _delta.ReadObjectOpcode();
        std::string room;
        // Merges the old entries with the operations, both sorted by key. With old keys a, c and
        // the operations SET b, DELETE c, it copies a, adds b before it handles c, and then drops
        // c.
        for (; left; --left) {
            std::string_view key = _source.ReadText(room);
            while (next.OpType != NONE && CompareKeys(key, next.Key) > 0) AddField(next, path);
            bool isMeant = next.OpType != NONE && next.Key == key;
            // The key is written before its value is handled. For DELETE it must be left out here,
            // because ChangeField only skips the value.
            if (!isMeant || next.OpType != DELETE) _output.WriteString(key);
            if (!isMeant)
                _output.AppendFrom(_source);
            else
                ChangeField(next, path);
        }
        while (next.OpType != NONE) AddField(next, path);
        _source.ReadMapEnd();
        _output.WriteMapEnd();
    }

private:
    // Takes an operation for a key that the old document doesn't have.
    void AddField(JXformObjectOpcode& next, const std::string& path) {
        // Only SET can bring in a new key. DELETE or RECUR for a key that isn't there shows that
        // the delta doesn't fit this document.
        if (next.OpType != SET) Refuse("Non-matching {0} field {1}/{2}", NameOf(next.OpType), path, next.Key);
        _output.WriteString(next.Key);
        _output.AppendFrom(_delta);
        GoOn(next);
    }

    void ChangeField(JXformObjectOpcode& next, const std::string& path) {
        switch (next.OpType) {
        case DELETE: _source.Skip(); break;
        case SET:
            // The old value leaves the source and the new one comes from the delta, so both
            // readers stand at what follows.
            _source.Skip();
            _output.AppendFrom(_delta);
            break;
        case RECUR: Descend("Field", path, next.Key); break;
        default: Refuse("Field {0}/{1} illegal op: {2}", path, next.Key, NameOf(next.OpType));
        }
        GoOn(next);
    }

    void TransformArray(const std::string& path) {
        JXformNodeHeader node = _delta.ReadNodeHeader();
        if (node.IsObject) Refuse("Non-array JXform node: {0}", path);
        std::size_t count = _source.ReadArrayBegin();
        _output.WriteArrayBegin(Adjusted(count, node, path));

        JXformArrayOpcode next = _delta.ReadArrayOpcode();
        // TRUNCATE counts only as the first operation. The size written above already allows for
        // it: 5 elements with -2 give 3, and TRUNCATE 3 makes the loop stop there.
        if (next.OpType == TRUNCATE) {
            count = std::size_t(next.Index);
            GoOn(next);
        }
        for (std::size_t i = 0; i < count; ++i) {
            // Operations must come in rising order of index. One whose index has been passed
            // already stays in next until the check behind the loop refuses it.
            if (next.OpType != NONE && next.OpType != APPEND && std::size_t(next.Index) == i)
                ChangeElement(next, path);
            else
                _output.AppendFrom(_source);
        }
        // Skips what was cut off.
        _source.ReadArrayEnd();
        // Appended values come after all old elements, so the loop copies the old elements past
        // while APPEND waits in next.
        if (next.OpType == APPEND) {
            for (std::int32_t left = next.Index; left; --left) _output.AppendFrom(_delta);
            GoOn(next);
        }
        // Catches what found no element, such as SET 7 in a list of 3, and anything that stands
        // behind APPEND.
        if (next.OpType != NONE) Refuse("Non-matching {0} element {1}/{2}", NameOf(next.OpType), path, next.Index);
        _output.WriteArrayEnd();
    }

    void ChangeElement(JXformArrayOpcode& next, const std::string& path) {
        if (next.OpType == RECUR) {
            Descend("Element", path, std::to_string(next.Index));
        } else if (next.OpType == SET) {
            _source.Skip();
            _output.AppendFrom(_delta);
        } else {
            Refuse("Element {0}/{1} illegal op: {2}", path, next.Index, NameOf(next.OpType));
        }
        GoOn(next);
    }

    // Goes on inside the container that comes next.
    void Descend(const char* what, const std::string& path, const std::string& key) {
        // The old document's type decides which way to go. The method called then checks that the
        // node in the delta is of the same kind.
        ValueType type = _source.GetNextType();
        if (type == ValueType::Array)
            TransformArray(path + "/" + key);
        else if (type == ValueType::Map)
            TransformObject(path + "/" + key);
        else
            Refuse("{0} {1}/{2}, type {3}, illegal RECUR", what, path, key, NameOf(type));
    }

    // Goes to the next operation, or to NONE behind the last one.
    template <class Opcode> void GoOn(Opcode& next) {
        // Passes the old value, so the new one must have been read by now. After RECUR there is
        // none, since the nested node has already been read to its end.
        if (_hasOldValues && next.OpType != RECUR) _delta.Skip();
        // The end mark must be looked at before next is overwritten. A fresh opcode has the type
        // NONE, which ends the loops above.
        if (next.IsEnd)
            next = {};
        else if constexpr (std::is_same_v<Opcode, JXformObjectOpcode>)
            next = _delta.ReadObjectOpcode();
        else
            next = _delta.ReadArrayOpcode();
    }

    JXformUnpacker& _source;
    JXformUnpacker& _delta;
    const bool _hasOldValues;
    JXformPacker& _output;
};
}

void Transform(JXformUnpacker& source, JXformUnpacker& delta, std::unique_ptr<msgpack::Output> output) {
    // The fingerprint covers only what follows the header, just as Calculate made it from the body
    // alone. The caller must have made the unpacker with fingerprinting.
    delta.EnableFingerprinting(false);
    JXformHeader header = delta.ReadHeader();
    delta.EnableFingerprinting(true);
    JXformPacker packer(std::move(output));
    // A replacement holds the whole new document, so the source isn't read at all.
    if (header.Is(JXformHeader::IsReplacement))
        packer.AppendFrom(delta);
    else
        Transformer(source, delta, header.Is(JXformHeader::HasOldValues), packer).TransformObject("");
    // Can only come last, because the bytes are counted as they are taken. A delta without this
    // fingerprint is applied without the check.
    if (header.XformFP && header.XformFP != delta.GetFingerprint())
        throw TransformException("The delta is damaged: it doesn't have the fingerprint in its header");
}
}
