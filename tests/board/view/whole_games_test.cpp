/*
 * Plays levels by hints twice over: once as the bare model and once with views on the screen. A
 * text of the board, score and goals is taken after each turn, and both lists must be equal,
 * though the seen run may also carry listeners that throw. Both start from the same seed, so a
 * view that changes the model or draws from the shared chance shows up as a difference. ShowGame
 * makes the game and its views, StartBoard sets the level going, and TakeDown or the test itself
 * lets go of them. Further tests stop gravity, populate a board repeatedly and leave a level
 * early.
 */
#include "board/level/level_player.h"
#include "board/obstacles/layered_blocks.h"
#include "board/rules/areas/areas.h"
#include "board/screens/level_start.h"
#include "board/view/board_startup_manager.h"
#include "board/view/layered_block_view.h"
#include "tests/board/view/board_scene.h"
#include "tests/support/rounds.h"
#include "tests/support/source_dir.h"

namespace {

class WatchedGamesTest : public BoardSceneTest {
protected:
    static std::shared_ptr<LevelDefinition> Read(const std::string& name) {
        auto level =
            LevelDefinition::FromJson(*engine::Files->Read(SourceDir("/content/JsonCompressed/") + name + ".json"));
        // It shall go on, in its last area.
        level->Moves = 1000;
        for (auto& goal : level->Goals) goal.Value = 10000;
        // Earlier areas keep their own goals, so the board can still move on from one to the next.
        // A level without areas is passed over.
        if (auto& areas = level->BoardModel->Areas.FocalPoints)
            for (auto& goal : areas->back()->Goals) goal.Value = 10000;
        return level;
    }

    // Two runs count as equal when these texts are. A goal with Progress 3 and OnBoard 12 adds "
    // goal 3 of 12", for the goals of the level and then for those of the area.
    static std::string Describe(LevelPlayer& player) {
        auto& level = player.Level();
        std::string text = player.Board().ActiveBoardText() + " score " + std::to_string(level.MyScoreModel->Score());
        for (auto* goals : {&level.GoalTrackers, &level.FocalPointGoalTrackers})
            for (auto& goal : *goals)
                text += " goal " + std::to_string(goal->Progress()) + " of " + std::to_string(goal->OnBoard);
        return text;
    }

    // The level after each of the first moves.
    template <class Step> std::vector<std::string> Play(LevelPlayer& player, int moves, Step step) {
        // The listener fills the list while step moves the time on, so the loop only looks at its
        // length. A false from step ends the run early, and then fewer boards come back than were
        // asked for.
        std::vector<std::string> boards;
        player.TurnEndedEvent.Register(engine::Nobody, [&] { boards.push_back(Describe(player)); });
        while (player.Playing() && int(boards.size()) < moves && step()) {
        }
        // The listener refers to the local list, so it has to go before this method returns.
        player.TurnEndedEvent.Clear();
        return boards;
    }

    // The level with its views, until they are taken down.
    std::unique_ptr<LevelPlayer> ShowGame(const std::string& name) {
        // Model and views are given the same BoardModel, so what the player does to it is what the
        // views show.
        auto level = Read(name);
        game = std::make_shared<InGameModel>();
        game->InitFromBoardModel(level->BoardModel, level);
        Show(level->BoardModel);
        // Nothing but this listener takes the board on to its next area here: after the shift time
        // the blocks are shown, and then the area is started.
        game->GoToFocalPointEvent.Register(engine::Nobody, [this] {
            engine::After(&view->Object(), InGameModel::SHIFT_BOARD_TIME, [this] {
                view->ShowBlocksAndTiles(true, false, 0.15f);
                board->Areas.StartArea();
            });
        });
        auto player = std::make_unique<LevelPlayer>(*game, LevelPlayer::Style::HINT);
        player->PauseBeforeMove = 0.1f;
        // The player begins the level, as unseen.
        board->SetTopState(BoardModel::TopBoardState::LOADING);
        return player;
    }
    // Call it once the player has gone, because the player was made from *game. The next game may
    // be shown without a frame in between, so the object is destroyed at once.
    void TakeDown() {
        view->OnCleanUpBoard();
        engine::DestroyNow(&view->Object());
        // Or its hints would go on drawing from the same chance.
        board = nullptr;
        game = nullptr;
    }

    // Some of the board's listeners fail whenever they hear, in the middle of everything.
    void RegisterThoseWhoFail() {
        // A generic lambda, so that one listener fits events with any arguments.
        auto fail = [](const auto&...) { throw std::runtime_error("a listener"); };
        board->SwapEvent.Register(engine::Nobody, fail);
        board->BlockBreakEvent.Register(engine::Nobody, fail);
        board->MatchComboEvent.Register(engine::Nobody, fail);
        board->SpawnBlockFromMatchEvent.Register(engine::Nobody, fail);
        board->BlocksFallingEvent.Register(engine::Nobody, fail);
        board->CascadeFinishedEvent.Register(engine::Nobody, fail);
        // Only the pieces that lie in row 0 at this moment get one, not those that take their
        // place later.
        for (int x = 0; x < board->TileWidth; x++)
            if (auto* piece = board->GetTile(x, 0)->SwappableBlock())
                piece->Events->BreakEvent.Register(engine::Nobody, fail);
    }

    // Each view is bound to the block that the model holds in its place, and none is left over.
    void CheckViews() {
        // Counts up for each view found at a place and down for each live view that has its place.
        // With 60 of both it ends at 0; a view that stands at a place but isn't among the live
        // ones leaves 1.
        int views = 0;
        for (int x = 0; x < board->TileWidth; x++)
            for (int y = 0; y < board->TileHeight; y++)
                for (int layer = 0; layer < TileModel::LAYERS; layer++) {
                    auto* block = board->GetTile(x, y)->GetBlockFromLayer(layer);
                    // A large block is found in several tiles, but its position is one of them.
                    // With BoardPos (2, 3), the tile (3, 3) is elsewhere, and there the comparison
                    // below is made to hold whatever is shown.
                    bool isElsewhere = block && block->IsLarge() && block->BoardPos != Vector2Int(x, y);
                    auto shown = ViewAt(x, y, layer);
                    if (isElsewhere) block = shown ? shown->Model().get() : nullptr;
                    // Only whoever makes a level sees them.
                    if (layer == TileModel::WAY_POINT_LAYER) block = nullptr;
                    // A failed ASSERT leaves only this method. The step in PlaySeen asks
                    // HasFatalFailure, so that the game stops too.
                    ASSERT_EQ(shown ? shown->Model().get() : nullptr, block) << x << " " << y << " layer " << layer;
                    views += bool(shown);
                }
        // Rockets that fly to their targets show no block, and what breaks may still be seen.
        for (auto& shown : engine::FindComponents<BlockView>()) {
            auto& block = shown->Model();
            if (!block) continue;
            bool hasPlace = ViewAt(block->X(), block->Y(), block->TileLayer) == shown;
            EXPECT_TRUE(hasPlace || shown->IsBreaking()) << block->ToString() << " is left over";
            views -= hasPlace;
        }
        EXPECT_EQ(views, 0);
    }

    // Once nothing moves any more, views look like their models.
    void CheckRest() {
        // Expects a board that has had time to settle, as a view that is still breaking counts as
        // an error here, unlike in CheckViews.
        for (auto& shown : engine::FindComponents<BlockView>()) {
            ASSERT_TRUE(shown->Model()) << "it never left";
            auto& block = *shown->Model();
            SCOPED_TRACE(block.ToString() + " at " + std::to_string(block.X()) + " " + std::to_string(block.Y()));
            EXPECT_FALSE(shown->IsBreaking());
            if (auto* layered = dynamic_cast<LayeredBlockView*>(shown.Get())) {
                EXPECT_EQ(layered->GetCurrentLayer(), layered->LayeredBlock()->Breaks);
            }
            // Large blocks and popsicles are exempt from the checks of place, size and alpha that
            // follow.
            if (block.IsLarge() || block.Type() == BlockTypes::POPSICLE) continue;
            Vector3 place = shown->Object().LocalPosition();
            EXPECT_LT(std::hypot(place.x, place.y), 1e-3f);
            EXPECT_NEAR(shown->GetChildTransform()->LocalScale().y, 1, 0.15f);
            // Outside the active range a view may be faded, so its alpha isn't looked at.
            if (board->IsActiveRange(block.X(), block.Y())) {
                EXPECT_EQ(shown->GetAlpha(), 1);
            }
        }
    }
    // Seeds before the level is read, just as PlaySeen does, so that both draw the same numbers
    // from the start. No frames are run: time jumps to whatever is due next.
    std::vector<std::string> PlayUnseen(const std::string& name, int moves, unsigned seed) {
        engine::Random->Seed(seed);
        LevelPlayer player(Read(name), LevelPlayer::Style::HINT);
        return Play(player, moves, [] { return engine::Schedule->JumpToNext(); });
    }
    std::vector<std::string> PlaySeen(const std::string& name, int moves, unsigned seed, bool someFail) {
        SCOPED_TRACE(name + (someFail ? ", with listeners that fail" : ""));
        engine::Random->Seed(seed);
        auto player = ShowGame(name);
        // The board exists only after ShowGame, and the listeners have to be there before it
        // starts.
        if (someFail) RegisterThoseWhoFail();
        board->StartBoard();
        int turns = 0;
        player->TurnEndedEvent.Register(engine::Nobody, [&] { turns++; });
        // One step is one frame. The exchange stores the new count and returns the old one, so
        // views are checked once in the frame where a turn ended: 3 against 4 checks them, and 4
        // against 4 in the next frame doesn't.
        auto seen = Play(*player, moves, [&, checked = 0]() mutable {
            engine::RunFrames(1);
            if (std::exchange(checked, turns) != turns) CheckViews();
            return !HasFatalFailure();
        });
        // Without a player no new move begins, and three seconds let the last one come to rest
        // before CheckRest.
        player = nullptr;
        engine::RunSeconds(3);
        CheckViews();
        CheckRest();
        TakeDown();
        return seen;
    }
    std::shared_ptr<InGameModel> game;
};

TEST_F(WatchedGamesTest, WhoeverWatchesChangesNothing) {
    constexpr int turns = Rounds(50);
    LogLines log;
    for (std::string name : {"mt_2", "mt_4", "sp_1", "ob_18"}) {
        auto unseen = PlayUnseen(name, turns, 7);
        EXPECT_EQ(unseen.size(), std::size_t(turns));
        EXPECT_EQ(PlaySeen(name, turns, 7, false), unseen) << name;
        EXPECT_EQ(PlaySeen(name, turns, 7, true), unseen) << name << ", with listeners that fail";
    }
}

class ObstacleGamesTest : public WatchedGamesTest, public testing::WithParamInterface<int> {};

// For as long as it takes until most obstacles have gone and others have come. Where a tortoise has reached its flag, the
// level is played again.
TEST_P(ObstacleGamesTest, ObstaclesLookAsTheyAre) {
    LogLines log;
    std::string name = "ob_" + std::to_string(GetParam());
    constexpr int wanted = Rounds(100);
    int turns = 0;
    // The next seed plays only the turns still missing: if 100 are wanted and the first game ends
    // after 60, the second is asked for 40. Seeds stop at 19, so a level that ends at once can't
    // keep the loop going.
    for (unsigned seed = 1; turns < wanted && seed < 20; seed++) {
        auto unseen = PlayUnseen(name, wanted - turns, seed);
        EXPECT_EQ(PlaySeen(name, wanted - turns, seed, false), unseen) << name << " with seed " << seed;
        turns += int(unseen.size());
    }
    EXPECT_EQ(turns, wanted) << name;
}
// The end of the range is left out, so these are ob_1 to ob_18.
INSTANTIATE_TEST_SUITE_P(Levels, ObstacleGamesTest, testing::Range(1, 19));

// The server may set any gravity.
TEST_F(WatchedGamesTest, TurnsEndWithoutGravity) {
    // The config is shared with other tests, so the old value is put back at the end.
    auto gravity = std::exchange(BoardConfig::instance().Gravity, 0.f);
    auto player = ShowGame("sp_1");
    board->StartBoard();
    int frames = 0;
    // The count of frames bounds the wait, or a turn that never ends would hang the test.
    EXPECT_EQ(Play(*player, 3, [&] { return engine::RunFrames(1), frames++ < 1200; }).size(), 3u);
    CheckViews();
    BoardConfig::instance().Gravity = gravity;
}

TEST_F(WatchedGamesTest, ABoardCanBePopulatedAgain) {
    root->Add<LevelStart>();
    BoardStartupManager::AdvanceState();
    Show(Read("ob_18")->BoardModel);
    CheckViews();
    // Hidden components count too. One left behind in each of the five rounds would make the last
    // count higher by 5.
    auto count = [] { return engine::FindComponents<Component>(engine::Hidden::Include).size(); };
    auto before = count();
    for (int round = 0; round < 5; round++) {
        view->OnCleanUpBoard();
        EXPECT_EQ(engine::FindComponents<BlockView>().size(), 0u);
        view->PopulateBoard();
        engine::RunFrames(1);
        CheckViews();
    }
    EXPECT_EQ(count(), before);
    EXPECT_EQ(BoardStartupManager::GetState(), BoardStartupState::FINISH_LOADING) << "one step for all of them";
}

// Whatever is under way when the player leaves, nothing touches the old board.
TEST_F(WatchedGamesTest, ALevelCanBeLeftAtAnyMoment) {
    LogLines log;
    // Leaves after 0.5 to 2.97 seconds, in steps of 0.13. Odd moments destroy the view first; even
    // ones let it outlive the game by three frames.
    for (int moment = 0; moment < 20; moment++) {
        auto player = ShowGame(moment % 4 ? "sp_1" : "ob_18");
        board->StartBoard();
        engine::RunSeconds(0.5f + 0.13f * float(moment));
        // Either may go first.
        if (moment % 2) engine::Destroy(&view->Object());
        player = nullptr;
        game = nullptr;
        board = nullptr;
        engine::RunFrames(3);
        if (view) engine::Destroy(&view->Object());
        engine::RunSeconds(0.5f);
    }
    auto lines = log.Take();
    // This one message may appear; any other line in the log fails the test.
    std::erase_if(lines, [](auto& line) { return line.starts_with("We got the same result"); });
    EXPECT_EQ(lines, std::vector<std::string>());
}
}
