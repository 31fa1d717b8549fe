/*
 * Plays the start of a level in the running game and checks which steps the startup goes through,
 * what ends each one and what it leaves on the board. Most tests reach the world, push the board
 * with Enter, run the engine until BoardStartupManager shows a certain step, and then look at the
 * model, the open menus or the events told so far. Steps have to be awaited in the order in which
 * they come, since one that has passed isn't seen again. Player, inventory and current level are
 * global, so tests that play several rounds set them anew, quit each level and wait for the world
 * before the next.
 */
#include "app/config/local_config.h"
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/game/streak_events.h"
#include "app/player/player_state.h"
#include "app/store/inventory_boosters.h"
#include "app/store/reward_kinds.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/level/level_player.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/board_steps.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_scene.h"
#include "board/view/board_startup_manager.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "gs/data/format.h"
#include "services/service_manager.h"
#include "story/tutorials/ftue_object.h"
#include "tests/support/game_test.h"
#include "tests/support/source_dir.h"
#include "ui/tutorials.h"

using enum BoardStartupState;
using BoardState = BoardModel::BoardState;

namespace {
class LevelStartTest : public GameTest {
protected:
    // Returns as soon as the view and the model exist, without waiting for a step. A test can
    // therefore still put a block on the board or fill the inventory before the gifts are given.
    // The ASSERT leaves only this helper: after a failure the test itself goes on.
    void Enter(const char* level = "mt_1", bool isReplay = false) {
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>(level, 1, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
        GameManager->IsReplay = isReplay;
        ASSERT_TRUE(engine::RunUntil([] { return BoardScene::BoardView() && BoardUtil::InGameModel(); }, 5));
    }
    // Compares for equality once the engine runs, so a step that is already over makes this wait
    // out all its seconds and answer false.
    static bool ReachStep(BoardStartupState step, float seconds = 20) {
        return engine::RunUntil([=] { return BoardStartupManager::GetState() == step; }, seconds);
    }
    // How long a step lasts.
    static float Last(BoardStartupState step) {
        // The clock starts when the step is first seen. If it was already under way at the call,
        // only the rest of it is measured.
        EXPECT_TRUE(ReachStep(step));
        double begin = engine::Time->GameTime();
        EXPECT_TRUE(engine::RunUntil([=] { return BoardStartupManager::GetState() != step; }, 20));
        return float(engine::Time->GameTime() - begin);
    }
    // Buttons without a label are passed over. A name that no label shows presses nothing, which
    // only the wait for the main menu at the end can notice.
    static void ChooseFromList(std::string_view level) {
        ASSERT_TRUE(engine::LoadScene("LevelSelect"));
        engine::RunSeconds(1);
        for (auto& button : engine::FindObject("Levels")->FindAllBelow<engine::Button>()) {
            auto label = button->Object().FindBelow<engine::Label>();
            if (!label || label->Text() != level) continue;
            button->Press();
            break;
        }
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }, 30));
    }
};

// Hears what a level tells at its start, and in which step.
struct StartListener : engine::Owner {
    StartListener() {
        auto hear = [this](auto& event, const char* what) {
            // The step is read when the event comes, not when it is registered. The inner lambda
            // copies the pointer to the text, because the outer one is gone once the constructor
            // ends.
            event.Register(this, [this, what] {
                said += gs::data::Format("{0} in {1}, ", what, engine::NameOf(BoardStartupManager::GetState()));
            });
        };
        hear(GlobalEvent->BoardStart, "start");
        hear(GlobalEvent->LevelIntroReady, "intro");
        hear(GlobalEvent->BoardTutorialState, "tutorial");
        hear(GlobalEvent->BoardPlayable, "playable");
    }
    std::string said;
};

// The developers' list makes any level the next one, also one that players never come to.
TEST_F(LevelStartTest, TheLevelChosenFromTheListIsPlayed) {
    ReachWorld();
    // The list is a scene of its own that leads back to the main menu, so the world has to be
    // entered a second time before Play can be pressed.
    ChooseFromList("ob_3");
    EnterWorld();
    Press(GameConst::Menu_StatusBanner, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return BoardScene::BoardView() && BoardUtil::InGameModel(); }, 20));
    EXPECT_EQ(GameManager->CurrentLevel->Name(), "ob_3");
}

// So boosters and live events of that level are there.
TEST_F(LevelStartTest, WhoBeginsWithTheListHasWonAllLevelsBeforeTheChosenOne) {
    ChooseFromList("mt_12");
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 11);
}

// The listener is made before Enter, or it would miss the first events. The banner opens only some
// time into its step, and closing it, not a touch, leads on to WAIT_SETTLE. No piece may move
// before PLAY_BOARD, although PlaysAll is set from the beginning.
TEST_F(LevelStartTest, EachStepEndsByItsOwnCause) {
    *LevelPlayer::PlaysAll = true;
    ReachWorld();
    StartListener listener;
    Enter();
    ASSERT_TRUE(ReachStep(GOALS_BANNER));
    auto* board = BoardUtil::BoardModel();
    EXPECT_FALSE(IsOpen(GameConst::Menu_GoalsBanner));
    engine::RunSeconds(1.1f);
    ASSERT_TRUE(IsOpen(GameConst::Menu_GoalsBanner));
    EXPECT_EQ(BoardStartupManager::GetState(), GOALS_BANNER);
    int moves = BoardUtil::InGameModel()->MyMovesModel->MovesMade();
    engine::Input->Play("click 80 45");
    engine::RunSeconds(0.3f);
    EXPECT_TRUE(IsOpen(GameConst::Menu_GoalsBanner)) << "a touch closes nothing";
    MenuManager->PopMenu(GameConst::Menu_GoalsBanner);
    ASSERT_TRUE(ReachStep(WAIT_SETTLE, 0.1f));
    EXPECT_NE(board->MyState(), BoardState::AWAITING_MOVE);
    ASSERT_TRUE(ReachStep(PLAY_BOARD));
    EXPECT_EQ(BoardUtil::InGameModel()->MyMovesModel->MovesMade(), moves);
    EXPECT_EQ(listener.said, "start in WAIT_SETTLE, intro in WAIT_SETTLE, tutorial in SHOW_TUTORIAL, playable in "
                             "PLAY_BOARD, ");
    // In the last step there is nothing to advance to, so the call must leave the board playable.
    // No swap is made by this test, so the first move has to come from PlaysAll.
    BoardStartupManager::AdvanceState();
    EXPECT_TRUE(BoardStartupManager::IsPlayable());
    EXPECT_TRUE(engine::RunUntil([] { return BoardUtil::InGameModel()->MyMovesModel->MovesMade() == 1; }, 5));
}

// A live event that has something for the next level.
struct Streak : IStreakEvent {
    explicit Streak(int bombs) : bombs(bombs) {}
    std::vector<std::shared_ptr<RedeemableItem>> GetInLevelBonuses() const override {
        // Without bombs the list is empty, rather than holding an item with a count of zero.
        if (!bombs) return {};
        return {RedeemableItem::Create("PregameBomb", bombs)};
    }
    int bombs;
};

TEST_F(LevelStartTest, GiftsLandBeforePlayBegins) {
    ReachWorld();
    struct {
        int won, steady, bombs;
        float seconds;
    } cases[] = {{2, 1, 2, 3.75f}, {0, 1, 1, 3.6f}, {0, 0, 0, 0}};
    for (auto [won, steady, bombs, seconds] : cases) {
        Streak winStreak(won), slowAndSteady(steady);
        StreakEvents->WinStreak = winStreak;
        StreakEvents->SlowAndSteady = slowAndSteady;
        GameManager->PregameInventory = {PregameItemType::PregameBomb, PregameItemType::PregameMoves};
        Enter();
        auto onBoard = [] {
            int count = 0;
            BoardUtil::BoardModel()->ForAllTiles([&](TileModel& tile) {
                count += tile.SwappableBlock() && tile.SwappableBlock()->Type() == BlockTypes::BOMB_BREAKER;
            });
            return count;
        };
        auto& moves = *BoardUtil::InGameModel()->MyMovesModel;
        // Read before the gifts' step, so that the one move PregameMoves gives shows as a
        // difference.
        int before = moves.MovesLeft();
        EXPECT_NEAR(Last(PRE_GAME_GIFTS), 1.65f, 0.05f);
        EXPECT_EQ(moves.MovesLeft(), before + 1);
        if (bombs) {
            EXPECT_NEAR(Last(WIN_STREAK_EVENT), seconds, 0.05f);
        }
        EXPECT_EQ(onBoard(), 1 + bombs);
        EXPECT_TRUE(GameManager->PregameInventory.empty());
        EXPECT_TRUE(ReachStep(PLAY_BOARD));
        ServiceManager::LevelFlow().OnQuit();
        ASSERT_TRUE(Reach(GameState::WORLD, 10));
        engine::RunSeconds(1);
    }
}

// Two moves in a race leave the player's count as it is and are told to the rival's event. Five in
// a race, or two without a companion, are added to the player's moves. The text "2 " at the end
// shows that only the first case raised the event.
TEST_F(LevelStartTest, InARaceAFewMovesHoldTheRival) {
    ReachWorld();
    Enter();
    auto& level = *BoardUtil::InGameModel();
    std::string held;
    level.MyBoardModel->RivalAddExtraMovesEvent.Register(engine::Nobody,
                                                         [&](int turns, int) { held += std::to_string(turns) + " "; });
    struct {
        BoardModel::CompanionMode mode;
        int items, moves;
    } cases[] = {{BoardModel::CompanionMode::RACE, 2, 0},
                 {BoardModel::CompanionMode::RACE, 5, 5},
                 {BoardModel::CompanionMode::NONE, 2, 2}};
    for (auto [mode, items, moves] : cases) {
        level.MyBoardModel->Walkers.MyCompanionMode = mode;
        int before = level.MyMovesModel->MovesLeft();
        IBoardGame::Get().GrantMovesItem(items);
        EXPECT_EQ(level.MyMovesModel->MovesLeft(), before + moves);
    }
    EXPECT_EQ(held, "2 ");
    // The callback writes to a string of this test, so it must be gone from the event before that
    // string is.
    level.MyBoardModel->RivalAddExtraMovesEvent.Clear();
}

// The block is added while the board settles, before the gifts' step can look for it. When that
// step is reached the tile may be empty or still hold the wild box, but no stationary block. By
// PLAY_BOARD an ordinary piece must lie there, without a move having been counted.
TEST_F(LevelStartTest, AClearedStoneLeavesNoGapAndAChestIsOpen) {
    ReachWorld();
    for (auto [item, block] : {std::pair(PregameItemType::PregameClearStone, "metal_rock_1"),
                               {PregameItemType::PregameClearMysteryPiece, "red_wildbox_1"}}) {
        SCOPED_TRACE(block);
        Enter();
        ASSERT_TRUE(ReachStep(WAIT_SETTLE));
        auto* tile = BoardUtil::BoardModel()->GetTile(4, 4);
        tile->AddBlock(NewBlock(block));
        GameManager->PregameInventory = {item};
        ASSERT_TRUE(ReachStep(PRE_GAME_GIFTS));
        EXPECT_FALSE(tile->HasStationaryBlock() || (tile->SwappableBlock() && !tile->GetWildBox()));
        ASSERT_TRUE(ReachStep(PLAY_BOARD));
        EXPECT_TRUE(tile->SwappableBlock() && !tile->GetWildBox());
        EXPECT_EQ(BoardUtil::InGameModel()->MyMovesModel->MovesMade(), 0);
        ServiceManager::LevelFlow().OnQuit();
        ASSERT_TRUE(Reach(GameState::WORLD, 10));
        engine::RunSeconds(1);
    }
}

// Gifts may have taken the last one, and nobody has looked for a move before.
TEST_F(LevelStartTest, ABoardWithoutAMoveIsShuffledBeforePlayBegins) {
    ReachWorld();
    GameManager->PregameInventory = {PregameItemType::PregameMoves};
    Enter();
    ASSERT_TRUE(ReachStep(PRE_GAME_GIFTS));
    auto& board = *BoardUtil::BoardModel();
    board.ForAllActiveTiles([](TileModel& tile) {
        // Even rows get the colors 0, 1, 2 in turn and odd rows 3, 4, 5. Equal colors are three
        // apart in a row and two apart in a column. Column 0 reads 0, 3, 0, 3: a third 0 would
        // have to come from an odd row, which has none, and a swap within the column brings only
        // two together.
        if (auto* piece = tile.SwappableBlock()) piece->ChangeColor(BlockColors(tile.X() % 3 + tile.Y() % 2 * 3));
    });
    ASSERT_FALSE(board.HasValidMove());
    ASSERT_TRUE(ReachStep(PLAY_BOARD));
    EXPECT_TRUE(engine::RunUntil([&] { return board.MyState() == BoardState::AWAITING_MOVE; }, 10));
    EXPECT_TRUE(board.HasValidMove());
}

// A cloud starts at scale 0 and has grown to 1 after PRE_TUTORIAL. In a replay it has its full
// size from the beginning, and the banner's step passes without anybody closing it.
TEST_F(LevelStartTest, CloudsAreHiddenAndShownButNotInAReplay) {
    auto text = *engine::Files->Read(SourceDir("/content/JsonCompressed/mt_1.json"));
    // Finds the end of the first named piece, so that the cloud becomes the next entry of the same
    // list: {"name": "a"} turns into {"name": "a"}, {"name": "zoomcloud"}. If either search fails
    // the result is npos, and npos + 1 would be 0, the very start of the file, hence the check.
    auto firstPiece = text.find('}', text.find("\"name\""));
    ASSERT_NE(firstPiece, text.npos);
    Ship("JsonCompressed/cloudy.json", text.insert(firstPiece + 1, ", {\"name\": \"zoomcloud\"}"));
    ReachWorld();
    for (bool isReplay : {false, true}) {
        Enter("cloudy", isReplay);
        ASSERT_TRUE(ReachStep(GOALS_BANNER));
        auto cloud = BoardScene::BoardView()->GetTile(0, 0, true)->GetBlockForLayer(TileModel::OBSTACLE_BUILDER_LAYER);
        ASSERT_TRUE(cloud);
        EXPECT_EQ(cloud->GetChildTransform()->LocalScale().x, isReplay ? 1 : 0);
        if (isReplay)
            ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::GetState() == WAIT_SETTLE; }, 5));
        else
            EXPECT_NEAR(Last(PRE_TUTORIAL), 1.9f, 0.05f);
        EXPECT_EQ(cloud->GetChildTransform()->LocalScale().x, 1);
        ServiceManager::LevelFlow().OnQuit();
        ASSERT_TRUE(Reach(GameState::WORLD, 10));
        engine::RunSeconds(1);
    }
}

TEST_F(LevelStartTest, WhoHasLostALevelIsNotTaughtAgain) {
    ReachWorld();
    // Tutorials have to be switched on here, or neither round could show one.
    LocalConfig::instance()->SkipFTUE = false;
    for (int losses : {0, 1}) {
        PlayerState::SetValue(GameConst::CONSECUTIVE_LOSSES, losses);
        Enter("mt_5");
        // Asks for this step or a later one, since a round without a tutorial may be through it
        // before the engine is looked at again. This relies on the order of the enum.
        ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::GetState() >= SHOW_TUTORIAL; }, 20));
        engine::RunSeconds(0.5f);
        EXPECT_EQ(Tutorials::IsPlayingTutorial(), losses == 0);
        ServiceManager::LevelFlow().OnQuit();
        ASSERT_TRUE(Reach(GameState::WORLD, 10));
        engine::RunSeconds(1);
    }
}

TEST_F(LevelStartTest, TheEditorHoldsTheLevelStill) {
    struct Editor : IBoardGame {
        bool IsLevelEditorActive() const override { return true; }
    };
    ReachWorld();
    Enter();
    ASSERT_TRUE(ReachStep(GOALS_BANNER));
    // Set only once the banner's step is reached, so the startup is stopped midway rather than
    // kept from beginning.
    IBoardGame::Set(std::make_shared<Editor>());
    engine::RunSeconds(5);
    EXPECT_EQ(BoardStartupManager::GetState(), GOALS_BANNER);
}

TEST_F(LevelStartTest, NothingGoesOnOnceThePlayerHasLeft) {
    ReachWorld();
    Enter();
    ASSERT_TRUE(ReachStep(GOALS_BANNER));
    engine::RunSeconds(1.1f);
    ASSERT_TRUE(IsOpen(GameConst::Menu_GoalsBanner));
    // Made only now, so it hears just what comes after leaving. The start events belong to later
    // steps than the banner's, so anything heard would come from the level that was left.
    StartListener listener;
    ServiceManager::LevelFlow().OnQuit();
    ASSERT_TRUE(Reach(GameState::WORLD, 10));
    engine::RunSeconds(3);
    EXPECT_EQ(listener.said, "");
    EXPECT_FALSE(IsOpen(GameConst::Menu_GoalsBanner));
}

TEST_F(LevelStartTest, WhoeverSwapsInVainIsCoached) {
    ReachWorld();
    Enter();
    ASSERT_TRUE(ReachStep(PLAY_BOARD));
    auto& level = *BoardUtil::InGameModel();
    auto& board = *level.MyBoardModel;
    int coached = 0;
    level.ForceCoachingEvent.Register(engine::Nobody, [&] { coached++; });
    // Tries neighbors in each row until the board really begins to swap. A pair it doesn't accept
    // leaves its state unchanged, and the search goes on.
    auto swapInVain = [&] {
        for (int y = 0; y < board.TileHeight; y++)
            for (int x = 1; x < board.TileWidth; x++)
                if (!board.IsValidSwap(x - 1, y, x, y)) {
                    engine::RunFrames(1);
                    board.Swap(x - 1, y, x, y);
                    if (board.MyState() == BoardState::SWAPPING) return;
                }
    };
    for (int i = 0; i < 5; i++) {
        // Checked before each swap, so four vain ones must not be enough: the fifth brings the
        // coaching, and exactly once. None of them counts as a move.
        EXPECT_EQ(coached, 0);
        swapInVain();
        ASSERT_TRUE(engine::RunUntil([&] { return board.MyState() == BoardState::AWAITING_MOVE; }, 5));
    }
    EXPECT_EQ(coached, 1);
    EXPECT_EQ(level.MyMovesModel->MovesMade(), 0);
    level.ForceCoachingEvent.Clear();
}

// The two tutorials name each other as the next, so the search must end although the chain
// doesn't. It has to find masks on the object itself and on its children, under each of the three
// keys, in the order of the chain: A gives (1, 2) and (3, 4), then B gives (5, 6).
TEST_F(LevelStartTest, NoItemComesWhereATutorialPoints) {
    Ship(
        "Menus/FTUE_Menu/_UsedTutorials/A.template",
        R"({"FTUEObject": {"NextTutorial": "B"}, "children": [{"FTUEScrim": {"CustomMaskCoordinates1": [{"x": 1, "y": 2}],
            "CustomMaskCoordinatesExtra": [{"x": 3, "y": 4}]}}]})");
    Ship("Menus/FTUE_Menu/_UsedTutorials/B.template",
         R"({"FTUEObject": {"NextTutorial": "A"}, "FTUEScrim": {"CustomMaskCoordinates2": [{"x": 5, "y": 6}]}})");
    EXPECT_EQ(LightCellsOfTutorial("A"), (std::vector<Vector2Int>{{1, 2}, {3, 4}, {5, 6}}));
}
}
