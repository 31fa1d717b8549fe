/*
 * Compares a LongList, which keeps only the rows near the visible part alive, with a scroll view
 * that holds them all, and checks what happens to a row that is held. A row is added as a template
 * and a function that fills it, and the list answers with a number by which RowOf and Remove find
 * it later. Position 1 is the upper end of the content and 0 the lower one. After scrolling,
 * frames have to run before the rows are looked at.
 */
#include "engine/ui/scroll_view.h"
#include "tests/engine/scene/probe.h"
#include "ui/long_list.h"

namespace {

using LongListTest = SceneTest;

// Wherever it is scrolled to, a list with only the rows in sight looks like one with all of them.
TEST_F(LongListTest, RowsStandWhereTheyWouldIfAllWereAlive) {
    auto kind = Template::Read(R"({"UIRect": {"Size": [90, 30]}})", "Row.template");
    // The contents differ in where they hang and how they grow: down from the upper edge, up from
    // the lower edge, and three to a line.
    struct {
        const char* what;
        std::string content;
    } lists[] = {
        {"a column", R"("UIRect": {"Left": 0, "Right": 0, "Top": 0, "Pivot": [0.5, 1]},
            "LineLayout": {"Vertical": true, "Spacing": 6, "Top": 10, "FitHeight": true})"},
        {"a chat", R"("UIRect": {"Left": 0, "Right": 0, "Bottom": 0, "Pivot": [0.5, 0]},
            "LineLayout": {"Vertical": true, "Spacing": 6, "Align": "LowerCenter", "FitHeight": true})"},
        {"a grid", R"("UIRect": {"Left": 0, "Right": 0, "Top": 0, "Pivot": [0.5, 1]},
            "GridLayout": {"CellSize": [90, 30], "Spacing": [4, 4], "Columns": 3, "FitHeight": true})"},
    };
    for (auto& [what, content] : lists) {
        SCOPED_TRACE(what);
        auto scroll = Template::Read(R"({"UIRect": {"Size": [300, 200]}, "ScrollView": {"Content": "Content"},
            "children": [{"name": "Content", )" +
                                         content + "}]}",
                                     "List.template");
        auto whole = engine::Instantiate(scroll)->Find<engine::ScrollView>();
        auto part = engine::Instantiate(scroll)->Find<engine::ScrollView>();
        auto list = LongList::On(part->Content);
        for (int i = 0; i < 300; i++) {
            engine::Instantiate(kind, &whole->Content->Object());
            // The name is the row's number, because its index among the children says nothing in a
            // list where most rows are missing.
            list->Add(kind, [i](SceneObject& row, int) { row.SetName(std::to_string(i)); });
        }
        engine::RunFrames(2);
        for (float position : {1.f, 0.37f, 0.f, 0.9f}) {
            whole->SetVerticalPosition(position);
            part->SetVerticalPosition(position);
            engine::RunFrames(2);
            int inSight = 0;
            for (int i = 0; i < 300; i++) {
                Vector3 place = whole->Content->Object().Child(i)->Position();
                auto row = part->Content->Object().Child(std::to_string(i));
                // A row that is alive has to stand in its place even when it is out of sight.
                if (row) {
                    EXPECT_NEAR(Distance(row->Position(), place), 0, 0.1f) << i << " at " << position;
                }
                // The view reaches 100 up and down from its middle and a row 15 from its own, so
                // beyond 115 nothing of it can be seen.
                if (std::abs(place.y) > 115) continue;
                inSight++;
                EXPECT_TRUE(row) << i << " at " << position;
            }
            // Makes sure that the loop has compared something: 200 have room for five rows of 30
            // with gaps of 6.
            EXPECT_GT(inSight, 4);
            // Even the grid shows only about seven lines of three at once, so 50 leave room for
            // spare rows but not for all 300.
            EXPECT_LT(part->Content->Object().ChildCount(), 50);
        }
    }
}

// What somebody has pressed in a row stays, and a row that goes leaves no gap.
TEST_F(LongListTest, ARowThatIsHeldComesBackAsItWas) {
    auto kind = Template::Read(R"({"UIRect": {"Size": [90, 30]}})", "Row.template");
    auto scroll = engine::Instantiate(Template::Read(R"({"UIRect": {"Size": [300, 200]},
        "ScrollView": {"Content": "Content"}, "children": [{"name": "Content",
        "UIRect": {"Left": 0, "Right": 0, "Top": 0, "Pivot": [0.5, 1]}, "LineLayout": {"Vertical": true, "FitHeight": true}}]})",
                                                     "List.template"))
                      ->Find<engine::ScrollView>();
    auto list = LongList::On(scroll->Content);
    std::vector<int> rows;
    // The function names each row "new" when it fills it, so a held row that was filled again
    // would lose the name given below.
    for (int i = 0; i < 100; i++) rows.push_back(list->Add(kind, [](SceneObject& row, int) { row.SetName("new"); }));
    engine::RunFrames(2);
    auto held = list->RowOf(rows[1]);
    held->SetName("pressed");
    LongList::Hold(*held);
    // The row before the held one goes, so the held one has to move up without being made anew.
    list->Remove(rows[0]);
    for (float position : {0.f, 1.f}) {
        scroll->SetVerticalPosition(position);
        engine::RunFrames(2);
        // Out of sight at the lower end the held row is only switched off; it is the same object
        // that comes back at the top.
        EXPECT_EQ(held->Active(), position == 1);
    }
    EXPECT_EQ(list->RowOf(rows[1]), held);
    EXPECT_EQ(held->Name(), "pressed");
    EXPECT_EQ(scroll->Content->Object().Child(0), held);
    // The 99 rows left are 30 high with no gaps, so the content is 2970 and not 3000.
    EXPECT_EQ(scroll->Content->Size().y, 99 * 30);
}
}
