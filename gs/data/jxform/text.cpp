/*
 * Reads a delta once from front to back and writes it as JSON on the way, without applying it or
 * comparing fingerprints. After the header comes either a whole document or a node, and ShowNode
 * and ShowOperation call each other for nested nodes. The calls must follow the order of the
 * bytes, since each one takes its part from the shared reader. Commas are placed by looking at the
 * last character of the text so far.
 */
#include "gs/data/jxform/text.h"
#include "gs/data/json.h"
#include "gs/data/text.h"

namespace gs::data::jxform {
namespace {
using enum JXformOpType;

class Text {
public:
    Text(JXformUnpacker& delta, bool pretty) : _delta(delta), _pretty(pretty) {}

    std::string Show(bool detailed) {
        JXformHeader header = _delta.ReadHeader();
        // Must be known before the first operation, because it decides whether an old value has to
        // be read behind each one.
        _hasOldValues = header.Is(JXformHeader::HasOldValues);
        Begin();
        if (detailed) ShowHeader(header);
        if (header.Is(JXformHeader::IsReplacement)) {
            Name("rep");
            ShowValue();
        } else {
            Name("xfm");
            ShowNode();
        }
        End();
        // The text is moved out, so a Text can show only one delta.
        return std::move(_text);
    }

private:
    void ShowHeader(const JXformHeader& header) {
        Name("version");
        AppendNumber(_text, std::int32_t(header.Major));
        _text += '.';
        AppendNumber(_text, std::int32_t(header.Minor));

        Name("flags");
        std::string flags;
        // Joins the names that apply, as in "baseFP|originals".
        auto add = [&](bool isSet, const char* name) {
            if (isSet) flags.append(flags.empty() ? "" : "|").append(name);
        };
        add(header.XformFP.has_value(), "xformFP");
        add(header.BaseFP.has_value(), "baseFP");
        add(header.OutputFP.has_value(), "outputFP");
        add(header.Is(JXformHeader::IsReplacement), "replacement");
        add(header.Is(JXformHeader::HasOldValues), "originals");
        add(header.Is(JXformHeader::IsUnoptimized), "unoptimized");
        _text += JSON::Stringify(flags);

        auto show = [&](const char* name, const std::optional<std::int64_t>& fingerprint) {
            if (!fingerprint) return;
            Name(name);
            AppendNumber(_text, *fingerprint);
        };
        show("xformFP", header.XformFP);
        show("baseFP", header.BaseFP);
        show("outputFP", header.OutputFP);
    }

    // _depth goes up for each open node and down at its end, which bounds the recursion through
    // RECUR.
    void ShowNode() {
        // A delta comes from outside. No document has more containers inside each other.
        if (++_depth == msgpack::ContainerStack::MaxStackSize)
            throw JXformFormatException("More than 127 nodes inside each other");
        JXformNodeHeader node = _delta.ReadNodeHeader();
        Begin();
        Name(node.IsObject ? "obj" : "arr");
        AppendNumber(_text, node.SizeAdjustment);
        Name("ops");
        _text += '[';
        // Reads at least one operation, since a node without any is never written. The mark in the
        // opcode ends the loop, as no count is stored.
        for (bool isEnd = false; !isEnd;) {
            // Only the first operation finds the bracket as the last character. Behind the others
            // stands the closing brace of End.
            if (_text.back() != '[') _text += _pretty ? ", " : ",";
            Begin();
            isEnd = node.IsObject ? ShowObjectOperation() : ShowArrayOperation();
            End();
        }
        _text += ']';
        End();
        --_depth;
    }

    // These two answer whether it was the last operation of the node.
    bool ShowObjectOperation() {
        JXformObjectOpcode opcode = _delta.ReadObjectOpcode();
        // Stringify adds the quotes and escapes to a key, while the index of a list stays a bare
        // number.
        ShowOperation(opcode.OpType, JSON::Stringify(opcode.Key));
        return opcode.IsEnd;
    }
    bool ShowArrayOperation() {
        JXformArrayOpcode opcode = _delta.ReadArrayOpcode();
        // APPEND is shown apart because its index says how many values to read, not where.
        if (opcode.OpType == APPEND)
            ShowAppended(opcode.Index);
        else
            ShowOperation(opcode.OpType, std::to_string(opcode.Index));
        return opcode.IsEnd;
    }

    void ShowOperation(JXformOpType type, const std::string& place) {
        switch (type) {
        case DELETE: Name("D"); break;
        case SET: Name("S"); break;
        case RECUR: Name("R"); break;
        case TRUNCATE: Name("T"); break;
        default: throw JXformFormatException("No delta has the operation " + std::string(NameOf(type)));
        }
        _text += place;
        if (type == RECUR) {
            Name("xfm");
            // RECUR has no old value of its own. The operations inside its node have theirs.
            return ShowNode();
        }
        if (type == SET) {
            Name("val");
            ShowValue();
        }
        // DELETE and TRUNCATE have no new value, so the old one follows the opcode at once.
        ShowOldValue();
    }

    void ShowAppended(std::int32_t count) {
        Name("A");
        _text += '[';
        for (std::int32_t i = 0; i < count; ++i) {
            if (i) _text += ',';
            ShowValue();
        }
        _text += ']';
        ShowOldValue();
    }

    void ShowOldValue() {
        // What is shown depends on the operation: null for a key that was new, a list for
        // TRUNCATE, and the old length for APPEND. Appending 3 to [1,2] gives "A":[3] and "old":2.
        if (!_hasOldValues) return;
        Name("old");
        ShowValue();
    }
    void ShowValue() { _text += JSON::StringifyWithOrder(_delta.ReadValue()); }

    // These three write an object, whose members have a line each if the text is pretty.
    void Begin() {
        _text += '{';
        ++_level;
    }
    void Name(std::string_view name) {
        // The first member finds the opening brace. No finished JSON value ends in one, so every
        // later member gets its comma.
        if (_text.back() != '{') _text += ',';
        NewLine();
        _text.append("\"").append(name).append(_pretty ? "\": " : "\":");
    }
    void End() {
        // Lowered before the new line, so that the closing brace stands as far left as the line
        // that opened the object.
        --_level;
        NewLine();
        _text += '}';
    }
    void NewLine() {
        if (_pretty) _text.append(1, '\n').append(4 * _level, ' ');
    }

    JXformUnpacker& _delta;
    const bool _pretty;
    bool _hasOldValues = false;
    std::string _text;
    // Counts open objects for the indentation. It rises twice as fast as _depth, since a node and
    // its operation are an object each.
    std::size_t _level = 0;
    std::size_t _depth = 0;
};
}

std::string Show(JXformUnpacker& delta, bool pretty, bool detailed) { return Text(delta, pretty).Show(detailed); }
}
