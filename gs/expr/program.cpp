/*
 * Writes the names and constants of a program and reads them back. Names undoes AppendText, and
 * Constants undoes EncodeConstant and AppendConstants, so a change to one side needs its match on
 * the other. All reading goes through Take, which together with MoveTo keeps _position within the
 * bytes.
 */
#include "gs/expr/program.h"
#include "gs/data/text.h"
#include "gs/expr/expression_error.h"
#include <bit>

namespace gs::expr {
namespace {

// The kinds of BSON elements that a program uses. The compiler writes all whole numbers with 64 bits.
enum Bson : std::uint8_t {
    Ending = 0,
    Real = 0x01,
    Characters = 0x02,
    Truth = 0x08,
    Nothing = 0x0A,
    Whole32 = 0x10,
    Whole64 = 0x12
};

std::string Valid(std::string_view bytes) {
    std::string text;
    data::AppendValid(text, bytes);
    return text;
}
}

// The length takes 7 bits a byte, the lowest first, and a set high bit says that more follow: 300
// becomes AC 02.
void AppendText(std::string& out, std::string_view text) {
    std::uint32_t length = std::uint32_t(text.size());
    for (; length > 0x7F; length >>= 7) out += char(length | 0x80);
    out += char(length);
    out += text;
}

std::string EncodeConstant(const data::Value& constant) {
    std::string out;
    if (constant.IsText()) {
        out += char(Characters);
        // BSON counts the closing zero byte in the length, so "ab" is written with 3.
        AppendBytes(out, std::int32_t(constant.Text().size() + 1));
        out.append(constant.Text()).append(1, '\0');
    } else if (constant.Is<double>()) {
        out += char(Real);
        AppendBytes(out, std::bit_cast<std::uint64_t>(constant.As<double>()));
    } else if (constant.Is<bool>()) {
        out += char(Truth);
        out += char(constant.As<bool>());
    } else if (constant.IsNull()) {
        out += char(Nothing);
    } else {
        // What is left must be a whole number, as Signed is read without a check.
        out += char(Whole64);
        AppendBytes(out, constant.Signed());
    }
    return out;
}

// Each encoded constant needs at least its kind, because the key goes between that byte and the
// content. A single null gives 0A, "0" and a zero byte, so the size is 3 + 5 = 8.
void AppendConstants(std::string& out, const std::vector<std::string_view>& encoded) {
    std::string elements;
    for (std::size_t i = 0; i < encoded.size(); i++) {
        elements += encoded[i][0];
        data::AppendNumber(elements, std::uint64_t(i));
        elements.append(1, '\0').append(encoded[i].substr(1));
    }
    // The size counts itself and the last byte.
    AppendBytes(out, std::int32_t(elements.size() + 5));
    out.append(elements).append(1, char(Ending));
}

void ProgramReader::MoveTo(std::size_t position) {
    if (position > _bytes.size()) throw ExpressionError("The program ends too early");
    _position = position;
}

std::string_view ProgramReader::Take(std::size_t count) {
    // Comparing with Left avoids the sum of position and count, which could overflow for a huge
    // count.
    if (count > Left()) throw ExpressionError("The program ends too early");
    _position += count;
    return _bytes.substr(_position - count, count);
}

std::uint64_t ProgramReader::Whole(std::size_t bytes) {
    std::string_view taken = Take(bytes);
    std::uint64_t number = 0;
    // Without the cast to an unsigned byte, one above 7F could be negative and set all the higher
    // bits.
    for (std::size_t i = 0; i < bytes; i++) number |= std::uint64_t(std::uint8_t(taken[i])) << 8 * i;
    return number;
}

// Reads what AppendText wrote: AC 02 gives 44 + (2 << 7) = 300. It stops after five bytes, even if
// the last one announces more.
std::size_t ProgramReader::Length() {
    std::size_t length = 0;
    for (int shift = 0; shift < 35; shift += 7) {
        std::uint8_t byte = Byte();
        length |= std::size_t(byte & 0x7F) << shift;
        if (byte < 0x80) break;
    }
    return length;
}

std::vector<std::string> ProgramReader::Names() {
    std::vector<std::string> names;
    // A count of 0 or less gives no names. One that is too large ends in an error from Take, as
    // each name uses up at least one byte.
    for (std::int32_t left = Int32(); left > 0; left--) names.push_back(Valid(Take(Length())));
    return names;
}

std::vector<data::Value> ProgramReader::Constants() {
    std::vector<data::Value> constants;
    // The count only tells whether a document follows. How many constants are read depends on its
    // ending byte, and its size is skipped.
    if (Int32() <= 0) return constants;
    Take(4);
    while (std::uint8_t kind = Byte()) {
        // The elements stand in the order of their keys.
        while (Byte()) {
        }
        constants.push_back(Constant(kind));
    }
    return constants;
}

data::Value ProgramReader::Constant(std::uint8_t kind) {
    switch (kind) {
    case Real: return std::bit_cast<double>(Whole(8));
    case Truth: return Byte() != 0;
    case Nothing: return {};
    // Widened, so a constant has the same kind whichever width it was stored with.
    case Whole32: return std::int64_t(Int32());
    case Whole64: return std::int64_t(Whole(8));
    case Characters: {
        // A negative length becomes a huge unsigned one, which Take refuses unless that many bytes
        // are left.
        std::string_view text = Take(std::uint32_t(Int32()));
        // Drops the closing zero byte. With a length of 0 the subtraction would wrap around.
        return Valid(text.substr(0, text.empty() ? 0 : text.size() - 1));
    }
    default: throw ExpressionError("Unknown kind of constant: {0}", int(kind));
    }
}
}
