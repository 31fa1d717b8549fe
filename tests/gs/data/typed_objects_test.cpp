/*
 * Checks that C++ objects whose members are described by name can be written as MessagePack bytes
 * and made again from bytes or from a data tree. Objects are mostly compared by writing them
 * again, so a member that is lost or changed shows up in the bytes. The remaining tests fix what
 * missing members do, what errors say, and how options, lists of members and a class's own methods
 * change the result. Custom takes its description from a static function that a test must set
 * before the class is used.
 */
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "tests/gs/data/garden.h"
#include "tests/gs/data/msgpack_support.h"
#include "tests/gs/data/tree_generator.h"
#include <nlohmann/json.hpp>

using namespace gs::data;
using namespace gs::data::msgpack;
using tests::Colour;
using tests::Garden;
using tests::Pond;

namespace {
using GardenRef = std::shared_ptr<Garden>;
using PondRef = std::shared_ptr<Pond>;

// Has to agree with SampleText member by member, so a change here needs one there. Snails and size
// are not set and show that the values from the constructor are written too.
GardenRef Sample() {
    auto garden = std::make_shared<Garden>();
    garden->name = "Hill\xC3\xA9";
    // Counted in steps of 100 nanoseconds from the year 1, which is why the text has seven digits
    // behind the second.
    garden->opened = {638'448'231'001'234'567, DateTime::Utc};
    garden->isOpen = false;
    // Above the largest int64, so it would come back negative or fail if it went through a signed
    // number.
    garden->seeds = UINT64_MAX;
    garden->sign = U'\u00E9';
    garden->colour = Colour::Blue;
    garden->beds = {1, -200, 70'000};
    garden->lamps = {true, false};
    garden->flowers = {Colour::Red, Colour::Blue};
    garden->puddles = {{0.25, {}}, {2, {"Finn"}}};
    // Two rows of three zeros. The 9 goes into the last place, so mixing up rows and columns would
    // show in the text.
    garden->lawn = Array<std::int16_t, 2>({2, 3});
    garden->lawn.At({1, 2}) = 9;
    garden->tools = {{"spade", 2}, {"Rake", 1}};
    garden->rented = {{"far", std::make_shared<Pond>(Pond{3, {"Goldie"}})}};
    garden->pond = {4.5, {"Bubbles"}};
    // A garden with nothing set covers the defaults of the members. Its own neighbour is null,
    // which ends the nesting.
    garden->neighbour = std::make_shared<Garden>();
    garden->notes = Data::Obj("visits", Data::Arr(1, "two"));
    return garden;
}

constexpr const char* SampleText = R"({
    "name": "Hillé", "opened": "2024-02-29T17:05:00.1234567Z", "isOpen": false, "snails": -5,
    "seeds": 18446744073709551615, "size": 0.5, "sign": 233, "colour": 2, "beds": [1, -200, 70000],
    "lamps": [true, false], "flowers": [0, 2], "puddles": [{"depth": 0.25, "fish": []}, {"depth": 2.0, "fish": ["Finn"]}],
    "lawn": [[0, 0, 0], [0, 0, 9]], "tools": {"Rake": 1, "spade": 2}, "rented": {"far": {"depth": 3.0, "fish": ["Goldie"]}},
    "pond": {"depth": 4.5, "fish": ["Bubbles"]}, "notes": {"visits": [1, "two"]},
    "neighbour": {
        "name": "Home", "opened": "0001-01-01T00:00:00.0000000Z", "isOpen": true, "snails": -5, "seeds": 7, "size": 0.5,
        "sign": 35, "colour": 1, "beds": [], "lamps": [], "flowers": [], "puddles": [], "lawn": [], "tools": {},
        "rented": {}, "pond": {"depth": 1.5, "fish": []}, "notes": null, "neighbour": null
    }
})";

// A small class whose members are given by a function, so that each test can name them in its own way.
struct Custom {
    int number = 1;
    std::string text = "old";
    PondRef pond;
    Value any = "any";
    // Shared by every Custom and null at first. Describe calls it without a check, so a test has
    // to set it before a Custom is written or read.
    inline static void (*describe)(Custom&, Members&) = nullptr;
    void Describe(Members& members) { describe(*this, members); }
};
using CustomRef = std::shared_ptr<Custom>;

// Writes and reads itself as one number.
struct Bell : IMessagePackable {
    int rings = 0;
    // Writes a bare number instead of a map with names. ReadFrom has to expect just that, while
    // FromObject looks for a dictionary with "rings".
    void WriteTo(Packer& packer) const override { packer.Write(rings); }
    void ReadFrom(Unpacker& unpacker) override { rings = unpacker.ReadInt(); }
    void FromObject(const Value& from) override { rings = Data::Get<int>(from, "rings"); }
};
using BellRef = std::shared_ptr<Bell>;

// Implements nothing of its interface and so remains abstract: it can be named as a type, but no
// object of it can be made.
struct Instrument : IMessagePackable {};

// Has a description of its members like an ordinary class, but is abstract because of Height.
struct Plant {
    virtual ~Plant() = default;
    virtual int Height() = 0;
    void Describe(Members&) {}
};
}
// The specializations stand outside the unnamed namespace, because a template of gs::data can't be
// specialized within an unrelated namespace.
template <> inline constexpr Type gs::data::TypeOf<CustomRef> = ClassType<Custom>("tests.Custom");
template <> inline constexpr Type gs::data::TypeOf<BellRef> = ClassType<Bell>("tests.Bell");
template <>
inline constexpr Type gs::data::TypeOf<std::shared_ptr<Instrument>> = ClassType<Instrument>("tests.Instrument");
template <> inline constexpr Type gs::data::TypeOf<std::shared_ptr<Plant>> = ClassType<Plant>("tests.Plant");

TEST(TypedObjects, AGardenComesBackFromBytesAndFromATree) {
    MessagePack messagePack;
    std::string bytes = messagePack.Write(ToValue(Sample()));
    // Reads the bytes into a new garden and writes that again. Equal bytes mean that nothing was
    // lost, without the need for a comparison of gardens.
    EXPECT_EQ(messagePack.Write(ToValue(messagePack.ReadAs<GardenRef>(bytes))), bytes);
    Value tree = JSON::Parse(SampleText);
    EXPECT_EQ(messagePack.Write(ToValue(messagePack.FromObjectAs<GardenRef>(tree))), bytes);

    // Another library writes and reads the same.
    auto other = nlohmann::json::parse(SampleText);
    EXPECT_EQ(nlohmann::json::from_msgpack(bytes), other);
    std::string otherBytes;
    nlohmann::json::to_msgpack(other, otherBytes);
    // The other library sorts the names in its maps, so its bytes can be arranged differently.
    // Reading them into a garden and writing that brings both to the same form.
    EXPECT_EQ(messagePack.Write(ToValue(messagePack.ReadAs<GardenRef>(otherBytes))), bytes);
}

TEST(TypedObjects, WhatADocumentLacksKeepsItsValue) {
    MessagePack messagePack;
    for (bool isTree : {false, true}) {
        // Runs the same tree once directly and once by way of bytes, so both ways must treat
        // missing and null members alike. Without a second argument a new garden is made.
        auto read = [&](const Value& tree, const GardenRef& to = nullptr) {
            return isTree ? messagePack.FromObjectAs(tree, to) : messagePack.ReadAs(messagePack.Write(tree), to);
        };
        // The null leaves the name at its default but sets the number to 0. Seeds are absent and
        // keep their 7, and the unknown "swing" is passed over.
        auto garden = read(Data::Obj("name", nullptr, "snails", nullptr, "pond", Data::Obj("depth", 2), "swing", 1));
        EXPECT_EQ(garden->name, "Home");
        EXPECT_EQ(garden->snails, 0) << "a number has no other way to be nothing";
        EXPECT_EQ(garden->seeds, 7u);
        EXPECT_EQ(garden->pond.depth, 2);

        // An object that is given is filled, and so is what lies in it. Its lists are emptied first.
        auto sample = Sample();
        // Comparing the pointers shows that the given garden itself is returned and not a new one.
        EXPECT_EQ(read(Data::Obj("pond", Data::Obj("depth", 9), "puddles", Data::Arr(Data::Obj())), sample), sample);
        EXPECT_EQ(sample->pond.depth, 9);
        // The tree gives the pond a depth only, so the fish that was there stays.
        EXPECT_EQ(sample->pond.fish.size(), 1u);
        ASSERT_EQ(sample->puddles.size(), 1u);
        // The new puddle has the default depth and not the 0.25 of the puddle that was first
        // before, so the elements are made anew and not filled in place.
        EXPECT_EQ(sample->puddles[0].depth, 1.5);
    }
}

TEST(TypedObjects, FailuresSayWhere) {
    MessagePack messagePack;
    // Each object on the way puts its class and member in front, so a wrong depth in a pond reads
    // "Garden.pond: Pond.depth". An empty list in place of the pond fails before a member of Pond
    // is reached and names only the garden.
    std::pair<const char*, const char*> cases[] = {
        {"{pond:{depth:'deep'}}",
         "MessagePackException: Garden.pond: Pond.depth: Expected double but got byte[] or string value"},
        {"{pond:[]}", "MessagePackException: Garden.pond: Expected map but got array value"},
        {"{colour:256}", "MessagePackException: Garden.colour: 256 out of range for Colour"},
        {"{snails:300}", "MessagePackException: Garden.snails: 300 out of range for sbyte"},
        {"{sign:70000}", "MessagePackException: Garden.sign: 70000 out of range for ushort"},
        {"{opened:'soon'}", "FormatError: Can't convert string to DateTime"},
    };
    for (auto& [tree, failure] : cases) {
        std::string bytes = messagePack.Write(JSON::LaxParse(tree));
        EXPECT_EQ(Outcome([&] { messagePack.ReadAs<GardenRef>(bytes); }), failure);
    }
    EXPECT_EQ(Outcome([&] { messagePack.FromObjectAs<GardenRef>(JSON::LaxParse("{pond:{fish:{}}}")); }),
              "MessagePackException: Garden.pond: Pond.fish: Expected List<object>, got Dictionary");
    EXPECT_EQ(Outcome([&] { messagePack.FromObject(Data::Arr(), TypeOf<GardenRef>); }),
              "MessagePackException: Expected Dictionary<string, object>, got List");

    Dictionary endless = Data::Obj();
    // The dictionary contains itself, so following "neighbour" would never end. The failure must
    // be a normal error and not an exhausted stack.
    endless.Set("neighbour", endless);
    EXPECT_THROW(messagePack.FromObjectAs<GardenRef>(endless), DataError);
    // Takes the ring apart, so that the dictionary doesn't go on holding itself.
    endless.Remove("neighbour");

    using Numbered = std::shared_ptr<std::map<int, std::string>>;
    EXPECT_EQ(Outcome([&] { messagePack.Lookup<Numbered>(); }),
              "TemplateBuildException: The keys of a dictionary must be texts, not int32: Dictionary<int32, string>");
    EXPECT_EQ(Outcome([&] { messagePack.Registry().Lookup(TypeOf<std::shared_ptr<Plant>>); }),
              "TemplateBuildException: Cannot build template for abstract class: Plant");
    // Bell writes itself and describes no members, so there is nothing from which a template could
    // be built for it.
    EXPECT_EQ(Outcome([&] { messagePack.Registry().Register(TypeOf<BellRef>); }),
              "TemplateBuildException: Cannot build template for a class without registered members: Bell");
    EXPECT_EQ(Outcome([&] { messagePack.ReadAs<std::shared_ptr<Instrument>>("\x01"); }),
              "MessagePackException: Cannot make an object of an abstract class");
    // A template is found for lists of Pond and is then given a list of Colour. WriteUntyped takes
    // a plain Value, so only a check at run time can notice the difference.
    auto ponds = messagePack.Registry().Lookup(TypeOf<std::shared_ptr<std::vector<Pond>>>);
    MessagePackBufferPacker packer;
    EXPECT_EQ(Outcome([&] { ponds->WriteUntyped(packer, ToValue(std::make_shared<std::vector<Colour>>()), true); }),
              "MessagePackException: List type List<Colour> is not compatible with Template type: List<Pond>");
}

TEST(TypedObjects, MembersHaveOptionsAndTemplatesOfTheirOwn) {
    // Gives the bytes as hexadecimal text or the error in words. The description has to be set
    // before writing, and a new MessagePack each time means that no template from an earlier
    // description can be reused.
    auto written = [](void (*describe)(Custom&, Members&), const CustomRef& custom = std::make_shared<Custom>()) {
        Custom::describe = describe;
        return Outcome([&] { return Hex(MessagePack().Write(ToValue(custom))); });
    };
    using enum MemberOption;
    // The ignored text is missing, and the others are sorted by name and not by the order of the
    // calls: 82 opens a map of two, then come "A" with C0 for null and "b" with 1.
    EXPECT_EQ(written([](Custom& custom, Members& members) {
                  members("text", custom.text, IGNORE);
                  members("b", custom.number);
                  members("A", custom.pond);
              }),
              "82 A1 41 C0 A1 62 01");
    // The option set on the members applies to a member that names none itself. The only one is
    // ignored, which leaves 80, an empty map.
    EXPECT_EQ(written([](Custom& custom, Members& members) {
                  members.Option = IGNORE;
                  members("text", custom.text);
              }),
              "80");
    EXPECT_EQ(written([](Custom& custom, Members& members) { members("pond", custom.pond, NOTNULLABLE); }),
              "MessagePackException: pond cannot be null by [NotNullable]");
    // A name may appear only once, even for different members, and this is noticed when the
    // template is built.
    EXPECT_EQ(written([](Custom& custom, Members& members) {
                  members("a", custom.pond);
                  members("a", custom.number);
              }),
              "TemplateBuildException: Duplicate member name in class: Custom.a");
    // Any value at all needs a template of its own.
    EXPECT_EQ(written([](Custom& custom, Members& members) {
                  members("a", custom.any, DEFAULT, std::make_shared<JSONValueTemplate>());
              }),
              "81 A1 61 A3 61 6E 79");
    // Compares the beginning of the message only, so the advice that follows can be reworded
    // without breaking the test.
    EXPECT_EQ(written([](Custom& custom, Members& members) { members("a", custom.any); }).substr(0, 63),
              "MessagePackException: Cannot find template for type: object. Tr");
    // Such a template may read what the member can't hold.
    Custom::describe = [](Custom& custom, Members& members) {
        members("text", custom.text, DEFAULT, std::make_shared<JSONValueTemplate>());
    };
    // The bytes are a map of one with the name "text" and the number 5. The template reads the
    // number without complaint, and the failure comes when it is to be put into a string.
    EXPECT_EQ(Outcome([] { MessagePack().ReadAs<CustomRef>("\x81\xA4text\x05"); }),
              "MessagePackException: Custom.text: Expected string, got int32");
}

TEST(TypedObjects, AListOfMembersReplacesThoseOfTheClass) {
    Custom::describe = [](Custom& custom, Members& members) {
        members("number", custom.number);
        members("text", custom.text);
        members("pond", custom.pond);
    };
    MemberList list;
    // Put sets the entry at a position, and a position may lie behind the end. "number" takes
    // position 0 from "pond" and position 1 stays empty, so with the two added entries the list
    // has five.
    list.Put(2, "text", MemberOption::NOTNULLABLE);
    list.Put(0, "pond");
    list.Put(0, "number");
    list.Add("unknown");
    list.Add("pond", MemberOption::IGNORE);
    EXPECT_EQ(list.GetList().size(), 5u);
    MessagePack messagePack;
    messagePack.Registry().Register(TypeOf<CustomRef>, &list);
    // A name that the class doesn't have is passed over and the pond is ignored, so a map of
    // number and text remains, in the order of the list.
    EXPECT_EQ(Hex(messagePack.Write(ToValue(std::make_shared<Custom>()))),
              "82 A6 6E 75 6D 62 65 72 01 A4 74 65 78 74 A3 6F 6C 64");
    // Adding the same name twice is accepted by the list itself. It is refused only when the list
    // is registered for a class.
    list.Add("text");
    EXPECT_THROW(messagePack.Registry().Register(TypeOf<CustomRef>, &list), gs::DuplicateKeyError);
    // A vector has no members that a list could name.
    EXPECT_THROW(messagePack.Registry().Register(TypeOf<std::shared_ptr<std::vector<Pond>>>, &list),
                 gs::NotSupportedError);
}

TEST(TypedObjects, AClassCanWriteItself) {
    MessagePack messagePack;
    auto bell = std::make_shared<Bell>();
    bell->rings = 5;
    // 92 opens a list of two and each bell follows as its bare number. The same object is written
    // out twice, not as a reference to the first.
    EXPECT_EQ(messagePack.Write(ToValue(std::make_shared<std::vector<BellRef>>(2, bell))), "\x92\5\5");
    // An object that is passed in is filled and returned, also for a class that reads itself.
    EXPECT_EQ(messagePack.ReadAs<BellRef>("\7", bell), bell);
    EXPECT_EQ(bell->rings, 7);
    EXPECT_EQ(messagePack.FromObjectAs<BellRef>(Data::Obj("rings", 3))->rings, 3);
    // C0 is the null of MessagePack. It gives a null pointer and isn't passed to ReadFrom, which
    // expects a number.
    EXPECT_EQ(messagePack.ReadAs<BellRef>("\xC0"), nullptr);
}

TEST(TypedObjects, TheFirstListsGiveAnArrayItsLengths) {
    MessagePack messagePack;
    using Grid = std::shared_ptr<Array<int, 2>>;
    using Cube = std::shared_ptr<Array<int, 3>>;
    // The first argument is a null pointer that only tells the type T, since a type can't be named
    // easily when calling a lambda.
    auto read = [&]<class T>(T, const char* text) {
        Value tree = JSON::Parse(text);
        auto result = [&](const T& array) {
            // Goes through the other library to turn the bytes into JSON text, then parses and
            // writes that once more to get it without spaces.
            return array ? JSON::Stringify(
                               JSON::Parse(nlohmann::json::from_msgpack(messagePack.Write(ToValue(array))).dump()))
                         : "null";
        };
        std::string fromBytes = Outcome([&] { return result(messagePack.ReadAs<T>(messagePack.Write(tree))); });
        // Reading from the tree must give the same array or the same error as reading from bytes.
        // Only the result from bytes is returned and compared with the expected text.
        EXPECT_EQ(Outcome([&] { return result(messagePack.FromObjectAs<T>(tree)); }), fromBytes) << text;
        return fromBytes;
    };
    EXPECT_EQ(read(Grid(), "[[1,2],[3,4]]"), "[[1,2],[3,4]]");
    // The first list sets the length of a row to 2. A shorter row is filled with zeros, while a
    // longer one is an error, as shown below.
    EXPECT_EQ(read(Grid(), "[[1,2],[3]]"), "[[1,2],[3,0]]");
    EXPECT_EQ(read(Grid(), "[[],[]]"), "[[],[]]");
    EXPECT_EQ(read(Grid(), "[]"), "null");
    EXPECT_EQ(read(Grid(), "[[1],[2,3]]"), "IndexOutOfRangeError: A list in an array is longer than the first one");
    // The first list is empty and can't tell the length of the innermost ones, so this comes from
    // the next list. The lengths are 3, 1 and 2, and the empty place is filled with zeros.
    EXPECT_EQ(read(Cube(), "[[],[[1,2]],[[3]]]"), "[[[0,0]],[[1,2]],[[3,0]]]");

    // Sixteen bytes ask for 8 * 10^18 elements.
    std::string bytes = Bytes("DD 00 3F FF FF DD 00 3F FF FF DD 00 3F FF FF 01");
    EXPECT_THROW(messagePack.ReadAs<Cube>(bytes), SizeLimitException);
}
