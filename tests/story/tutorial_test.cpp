/*
 * Runs tutorials inside the game and checks which panel plays, which cells react and what is left
 * over afterwards. The board tests enter level mt_1, with its own tutorial or with another name
 * put in its place, so panels and level have to be shipped before EnterLevel pushes the board
 * state. ReachStep then waits for a startup state, Panel and CellsThatReact read the outcome, and
 * Continue or a swap moves the tutorial on. Two tests play panels in the world instead, without a
 * board.
 */
#include "app/config/local_config.h"
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/player/player_settings.h"
#include "app/player/player_tutorials.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/screens/board_steps.h"
#include "board/view/board_startup_manager.h"
#include "core/constants/object_names.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/pointer.h"
#include "services/service_manager.h"
#include "story/tutorials/ftue_object.h"
#include "story/tutorials/scrim.h"
#include "story/tutorials/tutorial_manager.h"
#include "tests/support/allocations.h"
#include "tests/support/game_test.h"
#include "tests/support/source_dir.h"
#include "ui/world_buttons.h"

namespace {
class TutorialTest : public GameTest {
protected:
    // The smallest panel that plays: a canvas, and an FTUEObject that points to it and names its
    // follower. Chains are built from these links, A naming B and B naming C.
    void ShipPanel(const std::string& name, const std::string& next = "") {
        Ship("Menus/FTUE_Menu/_UsedTutorials/" + name + ".template",
             R"({"Canvas": {}, "FTUEObject": {"MyCanvas": ".", "NextTutorial": ")" + next + R"("}})");
    }
    // Starts from the level in the source tree and replaces just the first mention of
    // first_lightbox_1, so the rest of the level stays as shipped. The check comes first because
    // replace would throw at npos.
    void ShipLevel(const std::string& tutorial) {
        auto text = *engine::Files->Read(SourceDir("/content/JsonCompressed/mt_1.json"));
        auto name = text.find("first_lightbox_1");
        ASSERT_NE(name, text.npos);
        Ship("JsonCompressed/mt_1.json", text.replace(name, std::strlen("first_lightbox_1"), tutorial));
    }
    void EnterLevel() {
        ReachWorld();
        LocalConfig::instance()->SkipFTUE = false;
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_1", 1, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
    }
    // Waits for exactly this state, not for it or a later one, and gives false when the limit of
    // 20 runs out.
    static bool ReachStep(BoardStartupState step) {
        return engine::RunUntil([=] { return BoardStartupManager::GetState() == step; }, 20);
    }
    // Cells come in the order of ForAllActiveTiles, and tests compare whole lists, so {4, 4} has
    // to come before {4, 5}. With nothing held back, mt_1 yields 81.
    static std::vector<Vector2Int> CellsThatReact() {
        std::vector<Vector2Int> cells;
        BoardUtil::BoardModel()->ForAllActiveTiles([&](const TileModel& tile) {
            if (!tile.IsInteractionDisabled) cells.push_back(tile.BoardPos);
        });
        return cells;
    }
    // CurrentlyPlaying is followed only while a tutorial plays; otherwise the empty name stands
    // for no panel.
    static std::string Panel() {
        return TutorialManager::IsPlayingTutorial() ? TutorialManager::instance()->CurrentlyPlaying->Name() : "";
    }
    // For a tutorial that cannot be shown: the level must still get to PLAY_BOARD, with no panel
    // and with all 81 cells free.
    void PlayInVain(const char* tutorial) {
        ShipLevel(tutorial);
        EnterLevel();
        ASSERT_TRUE(ReachStep(BoardStartupState::PLAY_BOARD));
        EXPECT_EQ(Panel(), "");
        EXPECT_FALSE(IsOpen(tutorial));
        EXPECT_EQ(CellsThatReact().size(), 81u);
    }
    // Calls the panel's OnNext directly, without a press on a button, so a tutorial must be
    // playing.
    static void Continue() {
        engine::RunFrames(2);
        TutorialManager::instance()->CurrentlyPlaying->Find<FTUEObject>()->OnNext();
    }
};

TEST_F(TutorialTest, ANewPlayerIsLedThroughTheFirstMoves) {
    EnterLevel();
    ASSERT_TRUE(ReachStep(BoardStartupState::SHOW_TUTORIAL));
    engine::RunFrames(3);
    EXPECT_EQ(Panel(), "first_lightbox_1");
    EXPECT_EQ(CellsThatReact(), (std::vector<Vector2Int>{{4, 4}, {4, 5}}));
    auto& board = *BoardUtil::BoardModel();
    // This is the move of the second panel, refused as long as the first one allows only its own
    // two cells.
    EXPECT_FALSE(board.Swap(6, 1, 6, 2));
    EXPECT_TRUE(board.Swap(4, 4, 4, 5));
    engine::RunFrames(3);
    EXPECT_EQ(Panel(), "first_lightbox_2");
    EXPECT_TRUE(BoardStartupManager::IsPlayable());
    EXPECT_EQ(CellsThatReact(), (std::vector<Vector2Int>{{6, 1}, {6, 2}}));
    // The first burst of all plays out before it gets dark again.
    auto darkness = [] { return TutorialManager::instance()->CurrentlyPlaying->Find<engine::CanvasGroup>()->Alpha; };
    float darkest = 0;
    // Besides telling when the board is at rest, this samples the panel's alpha at each poll
    // before that, so darkest keeps the highest value seen while the burst plays.
    auto rests = [&] {
        if (board.MyState() == BoardModel::BoardState::AWAITING_MOVE) return true;
        darkest = std::max(darkest, darkness());
        return false;
    };
    double swapped = engine::Time->GameTime();
    ASSERT_TRUE(engine::RunUntil(rests, 10));
    // Without this, a board that came to rest at once would leave darkest at 0 and the next check
    // would prove nothing.
    EXPECT_GT(engine::Time->GameTime() - swapped, 0.5);
    EXPECT_EQ(darkest, 0);
    EXPECT_TRUE(engine::RunUntil([&] { return darkness() == 1; }, 1));
    EXPECT_TRUE(board.Swap(6, 1, 6, 2));
    EXPECT_EQ(Panel(), "");
    ASSERT_TRUE(engine::RunUntil([] { return Panel() == GameConst::LEVEL_1_MOVES_FTUE; }, 10));
    // This panel asks for no move, so no cell reacts until its button is pressed; then all 81 do.
    EXPECT_TRUE(CellsThatReact().empty());
    engine::RunSeconds(1.6f);
    Press(GameConst::LEVEL_1_MOVES_FTUE, "ContinueButton");
    EXPECT_EQ(Panel(), "");
    EXPECT_TRUE(PlayerState::IsTutorialCompleted(GameConst::LEVEL_1_MOVES_FTUE));
    EXPECT_EQ(CellsThatReact().size(), 81u);
    EXPECT_TRUE(engine::RunUntil([&] { return board.ActiveHint(); }, 20)) << "whoever hesitates is shown a move";
}

TEST_F(TutorialTest, AChainHoldsTheLevelUntilItsEnd) {
    ShipPanel("A", "B");
    ShipPanel("B", "C");
    ShipPanel("C");
    ShipPanel("AHint");
    ShipLevel("A");
    EnterLevel();
    ASSERT_TRUE(ReachStep(BoardStartupState::SHOW_TUTORIAL));
    for (const char* panel : {"A", "B", "C"}) {
        EXPECT_EQ(Panel(), panel);
        EXPECT_EQ(BoardStartupManager::GetState(), BoardStartupState::SHOW_TUTORIAL);
        std::vector<Vector2Int> none;
        // An empty list allows no cell at all, so each panel of the chain can be seen to lock the
        // board while startup stays at SHOW_TUTORIAL.
        TutorialManager::instance()->CurrentlyPlaying->Find<FTUEObject>()->AllowBoardInput(&none);
        EXPECT_TRUE(CellsThatReact().empty());
        Continue();
    }
    EXPECT_EQ(Panel(), "");
    EXPECT_TRUE(ReachStep(BoardStartupState::PLAY_BOARD));

    // Coaching comes while a hint shows.
    TutorialManager::instance()->PlayTutorial("AHint", false, false);
    // Playing a second panel takes the place of the first: AHint closes without its OnNext, and
    // ending C frees the board again.
    TutorialManager::instance()->PlayTutorial("C", false, false);
    EXPECT_EQ(Panel(), "C");
    EXPECT_FALSE(IsOpen("AHint"));
    Continue();
    EXPECT_FALSE(IsOpen("C"));
    EXPECT_EQ(CellsThatReact().size(), 81u);

    // Whoever leaves takes no panel along.
    TutorialManager::instance()->PlayTutorial("A", false, true);
    ServiceManager::LevelFlow().OnQuit();
    ASSERT_TRUE(Reach(GameState::WORLD, 10));
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen("A"));
    EXPECT_FALSE(TutorialManager::IsPlayingTutorial());
}

TEST_F(TutorialTest, TheAnimalStaysForTheNextPanel) {
    ReachWorld();
    auto tutorials = TutorialManager::instance();
    auto panel = [&] { return tutorials->CurrentlyPlaying; };
    // The id is returned at once, but the figure may appear only frames later, hence the wait. The
    // figure must then hang below the panel playing now, even if it was spawned for an earlier
    // one.
    auto comes = [&](const char* animal) {
        auto id = tutorials->SpawnFTUEAnimal(panel()->AddChild("Place"), animal);
        EXPECT_TRUE(engine::RunUntil([&] { return bool(tutorials->FTUEAnimal); }, 5));
        EXPECT_TRUE(tutorials->FTUEAnimal->IsBelow(panel()));
        return id;
    };
    tutorials->PlayTutorial("InteractIntro-2", false, false);
    // Has to be set before the next panel is played, since it is the old panel that hands its
    // animal on.
    panel()->Find<FTUEObject>()->KeepAnimal = true;
    auto lion = comes("Lion");
    auto figure = tutorials->FTUEAnimal;
    tutorials->PlayNextTutorial(GameConst::LEVEL_1_MOVES_FTUE, false);
    engine::RunFrames(2);
    // Asking for the same animal again gives the same id and the same object. Another animal gets
    // a new id, and the old figure is destroyed, which turns the kept reference false.
    EXPECT_EQ(comes("Lion"), lion);
    EXPECT_EQ(tutorials->FTUEAnimal, figure);
    EXPECT_NE(comes("Zebra"), lion);
    EXPECT_FALSE(figure);

    // One that went with its panel comes anew, and the last panel takes it along.
    engine::Destroy(tutorials->FTUEAnimal);
    engine::RunFrames(2);
    comes("Zebra");
    Continue();
    engine::RunFrames(2);
    EXPECT_FALSE(tutorials->FTUEAnimal);
    EXPECT_FALSE(tutorials->IsAnimalLOL());
}

TEST_F(TutorialTest, WhatOpensOverALessonCanBePressed) {
    // The menu has an image stretched over its whole area, so a touch anywhere on it finds an
    // element of the menu.
    Ship("Menus/Late.template", R"({"Canvas": {"Mode": "Camera"}, "CanvasGroup": {}, "OzmMenuProperty": {"Modal": true},
        "MenuBase": {"CameraType": "UI", "PlaneDistance": 9}, "children": [{"UIRect": {"Anchor": "Stretch"}, "Image": {}}]})");
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    auto tutorials = TutorialManager::instance();
    tutorials->MyForegroundManipulator = WorldButtons::instance()->Object().FindBelow<ForegroundManipulator>();
    tutorials->PlayTutorial(GameConst::TUTORIAL_SpiritChestFTUE_1, false, false);
    engine::RunSeconds(1);
    // Only the frontmost element under a point near the edge of the screen, halfway across,
    // counts. Nothing there at all also means not in front.
    auto isInFront = [](const Ref<SceneObject>& menu) {
        auto touched = engine::Pointer->ElementsAt({float(engine::Screen->Width()) / 2, 20});
        return !touched.empty() && touched.front()->IsBelow(menu);
    };
    auto lesson = tutorials->CurrentlyPlaying;
    EXPECT_TRUE(isInFront(lesson));
    auto menu = MenuManager->PushMenu("Late");
    engine::RunSeconds(1);
    EXPECT_TRUE(isInFront(menu));
    MenuManager->PopNow("Late");
    engine::RunSeconds(1);
    EXPECT_TRUE(isInFront(lesson)) << "it goes on";
}

TEST_F(TutorialTest, FiftyTutorialsLeaveNothingBehind) {
    EnterLevel();
    ASSERT_TRUE(ReachStep(BoardStartupState::SHOW_TUTORIAL));
    auto& board = *BoardUtil::BoardModel();
    // Hidden components are included, so a panel that was merely switched off instead of destroyed
    // shows up too. The two frames first let pending destruction finish.
    auto count = [&] {
        engine::RunFrames(2);
        return std::tuple(engine::FindComponents<Component>(engine::Hidden::Include).size(), board.SwapEvent.Count(),
                          GlobalEvent->AnimalBoosterUsed.Count(), MenuManager->GetMenuStack().size(),
                          engine::Schedule->Live());
    };
    decltype(count()) afterTheSecond;
    // Held weakly, so that the test itself does not keep the scrim's material alive.
    std::weak_ptr<engine::Material> dark;
    std::int64_t memory = 0;
    for (int i = 1; i <= 50; i++) {
        for (auto* panel : {"first_lightbox_1", "basic_match_moves"}) {
            TutorialManager::instance()->PlayTutorial(panel, false, i % 2);
            dark = engine::FindComponent<Scrim>()->Image->SharedMaterial();
            Continue();
        }
        // The first one leads on to another.
        TutorialManager::EndCurrentTutorial();
        engine::RunSeconds(2);
        // The baseline comes after two rounds, when i % 2 has been both 1 and 0, so what is set up
        // once on first use does not count as left behind.
        if (i == 2) afterTheSecond = count();
        // Memory is compared over the last 20 rounds only, from 30 to 50. They play 40 panels by
        // name, so even 100 bytes kept by each would reach the bound of 4000.
        if (i == 30) memory = allocations::LiveBytes();
    }
    EXPECT_EQ(count(), afterTheSecond);
    EXPECT_TRUE(dark.expired());
    EXPECT_LT(allocations::LiveBytes() - memory, 4000) << "such as pictures";
}

// Unlike the chain, which holds startup at SHOW_TUTORIAL, this panel lets the level go on to
// PLAY_BOARD while it is still open. The cells stay locked until it is continued.
TEST_F(TutorialTest, ALevelBeginsBelowAHint) {
    ShipPanel("AHint");
    ShipLevel("AHint");
    EnterLevel();
    ASSERT_TRUE(ReachStep(BoardStartupState::PLAY_BOARD));
    EXPECT_EQ(Panel(), "AHint");
    EXPECT_TRUE(CellsThatReact().empty());
    Continue();
    EXPECT_EQ(Panel(), "");
    EXPECT_EQ(CellsThatReact().size(), 81u);
}

// Also who has just switched hints off: nothing else on the board can be touched.
TEST_F(TutorialTest, WhoeverIsCoachedCanMakeTheMove) {
    // A name without a panel lets the level start with no tutorial, so the coaching panel is the
    // only one that can show.
    ShipLevel("Missing");
    EnterLevel();
    ASSERT_TRUE(ReachStep(BoardStartupState::PLAY_BOARD));
    PlayerState::SetUseHints(false);
    BoardUtil::InGameModel()->StartForceCoaching();
    engine::RunFrames(3);
    EXPECT_EQ(Panel(), "ForceTutSeq");
    // The coached move depends on the board, so it is read from the two cells left open, and the
    // swap of just these must be accepted.
    auto cells = CellsThatReact();
    ASSERT_EQ(cells.size(), 2u);
    EXPECT_TRUE(BoardUtil::BoardModel()->Swap(cells[0].x, cells[0].y, cells[1].x, cells[1].y));
    EXPECT_EQ(Panel(), "");
}

TEST_F(TutorialTest, AMissingPanelHoldsNothing) { PlayInVain("Missing"); }
TEST_F(TutorialTest, ABrokenPanelHoldsNothing) {
    // Has a canvas but no FTUEObject, the reverse of the panel in the next test.
    Ship("Menus/FTUE_Menu/_UsedTutorials/Broken.template", R"({"Canvas": {}})");
    PlayInVain("Broken");
}
TEST_F(TutorialTest, APanelWithoutAPictureHoldsNothing) {
    Ship("Menus/FTUE_Menu/_UsedTutorials/Unseen.template", R"({"FTUEObject": {}})");
    PlayInVain("Unseen");
}
}
