/*
 * Checks how values become a tree, whether they come as bytes through an unpacker or as calls to a
 * builder that takes what a packer takes. Besides the results, the tests pin down the errors for
 * keys and numbers that a tree can't hold and for containers that don't match their announced
 * size. The last test bounds the memory for arrays that announce far more than they hold.
 */
#include "gs/data/data.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/unconverter.h"
#include "gs/data/msgpack/unpacker.h"
#include "tests/gs/data/msgpack_support.h"
#include "tests/gs/data/tree_generator.h"
#include "tests/support/allocations.h"

using namespace gs::data;
using namespace gs::data::msgpack;

TEST(ValueBuilder, ReadsAnyValueAsATree) {
    // The width of a number has to match as well: CE 80 00 00 00 is above the signed 32-bit range
    // and becomes an int64, CE 7F FF FF FF is still an int32, and D3 stays an int64 even for 1.
    // Bytes that are no text are replaced here, so C3 28 gives U+FFFD and a bracket, while
    // ReadString refuses them.
    std::pair<const char*, Value> values[] = {
        {"C0", nullptr},
        {"90", Data::Arr()},
        {"80", Data::Obj()},
        {"91 90", Data::Arr(Data::Arr())},
        {"82 A1 61 01 A1 62 92 C3 C0", Data::Obj("a", 1, "b", Data::Arr(true, nullptr))},
        {"CE 80 00 00 00", 2'147'483'648ll},
        {"CE 7F FF FF FF", 2'147'483'647},
        {"CC FF", 255},
        {"E0", -32},
        {"D3 00 00 00 00 00 00 00 01", 1ll},
        {"CA 3F 00 00 00", 0.5f},
        {"A2 C3 28", "\xEF\xBF\xBD("},
        {"A0", ""},
        {"C4 01 41", "A"},
    };
    for (auto& [hex, expected] : values) {
        std::string bytes = Bytes(hex);
        EXPECT_TRUE(Identical(Unpacker(bytes).ReadValue(), expected)) << hex;
    }

    std::pair<const char*, const char*> failures[] = {
        {"CF 80 00 00 00 00 00 00 00",
         "MessagePackException: unsigned long value too big for long: 9223372036854775808"},
        {"81 01 02", "InvalidCastError: Expected string, got int32"},
        {"81 C0 02", "ArgumentNullError: key"},
        {"82 A1 61 01 A1 61 02", "DuplicateKeyError: The key is there already: a"},
        {"92 01", "EndOfStreamError: The input ends within a value"},
    };
    for (auto& [hex, failure] : failures) {
        std::string bytes = Bytes(hex);
        EXPECT_EQ(Outcome([&] { Unpacker(bytes).ReadValue(); }), failure) << hex;
    }

    // Inside a container it takes exactly one value.
    std::string bytes = Bytes("82 A1 61 91 91 91 05 A1 62 07");
    Unpacker unpacker(bytes);
    unpacker.ReadMapBegin();
    unpacker.ReadString();
    // The map goes on with b right after this value, so a read that took too much or too little
    // would show in the next key.
    EXPECT_EQ(Show(unpacker.ReadValue()), "[[[5]]]");
    EXPECT_EQ(unpacker.ReadString(), "b");
    EXPECT_EQ(unpacker.ReadInt(), 7);
    unpacker.ReadMapEnd(true);
}

TEST(ValueBuilder, TakesWhateverIsWrittenToAPacker) {
    Unconverter builder;
    EXPECT_FALSE(builder.HasResult());
    Dictionary tree = TreeGenerator(5, {.Decimals = false}).Tree();
    JSONValueTemplate::InstanceRaw().Write(builder, tree, false);
    EXPECT_TRUE(builder.HasResult());
    EXPECT_TRUE(Identical(builder.GetResult(), tree));

    // Each case gets a new builder. Errors raised while writing and those raised by GetResult end
    // up as the same kind of text.
    auto outcome = [](auto write) {
        return Outcome([&] {
            Unconverter builder;
            write(builder);
            return Show(builder.GetResult());
        });
    };
    // Three elements are announced and one is written. An array end without the check fills the
    // other two with null.
    EXPECT_EQ(outcome([](Packer& packer) {
                  packer.WriteMapBegin(1);
                  packer.Write("a").WriteArrayBegin(3);
                  packer.Write(1).WriteArrayEnd(false);
                  packer.WriteMapEnd();
              }),
              "{'a': [1, null, null]}");
    EXPECT_EQ(outcome([](Packer& packer) {
                  packer.WriteArrayBegin(2);
                  packer.Write(1).Write(2).Write(3);
              }),
              "MessagePackException: Array is end but writeArrayEnd() is not called");
    // Called without an argument, the map end does check, so the missing pair is an error.
    EXPECT_EQ(outcome([](Packer& packer) {
                  packer.WriteMapBegin(1);
                  packer.WriteMapEnd();
              }),
              "MessagePackException: writeMapEnd(check=true) is called but the map is not end");
    EXPECT_EQ(outcome([](Packer& packer) {
                  packer.WriteMapBegin(0);
                  packer.WriteArrayEnd();
              }),
              "MessagePackException: writeArrayEnd() is called but writeArrayBegin() is not called");
}

TEST(ValueBuilder, MakesNoRoomForWhatIsOnlyAnnounced) {
    std::string bytes;
    // The input is 635 bytes, yet each of the 127 headers announces 4194303 elements. Room made in
    // advance for even one of them would break the bound of 65536 bytes.
    for (int i = 0; i < 127; ++i) bytes += Bytes("DD 00 3F FF FF");
    allocations::ResetPeak();
    std::int64_t before = allocations::LiveBytes();
    EXPECT_THROW(Unpacker(bytes).ReadValue(), gs::EndOfStreamError);
    EXPECT_LT(allocations::PeakBytes() - before, 1 << 16);
}
