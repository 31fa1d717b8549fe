/*
 * Builds menus from JSON templates under one canvas, lets their layouts run and compares where the
 * children end up. Build makes the tree, and Places turns the children's rectangles into one line
 * of text for the expectations. Layouts run either with a frame or through a direct LayOut call,
 * which shows that nested contents settle in a single pass.
 */
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

class LayoutTest : public ContentFolderTest {
protected:
    LayoutTest() {
        Screen->SetSize(1280, 720);
        canvas = Make("Canvas")->Add<Canvas>()->Object();
    }
    Ref<SceneObject> Build(const std::string& json) {
        return Instantiate(Template::Read(json, "Menu.template"), canvas, "Menu");
    }
    // The children's rectangles from the parent's upper left corner: left, top, width, height.
    std::string Places(const Ref<SceneObject>& parent) {
        std::string text;
        Rect around = parent->Find<UIRect>()->LocalRect();
        for (auto& child : parent->Children()) {
            auto rect = child->Find<UIRect>();
            // The local position is that of the pivot, so the rectangle's left and upper edges are
            // added to reach the corner. Since y points up, the distance from the top is a
            // subtraction: with the parent's upper edge at 50 and the child's at 43, the child
            // lies 7 down.
            Vector2 corner =
                child->LocalPosition().XY() + Vector2{rect->LocalRect().x, rect->LocalRect().y + rect->Size().y};
            for (float value :
                 {corner.x - around.x, around.y + around.height - corner.y, rect->Size().x, rect->Size().y})
                text += ToText(std::round(value * 10) / 10) + " ";
            text.back() = ',';
            text += ' ';
        }
        // Drops the last comma and blank. Without children the length wraps round to a huge
        // number, which substr cuts to the text's end, so the result is empty.
        return text.substr(0, text.size() - 2);
    }
    Ref<SceneObject> canvas;
};

}

TEST_F(LayoutTest, LinesAndGridsPlaceTheirChildren) {
    // The children are 40, 60 and 20 wide. In the row they start at 5, 5 + 40 + 10 = 55 and 55 +
    // 60 + 10 = 125; in the middle, at (300 - 120) / 2 = 90. Equal shares are (300 - 2 * 15) / 3 =
    // 90 wide. In the first grid a third cell would need 420 of the 300 units, so it starts a new
    // row at 40 + 10 = 50.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"a row", R"("LineLayout": {"Spacing": 10, "Left": 5, "Top": 7})", "5 7 40 20, 55 7 60 30, 125 7 20 50"},
        {"backwards", R"("LineLayout": {"Reversed": true})", "80 0 40 20, 20 0 60 30, 0 0 20 50"},
        {"in the middle", R"("LineLayout": {"Align": "MiddleCenter"})", "90 40 40 20, 130 35 60 30, 190 25 20 50"},
        {"a column at the lower right", R"("LineLayout": {"Vertical": true, "Align": "LowerRight"})",
         "260 0 40 20, 240 20 60 30, 280 50 20 50"},
        {"equal shares", R"("LineLayout": {"StretchWidth": true, "StretchHeight": true, "Spacing": 15})",
         "0 0 90 100, 105 0 90 100, 210 0 90 100"},
        {"a grid", R"("GridLayout": {"CellSize": [100, 40], "Spacing": [60, 10]})",
         "0 0 100 40, 160 0 100 40, 0 50 100 40"},
        {"a grid of two rows", R"("GridLayout": {"CellSize": [50, 50], "Rows": 2, "Align": "UpperCenter"})",
         "100 0 50 50, 150 0 50 50, 100 50 50 50"},
    };
    for (auto [what, layout, places] : cases) {
        // Besides the three children that are placed, there is an inactive one and one that the
        // layout ignores. Neither may take room or shift the others. The second child's anchors
        // and the third one's pivot differ, to show that the places don't depend on them.
        auto menu = Build(std::string(R"({"UIRect": {"Size": [300, 100]}, )") + layout + R"(, "children": [
            {"UIRect": {"Size": [40, 20]}}, {"UIRect": {"Size": [60, 30], "Anchor": "Stretch", "Left": 9}}, {"UIRect": {"Size": [20, 50], "Pivot": [1, 0]}},
            {"active": false, "UIRect": {}}, {"UIRect": {"Anchor": "Stretch"}, "LayoutSize": {"Ignored": true}}
        ]})");
        auto first = menu->Child(1)->Find<UIRect>();
        first->SetSize({60, 30});
        RunFrames(1);
        menu->Child(4)->Find<UIRect>();
        std::string all = Places(menu), ignored = "0 0 300 100";
        // The placed children come first and the ignored one, which fills its parent, comes last.
        // Whatever stands between them isn't compared.
        EXPECT_EQ(all.substr(0, std::string(places).size()), places) << what;
        EXPECT_TRUE(all.ends_with(ignored)) << what;
    }
    EXPECT_EQ(Logged(), "");
}

TEST_F(LayoutTest, RoomGoesWhereItIsAskedForAndBack) {
    // Fixed and least widths go first: 300 - 40 - 80 leaves 180, shared one to two as 60 and 120,
    // so the last child gets 80 + 120 = 200. At a width of 180 the rest is 60, which gives 20 and
    // 80 + 40 = 120.
    auto menu = Build(R"({"UIRect": {"Size": [300, 100]}, "LineLayout": {}, "children": [
        {"UIRect": {"Size": [40, 20]}}, {"UIRect": {}, "LayoutSize": {"Grow": 1, "Height": 30}}, {"UIRect": {}, "LayoutSize": {"Grow": 2, "Width": 80, "Height": 10}}
    ]})");
    RunFrames(1);
    EXPECT_EQ(Places(menu), "0 0 40 20, 40 0 60 30, 100 0 200 10");
    menu->Find<UIRect>()->SetSize({180, 100});
    RunFrames(1);
    EXPECT_EQ(Places(menu), "0 0 40 20, 40 0 20 30, 60 0 120 10");
}

// A list in a panel grows with its rows, whose texts wrap at the width that the panel leaves them; all in one go.
TEST_F(LayoutTest, ContentsGrowWithTheirChildren) {
    auto menu = Build(
        R"({"UIRect": {"Size": [300, 10]}, "LineLayout": {"Vertical": true, "FitHeight": true, "StretchWidth": true, "Top": 20, "Bottom": 20}, "children": [
        {"name": "Row", "UIRect": {"Size": [10, 10]}, "LineLayout": {"FitHeight": true, "Spacing": 10}, "children": [
            {"UIRect": {"Size": [50, 50]}}, {"name": "Text", "UIRect": {}, "LayoutSize": {"Grow": 1}, "Label": {"Text": "One", "Size": 20}}
        ]}
    ]})");
    // No frame runs before the checks, so this one call has to settle the inner row as well as the
    // panel. The row becomes as high as its picture, 50, and the panel 50 + 20 + 20 = 90.
    menu->Find<LineLayout>()->LayOut();
    auto row = menu->Child("Row");
    float oneLine = menu->Child("Row/Text")->Find<UIRect>()->Size().y;
    EXPECT_EQ(Places(menu), "0 20 300 50");
    EXPECT_EQ(menu->Find<UIRect>()->Size(), Vector2(300, 90));

    menu->Child("Row/Text")
        ->Find<Label>()
        ->SetText("Words that need much more than the two hundred and forty units which the row has left for them "
                  "beside its picture");
    menu->Find<LineLayout>()->LayOut();
    float height = menu->Child("Row/Text")->Find<UIRect>()->Size().y;
    EXPECT_GE(height, 4 * oneLine);
    EXPECT_EQ(menu->Child("Row/Text")->Find<UIRect>()->Size().x, 240);
    EXPECT_FLOAT_EQ(menu->Find<UIRect>()->Size().y, height + 40);
    // The text is left with 180 - 50 - 10 = 120 instead of 240. The height of 10 is replaced by
    // the fitted one.
    menu->Find<UIRect>()->SetSize({180, 10});
    menu->Find<LineLayout>()->LayOut();
    EXPECT_GE(menu->Find<UIRect>()->Size().y, 1.5f * height + 40) << "the same words in half the width";

    Destroy(row);
    // The row is laid out no more, although no frame has passed since Destroy. What remains of the
    // height is the padding, 20 + 20.
    menu->Find<LineLayout>()->LayOut();
    EXPECT_EQ(menu->Find<UIRect>()->Size(), Vector2(180, 40)) << "the doomed take no room";
}

TEST_F(LayoutTest, SwitchedOffItKeepsItsHandsOff) {
    auto menu =
        Build(R"({"UIRect": {}, "LineLayout": {"Vertical": true}, "children": [{"UIRect": {}}, {"UIRect": {}}]})");
    RunFrames(1);
    auto second = menu->Child(1)->Find<UIRect>();
    // Taken from the layout itself, so the test needs no knowledge of the default sizes.
    Vector2 placed = second->Position();
    second->SetPosition({7, 7});
    RunFrames(1);
    EXPECT_EQ(second->Position(), placed);
    menu->Find<LineLayout>()->SetEnabled(false);
    // The same move that was undone above must now last through a frame.
    second->SetPosition({7, 7});
    RunFrames(1);
    EXPECT_EQ(second->Position(), Vector2(7, 7));
}
