#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "app/store/player_currency.h"
#include "hud/status_menu.h"
#include "tests/support/screens_test.h"
#include "tests/support/told_chapters.h"
#include "world/choices/customization_widget.h"
#include "world/story_util.h"

namespace {

// The newest chapter as somebody watches it who reads quickly: a film strip for its opening and for each of its tasks, in
// the folder for temporary files.
class StoryFilmsTest : public ScreensTest, public testing::WithParamInterface<int> {
protected:
    static void GoOn() {
        if (auto box = ZkDialogBox::Find()) return box->ContinuePressed();
        if (LeavesAnimals() || CaresForBaby() || MenuManager->PopNow(GameConst::Menu_AppRaterMenu) ||
            MenuManager->PopNow(GameConst::Menu_EndOfContentPopup))
            return;
        if (auto choice = engine::FindComponent<CustomizationWidget>()) {
            choice->ChoicePressed(GetParam() % 3);
            choice->SubmitPressed();
        }
    }
};

TEST_P(StoryFilmsTest, CanBeWatched) {
    Launch();
    int chapter = OpenWrittenChapters(), task = GetParam() - 1;
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    for (int told = 1; told < chapter; told++) TellChapter(told);
    if (task >= 0) TellChapter(chapter, std::size_t(task));
    StoryUtil::SetPlayerChapter(chapter);
    for (auto& animal : AnimalConfig::instance()->AnimalList) {
        bool isThere = animal.UnlockChapter > 0 && animal.UnlockChapter < chapter;
        if (!isThere && (animal.UnlockChapter != chapter || task < 1)) continue;
        PlayerState::UnlockAnimal(animal.Name);
        PlayerState::CleanAnimal(animal.Name, {}, true);
    }
    EnterWorld();
    if (task >= 0) {
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
        PlayerState::AddLeaves(4);
        ASSERT_TRUE(StoryUtil::GetCurrentTask()->PlayNextStory());
    }
    engine::Screen->SetSize(480, 270);
    ::Film film({0, 0, 480, 270});
    auto isOver = [&] {
        return IsOpen(GameConst::Menu_AdventureMenu) ||
               (task < 0 && film.Shots() > 8 && ServiceManager::WorldTouch().IsWorldIdle() &&
                GameManager->HUDState() == HUDState::ALL);
    };
    while (film.Shots() < 180 && !isOver()) {
        film.Shoot(1, 0.75f);
        if (film.Shots() % 2 == 0) GoOn();
    }
    EXPECT_TRUE(isOver());
    film.Write(testing::TempDir() + "story_" + std::to_string(chapter) + "_" + std::to_string(GetParam()) + ".png", 6);
}
INSTANTIATE_TEST_SUITE_P(Stories, StoryFilmsTest, testing::Range(0, 7));

}
