/*
 * Checks how the templates of built-in types turn bytes or other values into the type that is
 * asked for. The helpers look up a template by the wanted type, run it untyped and show the result
 * or the exception as text, so one string comparison covers both. Nil, rounding, ranges and text
 * parsing are tried this way. The last test calls the typed interface to see when an existing list
 * is reused.
 */
#include "gs/data/data.h"
#include "gs/data/msgpack/message_pack.h"
#include "gs/data/msgpack/structure.h"
#include "tests/gs/data/msgpack_support.h"
#include "tests/gs/data/tree_generator.h"

using namespace gs::data;
using namespace gs::data::msgpack;

namespace {
// The template is chosen by T and not by the type of the value, so it is the template of the
// target that has to convert. The empty value means that there is no target to fill.
template <class T> std::string Converted(const Value& from, bool required = false) {
    return Outcome([&] {
        return Show(MessagePack::Global().Registry().Lookup(TypeOf<T>)->FromObjectUntyped(from, {}, required));
    });
}
template <class T> std::string Read(std::string_view hex, bool required = false) {
    std::string bytes = Bytes(hex);
    Unpacker unpacker(bytes);
    return Outcome(
        [&] { return Show(MessagePack::Global().Registry().Lookup(TypeOf<T>)->ReadUntyped(unpacker, {}, required)); });
}
std::string Written(const Value& value) { return Hex(MessagePack::Global().Write(value)); }
template <class T> std::shared_ptr<std::vector<T>> ArrayOf(std::initializer_list<T> elements) {
    return std::make_shared<std::vector<T>>(elements);
}
}

TEST(Primitives, AreReadAsTheTypeThatIsAskedFor) {
    EXPECT_EQ(Written(U'A'), "41");
    EXPECT_EQ(Read<char32_t>("41"), "A");
    // 0x00011170 is 70000, above the 65535 that a character may have here, and the error is that
    // of a ushort.
    EXPECT_EQ(Read<char32_t>("CE 00 01 11 70"), "MessagePackException: 70000 out of range for ushort");
    // A character of more than 16 bits would not be read again.
    EXPECT_EQ(Outcome([] { Written(U'\U0001F600'); }), "OverflowError: Can't convert uint32 to uint16");
    // The bytes don't tell which type they were written from: an int of 5 can be read as a byte,
    // while 300 can't.
    EXPECT_EQ(Read<std::uint8_t>(Written(5)), "5");
    EXPECT_EQ(Read<std::uint8_t>(Written(300)), "MessagePackException: 300 out of range for byte");
    EXPECT_EQ(Read<bool>("C3"), "True");

    // Nil becomes the default of a number unless a value is required. A string is null in both
    // cases.
    EXPECT_EQ(Read<int>("C0"), "0");
    EXPECT_EQ(Read<int>("C0", true), "MessagePackException: Expected int but got nil value");
    for (bool required : {false, true}) EXPECT_EQ(Read<std::string>("C0", required), "null");
    EXPECT_EQ(Read<DateTime>("C0"), "0001-01-01T00:00:00.0000000");
    Unpacker ended("\x90");
    // The array has no elements, so the read below finds nothing left. It gives 0, neither the
    // passed 7 nor an exception.
    ended.ReadArrayBegin();
    EXPECT_EQ(MessagePack::Global().Lookup<int>()->Read(ended, 7, false), 0) << "behind the last element";
}

TEST(Primitives, AreMadeFromAnyValueThatFits) {
    const std::string noNumber = "InvalidCastError: Can't convert List to int32";
    // Halves go to the even neighbour, so 2.5 becomes 2 but 3.5 becomes 4.
    EXPECT_EQ(Converted<int>(2.5), "2");
    EXPECT_EQ(Converted<int>(3.5), "4");
    EXPECT_EQ(Converted<int>(-2.5), "-2");
    EXPECT_EQ(Converted<int>(" +42 "), "42");
    EXPECT_EQ(Converted<int>("many"), "FormatError: Can't convert string to int32");
    EXPECT_EQ(Converted<int>(true), "1");
    EXPECT_EQ(Converted<int>(Data::Arr()), noNumber);
    EXPECT_EQ(Converted<std::uint8_t>(300), "OverflowError: Can't convert int32 to uint8");
    EXPECT_EQ(Converted<bool>("TRUE"), "True");
    // A double too large for a float becomes infinity, whereas integers out of range throw.
    EXPECT_TRUE(std::isinf(MessagePack::Global().FromObjectAs<float>(1e300)));
    EXPECT_EQ(Converted<std::string>(true), "'True'");
    EXPECT_EQ(Converted<std::string>(Data::Obj("a", Data::Arr(1, true))), R"('{"a":[1,true]}')");
    for (bool required : {false, true}) EXPECT_EQ(Converted<std::string>(nullptr, required), "null");

    // One character is counted after decoding, so these two bytes of UTF-8 are fine.
    EXPECT_EQ(Converted<char32_t>("\xC3\xA9"), "\xC3\xA9");
    EXPECT_EQ(Converted<char32_t>(65), "A");
    // No character, two characters, and one character that needs more than 16 bits.
    for (const char* text : {"", "ab", "\xF0\x9F\x98\x80"})
        EXPECT_EQ(Converted<char32_t>(text), "FormatError: Can't convert string to char") << text;
    EXPECT_EQ(Converted<char32_t>(65536), "OverflowError: Can't convert int32 to char");
    EXPECT_EQ(Converted<char32_t>(true), "InvalidCastError: Can't convert bool to char");

    // Blanks around the text are ignored and a time without an offset counts as UTC.
    EXPECT_EQ(Converted<DateTime>(" 2024-02-29 07:05:00.5 "), "2024-02-29T07:05:00.5000000Z");
    // The offset is taken off to get UTC: 07:05 plus 3:30 is 10:35.
    EXPECT_EQ(Converted<DateTime>("2024-02-29T07:05:00-03:30"), "2024-02-29T10:35:00.0000000Z");
    EXPECT_EQ(Converted<DateTime>("2023-02-29"), "FormatError: Can't convert string to DateTime");
    EXPECT_EQ(Converted<DateTime>(5), "InvalidCastError: Can't convert int32 to DateTime");
    // Both calls give the first moment of the calendar; the flag decides only whether it is marked
    // as UTC by the Z.
    EXPECT_EQ(Converted<DateTime>(nullptr), "0001-01-01T00:00:00.0000000");
    EXPECT_EQ(Converted<DateTime>(nullptr, true), "0001-01-01T00:00:00.0000000Z");
}

TEST(Primitives, ArraysAreFilledInPlaceIfTheLengthFits) {
    MessagePack messagePack;
    EXPECT_EQ(Written(ToValue(ArrayOf<std::uint8_t>({1, 2, 255}))), "93 01 02 CC FF");
    EXPECT_EQ(Written(ToValue(ArrayOf<std::string>({"a", ""}))), "92 A1 61 A0");
    auto array = ArrayOf({7, 8, 9});
    // Getting the same pointer back proves that the three elements went into the existing list.
    EXPECT_EQ(messagePack.ReadAs("\x93\1\2\3", array), array);
    EXPECT_EQ(*array, std::vector({1, 2, 3}));
    EXPECT_EQ(messagePack.FromObjectAs(Data::Arr("4", 5.0, nullptr), array), array);
    EXPECT_EQ(*array, std::vector({4, 5, 0}));
    // Two elements don't fit a list of three, so a new list is returned and the old one keeps its
    // length.
    EXPECT_EQ(*messagePack.ReadAs("\x92\1\2", array), std::vector({1, 2}));
    EXPECT_EQ(array->size(), 3u);

    auto with = messagePack.Lookup<std::shared_ptr<std::vector<int>>>();
    MessagePackBufferPacker packer;
    with->Write(packer, nullptr, false);
    // The exception must come before anything is written, since the packer may hold only the nil
    // of the call above.
    EXPECT_EQ(Outcome([&] { with->Write(packer, nullptr, true); }), "MessagePackException: Attempted to write null");
    EXPECT_EQ(packer.ToByteArray(), "\xC0");
    EXPECT_EQ(Outcome([&] { with->FromObject(Data::Obj(), nullptr, false); }),
              "MessagePackException: Expected List<object>, got Dictionary");
}
