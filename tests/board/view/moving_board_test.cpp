/*
 * Plays real levels with their views and checks that each piece is seen on the cell where the
 * model has it, also after belts, shuffles and early moves. Begin sets up a game and waits for its
 * first move, Play lets a LevelPlayer make the moves and records the board after each turn, and
 * CheckPieces compares views with the model once things are still. The last tests take away a
 * piece or the whole board while movements are under way, and the rest has to cope.
 */
#include "board/level/level_player.h"
#include "board/rules/hints/hint.h"
#include "board/rules/hints/hints.h"
#include "tests/board/view/board_scene.h"
#include "tests/support/source_dir.h"

namespace {

// Boards in play, whose pieces have to be seen where they stand.
class MovingBoardTest : public BoardSceneTest {
protected:
    // Checks fall after turns 10, 20 and so on up to 190, because the loop in Play ends when the
    // 200th board is recorded.
    static constexpr int Turns = 200, Pause = 10;

    static std::shared_ptr<LevelDefinition> Read(const std::string& path) {
        auto level = LevelDefinition::FromJson(*engine::Files->Read(SourceDir("/") + path + ".json"));
        // Moves and goals are out of reach, so no game is won or lost before its 200 turns are
        // over.
        level->Moves = 1'000'000;
        for (auto& goal : level->Goals) goal.Value = 1'000'000;
        return level;
    }

    // The board after each turn. After every tenth the player looks at it for three seconds.
    template <class Step> std::vector<std::string> Play(LevelPlayer& player, Step step) {
        std::vector<std::string> boards;
        // The running turn is not recorded yet, hence the + 1: during the tenth, nine boards are
        // stored, 10 % 10 is 0 and the player waits 3.1 s. That is a little more than the 3 s
        // which the check needs.
        player.MovedEvent.Register(
            engine::Nobody, [&](auto, auto) { player.PauseBeforeMove = (boards.size() + 1) % Pause ? 0 : 3.1f; });
        player.TurnEndedEvent.Register(engine::Nobody, [&] { boards.push_back(player.Board().ActiveBoardText()); });
        // The body is empty because step itself moves time on; it returns false to stop early.
        while (player.Playing() && int(boards.size()) < Turns && step(boards.size())) {
        }
        player.TurnEndedEvent.Clear();
        return boards;
    }

    // Waits for its first move.
    void Begin(const std::string& path) {
        auto level = Read(path);
        // The game takes over the board model before the view is shown and before StartBoard sets
        // it going.
        game = std::make_shared<InGameModel>();
        game->InitFromBoardModel(level->BoardModel, level);
        Show(level->BoardModel);
        board->StartBoard();
        ASSERT_TRUE(engine::RunUntil([&] { return IsAwaitingMove(); }, 5));
    }
    bool IsAwaitingMove() const { return board->MyState() == BoardModel::BoardState::AWAITING_MOVE; }

    // Needs a board on which nothing moves any more, so callers let time pass first. A cell
    // without a piece must have no view, and a cell with one must show exactly that piece, less
    // than 0.001 from the middle of its tile.
    void CheckPieces(const std::string& when) {
        EXPECT_EQ(view->Falls.MovingBlockCount, 0) << when;
        int pieces = 0, seen = 0;
        board->ForAllTiles([&](TileModel& tile) {
            auto* piece = tile.SwappableBlock();
            auto shown = ViewAt(tile.X(), tile.Y());
            pieces += bool(piece);
            ASSERT_EQ(shown ? shown->Model().get() : nullptr, piece) << when << ": " << tile.X() << " " << tile.Y();
            if (!shown) return;
            Vector3 off = shown->Object().Position() - view->GetTile(tile.X(), tile.Y(), true)->Object().Position();
            EXPECT_LT(std::hypot(off.x, off.y), 0.001f) << when << ": " << tile.X() << " " << tile.Y();
        });
        // The walk over the tiles cannot find a view that belongs to no cell, so all views of
        // layer 0 are counted as well.
        for (auto& shown : engine::FindComponents<BlockView>()) seen += shown->Model()->TileLayer == 0;
        EXPECT_EQ(seen, pieces) << when;
    }
    std::shared_ptr<InGameModel> game;
};

// Games of chance, without a pause between the turns.
TEST_F(MovingBoardTest, EachPieceIsSeenWhereItStands) {
    int shuffles = 0, beltSteps = 0;
    for (std::string path : {"tests/board/levels/belt", "tests/board/levels/open", "tests/board/levels/specials",
                             "content/JsonCompressed/mt_3", "content/JsonCompressed/sp_1"}) {
        // Both runs start from the same seed and must draw the same random numbers, so each board
        // text has to match turn by turn.
        engine::Random->Seed(11);
        std::vector<std::string> unseen;
        {
            LevelPlayer player(Read(path), LevelPlayer::Style::RANDOM);
            // The first run has no view and jumps from one scheduled event to the next. The second
            // runs frame by frame with a view, which must not change the course of the game.
            unseen = Play(player, [](auto) { return engine::Schedule->JumpToNext(); });
        }
        engine::Random->Seed(11);
        auto level = Read(path);
        auto game = std::make_shared<InGameModel>();
        game->InitFromBoardModel(level->BoardModel, level);
        Show(level->BoardModel);
        board->ShuffleBoardEvent.Register(engine::Nobody, [&](auto*) { shuffles++; });
        board->ConveyorShiftEvent.Register(engine::Nobody, [&](auto&) { beltSteps++; });
        LevelPlayer player(*game, LevelPlayer::Style::RANDOM);
        board->StartBoard();
        std::size_t checked = 0;
        auto seen = Play(player, [&](std::size_t turns) {
            engine::RunFrames(1);
            // The turn count stays the same during the frames of a pause; checked keeps the test
            // from repeating itself there.
            if (turns && turns % Pause == 0 && turns != checked) {
                engine::RunSeconds(3);
                CheckPieces(path + " after turn " + std::to_string(turns));
                checked = turns;
            }
            return !HasFailure();
        });
        ASSERT_EQ(seen.size(), std::size_t(Turns)) << path;
        for (std::size_t turn = 0; turn < seen.size(); turn++)
            ASSERT_EQ(seen[turn], unseen[turn]) << path << ", turn " << turn;
        view->OnCleanUpBoard();
        engine::DestroyNow(&view->Object());
        board = nullptr;
    }
    // Without a shuffle and a belt step in these games the comparison would say nothing about
    // them.
    EXPECT_GT(shuffles, 0);
    EXPECT_GT(beltSteps, 0);
}

TEST_F(MovingBoardTest, APieceThatRodeOnABeltFallsAndIsSwappedLikeAnyOther) {
    Begin("tests/board/levels/belt");
    int steps = 0, brokenByBelt = 0;
    board->ConveyorShiftEvent.Register(engine::Nobody, [&](auto&) { steps++; });
    // Counts only what breaks on the belt's row during its first step, from x = 2 on. Three such
    // pieces make the match that the step brings about.
    board->BlockBreakEvent.Register(engine::Nobody, [&](TileModel* tile, auto*, auto, auto) {
        brokenByBelt += steps == 1 && tile->Y() == 1 && tile->X() >= 2;
    });
    ASSERT_TRUE(board->Swap(2, 5, 2, 4));
    ASSERT_TRUE(engine::RunUntil([&] { return brokenByBelt >= 3; }, 5)) << "the step makes a match";
    engine::RunSeconds(2);
    CheckPieces("2 s after the match");

    // Once more, and a piece is taken off the belt while it still settles.
    int before = steps;
    auto hints = board->Hints.FindAllActiveHints();
    ASSERT_FALSE(hints.empty());
    board->Swap(hints[0]->SourceX, hints[0]->SourceY, hints[0]->DestinationX, hints[0]->DestinationY);
    ASSERT_TRUE(engine::RunUntil([&] { return steps > before && IsAwaitingMove(); }, 10));
    // Short enough that the piece from the belt has not settled when it is swapped. Whether the
    // swap is accepted does not matter, as the views have to agree with the model either way.
    engine::RunSeconds(0.2f);
    board->Swap(1, 1, 0, 1);
    engine::RunSeconds(2);
    CheckPieces("after a swap from the belt");
}

// The pictures of a slow shuffle are still on their way when the board takes the next move.
TEST_F(MovingBoardTest, AMoveCanComeBeforeAllShuffledPiecesHaveLanded) {
    Begin("tests/board/levels/open");
    // With a shorter animation the pieces would have landed before the move below, and the test
    // would lose its point.
    ASSERT_GT(BoardConfig::instance().ShuffleAnimationDuration, 0.9f);
    board->Shuffle();
    engine::RunSeconds(1.1f);
    ASSERT_TRUE(IsAwaitingMove());
    auto& hints = board->Hints.FindAllActiveHints();
    ASSERT_FALSE(hints.empty());
    ASSERT_TRUE(board->Swap(hints[0]->SourceX, hints[0]->SourceY, hints[0]->DestinationX, hints[0]->DestinationY));
    engine::RunSeconds(1.9f);
    ASSERT_TRUE(engine::RunUntil([&] { return IsAwaitingMove(); }, 10));
    engine::RunSeconds(1);
    CheckPieces("after the shuffle");
}

TEST_F(MovingBoardTest, ATurnEndsWithoutAPieceThatIsGone) {
    Begin("tests/board/levels/open");
    auto& hints = board->Hints.FindAllActiveHints();
    ASSERT_TRUE(board->Swap(hints[0]->SourceX, hints[0]->SourceY, hints[0]->DestinationX, hints[0]->DestinationY));
    // More than one piece has to be moving, so that others still fall after one is destroyed.
    ASSERT_TRUE(engine::RunUntil([&] { return view->Falls.MovingBlockCount > 1; }, 5));
    for (auto& piece : engine::FindComponents<BlockView>())
        if (piece->IsMoving()) {
            engine::DestroyNow(&piece->Object());
            break;
        }
    // A count that still waited for the destroyed piece would keep the board from ever asking for
    // a move, and this would time out.
    EXPECT_TRUE(engine::RunUntil([&] { return IsAwaitingMove(); }, 10));
}

// Whatever is under way, nothing touches the old board.
TEST_F(MovingBoardTest, ALevelCanBeLeftWhileSpecialPiecesAndShufflesAreUnderWay) {
    LogLines log;
    for (const char* piece : {"", "any_rocket", "rainbow", "any_bomb_breaker"})
        for (float moment : {0.05f, 0.4f, 1.2f}) {
            Begin("tests/board/levels/open");
            if (*piece) {
                for (int x : {4, 5}) board->GetTile(x, 4)->AddBlock(NewBlock(piece));
                // The special pieces were put straight into the model, so their views have to be
                // made before the swap.
                view->PopulateBoard();
                EXPECT_TRUE(board->Swap(4, 4, 5, 4)) << piece;
            } else {
                board->Shuffle();
            }
            // The three moments leave the board early, midway and late in what was started.
            engine::RunSeconds(moment);
            engine::Destroy(&view->Object());
            board = nullptr;
            game = nullptr;
            // Gives whatever is still scheduled time to run with board, game and view gone; if it
            // reaches for them, the log should tell.
            engine::RunSeconds(3);
        }
    auto lines = log.Take();
    // These lines may appear in any of the games and have nothing to do with leaving.
    std::erase_if(lines, [](auto& line) { return line.starts_with("We got the same result"); });
    EXPECT_EQ(lines, std::vector<std::string>());
}
}
