/*
 * Brings the world to rest and takes pictures of it: the meadow left alone, the great tree turning
 * green, four lands broken and then mended, and the pond clearing. The tests play story scripts or
 * set the states of tasks, let game time pass so that camera and animations get there, and then
 * record frames. Beside the pictures a few facts are checked in code, such as changed pixels, an
 * animator's state or the number of places.
 */
#include "engine/animation/animator.h"
#include "hud/status_menu.h"
#include "story/story_script_manager.h"
#include "tests/support/screens_test.h"
#include "tests/support/told_chapters.h"
#include "ui/camera_manager.h"
#include "world/choice_task.h"
#include "world/healing/clear_pond_controller.h"
#include "world/tree_of_life.h"

namespace {

// How the world looks while nothing happens, and when it heals.
class WorldPicturesTest : public ScreensTest {
protected:
    void Begin() {
        ReachWorld();
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    }
};

TEST_F(WorldPicturesTest, TheMeadowIsAlive) {
    Begin();
    CameraManager->MoveAbove({-3, 0, 5}, 0.35f, 0);
    engine::RunSeconds(15);
    auto before = engine::CaptureFrame()->ReadPixels();
    Film("world_life", 20, 0.5f);
    // No camera move is asked for between the two readings, so the meadow itself has to make the
    // difference.
    EXPECT_NE(engine::CaptureFrame()->ReadPixels(), before);
    Take("world_rest");
}

TEST_F(WorldPicturesTest, TheGreatTreeGreens) {
    Begin();
    StoryScriptManager::PlayStory("tree", false,
                                  "move_camera_in GreatTreeView 0 true\nupdate_tree 1\ndelay 3\nupdate_tree 2\n"
                                  "delay 9\nmove_camera_out 0 true\nshow_hud true\n");
    // Three seconds cover the script's first delay, so the film starts about when update_tree 2 is
    // told.
    engine::RunSeconds(3);
    Film("tree_greens", 12, 0.2f);
    EXPECT_EQ(engine::FindComponent<TreeOfLife>()->Object().Find<engine::Animator>()->State(1), "Green");
    Take("tree_green");
}

// Each land from far, and each of its places, broken and mended.
TEST_F(WorldPicturesTest, TheLandsAreMended) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    int last = OpenWrittenChapters();
    EnterWorld();
    ASSERT_TRUE(
        engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    StoryScriptManager::PlayStory(
        "fog", false, "clear_fog 2\nclear_fog 3\nclear_fog 4\nclear_fog 5\nclear_fog 6\nclear_fog 7\nshow_hud true\n");
    engine::RunSeconds(6);
    CameraManager->UpdateCameraBounds(last);
    for (std::string land : {"DryGarden", "RiverKitchen", "WhisperingWood", "SnowyNorth"}) {
        auto places = engine::FindObject(land)->FindAllBelow<WorldTask>();
        // What only follows a story has no look of its own.
        std::erase_if(places, [](const engine::Ref<WorldTask>& place) {
            // Hidden renderers count too, since a place may keep its mended look switched off
            // while it is broken.
            return !place->Object().FindBelow<engine::Renderer>(Self::Include, Hidden::Include);
        });
        EXPECT_EQ(places.size(), 6u) << land;
        auto look = [&](const std::string& state) {
            CameraManager->MoveAbove(places[0]->Object().Position(), 0.7f, 0);
            engine::RunSeconds(3);
            Take(land + state);
            for (auto& place : places) {
                CameraManager->MoveAbove(place->Object().Position() + engine::Vector3(0, 0, -1.5f), 0.12f, 0);
                engine::RunSeconds(2);
                Take(place->Object().Name() + state);
            }
        };
        look("_broken");
        int choice = 0;
        for (auto& place : places) {
            bool isChoice = bool(place->Object().Find<ChoiceTask>());
            // The choice tasks of a land take the states from CHOICE0 on in turn, so the first
            // shows CHOICE0 and the second the state after it. Any other task is simply COMPLETE.
            auto state = isChoice ? TaskState(int(TaskState::CHOICE0) + choice++) : TaskState::COMPLETE;
            // The state is stored first, because SetTaskVisual is given none and has to find it
            // there.
            TaskStateManager::SetWorldTaskState(place->TaskId, state);
            place->SetTaskVisual();
        }
        look("_mended");
    }
}

TEST_F(WorldPicturesTest, ThePondClears) {
    Begin();
    StoryScriptManager::PlayStory("fog", false, "clear_fog 2\nclear_fog 3\nshow_hud true\n");
    engine::RunSeconds(6);
    auto pond = engine::FindComponent<ClearPondController>();
    CameraManager->MoveAbove(pond->Object().Position(), 0.2f, 0);
    engine::RunSeconds(2);
    auto isMended = [&] {
        // One active mended part among the pairs is enough. A pair may have no Fixed part at all,
        // so that is asked first.
        return std::ranges::any_of(pond->SwapPairs, [](auto& each) { return each.Fixed && each.Fixed->Active(); });
    };
    EXPECT_FALSE(isMended());
    Take("pond_before");
    pond->Object().Find<engine::Animator>()->Play("TaskAnim");
    Film("pond_clears", 18, 0.4f);
    engine::RunSeconds(3);
    EXPECT_TRUE(isMended());
    Take("pond_after");
}

}
