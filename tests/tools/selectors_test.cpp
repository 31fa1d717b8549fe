/*
 * Drives the cheat menu's selection lists as a tester would, by pressing entries according to
 * their text. Open loads one kind of selector into the menu, Shown reads the list back as one
 * line, and PressEntry picks from it. The tests follow a choice to its effect: an animal's visit,
 * a level's menu, a story or another language.
 */
#include "app/config/animals/animal_config.h"
#include "app/config/events/event_configs.h"
#include "app/config/game_config.h"
#include "app/config/world/world_config.h"
#include "app/game/current_level.h"
#include "core/text/script_localization.h"
#include "tests/animals/care_test.h"
#include "tests/support/rounds.h"
#include "tools/devtools/selectors/selectors.h"
#include "tools/devtools/selectors/text_selectors.h"

namespace {

class SelectorTest : public CareTest {
protected:
    template <class T> static Ref<T> Open() {
        auto selector = MenuManager->PushMenu("CheatSelectMenu")->Find<CheatSelectController>()->Load<T>();
        engine::RunFrames(1);
        return selector;
    }
    // Each label is followed by a blank, so expected texts end with one. Buttons without a label
    // are passed over.
    static std::string Shown() {
        std::string text;
        for (auto& button : MenuManager->GetMenu("CheatSelectMenu")->FindAllBelow<engine::Button>())
            if (auto label = button->Object().FindBelow<engine::Label>()) text += label->Text() + " ";
        return text;
    }
    static void PressEntry(const std::string& name) {
        for (auto& button : MenuManager->GetMenu("CheatSelectMenu")->FindAllBelow<engine::Button>()) {
            auto label = button->Object().FindBelow<engine::Label>();
            // The whole text must match. It returns straight after the press, since a press may
            // change the very list being walked.
            if (label && label->Text() == name) return button->Press();
        }
        FAIL() << name;
    }
};

TEST_F(SelectorTest, EachAnimalCanBeVisitedForEachReason) {
    ReachWorld();
    int visit = 0;
    for (auto* data : AnimalConfig::instance()->GetAnimalList(false))
        for (int type = 0; type < 8; type++) {
            // Counts pairs of animal and type across both loops and plays every Stride-th: a
            // Stride of 3 would take pairs 0, 3, 6 and so on.
            if (visit++ % Stride) continue;
            auto kind = OpenType(type);
            auto& animal = data->Name;
            SCOPED_TRACE(animal + " " + std::string(engine::NameOf(kind)));
            Open<AnimalInteractSelectController>();
            PressEntry(animal);
            engine::RunFrames(1);
            // The first press replaces the animals with the reasons for a visit, which is why a
            // frame runs in between.
            PressEntry(std::string(engine::NameOf(kind)));
            ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_Animal_Interact); }, 5));
            ASSERT_TRUE(engine::RunUntil([] { return !TransitionManager::HasTransition(); }, 10));
            Play(kind);
            ASSERT_TRUE(engine::RunUntil(IsOver, 30));
        }
}

TEST_F(SelectorTest, ListsOpenCloseAndSearch) {
    ReachWorld();
    GameConfig::instance().OutOfLevelsEvent.SetContent(std::make_shared<OutOfLevelsEventConfig>());
    // A pool is a prefix with its first and last number, both included, so L from 3 to 5 gives
    // three entries. Each pool becomes a chapter.
    GameConfig::instance().OutOfLevelsEvent->LevelPools = {{"L", 3, 5}, {"M", 1, 4}};
    auto selector = Open<EocLevelSelectController>();
    EXPECT_EQ(Shown(), "<Chapter 0> L3 L4 L5 <Chapter 1> M1 M2 M3 M4 ");
    EXPECT_EQ(selector->ContentRT->Size().y, 414);
    PressEntry("<Chapter 0>");
    // Pressing a chapter folds it and turns its brackets around. A second press opens it again.
    EXPECT_EQ(Shown(), ">Chapter 0< <Chapter 1> M1 M2 M3 M4 ");
    PressEntry(">Chapter 0<");
    selector->FilterInput->Set("m3");
    // The search ignores case, and a chapter without a match loses its heading too.
    EXPECT_EQ(Shown(), "<Chapter 1> M3 ");
    selector->FilterInput->Set("");
    PressEntry("L4");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    EXPECT_EQ(GameManager->CurrentLevel->Num, 4);
}

TEST_F(SelectorTest, StoriesAndLanguagesCanBeChosen) {
    ReachWorld();
    // World 0 must have a first config with at least two stories, or at() throws.
    auto& story = WorldConfig::GetWorldEntry(0).StoryConfigs.at(0)->Stories.at(1);
    std::string name = story.Name;
    Open<StorySelectController>();
    PressEntry(name);
    EXPECT_FALSE(IsOpen("CheatSelectMenu"));
    Open<LanguageSelectController>();
    EXPECT_EQ(Shown(), "<Chapter 0> English German ");
    PressEntry("German");
    EXPECT_EQ(ScriptLocalization::CurrentLanguage(), "German");
    EXPECT_FALSE(IsOpen("CheatSelectMenu"));
}
}
