/*
 * Presses each visible button of the status bar and of the settings with the mouse, and checks
 * that it grows at once, sounds once if it should, and returns to its exact size. TryAll() does
 * the work for one menu and returns how many buttons it tried, which the test compares with a
 * minimum so that an empty menu can't pass. Sounds must be recorded before it runs.
 */
#include "app/player/player_animals.h"
#include "engine/audio/audio.h"
#include "hud/status_menu.h"
#include "tests/support/mouse_test.h"
#include "ui/button_animation.h"

namespace {

// All buttons that a finger can reach.
class ButtonsTest : public MouseTest {
protected:
    static void Play(const std::string& steps) {
        engine::Input->Play(steps);
        EXPECT_TRUE(engine::RunUntil([] { return !engine::Input->Playing(); }));
    }
    // Empties the record while counting, so each call counts only the sounds since the last one.
    static int Presses() {
        return int(
            std::ranges::count(std::exchange(engine::Audio->Played, {}), "Sounds/Press", &engine::PlayedSound::path));
    }
    // Slides off each of them, so that none does what it is for. Meanwhile the bars go and come.
    static int TryAll(std::string_view menu) {
        int tried = 0;
        for (auto& control : MenuManager->GetMenu(menu)->FindAllBelow<engine::Control>()) {
            auto& button = control->Object();
            auto animation = button.Find<ButtonAnimation>();
            Vector2 place = PlaceOf(*control);
            bool isSeen = place.x > 0 && place.x < float(engine::Device->ScreenWidth) && button.ActiveInTree();
            if (!isSeen || !control->Interactable() || !animation) continue;
            SCOPED_TRACE(button.Name());
            Vector3 rest = button.LocalScale();
            // Drops what was recorded before this press.
            Presses();
            Play("press " + Text(place) + "\nwait 0.1");
            EXPECT_GT(button.LocalScale().x, rest.x * 1.03f);
            // The others sound when they do what they are for.
            EXPECT_EQ(Presses(), animation->PlaySoundOnPress);
            Play("move 5 5\nrelease\nwait 0.05");
            GameManager->SetHUDState(HUDState::NONE);
            // The pause alternates between 0.5 and 0.1 seconds, beginning with 0.5, so the bars
            // return after a long and after a short absence.
            engine::RunSeconds(tried % 2 ? 0.1f : 0.5f);
            GameManager->SetHUDState(HUDState::ALL);
            engine::RunSeconds(1);
            EXPECT_EQ(button.LocalScale(), rest);
            tried++;
        }
        return tried;
    }
};

TEST_F(ButtonsTest, AnswerAtOnceWithOneSoundAndKeepTheirSize) {
    ReachWorld();
    ASSERT_TRUE(
        engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    engine::RunSeconds(1);
    engine::Audio->Recording = true;
    EXPECT_GE(TryAll(GameConst::Menu_StatusBanner), 3);
    StatusMenu::instance()->SettingsPressed();
    engine::RunSeconds(1.5f);
    EXPECT_GE(TryAll(GameConst::Menu_SettingsMenu), 9);
}
}
