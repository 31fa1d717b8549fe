/*
 * Turns the header, the node headers and the opcodes of a delta into bytes. Small numbers share a
 * byte with the flags or the operation, and larger ones go through AppendNumber.
 */
#include "gs/data/jxform/format.h"
#include "gs/data/msgpack/big_endian.h"
#include <array>

namespace gs::data::jxform {
namespace {
using msgpack::Piece;

// Appends a number in one, two or four bytes. Each width has its own byte in front.
void AppendNumber(std::string& out, std::array<int, 3> heads, std::int32_t number) {
    // A number fits if casting it down leaves it the same. 200 becomes -56 as an int8_t, so it
    // takes two bytes.
    if (number == std::int8_t(number))
        out += Piece(std::uint8_t(heads[0]), std::uint8_t(number));
    else if (number == std::int16_t(number))
        out += Piece(std::uint8_t(heads[1]), std::uint16_t(number));
    else
        out += Piece(std::uint8_t(heads[2]), std::uint32_t(number));
}
}

std::string_view NameOf(JXformOpType type) {
    // The order must be that of JXformOpType, whose value is the index.
    static constexpr std::string_view names[] = {"DELETE", "SET",    "RECUR", "TRUNCATE",
                                                 "APPEND", "INSERT", "MOVE",  "NONE"};
    return names[std::size_t(type)];
}

std::size_t JXformHeader::GetSize() const {
    // Four bytes of magic, two of version and two of flags make 8. With all three fingerprints it
    // is 32.
    return 8 + 8 * std::size_t(XformFP.has_value() + BaseFP.has_value() + OutputFP.has_value());
}

void JXformHeader::AppendTo(std::string& out) const {
    int flags = Options;
    if (XformFP) flags |= HasXformFP;
    if (BaseFP) flags |= HasBaseFP;
    if (OutputFP) flags |= HasOutputFP;
    out += Magic;
    out += char(Major);
    out += Piece(Minor, std::uint16_t(flags));
    // A Piece begins with a head byte, which is cut off here to leave the eight bytes of the
    // number.
    for (auto& fingerprint : {XformFP, BaseFP, OutputFP})
        if (fingerprint) out += std::string_view(Piece(0, std::uint64_t(*fingerprint))).substr(1);
}

void JXformNodeHeader::AppendTo(std::string& out) const {
    // A map has room for -32 to 63 in its single byte, a list for -32 to 31. For -1 a map writes
    // 0xFF and a list 0xBF.
    std::int32_t most = IsObject ? 63 : 31;
    if (SizeAdjustment < -32 || SizeAdjustment > most)
        AppendNumber(out, IsObject ? std::array{0x40, 0x50, 0x60} : std::array{0xC0, 0xD0, 0x70}, SizeAdjustment);
    else if (IsObject)
        out += char(SizeAdjustment);
    else
        out += char(SizeAdjustment < 0 ? 0xA0 | (SizeAdjustment & 0x3F) : 0x80 | SizeAdjustment);
}

void JXformObjectOpcode::AppendTo(std::string& out) const {
    if (Key.empty()) throw ArgumentError("key is blank");
    if (Key.size() > INT32_MAX) throw OverflowError("The key is too long for a delta");
    // The top bit is the end mark, two bits hold the operation and five the length less one. SET
    // for a key of 4 bytes is 0x23. The values 29 to 31 announce a length of its own.
    int head = IsEnd << 7 | (int(OpType) & 3) << 5;
    if (Key.size() < 30)
        out += char(head | int(Key.size() - 1));
    else
        AppendNumber(out, {head | 29, head | 30, head | 31}, std::int32_t(Key.size()));
    out += Key;
}

void JXformArrayOpcode::AppendTo(std::string& out) const {
    // The operation takes three bits here and the index four, so SET at 2 is 0x12 and SET at 13 is
    // 0x1D 0x0D. The index must not be negative.
    int head = IsEnd << 7 | int(OpType) << 4;
    if (Index < 13)
        out += char(head | Index);
    else
        AppendNumber(out, {head | 13, head | 14, head | 15}, Index);
}
}
