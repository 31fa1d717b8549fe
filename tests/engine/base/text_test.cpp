/*
 * Tests the names and numbers of enums made by macros, and the functions that read, write, count
 * and cut text. The enum tests go from value to name and back, including equal and unknown
 * numbers. The text tests lean on edges: the ends of the integer range, exact halves, broken UTF-8
 * and empty input.
 */
#include "engine/base/enum.h"
#include "engine/base/text.h"
#include <thread>

using namespace engine;

namespace {
// The numbers count on from the last one given: First is 0 after -1, and Last is 11 after Again,
// the same as Eleventh. Both is 16 | 0 and so equals Flag.
ENGINE_ENUM(Plain, Blue, Red, Green)
ENGINE_ENUM(Odd, None = -1, First, Tenth = 10, Eleventh, Flag = 1 << 4, Both = Flag | First, Hex = 0xFF, Again = Tenth,
            Last)
struct Holder {
    // The comma at the end must not count as a third name.
    ENGINE_INNER_ENUM(Inner, A, B, )
};
}

TEST(Enum, KnowsNamesAndNumbers) {
    EXPECT_EQ(NameOf(Plain::Green), "Green");
    EXPECT_EQ(NameOf(Plain(3)), "");
    EXPECT_EQ(NameOf(Plain(-1)), "");
    EXPECT_EQ(NameOf(Holder::Inner::B), "B");
    EXPECT_EQ(EnumCount(NamesOf(Holder::Inner())), 2);
    for (auto value : {Odd::None, Odd::First, Odd::Tenth, Odd::Eleventh, Odd::Flag, Odd::Hex}) {
        EXPECT_EQ(EnumOf<Odd>(NameOf(value)), value) << NameOf(value);
    }
    EXPECT_EQ(EnumOf<Odd>("Last"), Odd::Last);
    EXPECT_EQ(NameOf(Odd::Again), "Tenth") << "the first of equal numbers";
    EXPECT_EQ(EnumAt(NamesOf(Odd()), 5), int(Odd::Both));

    EXPECT_EQ(EnumOf<Plain>("red"), std::nullopt);
    EXPECT_EQ(EnumOf<Plain>("red", Case::Ignored), Plain::Red);
    EXPECT_EQ(EnumOf<Plain>("Re", Case::Ignored), std::nullopt);
}

TEST(Enum, IsReadFromSeveralThreadsAtOnce) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; i++)
        threads.emplace_back([] {
            for (int repeat = 0; repeat < 1000; repeat++) ASSERT_EQ(NameOf(Odd::Hex), "Hex");
        });
    // Destroying a std::thread that was not joined would terminate the program.
    for (auto& thread : threads) thread.join();
}

TEST(Text, ReadsWholeTextsAsNumbers) {
    EXPECT_EQ(ToInteger("-9223372036854775808"), INT64_MIN);
    EXPECT_EQ(ToInteger("+7"), 7);
    for (auto text : {"", "+", "+-7", "7 ", " 7", "7.0", "9223372036854775808", "0x7"})
        EXPECT_EQ(ToInteger(text), std::nullopt) << text;
    EXPECT_EQ(ToNumber("-1.5e3"), -1500);
    for (auto text : {"", "1,5", "1.5f"}) EXPECT_EQ(ToNumber(text), std::nullopt) << text;
}

TEST(Text, WritesNumbersForPeople) {
    // The float must be written as a float: widened to double, it would read 0.10000000149011612.
    EXPECT_EQ(ToText(0.1f), "0.1");
    EXPECT_EQ(ToText(0.1), "0.1");
    // 2.5 and -0.125 are exact in binary, so these are true halves, and they round away from zero.
    EXPECT_EQ(Fixed(2.5, 0), "3");
    EXPECT_EQ(Fixed(-0.125, 2), "-0.13");
    const std::pair<std::int64_t, const char*> cases[] = {
        {0, "0"}, {999, "999"}, {1000, "1,000"}, {-999, "-999"}, {-123456, "-123,456"}, {1234567, "1,234,567"}};
    for (auto& [number, text] : cases) EXPECT_EQ(Grouped(number), text);
    EXPECT_EQ(Grouped(1234567, " "), "1 234 567");
}

TEST(Text, CountsCharactersNotBytes) {
    std::string_view text = "aé漢😀";
    EXPECT_EQ(CountCharacters(text), 4);
    EXPECT_EQ(FirstCharacters(text, 2), "aé");
    EXPECT_EQ(FirstCharacters(text, 9), text);
    std::size_t at = 0;
    std::vector<char32_t> characters;
    while (at < text.size()) characters.push_back(NextCharacter(text, at));
    EXPECT_EQ(characters, (std::vector<char32_t>{U'a', U'é', U'漢', U'😀'}));
    // A broken sequence costs one byte and gives the replacement character, so a loop over any
    // text moves on and ends.
    for (auto broken : {"\xC3", "\xE6\xBC", "\x80", "\xFF", "\xC0\xAF"}) {
        at = 0;
        EXPECT_EQ(NextCharacter(broken, at), 0xFFFD) << broken;
        EXPECT_EQ(at, 1u);
    }
}

TEST(Text, CutsAndCompares) {
    EXPECT_TRUE(EqualsIgnoringCase("Zebra_É", "zEBRA_É"));
    // The two differ by the same bit as "A" and "a", so flipping that bit without checking for
    // letters would make them equal.
    EXPECT_FALSE(EqualsIgnoringCase("[", "{")) << "only letters have a case";
    EXPECT_EQ(ToUpper("aé[z"), "Aé[Z");
    EXPECT_EQ(Trimmed(" \ta b\r\n"), "a b");
    EXPECT_EQ(Trimmed(" \n"), "");
    EXPECT_EQ(Split("a,,b,", ','), (std::vector<std::string_view>{"a", "", "b", ""}));
    EXPECT_EQ(Split("", ','), (std::vector<std::string_view>{""}));
}
