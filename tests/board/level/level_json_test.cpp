/*
 * Pins down the exact text the JSON writer makes and what the typed readers accept. One test
 * compares a whole written object, layout included. Another runs the same JSON values through four
 * target types, using a helper that turns a JsonError into an empty optional. The last reads
 * single keys into variables that already hold a value.
 */
#include "board/level/files/level_json.h"
#include <gtest/gtest.h>

namespace {

TEST(LevelJsonTest, IsWrittenInOrder) {
    JsonWriter writer;
    writer.BeginObject();
    writer("Moves", -20);
    writer("Path", true);
    writer("Name", "a\"b");
    writer.Key("Weights");
    writer.BeginList();
    // Both 0.125 and 0.375 are exact in binary, so they are true ties and go to the even digit:
    // 0.12 and 0.38.
    for (float weight : {1.f, 0.125f, 0.375f, 0.1f}) writer.Value(Rounded(weight));
    writer.Value(0.1f);
    writer.Value(1e20);
    writer.BeginObject();
    writer.EndObject();
    writer.EndList();
    writer("Last", 0);
    writer.EndObject();
    EXPECT_EQ(writer.Text(), R"({
  "Moves": -20,
  "Path": true,
  "Name": "a\"b",
  "Weights": [
    1.0,
    0.12,
    0.38,
    0.1,
    0.1,
    1E+20,
    {}
  ],
  "Last": 0
})");
}

template <class T> std::optional<T> As(std::string_view json) {
    T value{};
    try {
        Read(engine::Json::Parse(json, "a value"), value);
    } catch (const engine::JsonError&) {
        return {};
    }
    return value;
}

TEST(LevelJsonTest, ReadersTakeNumbersOfEitherKindAndNothingElse) {
    struct Case {
        const char* json;
        std::optional<int> whole;
        std::optional<float> real;
        std::optional<bool> truth;
        std::optional<std::string> text;
    };
    // Reading -2.9 as an int cuts towards zero to -2, while 3000000000 is beyond 32 bits and
    // fails. As a text, a number keeps its spelling and null becomes empty.
    for (auto& [json, whole, real, truth, text] : {
             Case{"3", 3, 3.f, {}, "3"},
             Case{"-2.9", -2, -2.9f, {}, "-2.9"},
             Case{"3000000000", {}, 3e9f, {}, "3000000000"},
             Case{"1e300", {}, {}, {}, "1e300"},
             Case{"true", {}, {}, true, "true"},
             Case{"\"3\"", {}, {}, {}, "3"},
             Case{"null", {}, {}, {}, ""},
             Case{"[]", {}, {}, {}, {}},
             Case{"{}", {}, {}, {}, {}},
         }) {
        EXPECT_EQ(As<int>(json), whole) << json;
        EXPECT_EQ(As<float>(json), real) << json;
        EXPECT_EQ(As<bool>(json), truth) << json;
        EXPECT_EQ(As<std::string>(json), text) << json;
    }
}

TEST(LevelJsonTest, MissingKeysLeaveTheirValueAndWrongOnesNameTheirLine) {
    auto level = engine::Json::Parse("{\"Moves\": 20,\n\"World\": \"two\"}", "a level");
    int moves = 10, tier = 4, world = 0;
    EXPECT_TRUE(Read(level, "Moves", moves));
    EXPECT_FALSE(Read(level, "LocalTier", tier));
    EXPECT_EQ(moves, 20);
    EXPECT_EQ(tier, 4);
    try {
        // A key that is there with the wrong kind throws, whereas a missing one just returns
        // false.
        Read(level, "World", world);
        ADD_FAILURE() << "a text was read as a number";
    } catch (const engine::JsonError& error) {
        EXPECT_STREQ(error.what(), "line 2: expected a whole number of 32 bits");
    }
}
}
