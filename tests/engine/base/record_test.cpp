/*
 * Checks how records are read from JSON, written back, compared and copied. A record names its
 * fields in Describe; from that come the kinds that ReadValue, WriteValue, CopyValue and
 * EqualValues work with, given only an address. One large record has fields of many kinds, and the
 * tests pass it through reading, merging and faulty input while a log listener collects the
 * complaints. References to objects and assets go to a separate resolver, which may fill them in
 * after reading.
 */
#include "engine/base/record.h"
#include "engine/scene/component.h"
#include "engine/scene/resources.h"
#include "tests/engine/base/log_lines.h"
#include <cmath>
#include <limits>

using namespace engine;

namespace {

ENGINE_ENUM(Mood, None = -1, Glad, Sad)
enum class Tiny : std::uint8_t {};
// Gives an enum without enumerators its names by hand. A number carries over to its name and the
// rest count on, so "A" is 0 and "B" is 200.
constexpr const char* NamesOf(Tiny) { return "A, B = 200"; }

struct Price {
    int Amount = 1;
    std::string Currency = "coins";
    void Describe(Fields& fields) { ENGINE_FIELDS(Amount, Currency); }
    bool operator==(const Price&) const = default;
};

// Its fields have no initial value of their own.
struct Bare {
    // A constructor with an empty body leaves Count unset even after Bare{}, unlike BareToo, which
    // has no constructor and is zeroed by {}.
    Bare() {}
    int Count;
    void Describe(Fields& fields) { ENGINE_FIELDS(Count); }
};
struct BareToo {
    int Count;
    float Share;
    void Describe(Fields& fields) { ENGINE_FIELDS(Count, Share); }
};

// A field added here has to be named in Describe too, or it is neither read, written nor compared.
// The initial values matter as well: they are what remains when data doesn't fit.
struct Everything {
    bool Flag = false;
    std::int8_t Small = 0;
    std::uint16_t Port = 0;
    std::int64_t Big = 0;
    std::uint64_t Huge = 0;
    float Single = 0;
    double Double = 0;
    std::string Name;
    Mood Feeling = Mood::Glad;
    Tiny Letter{};
    engine::Vector2 Flat;
    engine::Vector3 Place;
    engine::Quaternion Turn;
    engine::Color Tint;
    engine::Rect Area;
    engine::Bounds Room;
    engine::Curve Path;
    Price Cost;
    std::optional<Price> Offer;
    std::optional<int> Limit;
    std::vector<Price> Prices;
    std::vector<std::vector<int>> Rows;
    std::vector<bool> Bits;
    OrderedMap<Price> Shops;
    Argument Value;
    void Describe(Fields& fields) {
        ENGINE_FIELDS(Flag, Small, Port, Big, Huge, Single, Double, Name, Feeling, Letter, Flat, Place, Turn, Tint,
                      Area, Room, Path, Cost, Offer, Limit, Prices, Rows, Bits, Shops, Value);
    }
};

// Uses limits and short forms on purpose: the ends of the integer ranges, two numbers for a
// three-part center, a color without alpha, curve keys of two and four numbers, and a key the
// record doesn't have.
const char* const Full = R"({
    "Flag": true, "Small": -128, "Port": 65535, "Big": -9223372036854775808, "Huge": 18446744073709551615, "Single": 0.1, "Double": 1e-300,
    "Name": "a \"b\"\n\u0001é", "Feeling": "None", "Letter": "B", "Flat": [1, 2], "Place": [1, 2, 3], "Turn": {"x": 1, "w": 0}, "Tint": [0, 0.5, 1],
    "Area": [1, 2, 3, 4], "Room": {"center": [1, 1], "size": [2, 2, 2]}, "Path": {"keys": [[0, 0], [2, 4], [3, 0, 1, 2]], "after": "PingPong"},
    "Cost": {"Amount": 5}, "Offer": {"Amount": 6}, "Limit": 7, "Prices": [{"Amount": 8}, {"Currency": "gems"}], "Rows": [[1, 2], [], [3]],
    "Bits": [true, false, true], "Shops": {"zoo": {"Amount": 9}, "bar": {}}, "Value": 2.0, "Unknown": {"a": []}
})";

void Read(Everything& record, std::string_view json) { ReadOver(record, Json::Parse(json, "a.json"), "a.json"); }
}

TEST(Record, ReadsEveryKindAndWritesWhatReadsBackEqual) {
    LogLines log;
    Everything record;
    Read(record, Full);
    // The key "Unknown" causes no complaint here; that takes UnknownKeys::Report.
    EXPECT_EQ(log.Take(), std::vector<std::string>());
    EXPECT_EQ(record.Small, -128);
    EXPECT_EQ(record.Port, 65535);
    EXPECT_EQ(record.Big, INT64_MIN);
    EXPECT_EQ(record.Huge, UINT64_MAX);
    EXPECT_EQ(record.Feeling, Mood::None);
    EXPECT_EQ(int(record.Letter), 200);
    // The parts of Turn that aren't given keep 0, but w is given as 0 so that it doesn't keep its
    // own initial value.
    EXPECT_EQ(record.Turn, (Quaternion{1, 0, 0, 0}));
    // Three numbers are enough for a color, and alpha then stays 1.
    EXPECT_EQ(record.Tint, (Color{0, 0.5f, 1, 1}));
    EXPECT_EQ(record.Room.center, Vector3(1, 1, 0));
    EXPECT_EQ(record.Path.At(1), 2) << "keys without tangents are joined by straight lines";
    EXPECT_EQ(record.Path.After, CurveEnd::PingPong);
    // The offer was empty before, so it starts as a default Price and only its Amount comes from
    // the data.
    EXPECT_EQ(record.Offer->Currency, "coins");
    EXPECT_EQ(record.Prices[1], (Price{1, "gems"}));
    EXPECT_EQ(record.Shops.begin()->first, "zoo") << "in the order written";
    // 2.0 is kept as a float because of how it is written, although its value is whole.
    EXPECT_EQ(record.Value.which, Argument::Float);

    // JSON has no number for infinity, so the writer must choose a form that the reader turns back
    // into the same value.
    record.Double = -std::numeric_limits<double>::infinity();
    // With an indent of 0 everything stands on one line, so a line break inside a text must be
    // written as an escape.
    for (int indent : {0, 4}) {
        std::string text;
        WriteValue(text, &record, KindOf<Everything>::kind, indent);
        Everything back;
        Read(back, text);
        EXPECT_EQ(log.Take(), std::vector<std::string>());
        EXPECT_TRUE(EqualValues(&back, &record, KindOf<Everything>::kind)) << text;
        EXPECT_EQ(indent == 0, text.find('\n') == text.npos);
    }
}

// They are zero, and the compiler doesn't warn of them.
TEST(Record, FieldsWithoutAnInitialValueAreZero) {
    // Share isn't in the data, so its 0 comes from how ReadRecord makes the record.
    EXPECT_EQ(ReadRecord<BareToo>(Json::Parse(R"({"Count": 3})", "a.json"), "a.json").Share, 0);
    EXPECT_EQ(FieldsOf(KindOf<Bare>::kind).size(), 1u);
}

TEST(Record, MergesOverWhatIsThere) {
    Everything record;
    Read(record, Full);
    Read(
        record,
        R"({"Cost": {"Currency": "gems"}, "Offer": {"Currency": "gems"}, "Prices": [{"Amount": 3}], "Shops": {"bar": {"Amount": 2}, "new": {}},
                     "Limit": null, "Name": null, "Small": null, "flag": false})");
    // Amount was 5 from the first reading and stays, since the second names only Currency. A
    // present optional record is merged in the same way.
    EXPECT_EQ(record.Cost, (Price{5, "gems"}));
    EXPECT_EQ(*record.Offer, (Price{6, "gems"}));
    EXPECT_EQ(record.Prices, (std::vector<Price>{{3, "coins"}})) << "lists are replaced whole";
    // Maps merge by name: zoo isn't mentioned and stays, bar changes its amount, and new is added
    // at the end.
    EXPECT_EQ(record.Shops, (OrderedMap<Price>{{"zoo", {9}}, {"bar", {2}}, {"new", {}}}));
    // What null does depends on the kind: it empties an optional or a text but leaves a number as
    // it was.
    EXPECT_EQ(record.Limit, std::nullopt);
    EXPECT_EQ(record.Name, "");
    EXPECT_EQ(record.Small, -128);
    EXPECT_TRUE(record.Flag) << "names match exactly";
}

TEST(Record, KeepsValuesThatDataDoesNotFitAndSaysSo) {
    // Integer limits are tried one step outside: -128 to 127 fit 8 bits, so 128 and -129 are
    // refused. An enum may also be given as a number, which is why 256 is judged by its size.
    const std::pair<const char*, const char*> cases[] = {
        {R"("Flag": 1)", "true or false"},
        {R"("Small": 128)", "a whole number that fits 8 bits"},
        {R"("Small": -129)", "a whole number that fits 8 bits"},
        {R"("Small": 1.5)", "a whole number that fits 8 bits"},
        {R"("Small": 1e99)", "a whole number that fits 8 bits"},
        {R"("Port": -1)", "a whole number that fits 16 bits without a sign"},
        {R"("Big": 9223372036854775808)", "a whole number that fits 64 bits"},
        {R"("Huge": 18446744073709551616)", "a whole number that fits 64 bits without a sign"},
        {R"("Single": 1e39)", "a smaller number"},
        {R"("Single": "1")", "a number"},
        {R"("Name": 5)", "a text in quotes"},
        {R"("Feeling": "glad")", "one of None = -1, Glad, Sad"},
        {R"("Letter": 256)", "a whole number that fits 8 bits without a sign"},
        {R"("Place": [1])", "a list of 3 numbers"},
        {R"("Tint": [1, 2, 3, 4, 5])", "a list of 4 numbers"},
        {R"("Path": [[1, 0], [0, 0]])", "a key that is later than the one before"},
        {R"("Path": [[1, 0, 0]])", "a key, as [time, value] or [time, value, tangent in, tangent out]"},
        {R"("Limit": "x")", "a whole number that fits 32 bits"},
        {R"("Prices": {})", "a list in [ ]"},
        {R"("Cost": [])", "a record in { }"},
        {R"("Shops": [])", "names with values in { }"},
        {R"("Value": [])", "true, false, a number, a text or {\"object\": a path}"},
    };
    LogLines log;
    const Everything fresh;
    for (auto& [field, expected] : cases) {
        Everything record;
        Read(record, "{\n" + std::string(field) + "}");
        EXPECT_EQ(log.Take(), std::vector<std::string>{"a.json:2: expected " + std::string(expected)});
        // A refused value leaves the whole record equal to a fresh one, with nothing half read.
        EXPECT_TRUE(EqualValues(&record, &fresh, KindOf<Everything>::kind)) << field;
    }

    Everything record;
    auto json = Json::Parse(R"({"Cost": {"Amont": 1}, "Feeling": "sAD"})", "a.json");
    // Reports keys the record doesn't have and ignores case, so "sAD" is taken as Sad. With the
    // default settings "glad" was refused above.
    ReadValue(&record, KindOf<Everything>::kind, json, "a.json", UnknownKeys::Report, nullptr, Case::Ignored);
    EXPECT_EQ(log.Take(), std::vector<std::string>{"a.json:1: expected one of the record's fields, not 'Amont'"});
    EXPECT_EQ(record.Feeling, Mood::Sad);
}

TEST(Record, CopiesAreTheirOwn) {
    Everything record, copy;
    Read(record, Full);
    // Fills the target with more prices and another shop first, so that a copy which merged or
    // left surplus items behind would not be equal.
    Read(copy, R"({"Prices": [{}, {}, {}], "Shops": {"old": {}}, "Limit": 1, "Bits": [true]})");
    CopyValue(&copy, &record, KindOf<Everything>::kind);
    EXPECT_TRUE(EqualValues(&copy, &record, KindOf<Everything>::kind));
    // Changes the source after copying; the copy keeps 8, so the two share no list memory.
    record.Prices[0].Amount = 100;
    EXPECT_EQ(copy.Prices[0].Amount, 8);
    EXPECT_FALSE(EqualValues(&copy, &record, KindOf<Everything>::kind));
}

namespace {
// Holds references in three ways: a list of weak ones to scene objects, a shared asset, and an
// argument that may name an object.
struct Links {
    std::vector<Ref<SceneObject>> Objects;
    std::shared_ptr<engine::Text> Words;
    Argument Given;
    void Describe(Fields& fields) { ENGINE_FIELDS(Objects, Words, Given); }
};

// Remembers where references are to be put, and puts them there when all has been read.
struct Later : References {
    // Keeps the address of the reference itself, to be filled in later. The record must not move,
    // nor its lists grow, until that is done.
    void Read(void* reference, const Kind& kind, const Json& from, std::string_view) override {
        waiting.push_back({reference, &kind, from.text});
    }
    void Write(std::string& json, const void* reference, const Kind& kind) override {
        json += kind.Target(reference) ? "\"there\"" : "null";
    }
    struct One {
        void* reference;
        const Kind* kind;
        std::string path;
    };
    std::vector<One> waiting;
};
}

TEST(Record, HandsReferencesToWhoKnowsThem) {
    auto text = std::make_shared<engine::Text>();
    // Refer takes the address of the shared pointer without its type, so the asset is passed as a
    // pointer to the base class Asset and not to Text.
    std::shared_ptr<Asset> asset = text, other = std::make_shared<SharedCurve>();
    Links links;
    Later later;
    auto json = Json::Parse(R"({"Objects": ["a", "b", "c"], "Words": "d", "Given": {"object": "e"}})", "a.json");
    ReadValue(&links, KindOf<Links>::kind, json, "a.json", UnknownKeys::Report, &later);
    // Three objects, the asset and the object in the argument make five.
    ASSERT_EQ(later.waiting.size(), 5u);
    std::string paths;
    for (auto& one : later.waiting) {
        paths += one.path;
        bool isAsset = one.kind->group == Kind::Asset;
        // Null is accepted for the objects and clears the reference; the asset gets its real
        // target.
        EXPECT_TRUE(one.kind->Refer(one.reference, isAsset ? &asset : nullptr));
        if (isAsset) {
            // The refused asset must leave the earlier one in place, which the check of Words
            // below confirms.
            EXPECT_FALSE(one.kind->Refer(one.reference, &other)) << "of another class";
        }
    }
    EXPECT_EQ(paths, "abcde");
    EXPECT_EQ(links.Words, text);
    // The argument stays an object argument even though the object it was given is none.
    EXPECT_EQ(links.Given.which, Argument::Object);

    Links copy;
    CopyValue(&copy, &links, KindOf<Links>::kind);
    // The holders are text, asset, links.Words and copy.Words, so copying a record shares its
    // assets and doesn't duplicate them.
    EXPECT_EQ(text.use_count(), 4) << "here, as an asset, in both records";
    std::string written;
    WriteValue(written, &copy, KindOf<Links>::kind, 0, &later);
    EXPECT_EQ(written, R"({"Objects":[null,null,null],"Words":"there","Given":{"object":null}})");
}
