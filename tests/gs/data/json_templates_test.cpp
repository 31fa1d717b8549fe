/*
 * Drives the templates that write untyped trees as MessagePack and read them back. Values pass
 * through Written, which gives the bytes as hexadecimal text or the failure, so one comparison
 * covers both. Other tests check where null is refused, how containers that are handed in get
 * refilled, and what a copy shares with its source.
 */
#include "gs/data/data.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "tests/gs/data/msgpack_support.h"
#include "tests/gs/data/tree_generator.h"

using namespace gs::data;
using namespace gs::data::msgpack;

namespace {
enum class Phase { Day = 3 };
const JSONValueTemplate& Plain = JSONValueTemplate::Instance();

// Serves both as a foreign dictionary and as a foreign list. Next answers false at once, so a walk
// ends before its first entry, and no index is valid for At.
struct Empty : DictionaryView, ListView {
    std::size_t Count() const override { return 0; }
    const Value* Find(std::string_view) const override { return nullptr; }
    bool Next(std::size_t&, std::string_view&, const Value*&) const override { return false; }
    const Value& At(std::size_t) const override { throw gs::IndexOutOfRangeError("empty"); }
};

// The bytes that are written in hexadecimal, or the failure.
std::string Written(const Template& with, const Value& value, bool required = false) {
    return Outcome([&] {
        MessagePackBufferPacker packer;
        with.WriteUntyped(packer, value, required);
        return Hex(packer.ToByteArray());
    });
}
}
template <> inline constexpr Type gs::data::TypeOf<Phase>{"world.Phase", ValueKind::Enumeration};

TEST(JSONTemplates, WriteEveryKindInItsSmallestFormAndReadItBack) {
    struct {
        Value value;
        const char* bytes;
        Value read;
    } const cases[] = {
        {nullptr, "C0", nullptr},
        {true, "C3", true},
        {std::int64_t(5), "05", 5},
        {std::uint8_t(200), "CC C8", 200},
        {std::int8_t(-33), "D0 DF", -33},
        {std::uint16_t(200), "CC C8", 200},
        {std::int16_t(-300), "D1 FE D4", -300},
        {3'000'000'000u, "CE B2 D0 5E 00", std::int64_t(3'000'000'000)},
        {UINT64_MAX, "CF FF FF FF FF FF FF FF FF", UINT64_MAX},
        {INT64_MIN, "D3 80 00 00 00 00 00 00 00", INT64_MIN},
        {Phase::Day, "03", 3},
        {0.5f, "CA 3F 00 00 00", 0.5},
        {0.1, "CB 3F B9 99 99 99 99 99 9A", 0.1},
        {"x\xFF", "A4 78 EF BF BD", "x\uFFFD"},
        {Data::Arr(nullptr, Data::Arr()), "92 C0 90", Data::Arr(nullptr, Data::Arr())},
        {Data::Obj("a", nullptr), "81 A1 61 C0", Data::Obj("a", nullptr)},
    };
    for (auto& [value, bytes, read] : cases) {
        EXPECT_EQ(Written(Plain, value), bytes);
        Value back = MessagePack::Global().Read(Bytes(bytes), Plain);
        // Show alone would not do here, because the type of a number counts as well: 3'000'000'000
        // is beyond an int and has to come back as std::int64_t.
        EXPECT_TRUE(Identical(back, read)) << bytes << " is read as " << Show(back);
    }
}

TEST(JSONTemplates, RefuseNullsWhereAValueIsRequiredAndWhatHasNoForm) {
    JSONArrayTemplate list(Plain);
    JSONObjectTemplate sorted(Plain);
    JSONObjectTemplateRaw raw(Plain);
    const std::pair<const Template*, const char*> templates[] = {{&Plain, "JSONValueTemplate"},
                                                                 {&list, "JSONArrayTemplate"},
                                                                 {&sorted, "JSONObjectTemplate"},
                                                                 {&raw, "JSONObjectTemplateRaw"}};
    for (auto [with, name] : templates) {
        // Null is fine for all four templates as long as no value is required.
        EXPECT_EQ(Written(*with, nullptr), "C0");
        EXPECT_EQ(Written(*with, nullptr, true),
                  std::string("MessagePackException: Attempted to write null in ") + name + ".write");
    }
    // The list itself is present, but its element is written through Plain with a value still
    // required. That is why the message names JSONValueTemplate and not JSONArrayTemplate.
    EXPECT_EQ(Written(list, Data::Arr(nullptr), true),
              "MessagePackException: Attempted to write null in JSONValueTemplate.write");
    // Only at the top a value is required.
    EXPECT_EQ(Written(Plain, Data::Arr(Data::Arr(nullptr)), true), "91 91 C0");

    auto empty = std::make_shared<Empty>();
    // The same empty object is named after the view through which it was wrapped.
    const std::pair<Value, const char*> strangers[] = {{U'x', "char"},
                                                       {Decimal{5, 1}, "decimal"},
                                                       {DateTime(), "DateTime"},
                                                       {Dictionary::Of(empty), "DictionaryView"},
                                                       {List::Of(empty), "ListView"}};
    for (auto& [value, name] : strangers)
        EXPECT_EQ(Written(Plain, Data::Obj("a", Data::Arr(value))),
                  std::string("MessagePackException: Unsupported type ") + name + " in JSONValueTemplate.write");
}

TEST(JSONTemplates, FillAContainerThatIsGiven) {
    // Both containers start with old content, which must be gone afterwards: reading replaces and
    // does not merge. The caller sees the result through its own handle.
    List list = Data::Arr("old");
    Dictionary dictionary = Data::Obj("old", 1);
    MessagePack::Global().Read(Bytes("92 01 02"), Plain, list);
    MessagePack::Global().Read(Bytes("81 A1 61 91 C0"), Plain, dictionary);
    EXPECT_EQ(Show(list) + Show(dictionary), "[1, 2]{'a': [null]}");
    EXPECT_THROW(MessagePack::Global().Read(Bytes("90"), Plain, dictionary), gs::InvalidCastError);
    // The key a occurs twice. This reader refuses that instead of letting the later value win.
    EXPECT_THROW(MessagePack::Global().Read(Bytes("82 A1 61 01 A1 61 02"), Plain), gs::DuplicateKeyError);

    Value source =
        Data::Obj("b", Data::Arr("a text that is long enough to be shared", Dictionary::Of(std::make_shared<Empty>())));
    Value copy = Plain.FromObject(source, dictionary, false);
    // The answer is the dictionary that was passed in, not a new one. What the earlier read left
    // in it is gone, or the copy would differ from the source.
    EXPECT_TRUE(copy.IsSame(dictionary));
    EXPECT_TRUE(Identical(copy, source));
    const Value& from = *source.AsDictionary().Find("b");
    const Value& to = *dictionary.Find("b");
    // Inner lists are copied, so a change to the copy does not reach the source.
    EXPECT_FALSE(to.IsSame(from));
    // Foreign containers are shared, just as texts are.
    EXPECT_TRUE(to.AsList()[1].IsSame(from.AsList()[1]));
    EXPECT_EQ(to.AsList()[0].Text().data(), from.AsList()[0].Text().data());
    EXPECT_EQ(Outcome([] { JSONArrayTemplate(Plain).FromObject(5, {}, false); }),
              "MessagePackException: Expected List<object>, got int32");
    EXPECT_EQ(Outcome([] { JSONObjectTemplate(Plain).FromObject("x", {}, false); }),
              "MessagePackException: Expected Dictionary<string, object>, got string");
}
