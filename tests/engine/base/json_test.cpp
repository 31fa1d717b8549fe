/*
 * Checks the JSON parser: what it keeps of a text, how it words its faults, and how deep it lets
 * values nest. Valid input is parsed directly and its tree inspected. Faulty input goes through a
 * helper that turns the exception into its message, so tables of texts and messages can be
 * compared.
 */
#include "engine/base/json.h"

using engine::Json;

namespace {
// Gives the message of the JsonError that parsing throws, or "none" if the text is accepted.
std::string Fault(std::string_view text) {
    try {
        Json::Parse(text, "a.json");
    } catch (const engine::JsonError& error) {
        return error.what();
    }
    return "none";
}
}

TEST(Json, KeepsWhatWasWrittenAndWhere) {
    auto json = Json::Parse("\xEF\xBB\xBF{ // a menu\n"
                            "  \"name\": \"Tab\\t\\u00e9\\ud83d\\ude00\\ud83d!\", /* two\n lines */\n"
                            "  \"big\": 9007199254740993,\n"
                            "  \"list\": [1.50, -2e3, true, null, [], {},],\n"
                            "  \"big\": 2,\n"
                            "}\n",
                            "a.json");
    // Keys stay in the order written, repeated ones included, and items[i] is the value of
    // keys[i].
    EXPECT_EQ(json.keys, (std::vector<std::string>{"name", "big", "list", "big"}));
    EXPECT_EQ(json.Find("name")->text, "Tab\té😀\uFFFD!");
    EXPECT_EQ(json.Find("name")->line, 2);
    EXPECT_EQ(json.items[1].text, "9007199254740993") << "digits that a double would lose";
    EXPECT_EQ(json.Find("big")->number, 2) << "the last of equal keys counts";
    EXPECT_EQ(json.Find("Name"), nullptr);
    auto& list = *json.Find("list");
    EXPECT_EQ(list.line, 5);
    // The comma after {} adds no seventh item.
    ASSERT_EQ(list.items.size(), 6u);
    EXPECT_EQ(list.items[0].text, "1.50");
    EXPECT_EQ(list.items[1].number, -2000);
    EXPECT_TRUE(list.items[2].boolean);
}

TEST(Json, SaysWhatWasExpectedAndWhere) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "a.json:1: expected a value"},
        {"{\n\"a\": 1\n\"b\": 2}", "a.json:3: expected ',' or '}'"},
        {"{\"a\" 1}", "a.json:1: expected ':'"},
        {"{a: 1}", "a.json:1: expected a name in quotes or '}'"},
        {"[1,,2]", "a.json:1: expected a value"},
        {"[1 2]", "a.json:1: expected ',' or ']'"},
        {"[1", "a.json:1: expected ',' or ']'"},
        {"\"open\n\"", "a.json:1: expected the end of this text"},
        {"\"\\x\"", "a.json:1: expected a known escape after '\\'"},
        {"\"\\u12g4\"", "a.json:1: expected four hexadecimal digits after '\\u'"},
        {"\"\\", "a.json:1: expected a known escape after '\\'"},
        {"01", "a.json:1: expected the end of this value"},
        {"1.", "a.json:1: expected a digit"},
        {"-", "a.json:1: expected a digit"},
        {"truely", "a.json:1: expected the end of this value"},
        {"1 2", "a.json:1: expected the end of the file"},
        {"\n/* a\n", "a.json:2: expected the end of this comment"},
        {"/", "a.json:1: expected a comment"},
    };
    for (auto& [text, fault] : cases) EXPECT_EQ(Fault(text), fault) << text;
}

TEST(Json, RefusesTextsBuiltToExhaustTheStack) {
    // A depth of 200 must still be accepted, so the limit can't be lowered beneath that.
    EXPECT_EQ(Fault(std::string(200, '[') + std::string(200, ']')), "none");
    for (const char* open : {"[", "{\"a\":"}) {
        std::string deep;
        // Nothing is closed here, so the parser has to stop on the way down; reaching the end of
        // the text would give another message.
        for (int i = 0; i < 1000000; i++) deep += open;
        EXPECT_EQ(Fault(deep), "a.json:1: expected fewer values inside each other");
    }
}
