/*
 * Lays out texts and checks where lines break, where glyphs stand, which colours they get and
 * which font they come from. Boxes are measured with the same font as the text, by the width of a
 * sample, so the expected lines depend little on the font's own numbers. Lines turns a layout back
 * into a string with a bar for each line break, which makes most results readable as plain text.
 * The last test is about names cut down to one row and needs no layout.
 */
#include "engine/render/text/font.h"
#include "engine/render/text/one_row.h"
#include "tests/engine/scene/content_folder.h"

using namespace engine;

namespace {

class TextLayoutTest : public ContentFolderTest {
protected:
    // Answers the lines of a text as "one |two".
    static std::string Lines(const TextLayout& layout) {
        std::string text;
        int line = 0;
        for (auto& glyph : layout.glyphs) {
            for (; line < glyph.line; line++) text += '|';
            if (glyph.character != '\n') AppendCharacter(text, glyph.character);
        }
        return text + std::string(std::size_t(layout.Lines() - 1 - line), '|');
    }
    static float WidthOf(std::string_view text) { return PreferredSize(text, {}).x; }
};

}

// The space at a break stays at the end of the upper line and takes no room there: "one two
// |three" fits a box that is only as wide as "one two".
TEST_F(TextLayoutTest, LinesEndWhereTheyMay) {
    struct Case {
        // The box is as wide as what fits.
        std::string text, fits, lines;
    };
    for (auto& [text, fits, lines] : std::vector<Case>{
             {"one two three", "one two", "one two |three"},
             {"one two", "one two", "one two"},
             // Spaces hang over, and long words are cut.
             {"two   spaces", "two", "two   |spa|ces"},
             {"a\n\nb\n", "aaa", "a||b|"},
             {"well-known", "well-kn", "well-|known"},
             {"5 -3", "5 -", "5 |-3"},
             // This space holds words together.
             {"no\u00a0gap at", "gap at", "no\u00a0ga|p at"},
             // No line begins with a comma.
             {"中文字符，中文", "中文字符", "中文字|符，中文"},
             {"他说（你好）", "他说（", "他说|（你|好）"},
             // Marks stay with their letter.
             {"ที่นี่ที่นี่", "ที่นี่ท", "ที่นี่ที่|นี่"},
             // So do vowels that are written before it.
             {"กาเกา", "กาเ", "กา|เกา"},
             {"go สวัสดีครับผม", "go สวัสดีครับ", "go สวัสดีครับ|ผม"},
             {"", "a", ""},
         }) {
        // A height of 0 takes no lines away, since cutting is off unless the style asks for it.
        TextLayout layout = LayOut(text, {}, {WidthOf(fits), 0});
        EXPECT_EQ(Lines(layout), lines);
        // The measured width goes back in as the width of the box. If measuring and breaking added
        // up widths differently, the last word could fall into a new line.
        Vector2 own = PreferredSize(text, {});
        // The text fits into the size that it asks for.
        EXPECT_EQ(Lines(LayOut(text, {}, own)), Lines(LayOut(text, {.wrap = false}, {}))) << text;
    }
}

// Filled up from the left, the first case would leave "them" alone on its line, so the break moves
// ahead of "one". A text that fits into one line stays in one. The end of a sentence is no place
// to break if the rest is too long for the box, as in "One. Two and |three and four".
TEST_F(TextLayoutTest, BalancedLinesAreAboutEquallyLong) {
    for (auto& [text, fits, lines] : std::vector<std::array<std::string, 3>>{
             {"it helps with one of them", "it helps with one of", "it helps with |one of them"},
             {"one two", "one two", "one two"},
             {"one two three\nfour", "one two", "one two |three|four"},
             {"unbreakable", "unbreak", "unbreak|able"},
             {"be unbreakable now", "unbreakable n", "be |unbreakable |now"},
             // Two lines are parted between sentences, where both fit.
             {"Four walls. Nobody lives in there.", "Nobody lives in there.", "Four walls. |Nobody lives in there."},
             {"Is it “one”? “Two …” or three", "“Two …” or three", "Is it “one”? |“Two …” or three"},
             {"One. Two and three and four", "One. Two and three", "One. Two and |three and four"},
             {"One. Two\nthree", "One. Two", "One. Two|three"},
         })
        EXPECT_EQ(Lines(LayOut(text, {.balance = true}, {WidthOf(fits), 0})), lines);
}

TEST_F(TextLayoutTest, TextStandsInItsBox) {
    float line = Font::BuiltIn()->LineHeight(32);
    TextStyle style{.align = TextAlign::Left, .place = TextPlace::Top};
    // The box has room for the longest word but not for two, so each word gets its own line. Three
    // lines in a height of 2.5 are half a line too many.
    Vector2 box{WidthOf("three") + 1, line * 2.5f};
    auto first = [&](const TextStyle& style) { return LayOut("one two three", style, box).glyphs.at(0); };
    EXPECT_EQ(first(style).x, 0);
    // Heights count upwards from the top edge of the box, and a glyph stands on its baseline, so
    // the first line lies one ascent below 0.
    EXPECT_FLOAT_EQ(first(style).y, -Font::BuiltIn()->Ascent(32));
    style.align = TextAlign::Right;
    style.place = TextPlace::Bottom;
    // Only the word itself is set against the right edge. The space behind "one" hangs over, or x
    // would be smaller by its width.
    EXPECT_NEAR(first(style).x, box.x - WidthOf("one"), 0.01f);
    // Three lines stand out at the top.
    EXPECT_NEAR(first(style).y, -Font::BuiltIn()->Ascent(32) + line / 2, 0.01f);

    // Only whole lines are kept: 2 of the 2.5 that the box has room for.
    style.cut = true;
    EXPECT_EQ(Lines(LayOut("one two three", style, box)), "one |two ");
    // Now the size may go down from 32 to 8 before anything is cut. All 13 characters are there
    // again, although cutting is still on, and a text that fits keeps its 32.
    style.fitFrom = 8;
    TextLayout fitting = LayOut("one two three", style, box);
    EXPECT_LT(fitting.fontSize, 32);
    EXPECT_GT(fitting.fontSize, 20);
    EXPECT_LE(fitting.size.y, box.y + 0.1f);
    EXPECT_EQ(fitting.glyphs.size(), 13u);
    EXPECT_EQ(LayOut("one", style, box).fontSize, 32);
    // This is as small as it may get.
    EXPECT_EQ(LayOut("incomprehensibilities", style, {20, 0}).fontSize, 8);
}

// A closing tag goes back to the colour around it, and one too many does nothing. Unknown colours
// and other tags vanish without effect, while a "<" that opens no whole tag is shown as it is.
TEST_F(TextLayoutTest, TagsColour) {
    struct Case {
        // The colours are a letter for each character: r, b, h(alf), or - for the label's own.
        std::string text, shown, colors;
    };
    for (auto& [text, shown, colors] : std::vector<Case>{
             {"<color=#ff0000>a</color>b", "ab", "r-"},
             {"<color=\"#F00\">a<color='blue'>b</color>c</color>d", "abcd", "rbr-"},
             {"<COLOR=Red>a</Color>", "a", "r"},
             {"<color=#ff000080>a", "a", "h"},
             {"a<color=nocolour>b</color>c", "abc", "---"},
             {"<b>a</b> < <3 <size", "a < <3 <size", "------------"},
             {"</color>a<color=>b", "ab", "--"},
         }) {
        TextLayout layout = LayOut(text, {}, {});
        std::string seen;
        // Half transparent is asked before red, since #ff000080 is both: its alpha is 128 / 255,
        // about 0.5.
        for (auto& glyph : layout.glyphs)
            seen += !glyph.colored ? '-' : glyph.color.a < 1 ? 'h' : glyph.color.r == 1 ? 'r' : 'b';
        EXPECT_EQ(Lines(layout), shown);
        EXPECT_EQ(seen, colors) << text;
    }
    EXPECT_EQ(Lines(LayOut("<b>a</b>", {.tags = false}, {})), "<b>a</b>");
}

TEST_F(TextLayoutTest, CharactersRunInTheOrderGiven) {
    // Digits are all equally wide here, so a number keeps its width while it counts.
    EXPECT_EQ(WidthOf("111"), WidthOf("840"));
    // The letters are not joined, since whoever writes these has done it.
    EXPECT_FLOAT_EQ(WidthOf("ببب"), 3 * WidthOf("ب"));
    // This lies left of the whole text. As x must grow with each glyph, letters of scripts that
    // run from right to left are not turned round either.
    float x = -1000;
    for (auto& glyph : LayOut("ab بت ۱", {}, {}).glyphs) {
        EXPECT_GT(glyph.x, x);
        x = glyph.x;
    }
    TextLayout marked = LayOut("ที่e\u0301!", {}, {});
    std::string letters;
    for (auto& glyph : marked.glyphs) letters += glyph.advance > 0 ? 'l' : 'm';
    // The first letter carries two marks and the e one. Marks have no advance, so they add nothing
    // to the width.
    EXPECT_EQ(letters, "lmmlml");
    // The next letter stands behind the marks.
    EXPECT_FLOAT_EQ(marked.glyphs[1].x, marked.glyphs[3].x);
    EXPECT_FLOAT_EQ(WidthOf("a\r\nb"), std::max(WidthOf("a"), WidthOf("b")));
    // The carriage return keeps its glyph but has no width and starts no line of its own.
    EXPECT_EQ(LayOut("a\r\nb", {}, {}).glyphs.size(), 4u);
}

TEST_F(TextLayoutTest, Fonts) {
    Write("Fonts/Thai.font", R"({"file": "Garuda-Bold.ttf"})");
    Write("Fonts/Lost.font", R"({"file": "Nowhere-Bold.ttf"})");
    Write("Fonts/Wrong.font", "{\n\"fallbacks\": []}");
    auto thai = Resources->Load<Font>("Fonts/Thai"), lost = Resources->Load<Font>("Fonts/Lost");
    EXPECT_TRUE(thai->Has(U'ก'));
    EXPECT_FALSE(thai->Has(U'中'));
    EXPECT_FALSE(Font::BuiltIn()->Has(U'ก'));
    // The character comes from another font.
    EXPECT_GT(Font::BuiltIn()->Advance(U'ก', 32), 0);
    // Loading a font does not complain about its file yet. The missing one is reported when a text
    // is first measured with it, and the built-in font steps in.
    EXPECT_EQ(Logged(), "");
    EXPECT_EQ(PreferredSize("Text", {.font = lost}), PreferredSize("Text", {}));
    EXPECT_EQ(Logged(), "The font 'Nowhere-Bold.ttf' is not installed: run scripts/setup.sh\n");
    EXPECT_FALSE(Resources->Load<Font>("Fonts/Wrong"));
    EXPECT_NE(Logged().find("content/Fonts/Wrong.font:1: a font needs the name of its \"file\""), std::string::npos);
}

// The limit counts letters, not bytes or marks. Each line break character becomes a space, so
// "\r\n" leaves two. Of a thousand accents a letter keeps two, which is as many as the words at
// the end need.
TEST(OneRow, WhatStrangersWriteStaysInItsPlace) {
    EXPECT_EQ(InOneRow("Ada", 3), "Ada");
    EXPECT_EQ(InOneRow("Zoë Löwe", 5), "Zoë L");
    EXPECT_EQ(InOneRow("Ada\r\nand\u2028Bob", 20), "Ada  and Bob");
    std::string accents;
    for (int i = 0; i < 1000; i++) accents += "\u0301";
    EXPECT_EQ(InOneRow("a" + accents + "b" + accents, 2), "a\u0301\u0301b\u0301\u0301");
    // Vietnamese and Thai letters keep theirs.
    for (const char* word : {"Vie\u0323\u0302t", "ผู้"}) EXPECT_EQ(InOneRow(word, 10), word);
}
