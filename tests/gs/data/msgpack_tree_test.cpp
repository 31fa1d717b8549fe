/*
 * Drives the reading and writing of whole trees with good, damaged and random bytes. The
 * StoredTree tests write a tree with a JSON template and check the exact bytes or what comes back.
 * The first three HostileBytes tests hand their input to one helper, which reads it from memory
 * and from a stream and requires the same kind of outcome within a memory bound. The last test
 * works on two unpackers directly, giving both the same random calls and comparing them after each
 * step.
 */
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/data/msgpack/errors.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "tests/gs/data/msgpack_support.h"
#include "tests/gs/data/tree_generator.h"
#include "tests/support/allocations.h"
#include "tests/support/rounds.h"
#include <random>
#include <sstream>

using namespace gs::data;
using namespace gs::data::msgpack;

namespace {
constexpr std::int64_t Most = 16 << 20;

// Reads whatever the bytes hold. It must be a value or one of the stated failures, within the memory promised.
bool Reads(const std::string& bytes) {
    // The stream copies the bytes before the measuring starts, so this copy isn't charged to the
    // reads.
    std::istringstream stream(bytes);
    allocations::ResetPeak();
    auto before = allocations::LiveBytes();
    // Each kind of failure has its own number, so the two sources are compared by kind and not by
    // message. An exception that isn't listed escapes and fails the test.
    auto read = [&](auto&& source) {
        try {
            MessagePack::Global().Read(source, JSONValueTemplate::InstanceRaw());
            return 0;
        } catch (const MessagePackException&) {
            return 1;
        } catch (const SizeLimitException&) {
            return 2;
        } catch (const gs::EndOfStreamError&) {
            return 3;
        } catch (const gs::IOError&) {
            return 4;
        } catch (const gs::DuplicateKeyError&) {
            return 5;
        } catch (const gs::IndexOutOfRangeError&) {
            return 6;
        }
    };
    int outcome = read(bytes);
    // A stream must give the same as memory.
    EXPECT_EQ(read(stream), outcome) << Hex(bytes.substr(0, 100));
    // The peak covers both reads, since it was reset before the first of them.
    EXPECT_LT(allocations::PeakBytes() - before, Most) << Hex(bytes.substr(0, 100));
    return !outcome;
}

std::string Document(std::uint32_t seed) {
    TreeGenerator generator(seed, {.OddKeys = true, .Decimals = false});
    return MessagePack::Global().Write(generator.Tree(), JSONValueTemplate::InstanceRaw());
}
}

TEST(StoredTree, ReadsBackEqual) {
    auto state = StateDocument();
    state.Set("times", Data::Arr(1'700'000'000'123ll, 0.5f, -3'000'000'000ll));
    std::string bytes = MessagePack::Global().Write(state, JSONValueTemplate::InstanceRaw());
    auto read = MessagePack::Global().Read(bytes, JSONValueTemplate::InstanceRaw()).AsDictionary();
    EXPECT_EQ(Data::GetDelta(state, read).Count(), 0u);
    EXPECT_EQ(Data::GetDelta(read, state).Count(), 0u);
    EXPECT_EQ(Show(Data::Get<List>(read, "times")), Show(Data::Arr(1'700'000'000'123ull, 0.5, -3'000'000'000ll)));
    EXPECT_EQ(Data::Get<List>(read, "times")[0].Signed(), 1'700'000'000'123) << "though it comes back unsigned";
    EXPECT_EQ(Data::Get<Value>(read, "times[0]").Kind(), ValueKind::UInt64);
}

TEST(StoredTree, KeepsItsOrderOnlyWhenRaw) {
    auto tree = Data::Obj("b", 1, "a", Data::Obj("d", 2, "c", 3));
    // 82 opens a map of two, and A1 62 is the key b, which was set first. The sorted form below
    // puts a first, and c before d in the inner map.
    EXPECT_EQ(Hex(MessagePack::Global().Write(tree, JSONValueTemplate::InstanceRaw())),
              "82 A1 62 01 A1 61 82 A1 64 02 A1 63 03");
    EXPECT_EQ(Hex(MessagePack::Global().Write(tree, JSONValueTemplate::Instance())),
              "82 A1 61 82 A1 63 03 A1 64 02 A1 62 01");
}

// Keys from a program may hold any bytes. What is written in place of them must not make two of them one.
TEST(StoredTree, KeepsKeysApartThatAreNoText) {
    // FE and FF would both become U+FFFD. The second one gets a number, and as a later key already
    // is U+FFFD with a 2, it must take 3.
    auto tree = Data::Obj("\xFE", 1, "\xFF", 2, "\uFFFD2", 3, "a\xFF", 4);
    std::string expected = "{'\uFFFD': 1, '\uFFFD3': 2, '\uFFFD2': 3, 'a\uFFFD': 4}";
    std::string bytes = MessagePack::Global().Write(tree, JSONValueTemplate::InstanceRaw());
    EXPECT_EQ(Show(MessagePack::Global().Read(bytes, JSONValueTemplate::InstanceRaw())), expected);
    EXPECT_EQ(Show(JSON::Parse(JSON::Stringify(tree))), expected);
}

TEST(HostileBytes, CutAtEveryOffset) {
    for (std::uint32_t seed = 0; seed < 20; seed++) {
        std::string bytes = Document(seed);
        EXPECT_TRUE(Reads(bytes));
        // A tree is one value that ends with its last byte, so each shorter piece, the empty one
        // included, has to fail.
        for (std::size_t size = 0; size < bytes.size(); size++) EXPECT_FALSE(Reads(bytes.substr(0, size))) << size;
    }
}

TEST(HostileBytes, EveryByteChanged) {
    std::mt19937 random(7);
    std::string bytes;
    for (std::uint32_t seed = 0; bytes.size() < 200; seed++) bytes = Document(seed);
    for (std::size_t i = 0; i < bytes.size(); i++) {
        for (int value = 0; value < 256; value++) {
            std::string changed = bytes;
            changed[i] = char(value);
            Reads(changed);
        }
    }
    // The second half reads random bytes.
    for (int round = 0; round < Rounds(20'000); round++) {
        std::string noise(1 + random() % 200, '\0');
        // Two of three bytes are forced to 80 or above, where the headers and the negative numbers
        // lie, so that the noise isn't mainly small positive numbers.
        for (char& byte : noise) byte = char(random() % 3 ? 0x80 + random() % 128 : random());
        Reads(noise);
    }
}

TEST(HostileBytes, HeadersThatPromiseTooMuch) {
    std::string arrays, maps;
    for (int i = 0; i < 127; i++) {
        // 3FFFFF is 4194303 and 1FFFFF is 2097151, each one below an unpacker's default limit for
        // arrays or maps. The A0 is an empty key, so that the next map becomes its value.
        arrays += Bytes("DD 00 3F FF FF");
        maps += Bytes("DF 00 1F FF FF A0");
    }
    for (auto& nested : {arrays, maps, maps + std::string(1 << 20, '\1'), arrays + Bytes("DD 00 3F FF FF")})
        EXPECT_FALSE(Reads(nested));
    // As a signed number this size is negative. The next one is 134217727, one below the default
    // limit for raw values, with no content behind it.
    EXPECT_FALSE(Reads(Bytes("DB 80 00 00 00")));
    EXPECT_FALSE(Reads(Bytes("DB 07 FF FF FF")));
}

TEST(HostileBytes, AnyReadAfterAnyFailure) {
    const std::function<void(Unpacker&)> reads[] = {
        [](Unpacker& from) { from.GetNextType(); },    [](Unpacker& from) { from.ReadNil(); },
        [](Unpacker& from) { from.TrySkipNil(); },     [](Unpacker& from) { from.ReadBoolean(); },
        [](Unpacker& from) { from.ReadByte(); },       [](Unpacker& from) { from.ReadULong(); },
        [](Unpacker& from) { from.ReadFloat(); },      [](Unpacker& from) { from.ReadText(); },
        [](Unpacker& from) { from.ReadByteArray(); },  [](Unpacker& from) { from.Skip(); },
        [](Unpacker& from) { from.ReadArrayBegin(); }, [](Unpacker& from) { from.ReadMapBegin(); },
        [](Unpacker& from) { from.ReadArrayEnd(); },   [](Unpacker& from) { from.ReadMapEnd(true); },
    };
    std::mt19937 random(11);
    for (int round = 0; round < Rounds(20'000); round++) {
        std::string noise(random() % 100, '\0');
        for (char& byte : noise) byte = char(random() % 2 ? 0x80 + random() % 128 : random());
        std::istringstream stream(noise);
        Unpacker fromMemory(noise), fromStream(stream);
        for (int step = 0; step < 30; step++) {
            auto& read = reads[random() % std::size(reads)];
            // The lambda returns nothing, so a success is "done" whatever was read. Errors must
            // agree in class and message, and the counts below show that both sides moved equally
            // far.
            std::string outcome = Outcome([&] { read(fromMemory); });
            ASSERT_EQ(Outcome([&] { read(fromStream); }), outcome);
            ASSERT_EQ(fromStream.GetReadByteCount(), fromMemory.GetReadByteCount());
        }
        ASSERT_LE(fromMemory.GetReadByteCount(), noise.size());
    }
}
