/*
 * Checks the matcher for word patterns and the filter for foul words. The matcher is tried on bare
 * strings, while the filter runs on the shipped content folder, which the fixture sets after
 * resetting the engine. The filter is asked in two ways: whether a text contains something foul,
 * and for a copy in which the foul parts are masked.
 */
#include "core/text/profanity_filter.h"
#include "core/text/word_pattern.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"

namespace {

TEST(WordPatternTest, AlternativesFitInManyWays) {
    struct {
        // The expected matches are joined by one space, and an empty string means none. The order
        // of alternatives matters: "ab|ab.*c" takes the short "ab" three times from "ababxcab",
        // while "ab.*c|ab" takes "ababxc" and then "ab".
        const char *pattern, *word, *found;
    } cases[] = {{"^foo$|ba+r", "foo", "foo"},
                 {"^foo$|ba+r", "food", ""},
                 {"^foo$|ba+r", "xbaaarx", "baaar"},
                 {"b[ao-q]z", "bpzbaz", "bpz baz"},
                 {"b[^a]z", "bazbüz", "büz"},
                 {"^a *b", "a   b", "a   b"},
                 {"colou?r", "color", "color"},
                 {"a.c$", "abcadc", "adc"},
                 {"a\\|b|[x|y]z", "a|b|z", "a|b |z"},
                 {"", "anything", ""},
                 {"ab|ab.*c", "ababxcab", "ab ab ab"},
                 {"ab.*c|ab", "ababxcab", "ababxc ab"},
                 {"a?b$", "abab", "ab"}};
    for (auto [pattern, word, found] : cases) {
        WordPattern read(pattern);
        std::string all;
        for (auto& match : read.FindAll(word)) all += (all.empty() ? "" : " ") + match;
        EXPECT_EQ(all, found) << pattern << " in " << word;
        // The first character is zero just when no match is expected.
        EXPECT_EQ(read.IsFoundIn(word), *found != 0) << pattern << " in " << word;
    }
}

// Each letter could begin a match that only the last one decides.
TEST(WordPatternTest, AVeryLongWordIsReadOnce) {
    // Starting again from every letter would take about 45 billion steps here, so the search has
    // to manage without going back.
    std::string word(300'000, 'u');
    EXPECT_TRUE(WordPattern("u+x|uu*y").FindAll(word).empty());
    auto found = WordPattern("u+x|u").FindAll(word + "x");
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].size(), word.size() + 1);
}

class ProfanityFilterTest : public testing::Test {
protected:
    void SetUp() override {
        engine::ResetEngine();
        engine::Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir() + "temporary");
    }
    void TearDown() override { engine::ResetEngine(); }
};

TEST_F(ProfanityFilterTest, FoulWordsAreFoundHoweverTheyAreWritten) {
    for (const char* name :
         {"wanker", "WANKER", "W4NK3R", "w.a.n-k_er", "the Wänker of Oz", "fuuuuck", "Scheiße", "SCHEISSE", "SCHEIẞE",
          "FUĆK", "fúck", "CÓCK", "Blödmann", "5ch3i55e", "Schei13e", "ScheiBe",
          // With Greek and Cyrillic letters, full-width ones, and between two letters one that nobody
          // sees.
          "W\u0391NK\u0395R", "w\u0430nk\u0435r", "W\u0410NK\u0415R", "\uFF37\uFF21\uFF2E\uFF2B\uFF25\uFF32",
          "wan\u200Bker", "wa\u00ADnk\uFE0Fer"})
        EXPECT_TRUE(ProfanityFilter::ContainsProfanity(name)) << name;
}

TEST_F(ProfanityFilterTest, PatternsKnowNoCapitals) {
    ProfanityWords::instance()->Patterns = "^Grumbl";
    for (const char* name : {"grumbler", "GRUMBLER"}) EXPECT_TRUE(ProfanityFilter::ContainsProfanity(name)) << name;
}

TEST_F(ProfanityFilterTest, OrdinaryNamesPass) {
    // The B of "ScheiBe" passes for ß in the first test of this fixture, but neither "Scheibe" nor
    // "SCHEIBE" may be read that way.
    for (const char* name : {"Scheibe", "SCHEIBE", "Fensterscheibe 13", "Strauß", "Mose"})
        EXPECT_FALSE(ProfanityFilter::ContainsProfanity(name)) << name;
    auto names = engine::Files->Read(SourceDir("/tests/core/text/ordinary_names.txt"));
    ASSERT_TRUE(names);
    int count = 0;
    for (auto name : engine::Split(*names, '\n')) {
        if (name.empty()) continue;
        count++;
        // Digits may be read as letters, so a year behind a harmless name could turn it into a
        // foul one.
        for (const char* year : {"", "1954", "1988", "2013"})
            EXPECT_FALSE(ProfanityFilter::ContainsProfanity(std::string(name) + year)) << name << year;
    }
    // Without this, an empty list of names would pass unnoticed.
    EXPECT_GE(count, 500);
}

TEST_F(ProfanityFilterTest, OnlyWhatIsFoulIsMasked) {
    EXPECT_EQ(ProfanityFilter::ReturnClean(""), "");
    // Text that isn't empty gets a closing space, and the double space inside it stays.
    EXPECT_EQ(ProfanityFilter::ReturnClean("Ada  Löwe"), "Ada  Löwe ");
    auto listed = ProfanityFilter::ReturnClean("Old Wanker");
    EXPECT_EQ(listed.substr(0, 4), "Old ");
    // The sum is 12, one character more than "Old Wanker" with its closing space.
    EXPECT_EQ(listed.size(), 4 + 6 + 1 + 1u);
    // A part of a word is masked in the plain form of the word.
    auto part = ProfanityFilter::ReturnClean("Super-Fuckster");
    EXPECT_EQ(part.substr(0, 5), "super");
    EXPECT_EQ(part.substr(part.size() - 5), "ster ");
}
}
