/*
 * Checks the tutorial panels and the levels that name them. The fixture collects the panels of the
 * tutorial folder, and the tests look at each by itself or follow NextTutorialOf from panel to
 * panel until the name is empty. Levels enter through the Tutorial field of their definition,
 * which begins such a chain. The last test plays the moves that the panels show on a real board,
 * under many random seeds.
 */
#include "app/config/game_config.h"
#include "app/config/level_config.h"
#include "app/store/booster_definitions.h"
#include "board/level/in_game_model.h"
#include "board/level/level_definition.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hint.h"
#include "core/constants/tutorials.h"
#include "core/text/localize.h"
#include "core/text/localizer.h"
#include "core/text/script_localization.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "story/tutorials/ftue_coaching.h"
#include "story/tutorials/ftue_object.h"
#include "story/tutorials/ftue_scrim.h"
#include "story/tutorials/ftue_talking_panel.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/source_dir.h"
#include "ui/typing_text.h"
#include <set>

namespace {
class TutorialContentTest : public FolderTest {
protected:
    // The folder may hold templates that are no panels; only those with an FTUEObject on their
    // root are kept.
    TutorialContentTest() {
        for (auto& tree : engine::Resources->LoadFolder<Template>(GameConst::USED_TUTORIAL_PATH))
            if (tree->Root().Find<FTUEObject>()) panels.push_back(tree);
    }

    // Something on the panel can be pressed, or a move, a booster or a lit button ends it.
    static bool LeadsOn(const SceneObject& panel) {
        auto scrim = panel.FindBelow<FTUEScrim>();
        bool lifts = scrim && scrim->ForegroundItem != FTUEScrim::MoveableTutorialItem::Invalid;
        // Having the component isn't enough, it must be enabled too. A panel with neither scrim
        // nor input can still pass through a button below it.
        auto input = panel.Find<FTUEAllowInput>();
        return lifts || (input && input->Enabled()) || panel.FindBelow<engine::Button>();
    }
    std::vector<std::shared_ptr<Template>> panels;
};

TEST_F(TutorialContentTest, EachPanelIsWholeAndLeadsOn) {
    // These end with a press on the screen below them.
    const std::set<std::string_view> ledByScreens{
        "InteractIntro-2", "ChoiceFTUE-1", "PregameRainbow-1", "PregameBomb-1", "PregameButterfly-1",
        // These by what the player does with an animal.
        "WashFTUE-1", "WashFTUE-2", "BubblesFTUE-1", "SkateFTUE-1", "BallFTUE-1", "BananaFTUE-1", "DressUpFTUE-1"};
    // Guards against a folder that loads as empty, with which the loop would pass without checking
    // a thing.
    EXPECT_GT(panels.size(), 20u);
    for (auto& tree : panels) {
        auto& root = tree->Root();
        std::string name(tree->FileName());
        EXPECT_TRUE(root.Find<FTUEObject>()->MyCanvas) << name;
        EXPECT_TRUE(LeadsOn(root) || ledByScreens.contains(name)) << name;
        // Hidden buttons count as well, so a second ContinueButton is found even if it isn't shown
        // at first.
        auto buttons = root.FindAllBelow<engine::Button>(Self::Include, Hidden::Include);
        auto leadsOn = [](auto& button) { return button->Object().Name() == "ContinueButton"; };
        EXPECT_LE(std::ranges::count_if(buttons, leadsOn), 1) << name;
        auto talk = root.Find<FTUETalkingPanel>();
        // A panel on which nobody talks passes; one with a talking panel needs both the image and
        // the controller.
        EXPECT_TRUE(!talk || (talk->AnimalImage && talk->Controller)) << name;
        std::set<std::string> seen;
        // The walk begins with the panel itself, so a way back to it is noticed too. With A, B, A
        // the third insert fails, and the break is what ends the loop, as the names would never
        // become empty.
        for (auto next = name; !next.empty(); next = NextTutorialOf(next)) {
            EXPECT_TRUE(HasTutorialPanel(next)) << name << " leads to " << next;
            if (!seen.insert(next).second) {
                ADD_FAILURE() << name << " comes back to " << next;
                break;
            }
        }
    }
}

TEST_F(TutorialContentTest, LevelsNameOnlyPanelsThatExist) {
    GameResourceManager::Load();
    int named = 0;
    for (auto& file : engine::Files->List(SourceDir("/content/JsonCompressed"))) {
        auto panel =
            LevelDefinition::FromJson(*engine::Files->Read(SourceDir("/content/JsonCompressed/") + file))->Tutorial;
        EXPECT_TRUE(panel.empty() || HasTutorialPanel(panel)) << file << " names " << panel;
        // Adds one for each level that names a panel. The count is checked afterwards, so that the
        // test can't pass on levels that name none.
        named += !panel.empty();
    }
    EXPECT_GT(named, 15);
}

// Levels may have been exchanged since.
TEST_F(TutorialContentTest, NoLevelTeachesABoosterThatIsStillLocked) {
    GameResourceManager::Load();
    auto& boosters = GameConfig::instance().Boosters;
    int taught = 0;
    for (int number = 1; number <= GameConfig::MaxPlayableLevel(); number++) {
        auto level = LevelConfig::LevelNameFromNum(number);
        // A level that can't be read counts as an empty JSON object instead of stopping the test.
        auto text = engine::Files->Read(SourceDir("/content/JsonCompressed/") + level + ".json").value_or("{}");
        // The whole chain is followed, since the booster may be taught on a later panel than the
        // one the level names.
        for (auto panel = LevelDefinition::FromJson(text)->Tutorial; !panel.empty(); panel = NextTutorialOf(panel)) {
            auto tree = engine::Resources->Load<Template>(std::string(GameConst::USED_TUTORIAL_PATH) + "/" + panel);
            auto input = tree ? tree->Root().Find<FTUEAllowInput>() : nullptr;
            if (!input || !input->IsAllowingBooster) continue;
            auto booster = std::ranges::find(boosters, input->AllowedBooster, &BoosterDefinition::Type);
            // A booster that opens at level 12 may be shown in level 12 or later, but not in 11. A
            // negative level never passes, and neither does a type missing from the list.
            EXPECT_TRUE(booster != boosters.end() && booster->UnlockAtLevel >= 0 && booster->UnlockAtLevel <= number)
                << level << " shows " << panel << ", but GameConfig.record unlocks that booster later, or never";
            taught++;
        }
    }
    EXPECT_GT(taught, 3);
}

TEST_F(TutorialContentTest, NobodySaysMoreThanTwelveWords) {
    for (auto* language : {"English", "German"}) {
        ASSERT_TRUE(ScriptLocalization::SetCurrentLanguage(language));
        for (auto& tree : panels) {
            auto talk = tree->Root().Find<FTUETalkingPanel>();
            // Each step may be missing: no talking panel, no typing text or no Localize all end in
            // null, and the panel is skipped.
            auto text = talk && talk->TypingText ? talk->TypingText->Object().Find<Localize>() : nullptr;
            if (!text || text->Term == "-" || text->Term.empty()) continue;
            std::string line = Localizer::Key(text->Term);
            // Eleven spaces part twelve words, so the spaces are counted and not the words.
            EXPECT_LE(std::ranges::count(line, ' '), 11) << line;
            EXPECT_EQ(line.find(':'), line.npos) << "A colon shows as a comma: " << line;
        }
    }
}

// Whatever else lies on the board, and whatever falls after the first move.
TEST_F(TutorialContentTest, TheMovesThatAreShownWork) {
    for (std::string name : {"mt_1", "mt_3"})
        for (unsigned seed = 1; seed <= 30; seed++) {
            SCOPED_TRACE(name + " with the chance " + std::to_string(seed));
            // Each round starts over, so nothing on the board or in the schedule is meant to carry
            // over from the seed before.
            BeginAnew();
            GameResourceManager::Load();
            // Set before the level is read and the board started, so that chance in either step
            // follows from the seed, and the number in the trace is enough to repeat a failure.
            engine::Random->Seed(seed);
            auto text = engine::Files->Read(SourceDir("/content/JsonCompressed/") + name + ".json");
            auto level = LevelDefinition::FromJson(*text, true, name);
            InGameModel session;
            session.InitFromBoardModel(level->BoardModel, level);
            level->BoardModel->StartBoard();
            auto settle = [] {
                // The work is all in the condition: it jumps from one scheduled moment to the next
                // until none is left. The next swap has to wait for this, or it would meet a board
                // still in motion.
                while (engine::Schedule->JumpToNext()) {
                }
            };
            settle();
            // All moves are played on the same board in the order of the panels, so each one
            // starts from what the earlier ones left behind.
            for (auto panel = level->Tutorial; !panel.empty(); panel = NextTutorialOf(panel)) {
                auto tree = engine::Resources->Load<Template>(std::string(GameConst::USED_TUTORIAL_PATH) + "/" + panel);
                auto move = tree->Root().Find<FTUEHintDisplay>()->ToHint();
                // A refused swap ends the whole test, remaining seeds included, because the later
                // moves count on this one.
                ASSERT_TRUE(
                    level->BoardModel->Swap(move->SourceX, move->SourceY, move->DestinationX, move->DestinationY))
                    << level->BoardModel->ActiveBoardText();
                settle();
                if (panel != "four_lightbox_1") continue;
                // Read only after the board has settled, at the place the block was moved to. An
                // empty tile fails as well as an ordinary MATCH block.
                auto* made = level->BoardModel->GetTile({move->DestinationX, move->DestinationY})->SwappableBlock();
                EXPECT_TRUE(made && made->Type() != BlockTypes::MATCH) << "nothing special has come of it";
            }
        }
}
}
