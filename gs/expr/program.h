#pragma once
#include "gs/data/value.h"
#include <string>
#include <string_view>
#include <vector>

// A compiled expression, and how its bytes are written and read. All numbers stand with their lowest byte first:
//     the format version and the place of the tables, 4 bytes each
//     the instructions, each a byte (Op) with its operands of 4 bytes
//     the tables: a count and the names, then a count and the constants as a BSON document with the keys "0", "1", ...

namespace gs::expr {

struct Program {
    static constexpr std::int32_t Version = 1;
    static constexpr std::size_t CodeStart = 8;
    std::string Bytes;
};

// What a program is made of. The numbers are part of the stored format.
enum class Op : std::uint8_t {
    END,
    ADD,
    AND,
    FUNC,
    COND,
    DIV,
    EQ,
    EREF,
    GREF,
    GT,
    GTEQ,
    ITER,
    JUMP,
    LOGAND,
    LOGNOT,
    LOGOR,
    LT,
    LTEQ,
    MOD,
    MUL,
    NE,
    NEG,
    NOOP,
    NOT,
    OR,
    POP,
    POW,
    PREF,
    PUSH,
    SET,
    SHL,
    SHR,
    SUB,
    VREF,
    XOR,
    TRY,
    CATCH,
    ENDTRY,
    STRICT,
    NONSTRICT
};

// Appends a whole number.
template <class T> void AppendBytes(std::string& out, T number) {
    for (std::size_t i = 0; i < sizeof number; i++) out += char(std::uint64_t(number) >> 8 * i);
}

// Appends a text with its length before it.
void AppendText(std::string& out, std::string_view text);

// A constant as the document holds it: its kind, then its content. Equal constants give equal bytes.
std::string EncodeConstant(const data::Value& constant);
void AppendConstants(std::string& out, const std::vector<std::string_view>& encoded);

// Reads the bytes of a program one after the other. Whatever leads out of them is an ExpressionError.
class ProgramReader {
public:
    ProgramReader() = default;
    explicit ProgramReader(std::string_view bytes) : _bytes(bytes) {}

    std::size_t Position() const { return _position; }
    void MoveTo(std::size_t position);
    std::size_t Left() const { return _bytes.size() - _position; }

    std::uint8_t Byte() { return std::uint8_t(Take(1)[0]); }
    std::int32_t Int32() { return std::int32_t(Whole(4)); }

    // Reads the tables.
    std::vector<std::string> Names();
    std::vector<data::Value> Constants();

private:
    std::string_view Take(std::size_t count);
    std::uint64_t Whole(std::size_t bytes);
    std::size_t Length();
    data::Value Constant(std::uint8_t kind);

    std::string_view _bytes;
    std::size_t _position = 0;
};
}
