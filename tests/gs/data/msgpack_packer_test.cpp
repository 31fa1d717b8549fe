/*
 * Checks the bytes that the packers produce and the values that the unpacker reads back. One table
 * of integers with their hex drives both directions: each number is written from the integer types
 * that can hold it, then read through the integer and floating-point readers. Further tables cover
 * the other values and the counting of open containers, with exceptions turned into text so that
 * results and failures compare alike. The last tests check output to a stream and that a warmed-up
 * packer allocates nothing.
 */
#include "gs/data/errors.h"
#include "gs/data/msgpack/packer.h"
#include "gs/data/msgpack/unpacker.h"
#include "tests/gs/data/msgpack_support.h"
#include "tests/support/allocations.h"
#include <fstream>
#include <limits>
#include <sstream>

using namespace gs::data::msgpack;

namespace {
// Holds every signed and every unsigned number of 64 bits.
using Wide = __int128;

// The numbers sit on both sides of the points where the form changes: 127 is the single byte 7F,
// 128 needs the prefix CC. Numbers from zero up take the unsigned forms even where a signed one
// would fit, so 32767 is CD 7F FF. Of the negative ones, -32 still fits one byte and -33 does not.
const std::pair<Wide, const char*> Integers[] = {
    {0, "00"},
    {127, "7F"},
    {128, "CC 80"},
    {255, "CC FF"},
    {256, "CD 01 00"},
    {32767, "CD 7F FF"},
    {32768, "CD 80 00"},
    {65535, "CD FF FF"},
    {65536, "CE 00 01 00 00"},
    {2147483647, "CE 7F FF FF FF"},
    {2147483648, "CE 80 00 00 00"},
    {3000000000, "CE B2 D0 5E 00"},
    {4294967295, "CE FF FF FF FF"},
    {4294967296, "CF 00 00 00 01 00 00 00 00"},
    {INT64_MAX, "CF 7F FF FF FF FF FF FF FF"},
    {Wide(INT64_MAX) + 1, "CF 80 00 00 00 00 00 00 00"},
    {UINT64_MAX, "CF FF FF FF FF FF FF FF FF"},
    {-1, "FF"},
    {-32, "E0"},
    {-33, "D0 DF"},
    {-128, "D0 80"},
    {-129, "D1 FF 7F"},
    {-32768, "D1 80 00"},
    {-32769, "D2 FF FF 7F FF"},
    {-2147483648ll, "D2 80 00 00 00"},
    {-2147483649ll, "D3 FF FF FF FF 7F FF FF FF"},
    {INT64_MIN, "D3 80 00 00 00 00 00 00 00"},
};

// Both limits are widened to Wide before they are compared. A plain comparison of -1 with an
// unsigned limit would first turn -1 into a huge number.
template <class T> bool Holds(Wide value) {
    return value >= std::numeric_limits<T>::min() && value <= std::numeric_limits<T>::max();
}

// The default value handed to the call only carries its type; callers take T from it and ignore
// the value. The comma fold makes the calls in the order of the type list.
template <class... T, class F> void ForEach(F&& call) { (call(T()), ...); }
template <class F> void ForEachWidth(F&& call) {
    ForEach<std::int8_t, std::uint8_t, std::int16_t, std::uint16_t, std::int32_t, std::uint32_t, std::int64_t,
            std::uint64_t>(call);
}

// Every call gets a new packer, so the result holds the bytes of this one write and nothing before
// it.
template <class F> std::string Written(F&& write) {
    MessagePackBufferPacker packer;
    write(packer);
    return packer.ToByteArray();
}

// What reading an integer as T gives. Numbers of 32 and 64 bits with the other signedness keep their bits, everything
// else must fit.
template <class T> std::string Read(Wide value, const char* name) {
    // The cast wraps modulo 2^64: -1 read as unsigned gives 18446744073709551615, and UINT64_MAX
    // read as signed gives -1.
    if constexpr (sizeof(T) == 8) return std::to_string(T(value));
    // A number outside both 32-bit ranges, such as 4294967296, fails for every narrower type, and
    // the expected exception has no text.
    if (!Holds<std::int32_t>(value) && !Holds<std::uint32_t>(value)) return "MessagePackException: ";
    // Wraps modulo 2^32, so 3000000000 read as int is -1294967296.
    if constexpr (sizeof(T) == 4) return std::to_string(T(value));
    // Types of 8 and 16 bits go through the 32-bit type of their own signedness, and the message
    // shows that number and not the one written: -1 read as byte reports 4294967295 out of range.
    auto wide = std::conditional_t<std::is_signed_v<T>, std::int32_t, std::uint32_t>(value);
    return Holds<T>(wide) ? std::to_string(wide)
                          : "MessagePackException: " + std::to_string(wide) + " out of range for " + name;
}
}

TEST(Packer, WritesIntegersInTheSmallestFormWhateverTheirWidth) {
    for (auto& [value, hex] : Integers) {
        ForEachWidth([&]<class T>(T) {
            // Types too narrow for the number are left out. 127 is written from all eight types
            // and must give 7F each time.
            if (!Holds<T>(value)) return;
            EXPECT_EQ(Hex(Written([&](Packer& packer) { packer.Write(T(value)); })), hex);
        });
    }
}

TEST(Unpacker, ReadsEveryIntegerAsEveryType) {
    for (auto& [value, hex] : Integers) {
        SCOPED_TRACE(hex);
        std::string bytes = Bytes(hex);
        auto read = [&](auto member) {
            // A read moves the unpacker on, so each reader starts with a new one at the first
            // byte.
            Unpacker unpacker(bytes);
            return Outcome([&] { return (unpacker.*member)(); });
        };
        EXPECT_EQ(read(&Unpacker::ReadByte), Read<std::int8_t>(value, "sbyte"));
        EXPECT_EQ(read(&Unpacker::ReadUByte), Read<std::uint8_t>(value, "byte"));
        EXPECT_EQ(read(&Unpacker::ReadShort), Read<std::int16_t>(value, "short"));
        EXPECT_EQ(read(&Unpacker::ReadUShort), Read<std::uint16_t>(value, "ushort"));
        EXPECT_EQ(read(&Unpacker::ReadInt), Read<std::int32_t>(value, "int"));
        EXPECT_EQ(read(&Unpacker::ReadUInt), Read<std::uint32_t>(value, "uint"));
        EXPECT_EQ(read(&Unpacker::ReadLong), Read<std::int64_t>(value, "long"));
        EXPECT_EQ(read(&Unpacker::ReadULong), Read<std::uint64_t>(value, "ulong"));
        // Integers are accepted as floating-point numbers and may be rounded: 4294967295 becomes
        // 4294967296 as a float.
        EXPECT_EQ(read(&Unpacker::ReadFloat), std::to_string(float(value)));
        EXPECT_EQ(read(&Unpacker::ReadDouble), std::to_string(double(value)));
    }
}

TEST(Packer, WritesEveryOtherValue) {
    // These helpers return a writer that copies the count, because it runs long after the helper's
    // parameter is gone. Only the header is written, so an array of 65536 needs no elements here.
    auto array = [](std::size_t count) { return [=](Packer& packer) { packer.WriteArrayBegin(count); }; };
    auto map = [](std::size_t pairs) { return [=](Packer& packer) { packer.WriteMapBegin(pairs); }; };
    // The size includes the header. 32 characters take the header DA 00 20, which makes 35 bytes,
    // and 65536 characters take five header bytes, which makes 65541.
    auto text = [](std::size_t size) { return [=](Packer& packer) { packer.Write(std::string(size, 'x')); }; };
    struct Case {
        std::function<void(Packer&)> write;
        // The leading bytes in hex; long texts are compared only up to their first character.
        std::string start;
        std::size_t size;
    };
    const Case cases[] = {
        {[](Packer& packer) { packer.Write(true); }, "C3", 1},
        {[](Packer& packer) { packer.Write(false); }, "C2", 1},
        {[](Packer& packer) { packer.WriteNil(); }, "C0", 1},
        {[](Packer& packer) { packer.Write(static_cast<const char*>(nullptr)); }, "C0", 1},
        {[](Packer& packer) { packer.Write(1.0f); }, "CA 3F 80 00 00", 5},
        {[](Packer& packer) { packer.Write(-2.5f); }, "CA C0 20 00 00", 5},
        {[](Packer& packer) { packer.Write(1.0); }, "CB 3F F0 00 00 00 00 00 00", 9},
        {[](Packer& packer) { packer.Write("abc"); }, "A3 61 62 63", 4},
        // Readers refuse what is not UTF-8, so it is replaced.
        {[](Packer& packer) { packer.Write("\xC3\x28"); }, "A4 EF BF BD 28", 5},
        {[](Packer& packer) { packer.WriteByteArray("\xC3\x28"); }, "A2 C3 28", 3},
        {text(0), "A0", 1},
        {text(31), "BF 78", 32},
        {text(32), "DA 00 20 78", 35},
        {text(65535), "DA FF FF 78", 65538},
        {text(65536), "DB 00 01 00 00 78", 65541},
        {array(0), "90", 1},
        {array(15), "9F", 1},
        {array(16), "DC 00 10", 3},
        {array(65536), "DD 00 01 00 00", 5},
        {map(0), "80", 1},
        {map(15), "8F", 1},
        {map(16), "DE 00 10", 3},
        {map(65536), "DF 00 01 00 00", 5},
    };
    for (auto& [write, start, size] : cases) {
        std::string bytes = Written(write);
        // Hex of n bytes has 3n - 1 characters, so this recovers n: "DA 00 20 78" has 11
        // characters and stands for 4 bytes.
        EXPECT_EQ(Hex(bytes.substr(0, (start.size() + 1) / 3)), start);
        EXPECT_EQ(bytes.size(), size) << start;
    }
}

TEST(Packer, EndsContainersByTheirCount) {
    struct Case {
        std::function<void(Packer&)> write;
        // The hex of all bytes if the writer succeeds, otherwise the name and text of the
        // exception.
        std::string outcome;
    };
    const Case cases[] = {
        {[](Packer& packer) {
             // One pair means two values, the key and the array. The array counts as a single
             // value of the map, however many elements it has.
             packer.WriteMapBegin(1);
             packer.Write("a");
             packer.WriteArrayBegin(2);
             packer.Write(1).Write(-1);
             packer.WriteArrayEnd();
             packer.WriteMapEnd();
         },
         "81 A1 61 92 01 FF"},
        {[](Packer& packer) {
             packer.WriteArrayBegin(3);
             packer.Write(1);
             // Without the check the missing elements are filled up with nil: three announced, one
             // written, two times C0.
             packer.WriteArrayEnd(false);
         },
         "93 01 C0 C0"},
        {[](Packer& packer) {
             packer.WriteArrayBegin(3);
             packer.Write(1);
             packer.WriteArrayEnd();
         },
         "MessagePackException: writeArrayEnd(check=true) is called but the array is not end: 2"},
        {[](Packer& packer) {
             // Two pairs announce four values. After the key three are left, which is the number
             // in the message.
             packer.WriteMapBegin(2);
             packer.Write("key");
             packer.WriteMapEnd();
         },
         "MessagePackException: writeMapEnd(check=true) is called but the map is not end: 3"},
        // More values than announced would leave a document that nobody can read.
        {[](Packer& packer) {
             packer.WriteArrayBegin(0);
             packer.Write(1).Write(2);
             packer.WriteArrayEnd();
         },
         "MessagePackException: writeArrayEnd(check=true) is called but the array is not end: -2"},
        {[](Packer& packer) { packer.WriteArrayEnd(); },
         "MessagePackException: writeArrayEnd() is called but writeArrayBegin() is not called"},
        {[](Packer& packer) {
             // The kind of container is checked as well: an empty array has its count fulfilled
             // but still can't be ended as a map.
             packer.WriteArrayBegin(0);
             packer.WriteMapEnd();
         },
         "MessagePackException: writeMapEnd() is called but writeMapBegin() is not called"},
        {[](Packer& packer) {
             for (int i = 0; i < 128; i++) packer.WriteArrayBegin(1);
         },
         "IndexOutOfRangeError: More than 127 containers inside each other"},
        {[](Packer& packer) {
             // The deepest nesting that is allowed. The first 126 arrays announce one element, the
             // next array, and the last announces none, so all of them can be ended from the
             // inside out.
             for (int i = 0; i < 127; i++) packer.WriteArrayBegin(i < 126);
             for (int i = 0; i < 127; i++) packer.WriteArrayEnd();
         },
         Hex(std::string(126, '\x91') + '\x90')},
    };
    // Shared by all cases, several of which throw with containers still open.
    MessagePackBufferPacker packer;
    for (auto& [write, outcome] : cases) {
        // Clear also helps after a failure.
        packer.Clear();
        auto writeAll = [&] {
            write(packer);
            return Hex(packer.ToByteArray());
        };
        EXPECT_EQ(Outcome(writeAll), outcome);
    }
}

TEST(Packer, WritesToAStreamAndReportsAFullOne) {
    std::ostringstream stream;
    MessagePackPacker packer(stream);
    // The bytes must be in the stream without a call of Close. 300 is 0x012C, hence CD 01 2C.
    packer.Write("a").Write(300);
    EXPECT_EQ(Hex(stream.str()), "A1 61 CD 01 2C");
    // This Linux device accepts being opened but refuses written data as if the disk were full.
    std::ofstream full("/dev/full");
    MessagePackPacker unlucky(full);
    // The single byte must be taken without an exception; the failure is reported by Close, which
    // still has to close the file.
    unlucky.Write(1);
    EXPECT_THROW(unlucky.Close(), gs::IOError);
    EXPECT_FALSE(full.is_open());
}

TEST(Packer, NumbersAndHeadersAllocateNothing) {
    MessagePackBufferPacker packer;
    auto write = [&] {
        packer.Clear();
        for (int i = 0; i < 100; i++) {
            packer.WriteMapBegin(2);
            // Four values fill the two pairs announced above. The factor makes the second one a
            // 32-bit negative number from i = 1 on, so several forms are covered.
            packer.Write(i).Write(-70000ll * i).Write(0.5f).Write(1e100);
            packer.WriteMapEnd();
        }
    };
    // The first run lets the packer's buffer grow. It has to come before the count is taken, as do
    // the copy of the bytes and the unpacker, since the second run may only reuse what is there.
    write();
    std::string bytes = packer.ToByteArray();
    Unpacker unpacker(bytes);
    auto before = allocations::Count();
    write();
    double sum = 0;
    for (int i = 0; i < 100; i++) {
        unpacker.ReadMapBegin();
        sum += unpacker.ReadInt() + double(unpacker.ReadLong()) + unpacker.ReadFloat() + unpacker.ReadDouble();
        unpacker.ReadMapEnd(true);
    }
    EXPECT_EQ(allocations::Count(), before);
    // A hundred times 1e100 is about 1e102, which shows that the values were really read.
    EXPECT_GT(sum, 1e100);
}
