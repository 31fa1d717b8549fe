/*
 * Runs the small scenes and components in which developers look at figures, sprites and
 * animations. Clicks are played as input, and the results are read from the objects, the log and
 * the count of allocations. One test steps through figures, one moves thousands of sprites without
 * new memory, and one lets the viewer play until it logs that it is done.
 */
#include "engine/input/input.h"
#include "engine/platform/window.h"
#include "engine/render/camera.h"
#include "engine/scene/scenes.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/allocations.h"
#include "tools/devtools/debug_scenes.h"

namespace {
class DebugScenesTest : public FolderTest {
protected:
    static void Click() {
        engine::Input->Play("click 10 10");
        engine::RunUntil([] { return !engine::Input->Playing(); });
        engine::RunFrames(2);
    }
    // Whether the line came since the last call.
    bool Has(std::string_view wanted) {
        // Take empties the log, so the clips among these lines must be counted now or they are
        // lost. The viewer's test asks again and again until "DONE" comes, and `played` adds up
        // over all those calls.
        auto lines = log.Take();
        played += std::ranges::count_if(lines, [](auto& line) { return line.starts_with("PLAYING CLIP: "); });
        return std::ranges::find(lines, wanted) != lines.end();
    }
    LogLines log;
    std::int64_t played = 0;
};

TEST_F(DebugScenesTest, EachClickShowsTheNextFigure) {
    auto rigs = SceneObject::Make("Rigs");
    for (auto name : {"A", "B", "C"}) rigs->AddChild(name)->SetActive(name == std::string("B"));
    rigs->Add<SwitchRigs>();
    std::string seen;
    for (int i = 0; i < 4; i++) {
        Click();
        for (auto& child : rigs->Children())
            if (child->Active()) seen += child->Name();
        seen += " ";
    }
    // From B the first click leads to C, the second to no figure at all, the third to A and the
    // fourth back to B. A space follows each click, hence the two after C.
    EXPECT_EQ(seen, "C  A B ");
}

TEST_F(DebugScenesTest, ThousandsOfSpritesMoveWithoutNewMemory) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Window->Open("Test");
    SceneObject::Make("Camera")->Add<engine::Camera>();
    auto test = SceneObject::Make("Test")->Add<TweenTest>();
    engine::RunFrames(2);
    test->SetUp("blue");
    ASSERT_EQ(test->gos.size(), 8000u);
    test->MoveAll();
    // The first frames of the movement may still ask for memory. Counting begins after them.
    engine::RunFrames(5);
    auto before = allocations::Count();
    engine::RunFrames(30);
    EXPECT_EQ(allocations::Count() - before, 0);
    // One live call for each sprite shows that all were still moving while the allocations were
    // counted.
    EXPECT_EQ(engine::Schedule->Live(), 8000u);
    engine::RunSeconds(1);
    for (auto& each : test->gos) {
        auto place = each->Position();
        ASSERT_TRUE(std::abs(place.x) <= 2 && std::abs(place.y) <= 2);
    }
}

// None of them needs the game around it.
TEST_F(DebugScenesTest, TheViewerPlaysAllFiguresToTheirEnd) {
    ASSERT_TRUE(engine::LoadScene("AnimationViewer"));
    engine::RunFrames(3);
    auto viewer = engine::FindComponent<AnimTest>();
    ASSERT_TRUE(viewer);
    EXPECT_GT(viewer->Left(), 40u);
    EXPECT_EQ(engine::Time->TimeScale(), 8);
    ASSERT_TRUE(engine::RunUntil([&] { return Has("DONE"); }, 4000));
    EXPECT_GT(played, 300);
    engine::LoadScene("Look");
    engine::RunFrames(2);
    EXPECT_EQ(engine::Time->TimeScale(), 1);
}
}
