/*
 * Checks which moves the board offers as hints, when it shows them, and that it accepts them as
 * swaps. Idle draws a board, lets it wait for a move and notes each shown hint with its time;
 * ShownWithin runs the scheduler for a span and hands over the notes. The clock jumps from event
 * to event, so a minute without hints is quickly checked. Other tests ask FindAllActiveHints
 * directly and compare the answer with the board's own rules for swaps.
 */
#include "board/model/board_game.h"
#include "board/obstacles/collectibles.h"
#include "board/rules/hints/hints.h"
#include "engine/base/clock.h"
#include "engine/base/scheduler.h"
#include "gs/data/format.h"
#include "tests/support/drawn_board.h"

class HintsTest : public BoardTest {
protected:
    std::shared_ptr<BoardModel> board;
    // When a hint was shown, and which piece is to move.
    std::string shown;

    void Idle(std::string_view drawing) {
        board = DrawnBoard(drawing);
        // The start time is captured at registration, so later hints on the same board count from
        // here too, even after ShownWithin has emptied the text.
        board->HintSwapEvent.Register(this, [this, start = engine::Time->GameTime()](Hint* hint) {
            shown +=
                gs::data::Format("{0:F1}: ({1}, {2}) ", engine::Time->GameTime() - start, hint->SourceX, hint->SourceY);
        });
        board->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
        board->SetTopState(BoardModel::TopBoardState::PLAYABLE);
    }
    std::string ShownWithin(double seconds) {
        // NextDue counts in microseconds and is negative when nothing is scheduled. The clock
        // stops at the last event within the span and not at its end, so the next call counts from
        // that event.
        for (double end = engine::Time->GameTime() + seconds;
             engine::Schedule->NextDue() >= 0 && double(engine::Schedule->NextDue()) / 1e6 <= end;)
            engine::Schedule->JumpToNext();
        return std::exchange(shown, {});
    }
};

TEST_F(HintsTest, AnIdlePlayerSeesThemOneByOne) {
    Idle("rrgr yyoy bbpb");
    // Hints come every 6 seconds. The board has three moves, one in each row, so the fourth hint
    // is the first one again.
    EXPECT_EQ(ShownWithin(22), "3.5: (3, 2) 9.5: (3, 0) 15.5: (3, 1) 21.5: (3, 2) ") << "the first by chance";
    EXPECT_TRUE(board->Swap(3, 0, 2, 0));
    EXPECT_EQ(board->CurrentHintState(), BoardModel::HintState::HINT_PAUSED);
    EXPECT_EQ(ShownWithin(0.3), "");
}

// Whoever follows them gets on: each is a move of the board as it is now.
TEST_F(HintsTest, EachTurnHasItsOwn) {
    Idle("rrgr yyoy bbpb");
    // Gives the board back to the player once it is balanced; without it the next turn would have
    // no hint and its swap would be refused.
    board->BalanceDoneEvent.Register(this, [this] { board->SetMyState(BoardModel::BoardState::AWAITING_MOVE); });
    for (int turn = 1; turn <= 5; turn++) {
        // The text is emptied first, so the loop waits for a hint of this turn and not for one
        // already noted.
        for (shown.clear(); shown.empty() && engine::Schedule->JumpToNext();) {
        }
        auto* hint = board->ActiveHint();
        ASSERT_TRUE(hint);
        ASSERT_TRUE(board->Swap(hint->SourceX, hint->SourceY, hint->DestinationX, hint->DestinationY)) << turn;
    }
}

TEST_F(HintsTest, OnlyTheBestAreKept) {
    using enum BlockTypes;
    // In the first drawing the r at (2, 1) goes down to make four, so the three that the top row
    // could make is not offered. In the last one the r at (2, 1) goes left for a square, although
    // going down would make a three. In the second, the g at (1, 1) has no cell below it to go to.
    struct {
        std::string_view drawing, hints;
    } cases[] = {
        {"yyoy ..r. rrgr", "CREATE_ROW_OR_COLUMN_BREAKER (2, 1)"},
        {"rgr. g.g.", ""},
        // It can also be combined with the piece above it.
        {"rrgr bbb*", "POWERUP_COMBINE (2, 0) POWERUP_COMBINE (3, 0)"},
        {"rgr. rrg.", "CREATE_SQUARE_BREAKER (2, 1)"},
    };
    for (auto& [drawing, hints] : cases) {
        board = DrawnBoard(drawing);
        std::string found;
        for (auto& hint : board->Hints.FindAllActiveHints()) {
            if (!found.empty()) found += " ";
            found += gs::data::Format("{0} ({1}, {2})", engine::NameOf(hint->Priority), hint->SourceX, hint->SourceY);
        }
        EXPECT_EQ(found, hints) << drawing;
    }
}

// It moves by itself, whatever lies beside it.
TEST_F(HintsTest, WhereOnlyASpecialPieceCanMoveItIsTheHint) {
    Idle("rgb opy bgr");
    board->GetTile(1, 1)->AddBlock(NewBlock("any_rocket"));
    ASSERT_TRUE(board->HasValidMove()) << "so it isn't shuffled";
    // No colours on this board can be brought to match, so the rocket alone is highlighted,
    // without any neighbour.
    for (auto& hint : board->Hints.FindAllActiveHints()) {
        EXPECT_EQ(hint->Priority, Hint::POWERUP_TRIGGER);
        EXPECT_EQ(hint->HighlightCoordinates, (std::vector<Vector2Int>{{1, 1}}));
    }
    EXPECT_EQ(ShownWithin(4), "3.5: (1, 1) ");
    auto* hint = board->ActiveHint();
    ASSERT_TRUE(hint);
    EXPECT_TRUE(board->Swap(hint->SourceX, hint->SourceY, hint->DestinationX, hint->DestinationY));
}

TEST_F(HintsTest, HintsAndMovesAgreeOnWhatCanBeSwapped) {
    // Each closing acts on (2, 1), which the only move of the board needs: the r from (2, 0) rises
    // and completes the top row. The case without a name leaves the cell open and has to give the
    // opposite answers.
    struct {
        const char* what;
        void (*close)(TileModel& tile);
    } cases[] = {{nullptr, [](TileModel&) {}},
                 {"a hole", [](TileModel& tile) { tile.Active = false; }},
                 {"a brick", [](TileModel& tile) { tile.AddInvisibleBrick(); }},
                 {"an egg", [](TileModel& tile) { tile.SetGold(std::make_shared<GoldModel>()); }},
                 {"a blanket", [](TileModel& tile) { tile.SetBlanket(true); }},
                 {"a cage", [](TileModel& tile) { tile.AddBlock(NewBlock("cage_1")); }},
                 {"a piece that stays", [](TileModel& tile) { tile.SwappableBlock()->Swappable = false; }}};
    for (auto& [what, close] : cases) {
        bool isOpen = !what;
        board = DrawnBoard("rrg bbr");
        close(*board->GetTile(2, 1));
        EXPECT_EQ(board->Hints.FindAllActiveHints().size(), isOpen) << what;
        EXPECT_EQ(board->HasValidMove(), isOpen) << what;
        EXPECT_EQ(board->IsValidSwap(2, 0, 2, 1), isOpen) << what;
        board->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
        // Comes last, because a swap that is taken changes the board the other checks read.
        EXPECT_EQ(board->Swap(2, 0, 2, 1), isOpen) << what;
    }
}

TEST_F(HintsTest, ATutorialTakesTheLoopOver) {
    Idle("rrgr yyoy");
    auto own = std::make_shared<Hint>(std::vector<Vector2Int>{{0, 0}}, std::vector<BlockTypes>(), Hint::RANDOM_MATCH,
                                      Vector2Int(1, 0), Vector2Int(1, 1));
    // The first showing comes after 1 second, and the hint then returns every 6 seconds in place
    // of the board's own.
    board->OverrideHintSystem(own, 1);
    EXPECT_EQ(ShownWithin(11), "1.0: (1, 0) 7.0: (1, 0) ");
    EXPECT_EQ(board->CurrentHintState(), BoardModel::HintState::BETWEEN_HINTS);
    board->OverrideHintSystem(own, 0);
    EXPECT_EQ(ShownWithin(13), "10.0: (1, 0) 16.0: (1, 0) 22.0: (1, 0) ") << "one that comes in a pause";
    board->DisableHintSystem();
    EXPECT_EQ(ShownWithin(60), "");
    board->EnableHintSystem();
    // Enabling starts the wait anew, and a hint comes within 4 seconds.
    EXPECT_FALSE(ShownWithin(4).empty());

    struct NoHints : IBoardGame {
        bool HintsWanted() const override { return false; }
    };
    IBoardGame::Set(std::make_shared<NoHints>());
    Idle("rrgr yyoy");
    EXPECT_EQ(board->CurrentHintState(), BoardModel::HintState::HINT_WAITING);
    EXPECT_EQ(ShownWithin(60), "");
    board->OverrideHintSystem(own, 0);
    // The hint is shown during the call itself, so the text is read without running the scheduler.
    // Nothing follows, because the loop does not go on in a game that wants no hints.
    EXPECT_TRUE(std::exchange(shown, {}).ends_with(": (1, 0) ")) << "a tutorial's own hint is shown once";
    EXPECT_EQ(ShownWithin(60), "");
}
