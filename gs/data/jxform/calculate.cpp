/*
 * Finds how one sorted MessagePack map becomes another and writes that as a binary delta.
 * Calculate compares the two root maps, and CompareValues goes down wherever both sides have a
 * list or both have a map. Each level comes back as a finished node in a string, so the level
 * above can weigh its length against the new value before taking it in. All levels share the two
 * readers, so every branch must leave them behind exactly the values that it has dealt with.
 */
#include "gs/data/jxform/calculate.h"
#include "gs/data/format.h"
#include "gs/data/msgpack/packer.h"
#include "gs/data/text.h"

namespace gs::data::jxform {
namespace {
using enum JXformOpType;
using msgpack::StringOutput;
using msgpack::ValueType;

class CalculateException : public Error {
public:
    using Error::Error;
    std::string_view TypeName() const override { return "CalculateException"; }
};

// The operations of a node, in their final form.
class Operations {
public:
    // Adds an operation. Its values are written to Bytes then.
    template <class Opcode> void Add(const Opcode& opcode) {
        // Noted before the opcode is written, because the end mark belongs in the opcode's first
        // byte. Values that are put into Bytes later don't move it.
        _last = Bytes.size();
        opcode.AppendTo(Bytes);
    }

    void Add(const Operations& more) {
        // Without this, _last would point behind the last byte and Finish would mark the wrong
        // place.
        if (more.Bytes.empty()) return;
        // The other list counts from its own start. If 3 bytes stand here and its last opcode is
        // at 5, that opcode ends up at 8.
        _last = Bytes.size() + more._last;
        Bytes += more.Bytes;
    }

    // The whole node. Without operations there is none.
    std::string Finish(const JXformNodeHeader& header) {
        // No size change is lost here, since containers of different sizes have at least one
        // operation.
        if (Bytes.empty()) return {};
        // This marks the end.
        Bytes[_last] |= char(0x80);
        std::string node;
        header.AppendTo(node);
        return node + Bytes;
    }

    std::string Bytes;

private:
    std::size_t _last = 0;
};

// Reads both documents side by side.
class Calculation {
public:
    Calculation(JXformUnpacker& base, JXformUnpacker& output, const JXformOptions& options)
        : _base(base), _output(output), _options(options) {}

    // Answers the node that turns one map into the other. It is empty if they are equal.
    std::string CompareObjects() {
        std::size_t baseLeft = _base.ReadMapBegin();
        std::size_t outputLeft = _output.ReadMapBegin();
        // Going from 3 entries to 5 gives 2, and from 5 to 3 gives -2.
        JXformNodeHeader header{true, std::int32_t(outputLeft) - std::int32_t(baseLeft)};
        Operations operations;
        std::optional<std::string> baseKey;
        std::optional<std::string> outputKey;
        GoOn(_base, baseLeft, baseKey);
        GoOn(_output, outputLeft, outputKey);
        // Merges the two sorted key lists. With a, c in the old map and b, c in the new one, a is
        // deleted, b is set, and then the two values of c are compared.
        while (baseKey || outputKey) {
            int order = Compare(baseKey, outputKey);
            if (order < 0) {
                operations.Add(JXformObjectOpcode{false, DELETE, *baseKey});
                Leave(operations);
            } else if (order > 0) {
                operations.Add(JXformObjectOpcode{false, SET, *outputKey});
                Copy(_output, operations);
                // A MessagePack nil stands in for the old value that a new key doesn't have.
                // Readers expect exactly one value there when old values are recorded.
                if (_options.RecordOriginalValues) operations.Bytes += char(0xC0);
            } else {
                CompareValues(operations, JXformObjectOpcode{false, SET, *baseKey});
            }
            // A side moves on only after its value has been taken, because the next key lies
            // behind that value. Equal keys move both.
            if (order <= 0) GoOn(_base, baseLeft, baseKey);
            if (order >= 0) GoOn(_output, outputLeft, outputKey);
        }
        _base.ReadMapEnd();
        _output.ReadMapEnd();
        return operations.Finish(header);
    }

private:
    // Reads the next key of a map, or answers none at its end.
    static void GoOn(JXformUnpacker& document, std::size_t& left, std::optional<std::string>& key) {
        if (!left) return key.reset();
        --left;
        std::string next = document.ReadString();
        // The key still holds the previous one here. A key that comes twice is refused too, since
        // the merge needs strictly rising keys.
        if (key && CompareKeys(*key, next) >= 0)
            throw CalculateException(Format("The keys of the document are not sorted: {0}, {1}", *key, next));
        key = std::move(next);
    }

    // Below zero if the first key comes first. The end of a map comes last.
    static int Compare(const std::optional<std::string>& a, const std::optional<std::string>& b) {
        if (!a) return 1;
        return b ? CompareKeys(*a, *b) : -1;
    }

    // Compares lists index by index and doesn't look for shifted elements. Going from [1,2,3] to
    // [2,3] gives TRUNCATE 2, SET 0 and SET 1.
    std::string CompareArrays() {
        auto baseCount = std::int32_t(_base.ReadArrayBegin());
        auto outputCount = std::int32_t(_output.ReadArrayBegin());
        Operations operations;
        for (std::int32_t i = 0; i < std::min(baseCount, outputCount); ++i)
            CompareValues(operations, JXformArrayOpcode{false, SET, i});
        if (outputCount < baseCount) {
            // Transformer looks for TRUNCATE only at the front of a list's operations. The changes
            // are found first, though, because the readers must pass the common elements before
            // the old tail, so they are set aside and added again behind it.
            Operations changes = std::exchange(operations, {});
            operations.Add(JXformArrayOpcode{false, TRUNCATE, outputCount});
            if (_options.RecordOriginalValues) {
                // The tail is kept as one list, so that a reader can pass it as a single old
                // value.
                PackerFor(operations).WriteArrayBegin(std::size_t(baseCount - outputCount));
                for (std::int32_t i = outputCount; i < baseCount; ++i) Copy(_base, operations);
            }
            operations.Add(changes);
        }
        if (outputCount > baseCount) {
            // Here the index is a count and not a place: going from 2 elements to 5 gives APPEND 3
            // with three values behind it.
            operations.Add(JXformArrayOpcode{false, APPEND, outputCount - baseCount});
            for (std::int32_t i = baseCount; i < outputCount; ++i) Copy(_output, operations);
            // The old length serves as the old value of APPEND.
            if (_options.RecordOriginalValues) PackerFor(operations).Write(baseCount);
        }
        // What was cut off and not recorded is skipped.
        _base.ReadArrayEnd();
        _output.ReadArrayEnd();
        return operations.Finish({false, outputCount - baseCount});
    }

    // Adds what turns the next value of one document into that of the other, if they differ. The opcode says where.
    template <class Opcode> void CompareValues(Operations& operations, Opcode opcode) {
        ValueType type = _base.GetNextType();
        // Only two lists or two maps can share a node. Anything else, such as a list that became a
        // map, is compared and replaced whole.
        if ((type == ValueType::Array || type == ValueType::Map) && type == _output.GetNextType()) {
            // The comparison reads through both values, so their starts are kept for CopyAgain, in
            // case the whole value is written after all.
            std::size_t baseStart = _base.GetReadByteCount();
            std::size_t outputStart = _output.GetReadByteCount();
            std::string node = type == ValueType::Map ? CompareObjects() : CompareArrays();
            if (node.empty()) return;
            // A node of 12 bytes replaces a new value of 13 but not one of 12. Recorded old values
            // count as part of the node's length.
            if (_options.Unoptimized || node.size() < _output.GetReadByteCount() - outputStart) {
                opcode.OpType = RECUR;
                operations.Add(opcode);
                operations.Bytes += node;
                return;
            }
            // The new value is no longer than its changes.
            operations.Add(opcode);
            // The opcode is still the SET that the caller passed in. The new value comes first and
            // the old one behind it, as in the last branch.
            StringOutput to(operations.Bytes);
            _output.CopyAgain(outputStart, to);
            if (_options.RecordOriginalValues) _base.CopyAgain(baseStart, to);
        } else if (_base.PeekBytes() == _output.PeekBytes()) {
            // Equal bytes need no operation, but both readers still have to pass the value.
            _base.Skip();
            _output.Skip();
        } else {
            operations.Add(opcode);
            Copy(_output, operations);
            Leave(operations);
        }
    }

    static void Copy(JXformUnpacker& document, Operations& operations) {
        StringOutput to(operations.Bytes);
        document.CopyRaw(to);
    }

    // Takes a value that the new document doesn't have.
    void Leave(Operations& operations) {
        // Either way the old document's reader ends behind the value, ready for the next key or
        // element.
        if (_options.RecordOriginalValues)
            Copy(_base, operations);
        else
            _base.Skip();
    }

    static msgpack::MessagePackPacker PackerFor(Operations& operations) {
        return msgpack::MessagePackPacker(std::make_unique<StringOutput>(operations.Bytes));
    }

    JXformUnpacker& _base;
    JXformUnpacker& _output;
    const JXformOptions& _options;
};
}

std::string Calculate(JXformUnpacker& base, JXformUnpacker& output, const JXformOptions& options) {
    std::string body = Calculation(base, output, options).CompareObjects();
    if (body.empty()) return {};
    JXformHeader header;
    // Fingerprints are taken after the comparison, when both documents have been read.
    header.BaseFP = base.GetFingerprint();
    header.OutputFP = output.GetFingerprint();
    if (options.RecordOriginalValues) header.Options |= JXformHeader::HasOldValues;
    if (options.Unoptimized) header.Options |= JXformHeader::IsUnoptimized;
    // A body of 40 bytes for a document of 40 is replaced by the document itself. That body has no
    // node header and no old values, even if HasOldValues is set.
    if (!options.Unoptimized && body.size() >= output.GetReadByteCount()) {
        header.Options |= JXformHeader::IsReplacement;
        body.clear();
        StringOutput to(body);
        output.CopyAgain(0, to);
    }
    // Covers the body alone, in its final form, so it must come after the choice above and can
    // itself stand in the header.
    if (options.ComputeXformFP) header.XformFP = Fingerprint(body).ToLong();
    std::string delta;
    header.AppendTo(delta);
    return delta + body;
}
}
