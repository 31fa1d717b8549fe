/*
 * Checks what the game menu's buttons lead to: quitting a level while an event wants to be asked
 * first, choosing a level from the developers' list, and turning a place in the world into a point
 * on the canvas. The first test replaces the events service with WarningEvents, which stores both
 * answers so that the test can give them later, in the order it needs.
 */
#include "board/screens/in_game_view.h"
#include "board/screens/level_select_controller.h"
#include "engine/render/camera.h"
#include "engine/render/text/label.h"
#include "engine/ui/ui_rect.h"
#include "hud/game_menu_controller.h"
#include "hud/status_menu.h"
#include "hud/title/main_menu_controller.h"
#include "services/social/social_events_manager.h"
#include "tests/support/game_test.h"

namespace {

// An event that asks first, and keeps the answers for the test.
Global<ISocialEventsManager::Answer> stay, leave;
struct WarningEvents : ISocialEventsManager {
    // Returning true tells the caller that the question has been taken over. Nothing is called
    // here; the level goes on until the test calls one of the stored answers.
    bool WarnOnGameEnd(const Answer& accept, const Answer& decline) override {
        *stay = accept;
        *leave = decline;
        return true;
    }
};

class GameMenuTest : public GameTest {
protected:
    Ref<GameMenuController> menu;
};

TEST_F(GameMenuTest, AnEventIsAskedBeforeALevelIsLeft) {
    const DefaultService<ISocialEventsManager, WarningEvents> service;
    ReachWorld();
    menu = engine::SceneObject::Make("Buttons")->Add<GameMenuController>();
    ASSERT_TRUE(
        engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    PlayerState::SetMaxLevelCompleted(5);
    PlayNextLevel();
    ASSERT_TRUE(Reach(GameState::BOARD));
    engine::RunSeconds(6);
    MenuManager->PushMenu(GameConst::Menu_QuitMenu);
    menu->OnQuit();
    EXPECT_TRUE(IsOpen(GameConst::Menu_QuitMenu)) << "the end of the program is no click";
    menu->OnQuitGame();
    (*stay)();
    // After the answer to stay, the quit menu is gone and the level is still running.
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_QuitMenu));
    EXPECT_EQ(GameManager->State(), GameState::BOARD);
    menu->OnQuitGame();
    // What asked may be gone before the answer comes.
    engine::Destroy(&menu->Object());
    // Lets the removal take effect, so that the answer below arrives when the controller no longer
    // exists.
    engine::RunFrames(1);
    (*leave)();
    EXPECT_TRUE(
        engine::RunUntil([] { return !InGameView::instance() || GameManager->State() != GameState::BOARD; }, 20));
    // A level that is left doesn't count as completed.
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 5);
}

TEST_F(GameMenuTest, DevelopersChooseTheNextLevelFromAList) {
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 60));
    engine::SceneObject::Make("Buttons")->Add<GameMenuController>()->OnDev();
    engine::RunSeconds(1);
    for (auto& button : engine::FindComponents<engine::Button>())
        if (button->Object().FindBelow<engine::Label>()->Text() == "mt_7") {
            button->Press();
            break;
        }
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    // Choosing level 7 sets the progress to the level before it, 7 - 1 = 6, so that 7 is the next
    // one to play.
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 6);
    // The title leads there, too.
    MenuManager->GetMenu(GameConst::Menu_MainMenu)->Find<MainMenuController>()->OnDevPressed();
    engine::RunSeconds(1);
    EXPECT_FALSE(engine::FindComponents<LevelSelectController>().empty());
}

TEST_F(GameMenuTest, PlacesOfTheWorldHaveAPointOnTheCanvas) {
    auto camera = engine::SceneObject::Make("Camera")->Add<engine::Camera>();
    auto canvas = engine::SceneObject::Make("Canvas");
    canvas->Add<engine::UIRect>()->SetSize({800, 600});
    auto ahead = camera->ViewportToWorld({0.75f, 0.5f, 10});
    EXPECT_EQ(GameMenuController::WorldToCanvas(camera, canvas, camera->ViewportToWorld({0.5f, 0.5f, 10})), Vector3());
    // The canvas is 800 wide with its origin in the middle. A point at 0.75 of the view lies 0.25
    // to the right of the middle, and 0.25 * 800 = 200.
    EXPECT_NEAR(GameMenuController::WorldToCanvas(camera, canvas, ahead).x, 200, 0.1f);
    // Without a camera the result is the middle of the canvas.
    EXPECT_EQ(GameMenuController::WorldToCanvas(nullptr, canvas, ahead), Vector3());
}
}
