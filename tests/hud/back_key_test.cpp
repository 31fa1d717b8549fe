/*
 * Plays the device's back key, as the escape key, against a running game and checks which menus
 * are open afterwards. Begin() brings the game to an idle world, Back() sends the key and lets 0.4
 * seconds pass, and Open() writes the menu stack as one string that the tests compare. Time
 * matters throughout: a menu that has just opened doesn't react to the key, so the waits between
 * the steps belong to what is tested.
 */
#include "core/constants/tutorials.h"
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "hud/status_menu.h"
#include "tests/support/game_test.h"
#include "ui/camera_manager.h"
#include "ui/physical_back_button.h"
#include "ui/tutorials.h"
#include "ui/warning_controller.h"
#include "world/world_manager.h"

namespace {

// The device's back key, all through the game.
class BackKeyTest : public GameTest {
protected:
    // Nobody sees them: the bars around the world stay open in a level and on the title.
    static void Back() {
        engine::Input->Play("key escape");
        engine::RunSeconds(0.4f);
    }
    static std::string Open() {
        // The stack is read from the bottom up, and each name is followed by a space, the last one
        // too. That is why the expected strings end in a space.
        std::string names;
        for (auto& entry : MenuManager->GetMenuStack()) names += entry.MenuName + " ";
        return names;
    }
    void Begin() {
        ReachWorld();
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
        engine::RunSeconds(1.5f);
    }
};

TEST_F(BackKeyTest, ClosesOnlyWhatIsInFront) {
    Begin();
    StatusMenu::instance()->SettingsPressed();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_SettingsMenu); }));
    // This press comes right after the menu has opened and must be ignored. The next one comes 0.4
    // seconds later, the time that Back() itself lets pass, and that has to be enough.
    Back();
    EXPECT_EQ(Open(), "StatusBanner SettingsMenu ") << "nobody has seen it yet";
    Back();
    EXPECT_EQ(Open(), "StatusBanner ") << "less than half a second old";
    StatusMenu::instance()->SettingsPressed();
    engine::RunSeconds(0.5f);
    bool accepted = false, declined = false;
    MenuManager->ShowWarning(
        "Title", "Question", MenuStack::Buttons::ConfirmCancel, [&] { accepted = true; }, [&] { declined = true; });
    engine::RunSeconds(1.5f);
    Back();
    EXPECT_EQ(Open(), "StatusBanner SettingsMenu ");
    // The key answers a question like its declining button. The settings below it stay open and
    // need a press of their own.
    EXPECT_TRUE(declined && !accepted);
    Back();
    EXPECT_EQ(Open(), "StatusBanner ");
    engine::RunSeconds(1.5f);
    EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle());

    // In the world it leads to the title, and there it asks.
    Back();
    EXPECT_EQ(Open(), "StatusBanner MainMenu ");
    Back();
    EXPECT_EQ(Open(), "StatusBanner MainMenu WarningPopup ");
    auto question = MenuManager->GetMenu(GameConst::Menu_WarningPopup)->Find<WarningController>();
    EXPECT_EQ(question->MessageLabel->Text(), "Leave the game?") << "no level is lost there";
    engine::RunSeconds(1);
    // Here the press takes back the question and the title remains, so pressing again and again
    // doesn't end the game.
    Back();
    EXPECT_EQ(Open(), "StatusBanner MainMenu ");
}

TEST_F(BackKeyTest, AMessageStaysInFrontOfWhatComesLater) {
    Begin();
    MenuManager->ShowWarning("A message");
    // No press leads there.
    MenuManager->PushMenu(GameConst::Menu_SettingsMenu);
    engine::RunSeconds(1.5f);
    // The settings were pushed after the message, yet the message keeps its place in front and its
    // button can be pressed. The first press therefore closes the message, the second the
    // settings.
    EXPECT_TRUE(MenuManager->GetMenu(GameConst::Menu_WarningPopup)->FindBelow<engine::Button>()->Interactable());
    Back();
    EXPECT_EQ(Open(), "StatusBanner SettingsMenu ");
    Back();
    EXPECT_EQ(Open(), "StatusBanner ");

    // These bring their own text. The second can't be closed at first.
    for (auto* menu : {GameConst::Menu_OutOfCoinsMenu, GameConst::Menu_WaitingMenu}) {
        MenuManager->PushMenu(menu);
        // Long enough for the second menu to allow closing; both are held to the same wait.
        engine::RunSeconds(7);
        Back();
        EXPECT_EQ(Open(), "StatusBanner ") << menu;
    }
}

TEST_F(BackKeyTest, ClosesAMessageOverALessonAndLeavesTheLesson) {
    Begin();
    Tutorials::instance()->PlayTutorial(GameConst::TUTORIAL_PlayButton_2, false, false);
    MenuManager->ShowWarning("A message");
    engine::RunSeconds(1.5f);
    // The first press has the message to close. The second finds only the lesson, and must neither
    // end it nor lead from the world to the title.
    for (int press = 1; press <= 2; press++) {
        Back();
        EXPECT_FALSE(IsOpen(GameConst::Menu_WarningPopup)) << press;
        EXPECT_TRUE(Tutorials::IsPlayingTutorial() && GameManager->State() == GameState::WORLD) << press;
        engine::RunSeconds(1);
    }
}

TEST_F(BackKeyTest, WaitsWhileTheGameIsBusy) {
    Begin();
    StatusMenu::instance()->SettingsPressed();
    engine::RunSeconds(1.5f);
    struct {
        const char* what;
        std::function<void()> begin, end;
    } cases[] = {
        {"the camera flies",
         [] {
             CameraManager->MoveTo({0, 10, 0}, {}, 2);
         },
         [] { CameraManager->FinishMove(); }},
        {"the game's name covers the screen", [] { MenuManager->PushMenu(GameConst::Menu_LogoTransitionMenu); },
         [] { MenuManager->PopNow(GameConst::Menu_LogoTransitionMenu); }},
        {"a request must not be interrupted", [] { *PhysicalBackButton::IsOverridden = true; },
         [] { *PhysicalBackButton::IsOverridden = false; }},
        {"the fog lifts", [] { GameManager->CurrentWorld->UI.ForceFogReveal = true; },
         [] { GameManager->CurrentWorld->UI.ForceFogReveal = false; }},
    };
    // The settings stay open through all cases, as a menu that the key could close. Each end has
    // to undo its begin, or the next case would be blocked by the one before it.
    for (auto& [what, begin, end] : cases) {
        begin();
        Back();
        EXPECT_TRUE(IsOpen(GameConst::Menu_SettingsMenu)) << what;
        end();
    }
    // Without this press the cases would also pass if the key had stopped working altogether.
    Back();
    EXPECT_FALSE(IsOpen(GameConst::Menu_SettingsMenu)) << "it works again";
}

TEST_F(BackKeyTest, PausesALevelAndStaysInIt) {
    Begin();
    PlayerState::SetMaxLevelCompleted(5);
    PlayNextLevel();
    ASSERT_TRUE(Reach(GameState::BOARD));
    engine::RunSeconds(6);
    // The second round shows that closing the pause menu leaves the key ready to pause again.
    for (int i = 0; i < 2; i++) {
        Back();
        EXPECT_EQ(Open(), "StatusBanner SettingsInGameMenu ");
        engine::RunSeconds(1);
        Back();
        EXPECT_EQ(Open(), "StatusBanner ");
    }
    MenuManager->ShowWarning("A message");
    engine::RunSeconds(1.5f);
    Back();
    EXPECT_EQ(Open(), "StatusBanner ") << "the same press doesn't pause";

    // Whoever is asked whether to quit plays on.
    Back();
    Press(GameConst::Menu_SettingsInGameMenu, "Quit");
    engine::RunSeconds(1.5f);
    // The question has taken the place of the pause menu, so one press leads straight back to the
    // level.
    EXPECT_EQ(Open(), "StatusBanner QuitMenu ");
    Back();
    EXPECT_EQ(Open(), "StatusBanner ");
    EXPECT_EQ(GameManager->State(), GameState::BOARD);
}
}
