/*
 * Checks, mostly one value at a time, what an unpacker returns, what it refuses and how many bytes
 * it has then taken. Tables pair bytes in hex with readers and the text they should result in, and
 * a wrapper gives the readers one signature so that they fit in one table. The two large tables
 * are run from memory and from a stream. Later tests follow one unpacker through a chain of calls,
 * where an expectation depends on the state that earlier calls left.
 */
#include "gs/data/msgpack/errors.h"
#include "gs/data/msgpack/unpacker.h"
#include "tests/gs/data/msgpack_support.h"
#include "tests/support/allocations.h"
#include <fstream>
#include <sstream>

using namespace gs::data::msgpack;

namespace {
// A stream that can't seek and gives a byte at a time, as a pipe may.
class Trickle : public std::streambuf {
public:
    explicit Trickle(std::string bytes) : _bytes(std::move(bytes)) {}

protected:
    // The get area holds one byte at a time, so the stream comes back here for each further byte.
    // After the last byte, or at once for an empty text, it reports the end.
    int_type underflow() override {
        if (_next == _bytes.size()) return traits_type::eof();
        setg(&_bytes[_next], &_bytes[_next], &_bytes[_next] + 1);
        // to_int_type keeps a byte FF apart from eof, and the index moves on only once the area
        // has been set with it.
        return traits_type::to_int_type(_bytes[_next++]);
    }

private:
    // The get area points into this string, so it must not change while the stream is in use.
    std::string _bytes;
    std::size_t _next = 0;
};

using Read = std::function<std::string(Unpacker&)>;
// Wraps a reader without parameters. Outcome turns its number, text or error into a string, so
// readers of different return types share the type Read.
template <class R> Read As(R (Unpacker::*member)()) {
    return [=](Unpacker& unpacker) { return Outcome([&] { return (unpacker.*member)(); }); };
}
}

TEST(Unpacker, GivesAValueOrAStatedFailure) {
    auto nil = As(&Unpacker::ReadNil);
    auto boolean = As(&Unpacker::ReadBoolean);
    auto integer = As(&Unpacker::ReadInt);
    auto single = As(&Unpacker::ReadFloat);
    auto real = As(&Unpacker::ReadDouble);
    auto text = As(&Unpacker::ReadString);
    auto bytes = As(&Unpacker::ReadByteArray);
    auto array = As(&Unpacker::ReadArrayBegin);
    auto map = As(&Unpacker::ReadMapBegin);
    struct Case {
        std::string hex;
        Read read;
        std::string outcome;
        // How the refused value can still be read.
        Read then = nullptr;
        std::string thenOutcome = {};
    };
    // A value of the wrong type stays unread, so 05 refused as nil still reads as 5. An invalid
    // header is used up, so C1 05 fails once and then gives 5. Sizes are refused from the limit
    // on: 00 40 00 00 is 4194304, which equals the limit. A double read as a float may neither
    // overflow nor vanish: the largest float passes and so does zero, while the smallest double
    // above zero is refused.
    const Case cases[] = {
        {"C0", integer, "MessagePackException: Expected int but got nil value", nil, "done"},
        {"05", nil, "MessagePackException: Expected nil but got not nil value", integer, "5"},
        {"C3", boolean, "1"},
        {"C2", boolean, "0"},
        {"01", boolean, "MessagePackException: Expected Boolean but got not bool value", integer, "1"},
        {"C3", integer, "MessagePackException: Expected int but got bool value", boolean, "1"},
        {"05", text, "MessagePackException: Expected string but got int value", integer, "5"},
        {"FF", text, "MessagePackException: Expected string but got sbyte value"},
        {"CE 00 00 00 01", array, "MessagePackException: Expected array but got uint value", integer, "1"},
        {"A3 61 62 63", integer, "MessagePackException: Expected int but got byte[] or string value", text, "abc"},
        {"D9 03 61 62 63", integer, "MessagePackException: Expected int but got byte[] or string value", text, "abc"},
        {"92 01 02", map, "MessagePackException: Expected map but got array value", array, "2"},
        {"81 01 02", bytes, "MessagePackException: Expected byte[] but got map value", map, "1"},
        {"CA 3F 80 00 00", real, "1.000000"},
        {"CA 3F 80 00 00", integer, "MessagePackException: Expected int but got float value", single, "1.000000"},
        {"CB 3F F0 00 00 00 00 00 00", integer, "MessagePackException: Expected int but got double value", single,
         "1.000000"},
        {"CB 47 EF FF FF E0 00 00 00", single, std::to_string(std::numeric_limits<float>::max())},
        {"CB 7F EF FF FF FF FF FF FF", single, "MessagePackException: Double outside range of float"},
        {"CB 00 00 00 00 00 00 00 01", single, "MessagePackException: Double outside range of float"},
        {"CB 00 00 00 00 00 00 00 00", single, "0.000000"},
        {"A0", text, ""},
        {"C4 00", bytes, ""},
        {"C5 00 02 61 62", text, "ab"},
        {"DA 00 05 61 62 63 64 65", text, "abcde"},
        {"A2 C3 28", text, "MessagePackException: Invalid UTF-8 at byte 0 of a string", bytes, "\xC3("},
        {"DB 80 00 00 00", text, "SizeLimitException: Size of raw (-2147483648) over limit at 134217728"},
        {"DD 00 40 00 00", array, "SizeLimitException: Size of array (4194304) over limit at 4194304"},
        {"DF 00 20 00 00", map, "SizeLimitException: Size of map (2097152) over limit at 2097152"},
        {"C1 05", integer, "IOError: Invalid sbyte: 193", integer, "5"},
        {"C7 05", integer, "IOError: Invalid sbyte: 199", integer, "5"},
        {"D4 05", integer, "IOError: Invalid sbyte: 212", integer, "5"},
        {"", integer, "EndOfStreamError: The input ends within a value"},
        {"CF 00 00", integer, "EndOfStreamError: The input ends within a value"},
        {"DB 00 00", text, "EndOfStreamError: The input ends within a value"},
        {"DA 00 05 61", text, "EndOfStreamError: The input ends within a value"},
    };
    for (auto& [hex, read, outcome, then, thenOutcome] : cases) {
        SCOPED_TRACE(hex);
        std::string document = Bytes(hex);
        Trickle trickle(document);
        std::istream stream(&trickle);
        Unpacker fromMemory(document), fromStream(stream);
        for (auto unpacker : {&fromMemory, &fromStream}) {
            EXPECT_EQ(read(*unpacker), outcome);
            EXPECT_EQ(then ? then(*unpacker) : "", thenOutcome);
        }
    }
}

TEST(Unpacker, ReadsEveryKindOnlyAsWhatItIs) {
    // Links values to the readers that take them. No value in the table is marked Int, so the
    // integer readers have to refuse all of them.
    enum Takes { Nil, Bool, Int, Real, Raw, Array, Map };
    auto text = [](std::size_t size) { return std::string(size, 'x'); };
    struct Kind {
        Takes taken;
        const char* name;
        // The start is hex text, while the rest is appended as it is.
        std::string start, rest;
        std::string value;
    };
    // Sizes sit at the edges of the encodings: BF is the longest one-byte raw header with 31, DA
    // 00 20 states 32 and DB 00 01 00 00 states 65536. An x is byte 78, the number 120, so it can
    // fill arrays and maps. A map counts pairs, so 15 needs 30 of them.
    const Kind kinds[] = {
        {Nil, "nil", "C0", "", "done"},
        {Bool, "bool", "C3", "", "1"},
        {Real, "float", "CA 3F 80 00 00", "", "1.000000"},
        {Real, "double", "CB 3F F0 00 00 00 00 00 00", "", "1.000000"},
        {Raw, "byte[] or string", "BF", text(31), text(31)},
        {Raw, "byte[] or string", "DA 00 20", text(32), text(32)},
        {Raw, "byte[] or string", "DB 00 01 00 00", text(65536), text(65536)},
        // Each x is a number here.
        {Array, "array", "9F", text(15), "15"},
        {Array, "array", "DC 00 10", text(16), "16"},
        {Array, "array", "DD 00 01 00 00", text(65536), "65536"},
        {Map, "map", "8F", text(30), "15"},
        {Map, "map", "DE 00 10", text(32), "16"},
        {Map, "map", "DF 00 01 00 00", text(131072), "65536"},
    };
    struct Typed {
        Takes takes;
        // The name as the message gives it, which can be wider than the method: ReadByte says int.
        std::string name;
        Read read;
        // What a refusal says it got, if that is the same for all values.
        const char* got = nullptr;
    };
    const Typed reads[] = {
        {Nil, "nil", As(&Unpacker::ReadNil), "not nil"},
        {Bool, "Boolean", As(&Unpacker::ReadBoolean), "not bool"},
        {Int, "int", As(&Unpacker::ReadByte)},
        {Int, "uint", As(&Unpacker::ReadUByte)},
        {Int, "int", As(&Unpacker::ReadShort)},
        {Int, "uint", As(&Unpacker::ReadUShort)},
        {Int, "int", As(&Unpacker::ReadInt)},
        {Int, "uint", As(&Unpacker::ReadUInt)},
        {Int, "long", As(&Unpacker::ReadLong)},
        {Int, "ulong", As(&Unpacker::ReadULong)},
        {Real, "float", As(&Unpacker::ReadFloat)},
        {Real, "double", As(&Unpacker::ReadDouble)},
        {Raw, "string", As(&Unpacker::ReadString)},
        {Raw, "byte[]", As(&Unpacker::ReadByteArray)},
        {Array, "array", As(&Unpacker::ReadArrayBegin)},
        {Map, "map", As(&Unpacker::ReadMapBegin)},
    };
    for (auto& [taken, kind, start, rest, value] : kinds) {
        SCOPED_TRACE(start);
        std::string bytes = Bytes(start) + rest;
        std::istringstream stream(bytes);
        Unpacker fromMemory(bytes), fromStream(stream);
        for (auto& [takes, name, read, got] : reads) {
            std::string refusal =
                "MessagePackException: Expected " + name + " but got " + (got ? got : kind) + " value";
            if (takes == taken) {
                // A read that succeeds moves on, so it gets an unpacker of its own. The two shared
                // ones see only refusals in this loop.
                Unpacker fresh(bytes);
                EXPECT_EQ(read(fresh), value);
            } else {
                EXPECT_EQ(read(fromMemory), refusal);
                EXPECT_EQ(read(fromStream), refusal);
            }
        }
        for (auto unpacker : {&fromMemory, &fromStream}) {
            // A refused value is still unread.
            EXPECT_EQ(unpacker->GetReadByteCount(), 0u);
            // One skip has to take the header and all that it counts, such as 1 + 30 bytes for the
            // map 8F.
            unpacker->Skip();
            EXPECT_EQ(unpacker->GetReadByteCount(), bytes.size());
        }
    }
}

TEST(Unpacker, NamesWhatComesNextAndLeavesIt) {
    // Some of these numbers sit at the edges of their types: D2 80 00 00 00 is -2147483648 and
    // fits 32 signed bits, CE 80 00 00 00 is 2147483648 and needs a long, and CF with only its top
    // bit set is one beyond a long.
    const std::pair<const char*, ValueType> cases[] = {
        {"7F", ValueType::Integer},
        {"E0", ValueType::Integer},
        {"CC 80", ValueType::Integer},
        {"CD 80 00", ValueType::Integer},
        {"D0 80", ValueType::Integer},
        {"D1 80 00", ValueType::Integer},
        {"D2 80 00 00 00", ValueType::Integer},
        {"CE 80 00 00 00", ValueType::Long},
        {"D3 80 00 00 00 00 00 00 00", ValueType::Long},
        {"CF 80 00 00 00 00 00 00 00", ValueType::ULong},
        {"CA 00 00 00 00", ValueType::Float},
        {"CB 00 00 00 00 00 00 00 00", ValueType::Float},
        {"C0", ValueType::Nil},
        {"C3", ValueType::Boolean},
        {"A0", ValueType::Raw},
        {"C4 00", ValueType::Raw},
        {"DB 00 00 00 00", ValueType::Raw},
        {"9F", ValueType::Array},
        {"DC 00 00", ValueType::Array},
        {"8F", ValueType::Map},
        {"DF 00 00 00 00", ValueType::Map},
    };
    for (auto& [hex, type] : cases) {
        std::string bytes = Bytes(hex);
        Unpacker unpacker(bytes);
        EXPECT_EQ(unpacker.GetNextType(), type) << hex;
        EXPECT_EQ(unpacker.GetReadByteCount(), 0u);
    }
    // C7 is reported by the look and again by the read, which then passes it. C1 is reported by
    // the look alone, and the next read already gives 5.
    std::string bytes = Bytes("C7 C1 05");
    Unpacker unpacker(bytes);
    EXPECT_EQ(Outcome([&] { return int(unpacker.GetNextType()); }), "IOError: Invalid sbyte: 199");
    EXPECT_EQ(Outcome([&] { return unpacker.ReadInt(); }), "IOError: Invalid sbyte: 199");
    EXPECT_EQ(Outcome([&] { return int(unpacker.GetNextType()); }), "IOError: Invalid sbyte: 193");
    EXPECT_EQ(unpacker.ReadInt(), 5);
}

TEST(Unpacker, EndsContainersByTheirCount) {
    // An array of four, [1, [2, [nil]], 256, 4], then a map of one, {a: []}, and last the number
    // 7.
    std::string bytes = Bytes("94 01 92 02 91 C0 CD 01 00 04 81 A1 61 90 07");
    BufferUnpacker unpacker(bytes);
    EXPECT_EQ(unpacker.ReadArrayBegin(), 4u);
    EXPECT_EQ(unpacker.ReadInt(), 1);
    // Three elements are left. The refused call leaves the array open, and the calls below go on
    // reading in it.
    EXPECT_EQ(Outcome([&] { unpacker.ReadArrayEnd(true); }),
              "MessagePackException: readArrayEnd(check=true) is called but the array is not end");
    EXPECT_EQ(Outcome([&] { unpacker.ReadMapEnd(); }),
              "MessagePackException: readMapEnd() is called but readMapBegin() is not called");
    // Passes [2, [nil]] as one element of the outer array.
    unpacker.Skip();
    // The number is too large, but it counts as read.
    EXPECT_EQ(Outcome([&] { return unpacker.ReadByte(); }), "MessagePackException: 256 out of range for sbyte");
    // Without the check, the end skips what is left, here the 4.
    unpacker.ReadArrayEnd();
    EXPECT_EQ(Outcome([&] { unpacker.ReadArrayEnd(); }),
              "MessagePackException: readArrayEnd() is called but readArrayBegin() is not called");

    EXPECT_EQ(unpacker.ReadMapBegin(), 1u);
    EXPECT_EQ(unpacker.ReadText(), "a");
    EXPECT_EQ(Outcome([&] { unpacker.ReadMapEnd(true); }),
              "MessagePackException: readMapEnd(check=true) is called but the map is not end");
    EXPECT_FALSE(unpacker.TrySkipNil());
    EXPECT_EQ(unpacker.ReadArrayBegin(), 0u);
    // The end of the array counts as a nil.
    EXPECT_TRUE(unpacker.TrySkipNil());
    // Even an array of none has to be ended before the next read.
    EXPECT_EQ(Outcome([&] { return unpacker.ReadInt(); }),
              "MessagePackException: Array is end but readArrayEnd() is not called");
    unpacker.ReadArrayEnd(true);
    EXPECT_EQ(Outcome([&] { unpacker.Skip(); }), "MessagePackException: Map is end but readMapEnd() is not called");
    unpacker.ReadMapEnd(true);
    EXPECT_EQ(unpacker.ReadInt(), 7);
    EXPECT_EQ(unpacker.GetReadByteCount(), bytes.size());

    // Clear goes back to the first byte, so the skip passes the whole array and the map comes
    // next.
    unpacker.Clear();
    unpacker.Skip();
    EXPECT_EQ(unpacker.ReadMapBegin(), 1u);
}

TEST(Unpacker, KeepsToTheLimitsThatWereSet) {
    std::string text = Bytes("DA 00 20") + std::string(32, 'x'), map = Bytes("DE 00 10");
    Unpacker unpacker(text);
    // A limit below 32 is raised to 32, and a size equal to the limit is refused. So 32 characters
    // fail here and pass at 33, read from the same unpacker because the refused text is still
    // there.
    unpacker.SetRawSizeLimit(10);
    EXPECT_EQ(Outcome([&] { return unpacker.ReadString(); }), "SizeLimitException: Size of raw (32) over limit at 32");
    unpacker.SetRawSizeLimit(33);
    EXPECT_EQ(unpacker.ReadString(), std::string(32, 'x'));
    Unpacker maps(map);
    maps.SetMapSizeLimit(0);
    EXPECT_EQ(Outcome([&] { return maps.ReadMapBegin(); }), "SizeLimitException: Size of map (16) over limit at 16");
}

TEST(Unpacker, TakesNoMoreFromAStreamThanItsValues) {
    std::istringstream stream(Bytes("92 A3 61 62 63 CD 01 00 78 79"));
    Unpacker unpacker(stream);
    // The array ends after eight bytes. Had the unpacker taken more, the x would be gone from the
    // stream.
    unpacker.Skip();
    EXPECT_EQ(stream.get(), 'x');

    StreamInput input(stream);
    EXPECT_EQ(*input.Peek(1), 'y');
    // Bytes that were only looked at don't count.
    EXPECT_EQ(input.GetPosition(), 9);
    input.SetPosition(2);
    EXPECT_EQ(std::string_view(input.Peek(3), 3), "abc");

    Trickle trickle("abc");
    std::istream pipe(&trickle);
    StreamInput fromPipe(pipe);
    // Trickle overrides none of the seek methods, and those of the base class report a failure.
    EXPECT_FALSE(fromPipe.CanSeek());
    EXPECT_THROW(fromPipe.GetPosition(), gs::NotSupportedError);
    EXPECT_THROW(fromPipe.SetPosition(0), gs::NotSupportedError);
}

TEST(Unpacker, ReportsAStreamThatCantBeRead) {
    // On Linux a folder can be opened as a file but not read, which gives an IOError. A missing
    // file leaves a stream that yields no byte, which counts as the end.
    std::ifstream folder("."), missing("no such file");
    Unpacker fromFolder(folder), fromMissing(missing);
    EXPECT_THROW(fromFolder.ReadInt(), gs::IOError);
    EXPECT_THROW(fromMissing.ReadInt(), gs::EndOfStreamError);
}

TEST(Unpacker, ReadsLongTextsFromAStreamWithoutTrustingTheirLength) {
    // The lie announces 134217727 bytes, which is within the default limit, and holds three.
    std::string text(300'000, 'x'), lie = Bytes("DB 07 FF FF FF") + "abc";
    // 00 04 93 E0 is 300000. The 05 behind the text shows that the reading stops at its end.
    std::istringstream stream(Bytes("DB 00 04 93 E0") + text + Bytes("05"));
    Unpacker unpacker(stream);
    EXPECT_EQ(unpacker.ReadText(), text);
    EXPECT_EQ(unpacker.ReadInt(), 5);

    std::istringstream liar(lie);
    Unpacker wary(liar);
    allocations::ResetPeak();
    auto before = allocations::LiveBytes();
    EXPECT_THROW(wary.ReadText(), gs::EndOfStreamError);
    EXPECT_LT(allocations::PeakBytes() - before, 200'000);
}
