/*
 * Checks text in three ways: by a picture with many kinds of labels, by the vertices that an
 * effect receives, and by counting allocations and draw calls. Labels come from MakeLabel and are
 * drawn by the camera of DrawnTest. Wave sits on the object of a label, where it both moves the
 * characters and records what it was given.
 */
#include "engine/render/text/label.h"
#include "engine/scene/template.h"
#include "tests/engine/render/drawn.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

// Lifts every second character, as a wave does.
class Wave : public TextEffect {
public:
    void Change(std::vector<Vertex>& vertices) override {
        // The copy is taken before the lift, so tests see the places that the label itself chose.
        seen = vertices;
        // Each character has six vertices, so i / 6 is its index: vertices 6 to 11 belong to
        // character 1 and rise, 12 to 17 to character 2 and stay.
        for (std::size_t i = 0; i < vertices.size(); i++)
            if (i / 6 % 2) vertices[i].position.y += 10;
    }
    std::vector<Vertex> seen;
};
const Register<Wave> wave("Wave");

class LabelTest : public DrawnTest {
protected:
    // The place is in units of the world, the size in design pixels. Under MakeCamera {-4.8, 2.98}
    // lies 480 pixels to the left of the middle and 298 above it.
    Ref<Label> MakeLabel(std::string text, Vector3 place, float size) {
        auto label = Make("label")->Add<Label>();
        label->Object().SetPosition(place);
        label->SetText(std::move(text));
        label->SetSize(size);
        label->SetTint({0.227f, 0.173f, 0.125f, 1});
        return label;
    }
};

}

TEST_F(LabelTest, Labels) {
    MakeCamera()->Background = {1, 0.98f, 0.93f, 1};
    MakeLabel("MOVES", {-4.8f, 2.98f}, 22)->SetTint({0.54f, 0.43f, 0.29f, 1});
    MakeLabel("23", {-4.8f, 2.32f}, 84);
    MakeLabel("12  40 11 8 0123456789 1:23", {-3.9f, 1.2f}, 30);
    MakeLabel("The quick brown fox\njumps over 13 lazy dogs", {0, 2.2f}, 24);
    // Thai stacks vowels and tone marks on a letter, and the last two Latin letters are followed
    // by combining accents, so marks have to find their place over the letter before them.
    MakeLabel("ที่นี่ ผู้ใหญ่ กำลัง  中文字符 日本語 한국어 e\u0301 A\u030a", {-1.8f, 0.3f}, 32);
    MakeLabel("14 pixels: Tolerable AV waffle", {-4.8f, -2.6f}, 14);
    // Colours may be written as a hex number or as a name in quotes; the waving label below has a
    // name without quotes.
    MakeLabel("Turned <color=#ee4540>red</color> <color=\"blue\">blue</color>", {4, 1.8f}, 32)
        ->Object()
        .SetLocalAngles({0, 0, 20});
    // Chinese has no spaces, so lines must also break between its characters.
    auto wrapped = MakeLabel("This text wraps in its box, 中文字符中文字符，中文字符。 It stands at the lower right.",
                             {4.9f, -0.1f}, 20);
    wrapped->Box = {260, 180};
    wrapped->Style().align = TextAlign::Right;
    wrapped->Style().place = TextPlace::Bottom;

    auto title = MakeLabel("Level complete", {-3.2f, -1.1f}, 64);
    title->SetTint({1, 0.85f, 0.35f, 1});
    title->GradientBottom = {0.97f, 0.6f, 0.1f, 1};
    title->OutlineColor = {0.43f, 0.06f, 0.14f, 1};
    title->OutlineWidth = 4;
    title->ShadowColor = {0, 0, 0, 0.3f};
    // The y axis points up, so a negative offset drops the shadow below the letters.
    title->ShadowOffset = {0, -5};
    auto waving = MakeLabel("Waving\n<color=red>text</color>", {1.6f, -1.1f}, 40);
    waving->OutlineColor = {1, 1, 1, 1};
    waving->OutlineWidth = 3;
    waving->ShadowColor = {0, 0, 0, 0.3f};
    waving->Object().Add<Wave>();

    // The boxes stand side by side without touching: 640 + 215 = 855, 880 + 120 = 1000 and 1030 +
    // 200 = 1230 of 1280 pixels. The last two hold texts too long for them, one to be shrunk, one
    // to be cut.
    Instantiate(Template::Read(R"({"Canvas": {}, "children": [
        {"UIRect": {"Left": 640, "Bottom": 30, "Size": [215, 64]}, "Image": {"Picture": "Art/Panel"}},
        {"UIRect": {"Left": 640, "Bottom": 30, "Size": [215, 64]}, "Label": {"Text": "Next level", "Size": 32, "Tint": [0.35, 0.2, 0.02, 1]}},
        {"UIRect": {"Left": 880, "Bottom": 30, "Size": [120, 64]}, "Image": {"Picture": "Art/Panel"}},
        {"UIRect": {"Left": 880, "Bottom": 30, "Size": [120, 64]}, "Label": {"Text": "Shrinks to fit", "Size": 48, "ShrinkTo": 10, "Tint": [0, 0, 0, 1]}},
        {"UIRect": {"Left": 1030, "Bottom": 30, "Size": [200, 50]}, "Label": {"Text": "Cut after what fits into it", "Cut": true, "Size": 24, "Align": "Left", "Tint": [0, 0, 0, 1]}}
    ]})",
                               "Menu.template"));
    RunFrames(2);
    ExpectPicture("Labels");
}

// Six for each character, in design pixels around the object, whatever it draws.
TEST_F(LabelTest, EffectsSeeEveryCharacter) {
    MakeCamera();
    // Tags don't count as characters, but the space and the line feed do, and so does each Thai
    // mark: a, b, space, c, line feed and three for the Thai syllable make 8. Thus 3 is the c, 4
    // the line feed and 5 the start of the second line.
    auto label = MakeLabel("<b>ab</b> c\nที่", {2, 1}, 40);
    auto effect = label->Object().Add<Wave>();
    RunFrames(1);
    // The checks below index up to character 5, so a wrong count has to end the test here.
    ASSERT_EQ(effect->seen.size(), 8u * 6);
    auto at = [&](std::size_t character, std::size_t corner) { return effect->seen[character * 6 + corner].position; };
    // The first corners are the upper left and the upper right one.
    EXPECT_LT(at(0, 0).x, at(0, 1).x);
    // The fifth is the lower left one.
    EXPECT_GT(at(0, 0).y, at(0, 4).y);
    // The line feed has no extent.
    EXPECT_EQ(at(4, 0), at(4, 3));
    // It stands at the end of its line.
    EXPECT_GT(at(4, 0).x, at(3, 0).x);
    // The next line begins below it.
    EXPECT_LT(at(5, 0).y, at(3, 0).y - 20);
    // The text stands around the middle.
    EXPECT_NEAR(at(0, 0).x, -at(3, 1).x, 5);
    effect->SetEnabled(false);
    // The effect keeps its last record, so it must be emptied to show that a disabled effect isn't
    // called.
    effect->seen.clear();
    RunFrames(1);
    EXPECT_TRUE(effect->seen.empty());
}

TEST_F(LabelTest, NothingIsAllocatedForTextThatStays) {
    MakeCamera();
    auto label = MakeLabel("Moves <color=red>23</color>\n中文 ที่", {}, 40);
    label->OutlineColor = label->ShadowColor = {0, 0, 0, 1};
    label->OutlineWidth = 2;
    // The first frames may allocate while glyphs and buffers are made; the count is taken after
    // them.
    RunFrames(10);
    // Both scripts, the red part, the outline and the shadow share this one call.
    EXPECT_EQ(LastDraw().drawCalls, 1);
    auto before = allocations::Count();
    RunFrame(1.f / 60);
    EXPECT_EQ(allocations::Count(), before);

    // While it grows, few sizes are drawn.
    for (int i = 0; i < 30; i++) {
        // The scale climbs from 1 to 1 + 29 / 30 in thirty steps.
        label->Object().SetLocalScale(1 + float(i) / 30);
        RunFrame(1.f / 60);
    }
    EXPECT_EQ(LastDraw().drawCalls, 1);
}
