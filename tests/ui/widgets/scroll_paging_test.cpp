/*
 * Checks that paging comes to rest on a page and lights the dot of that page, whether it was moved
 * by steps, by Init or by a drag. The scroll position runs from 0 to 1 over four pages, so page n
 * lies at n / 3 and the position times 3 gives the page. A drag is played by invoking the view's
 * own events and setting its velocity.
 */
#include "engine/scene/template.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "tests/engine/platform/folders.h"
#include "ui/scroll_paging.h"

namespace {

// Four pages, each 400 wide, in a view of 400.
class ScrollPagingTest : public FolderTest {
protected:
    ScrollPagingTest() {
        // The panel is stretched over the view and reaches 1200 beyond its right edge, which makes
        // 1600 for four pages.
        auto screen = engine::Instantiate(engine::Template::Read(R"({
            "Canvas": {}, "UIRect": {"Size": [400, 300]},
            "children": [
                {"name": "Pages", "UIRect": {"Size": [400, 300]}, "ScrollView": {"Content": "Panel", "Horizontal": true, "Vertical": false},
                 "ScrollPaging": {"ScrollPanel": "Panel", "DotGridPanel": "../Dots", "SnapDuration": 0.5},
                 "children": [{"name": "Panel", "UIRect": {"Anchor": "Stretch", "Right": -1200, "Pivot": [0, 0.5]}, "children": [{}, {}, {}, {}]}]},
                {"name": "Dots"}
            ]})",
                                                                 "Pages.template"));
        paging = screen->FindBelow<ScrollPaging>();
        // Set before any time runs, so that it is there when the dots are made from it.
        paging->ScrollDotPrefab = engine::Template::Read(R"({"UIRect": {}, "Image": {}})", "Dot.template");
        engine::RunSeconds(1);
    }
    int Page() const { return paging->GetCurrentIndex(paging->ScrollPanel->Object().LocalPosition()); }
    int LitDot() const {
        // Stays -1 when no dot is lit, which matches no page.
        int lit = -1;
        auto dots = paging->DotGridPanel->Children();
        EXPECT_EQ(dots.size(), 4u);
        for (std::size_t i = 0; i < dots.size(); i++)
            if (dots[i]->Find<engine::Image>()->Tint() == engine::Color(1, 1, 1, 1)) lit = int(i);
        return lit;
    }
    engine::Ref<ScrollPaging> paging;
};

TEST_F(ScrollPagingTest, StepsStayAmongThePages) {
    std::vector<int> pages;
    // The first step back from page 0 and the fourth one forward from page 3 lead nowhere.
    for (bool forward : {false, true, true, true, true, false}) {
        paging->MoveOneOver(forward);
        // Longer than the SnapDuration of 0.5, so the page has come to rest.
        engine::RunSeconds(0.7f);
        EXPECT_EQ(LitDot(), Page());
        EXPECT_NEAR(paging->Object().Find<engine::ScrollView>()->Position().x * 3, float(Page()), 0.01f);
        pages.push_back(Page());
    }
    EXPECT_EQ(pages, (std::vector<int>{0, 1, 2, 3, 3, 2}));
}

TEST_F(ScrollPagingTest, PagesThatComeLaterHaveADotEach) {
    // The same number of them, in place of those that the template had.
    paging->Init(3);
    engine::RunSeconds(1);
    // Init counts the pages from one, so 3 is the page with index 2.
    EXPECT_EQ(Page(), 2);
    EXPECT_EQ(LitDot(), 2);
}

TEST_F(ScrollPagingTest, AThrowEndsOnAPage) {
    auto view = paging->Object().Find<engine::ScrollView>();
    engine::Vector3 target;
    int ends = 0;
    paging->ScrollEnded.Register(paging, [&](engine::Vector3 at) {
        target = at;
        ends++;
    });
    view->DragBegan.Invoke();
    view->DragEnded.Invoke();
    // The speed is still high when the drag ends, so the page is chosen only after the glide has
    // slowed down.
    view->Velocity = {-900, 0};
    engine::RunSeconds(0.3f);
    EXPECT_EQ(ends, 0) << "it still glides";
    engine::RunSeconds(4);
    // One throw gives one event, with the place at which the panel then really stands.
    EXPECT_EQ(ends, 1);
    EXPECT_GT(Page(), 0);
    EXPECT_EQ(paging->ScrollPanel->Object().LocalPosition().x, target.x);
    EXPECT_EQ(LitDot(), Page());
}

TEST_F(ScrollPagingTest, WhatIsLetGoNearlyAtRestComesToAPage) {
    auto view = paging->Object().Find<engine::ScrollView>();
    view->DragBegan.Invoke();
    view->SetHorizontalPosition(0.2f);
    view->Velocity = {-3, 0};
    view->DragEnded.Invoke();
    engine::RunSeconds(1);
    // Let go at 0.2, which is 0.6 of a page, too slow to glide on: the nearest page is 1.
    EXPECT_NEAR(view->Position().x * 3, 1, 0.01f);
    EXPECT_EQ(LitDot(), 1);
}
}
