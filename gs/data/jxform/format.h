#pragma once
#include "gs/data/errors.h"
#include <optional>

// The parts of a binary delta, which says how one MessagePack document becomes another. Both documents are maps whose
// keys are sorted at every level.
//     header, then
//       the new document as a whole, or
//       a node: how many entries there will be more, and a list of operations
// An operation changes one key of a map or one index of a list. RECUR leads on to a node for what lies there. With old
// values, those that were replaced or removed stand behind each operation.

namespace gs::data::jxform {

// Raised for bytes that are no delta.
class JXformFormatException : public Error {
public:
    using Error::Error;
    std::string_view TypeName() const override { return "JXformFormatException"; }
};

enum class JXformOpType : std::uint8_t {
    DELETE,
    SET,
    RECUR,
    // Lists only: the index is the new length.
    TRUNCATE,
    // Lists only: so many values follow as the index says.
    APPEND,
    // Nobody writes these two.
    INSERT,
    MOVE,
    // Stands behind the last operation, but only in memory.
    NONE
};
std::string_view NameOf(JXformOpType type);

struct JXformHeader {
    enum Flags : std::uint16_t {
        HasXformFP = 1,
        HasBaseFP = 2,
        HasOutputFP = 4,
        IsReplacement = 8,
        HasOldValues = 16,
        IsUnoptimized = 32
    };
    // What every delta begins with.
    static constexpr std::string_view Magic = "JXFM";

    std::uint8_t Major = 0;
    std::uint8_t Minor = 1;

    // The last three flags. The others follow from the fingerprints that are there.
    std::uint16_t Options = 0;

    // The fingerprints of what follows the header, of the old document and of the new one.
    std::optional<std::int64_t> XformFP, BaseFP, OutputFP;

    bool Is(Flags flag) const { return Options & flag; }
    std::size_t GetSize() const;
    void AppendTo(std::string& out) const;
};

// How a delta is computed.
struct JXformOptions {
    // Names every change by itself, even where a whole new value would be shorter.
    bool Unoptimized = false;

    // Also keeps the values that were replaced or removed.
    bool RecordOriginalValues = false;

    // Adds fingerprints to the header. That of the delta is checked when the delta is applied.
    bool ComputeXformFP = false;
    bool ComputeBaseFP = false;
    bool ComputeOutputFP = false;
};

struct JXformNodeHeader {
    bool IsObject = true;

    // How many more entries or elements the new container has.
    std::int32_t SizeAdjustment = 0;

    void AppendTo(std::string& out) const;
};

// The last operation of a node has a mark, which is set once no other follows.
struct JXformObjectOpcode {
    bool IsEnd = false;
    JXformOpType OpType = JXformOpType::NONE;
    std::string Key;

    // An empty key is an ArgumentError, because there is no form for it.
    void AppendTo(std::string& out) const;
};

struct JXformArrayOpcode {
    bool IsEnd = false;
    JXformOpType OpType = JXformOpType::NONE;
    std::int32_t Index = 0;
    void AppendTo(std::string& out) const;
};
}
