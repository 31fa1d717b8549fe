/*
 * Tests the rules of play on small boards written as text: how pieces fall, how moves are taken or
 * refused, how a level ends, and how play passes from one area to the next. A test draws its board
 * first, adds special cells, pieces or areas, and turns the result into a level if it needs goals
 * and moves. Timed steps run on the engine's schedule, where the tests jump from one to the next
 * instead of waiting. What the board reports is gathered with its times in one line of text, so a
 * single comparison covers both order and delays.
 */
#include "board/level/board_util.h"
#include "board/level/level_player.h"
#include "board/level/spawner_model.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/model/dropdown_manager.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/rules/areas/areas.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/specials/fanfare.h"
#include "board/rules/specials/rockets.h"
#include "gs/data/format.h"
#include "tests/support/drawn_board.h"

using BoardState = BoardModel::BoardState;
using TopBoardState = BoardModel::TopBoardState;

namespace {
// Goes on behind the text it has just put in, so a replacement that contains what is searched for
// isn't found again. The searched text must not be empty: that is found at every place, and the
// loop wouldn't end.
std::string Replaced(std::string text, std::string_view from, std::string_view to) {
    for (std::size_t place = 0; (place = text.find(from, place)) != text.npos; place += to.size())
        text.replace(place, from.size(), to);
    return text;
}

// A view of the level, as far as the rules care.
class LevelViewStandIn : public engine::Component {};
const engine::Register<LevelViewStandIn> registered("LevelViewStandIn");

// The helpers work on the board that was drawn last. Handlers that Watch has hung on a former
// board don't move to the new one, so a test that wants its story calls Watch again after Draw.
class TurnTest : public BoardTest {
protected:
    std::shared_ptr<BoardModel> board;
    std::shared_ptr<InGameModel> session;
    // What happened, with the hundredths of seconds since Watch.
    std::string story;

    // Beside pieces: "#" a brick, "=" a hole, "x" a rock, "@" an open egg, "c" the companion, "2" a red piece in a
    // cage, "%" a covered cell, "1" with a blue piece.
    void Draw(std::string_view drawing) {
        session = nullptr;
        board = DrawnBoard(drawing);
        // Without spawners an emptied cell stays empty, so the result of a turn doesn't depend on
        // chance. Tests that want new pieces set their own spawners after drawing.
        board->Spawners.RemoveSpawners();
        board->ForAllTiles([&](TileModel& tile) {
            // The drawing starts with the highest row while y counts from the bottom, and each row
            // takes one character more than its width, for the space. In "rg br" the cell (0, 0)
            // is found at (2 - 1 - 0) * 3 + 0 = 3, the "b".
            char mark = drawing[std::size_t((board->TileHeight - 1 - tile.Y()) * (board->TileWidth + 1) + tile.X())];
            if (mark == '1' || mark == '2') tile.AddBlock(NewBlock(mark == '1' ? "blue" : "red"));
            if (mark == '1' || mark == '%') tile.SetBlanket(true);
            // Comes after the red piece of the same mark, so the cage closes over a piece that is
            // already there.
            if (mark == '2') tile.AddBlock(NewBlock("cage_1"));
            if (mark == 'x') tile.AddBlock(NewBlock("rocks_1"));
            if (mark == 'c') tile.SetCompanionBlock(NewBlock("companion"));
            if (mark == '@') tile.SetGold(std::make_shared<GoldModel>());
            // Both marks switch the cell off. The brick also adds something that stops falling
            // pieces, while a hole lets them pass.
            if (mark == '#' || mark == '=') tile.Active = false;
            if (mark == '#') tile.AddInvisibleBrick();
        });
    }
    // Draws only the pieces.
    std::string Drawn() const {
        // Writes the rows in the order in which Draw reads them, so a result can be compared with
        // a drawing. Blankets, cages and rocks leave no trace in it.
        std::string text;
        for (int y = board->TileHeight - 1; y >= 0; y--) {
            for (int x = 0; x < board->TileWidth; x++) {
                auto* piece = board->GetSwappableBlock(x, y);
                // The letters stand in the order of the enum's values, so a colour that is added
                // or moved there has to be added or moved here. NONE is sorted out first, as it
                // has no letter, and becomes a star.
                char color = piece && piece->Color != BlockColors::NONE ? "brgopy"[int(piece->Color)] : '*';
                text += piece ? color : '.';
            }
            if (y) text += ' ';
        }
        return text;
    }

    // Plays the drawn board as a level.
    void Begin(std::vector<Goal> goals, int moves) {
        // Areas and special pieces have to be on the board by now, since the session is set up
        // from the board as it stands.
        auto level = std::make_shared<LevelDefinition>();
        level->BoardModel = board;
        level->Goals = std::move(goals);
        level->Moves = moves;
        session = std::make_shared<InGameModel>();
        session->InitFromBoardModel(board, level);
    }

    // Squares above each other, the highest first. In each the player has to break three pieces of a colour.
    void AddAreas(int size, std::initializer_list<BlockColors> colors) {
        board->Areas.FocalPoints = std::make_shared<std::vector<std::shared_ptr<BoardFocalPointModel>>>();
        int y = board->TileHeight;
        for (auto color : colors) {
            auto area = std::make_shared<BoardFocalPointModel>();
            // Each area starts where the one above it ended. Two of size 3 on a board six cells
            // high start at y 3 and y 0, so the first colour belongs to the top.
            area->Point = {0, y -= size};
            area->Width = size;
            area->Height = size;
            area->Goals = {Break(BlockTypes::MATCH, color, 3)};
            board->Areas.FocalPoints->push_back(area);
        }
    }
    // A piece in an area of one cell goes on to the next one.
    void GoDownWith(const BlockPtr& piece) {
        // A single column: the areas are the cells at y 2 and y 1, and the piece starts in the
        // upper one.
        Draw("r . .");
        board->GetTile(0, 2)->AddBlock(piece);
        board->GetTile(0, 2)->SetSpawner(std::make_shared<SpawnerModel>());
        AddAreas(1, {BlockColors::RED, BlockColors::GREEN});
        board->Spawners.ShoeMgr = std::make_shared<DropdownManager>();
        board->Spawners.ShoeMgr->TotalDropdowns = 4;
        board->InitBoardInGame();
        // The order matters: first the pieces move on, then the cell at y 1 becomes the active
        // part, and only then are the special pieces counted, so that the count finds the piece in
        // its new place.
        board->Areas.SendBlocksToNextArea(1);
        board->SetActiveBoardArea(0, 1, 1, 2);
        board->Spawners.RecountOnBoardForSpecialSpawners();
        board->StartBoard();
    }

    // Starts an empty story with its clock at zero. A state that is set before this call stays out
    // of the story, one that is set after it becomes a part.
    void Watch() {
        _start = engine::Time->GameTime();
        story.clear();
        board->BoardStateChangeEvent.Register(this, [this](BoardState state) { Tell(engine::NameOf(state)); });
        board->CascadeFinishedEvent.Register(this,
                                             [this](int cascades) { Tell("cascades " + std::to_string(cascades)); });
        board->InvalidSwapEvent.Register(this, [this](int, int, int, int) { Tell("refused"); });
        // A null list means that no order with a possible move was found.
        board->ShuffleBoardEvent.Register(
            this, [this](const BoardModel::Tiles* tiles) { Tell(tiles ? "shuffled" : "no order"); });
    }
    // An entry is the event and the hundredths since Watch, so a step after 0.36 seconds reads
    // "36". Rounding hides the small errors of added delays.
    void Tell(std::string_view what) {
        if (!story.empty()) story += ", ";
        story += std::string(what) + " " + std::to_string(std::lround((engine::Time->GameTime() - _start) * 100));
    }
    // Runs what is scheduled until nothing is left, including steps that are added on the way. It
    // doesn't return while something keeps scheduling itself.
    static void Settle() {
        while (engine::Schedule->JumpToNext()) {
        }
    }
    static Goal Break(BlockTypes type, BlockColors color, int value) {
        return {.Color = color, .BlockType = type, .Value = value};
    }

private:
    double _start = 0;
};

// ---------------------------------------------------------------------- Falls

TEST_F(TurnTest, PiecesFall) {
    // In "r#. b.o" nothing can fall straight into the cell below the brick, so the red piece
    // slides in from the side. In "r. .g .b" the gaps lie below the red piece itself, and it falls
    // straight to the bottom.
    struct {
        const char *before, *after, *why;
    } cases[] = {
        {"r g b .", ". r g b", "together"},
        {"r#. b.o", "... bro", "from the side where nothing can come from above"},
        {"r. .g .b", ".. .g rb", "but not where something still will"},
        {"r = = .", ". . . r", "through holes"},
        {"g r = .", ". g . r", "as long as there is room below them"},
        {"r c .", ". . r", "through the companion"},
        {"r c", "r .", "and not onto it"},
        {"r # .", "r . .", "not through bricks"},
        {"r x .", "r . .", "rocks"},
        {"r @ .", "r . .", "and eggs"},
        {"r % .", "r . .", "not under blankets"},
        {"1 .", "b .", "nor out of them"},
        {"2 .", "r .", "nor out of cages"},
        {"r@. b.o", "... bro", "past an egg like past a brick"},
    };
    for (auto& [before, after, why] : cases) {
        Draw(before);
        // The limit makes a board that doesn't come to rest fail in the comparison below rather
        // than hang the run.
        int steps = 0;
        while (board->MoveBlocksDown() && steps < 10) steps++;
        EXPECT_EQ(Drawn(), after) << why;
    }
}

// The hole is at y 2, and the cell below it has a spawner of its own. That one fills y 1 and y 0,
// while the red piece stays at y 3. The colours of the new pieces aren't set here, so only their
// presence is checked.
TEST_F(TurnTest, NothingFallsIntoAGapAboveAFieldThatRefillsItself) {
    Draw("r = . .");
    board->GetTile(0, 1)->SetSpawner(std::make_shared<SpawnerModel>());
    while (board->MoveBlocksDown()) {
    }
    EXPECT_TRUE(board->GetSwappableBlock(0, 3));
    EXPECT_FALSE(board->GetSwappableBlock(0, 2));
    EXPECT_TRUE(board->GetSwappableBlock(0, 1) && board->GetSwappableBlock(0, 0));
}

TEST_F(TurnTest, FallsLeaveTheirPath) {
    Draw("r g .");
    board->GetTile(0, 2)->SetSpawner(std::make_shared<SpawnerModel>());
    std::string paths;
    // Reads the paths while the fall is announced, because they are emptied later in the turn. The
    // green piece goes from 1 to 0, the red one from 2 to 1, and the new one from 3, a row above
    // the board, to 2.
    board->BlocksFallingEvent.Register(this, [&] {
        for (int y = 0; y < 3; y++) {
            for (auto cell : board->GetSwappableBlock(0, y)->MovePath) paths += std::to_string(cell.y);
            paths += " ";
        }
    });
    board->StartBoard();
    EXPECT_EQ(paths, "10 21 32 ");
    EXPECT_FALSE(engine::Schedule->JumpToNext()) << "the view has not yet said that all have landed";
    // Nothing is scheduled after the fall until this call reports the landing. No view does so
    // here, so the test does it, and the turn goes on.
    board->BalanceDone();
    Settle();
    EXPECT_TRUE(board->GetSwappableBlock(0, 0)->MovePath.empty());
}

// Both spawners share a queue with a single red piece and otherwise bring blue, so the red one
// shows who was served first. That has to be the named spawner, which stands left for even seeds
// and right for odd ones. Several seeds are tried so that the order can't be right by luck.
TEST_F(TurnTest, SpawnersTakeTurns) {
    for (int seed = 0; seed < 10; seed++) {
        engine::Random->Seed(std::uint64_t(seed));
        Draw(".. ..");
        auto queue = std::make_shared<BlockQueue>(BlockQueue{NewBlock("red")});
        for (int x : {0, 1}) {
            auto spawner = std::make_shared<SpawnerModel>();
            spawner->ForcedQueue = queue;
            spawner->ColorRatios =
                std::make_shared<ColorRatio>(std::initializer_list<ColorRatio::Entry>{{BlockColors::BLUE, 1.f}});
            if (x == seed % 2) spawner->Name = "Custom";
            board->GetTile(x, 1)->SetSpawner(spawner);
        }
        board->MoveBlocksDown();
        EXPECT_EQ(Drawn(), seed % 2 ? "br .." : "rb ..") << "those of the level before the common ones";
    }
    Draw(". .");
    board->GetTile(0, 1)->SetSpawner(std::make_shared<SpawnerModel>());
    board->GetTile(0, 1)->Active = false;
    EXPECT_FALSE(board->MoveBlocksDown()) << "nothing comes through a hole";
}

// ---------------------------------------------------------------------- Moves

TEST_F(TurnTest, AMoveTakesItsTime) {
    // The top row lacks one red and one purple piece, which lie right below the gaps at x 2 and x
    // 5. Swapping (0, 0) with (1, 0) lines up nothing.
    Draw("rrgppo obrbop");
    board->SetMyState(BoardState::AWAITING_MOVE);
    Watch();
    EXPECT_FALSE(board->Swap(0, 0, 1, 0));
    EXPECT_EQ(Drawn(), "rrgppo obrbop");
    // This swap would make a match, so it is the state of the board that turns it down. It leaves
    // no second "refused" in the story: that word belongs to a swap that was tried and undone.
    EXPECT_FALSE(board->Swap(2, 0, 2, 1)) << "the board is busy";
    Settle();
    EXPECT_EQ(story, "refused 0, SWAPPING 0, AWAITING_MOVE 36");

    // Two matches in the top row break without a cascade.
    for (int x : {2, 5}) {
        board->SetMyState(BoardState::AWAITING_MOVE);
        // A fresh story for each swap, so the 30 below counts from the start of the second one.
        Watch();
        EXPECT_TRUE(board->Swap(x, 0, x, 1));
        Settle();
    }
    EXPECT_EQ(Drawn(), "...... obgboo");
    EXPECT_TRUE(story.ends_with("cascades 1 30")) << story;

    Draw("rg br");
    Watch();
    board->StartBoard();
    Settle();
    // The opening fill reports -1 instead of a number of cascades, which sets it apart from a
    // player's turn.
    EXPECT_TRUE(story.ends_with("cascades -1 3")) << "the first fill: " << story;
}

// Where a swap can't even be tried, nothing is reported, neither a state nor "refused". In "rrg
// bbr" a free swap at x 2 would complete the red row, so in the drawings made from it the obstacle
// alone is what prevents the move.
TEST_F(TurnTest, RefusesSilently) {
    struct {
        const char* drawing;
        Vector2Int from, to;
        const char* why;
    } cases[] = {
        {"rrg bbr", {2, 0}, {2, -1}, "out of the board"},
        {"rrg bb2", {2, 0}, {2, 1}, "a piece in a cage"},
        {"rrg bb#", {2, 0}, {2, 1}, "a brick"},
        {"rr1 bbr", {2, 0}, {2, 1}, "under a blanket"},
        {"rr@ bbr", {2, 0}, {2, 1}, "an egg"},
        {"rr* bbr", {2, 1}, {2, 1}, "a tap on a rainbow"},
    };
    for (auto& [drawing, from, to, why] : cases) {
        Draw(drawing);
        // Set before Watch, as the story has to stay empty.
        board->SetMyState(BoardState::AWAITING_MOVE);
        Watch();
        auto before = Drawn();
        EXPECT_FALSE(board->Swap(from.x, from.y, to.x, to.y)) << why;
        EXPECT_EQ(Drawn(), before) << why;
        EXPECT_EQ(story, "") << why;
    }
}

// The same cell as start and end means a tap. With mixing, the tap in the middle becomes a swap
// with the column breaker above, from (1, 2) to (1, 1), and returns true. Without it the row
// breaker goes off where it is, and Swap returns false although something happens.
TEST_F(TurnTest, ATapFiresASpecialPieceAndMayMixItWithTheNext) {
    for (bool mix : {false, true}) {
        BoardConfig::instance().AutoMixAdjacentBreakers = mix;
        Draw("rgb bgr rgb");
        board->GetTile(1, 1)->AddBlock(NewBlock("any_row_breaker"));
        board->GetTile(1, 2)->AddBlock(NewBlock("any_column_breaker"));
        board->GetTile(0, 1)->AddBlock(NewBlock("any_rocket"));
        // The rocket in the cage takes no part.
        board->GetTile(0, 1)->AddBlock(NewBlock("cage_1"));
        board->SetMyState(BoardState::AWAITING_MOVE);
        std::string swap;
        board->SwapEvent.Register(
            this, [&](int x1, int y1, int x2, int y2) { swap = gs::data::Format("{0} {1} {2} {3}", x1, y1, x2, y2); });
        EXPECT_EQ(board->Swap(1, 1, 1, 1), mix);
        EXPECT_EQ(swap, mix ? "1 2 1 1" : "1 1 1 1");
        EXPECT_EQ(board->MyState(), mix ? BoardState::SWAPPING : BoardState::REDUCING);
    }
    // The setting is shared by all tests. The checks above don't stop the test when they fail, so
    // this line is reached either way.
    BoardConfig::instance().AutoMixAdjacentBreakers = false;
}

// The first pass leaves the box on its cell and in the queue. A later one opens it, and the hidden
// piece takes its place, so the lower row "br" becomes "yr".
TEST_F(TurnTest, WhatQueuesUpInAPassWaitsForTheNext) {
    Draw("rg br");
    // This cast isn't checked at run time, so the name has to be one that makes a WildboxModel.
    auto box = std::static_pointer_cast<WildboxModel>(NewBlock("red_wildbox"));
    box->Breaks = 1;
    box->HiddenBlock = NewBlock("yellow");
    board->GetTile(0, 0)->AddBlock(box);
    board->ExplodeQueue = {box};
    board->ReduceMatches(nullptr, false);
    EXPECT_EQ(board->GetSwappableBlock(0, 0), box.get());
    EXPECT_EQ(board->ExplodeQueue, BlockQueue{box});
    Settle();
    EXPECT_EQ(Drawn(), "rg yr");
}

// Cancelling the schedule stops the first turn right after its swap. The three red pieces then
// still lie in a row, and the next turn breaks them together with the purple ones.
TEST_F(TurnTest, AMoveComesAfterAllStepsWereDropped) {
    Draw("rrgppo obrbop");
    board->SetMyState(BoardState::AWAITING_MOVE);
    EXPECT_TRUE(board->Swap(2, 0, 2, 1));
    engine::Schedule->CancelAll();
    // With its steps gone, the board can't come back to this state by itself.
    board->SetMyState(BoardState::AWAITING_MOVE);
    EXPECT_TRUE(board->Swap(5, 0, 5, 1));
    Settle();
    EXPECT_EQ(Drawn(), "...... obgboo");
    EXPECT_EQ(Logged(), "");
}

// Whoever can't wait takes the next step at once, or drops the rest of the turn.
TEST_F(TurnTest, ATurnThatIsAbandonedInMidFallEndsOnce) {
    Draw("rrgppo obrbop");
    board->SetMyState(BoardState::AWAITING_MOVE);
    Watch();
    EXPECT_TRUE(board->Swap(2, 0, 2, 1));
    EXPECT_FALSE(board->IsAtRest());
    // Does the pending step at once instead of waiting for its time. The first call breaks the red
    // row, the second gets as far as the fall.
    board->FinishStep();
    EXPECT_EQ(Drawn(), "...ppo obgbop");
    board->FinishStep();
    EXPECT_EQ(board->MyState(), BoardState::BALANCING_SWAP_LAYER);
    // Drops the rest of the fall and leaves the board ready, so the next swap needs no state set
    // by hand. Only one of the two turns may report its cascades, or the story would hold the word
    // twice.
    board->AbandonTurn();
    EXPECT_TRUE(board->IsAtRest());
    EXPECT_TRUE(board->Swap(5, 0, 5, 1));
    Settle();
    EXPECT_EQ(Drawn(), "...... obgboo");
    EXPECT_EQ(story.find("cascades"), story.rfind("cascades")) << story;
    EXPECT_EQ(Logged(), "");
}

// ---------------------------------------------------------------------- Won, lost, or without a move

TEST_F(TurnTest, TheLastMoveCanWin) {
    // The single move breaks three red pieces, which meets a goal of three and falls one short of
    // four. A goal that is met has to count before the lack of moves, or the last move would lose
    // a level that it has won.
    for (int wanted : {3, 4}) {
        Draw("rrgob obryo");
        Begin({Break(BlockTypes::MATCH, BlockColors::RED, wanted)}, 1);
        std::string end;
        session->GoalCompletedEvent.Register(this, [&] { end += "won"; });
        session->MyMovesModel->OutOfMovesEvent.Register(this, [&] { end += "lost"; });
        EXPECT_TRUE(board->Swap(2, 0, 2, 1));
        Settle();
        // Both handlers add to the same text, so a level that ended both ways would show here too.
        EXPECT_EQ(end, wanted == 3 ? "won" : "lost");
        EXPECT_EQ(board->TopState(), wanted == 3 ? TopBoardState::GAMEOVER : TopBoardState::UNPLAYABLE);
        // A finished game stays finished, while a board that only ran out of moves can be opened
        // again.
        board->SetTopState(TopBoardState::PLAYABLE);
        EXPECT_EQ(board->TopState(), wanted == 3 ? TopBoardState::GAMEOVER : TopBoardState::PLAYABLE);
        // Three pieces at 100 points each, whatever the end.
        EXPECT_EQ(session->MyScoreModel->Score(), 300);
    }
}

TEST_F(TurnTest, SpecialPiecesGoOffWhenALevelIsWon) {
    // The special piece goes into the lower right corner, away from the red match in the top row,
    // so that the winning move doesn't set it off.
    for (auto name :
         {"any_row_breaker", "any_column_breaker", "any_x_breaker", "any_bomb_breaker", "any_rocket", "rainbow"}) {
        Draw("rrgob obryo ygbgy");
        board->GetTile(4, 0)->AddBlock(NewBlock(name));
        Begin({Break(BlockTypes::MATCH, BlockColors::RED, 3)}, 5);
        EXPECT_TRUE(board->Swap(2, 1, 2, 2));
        Settle();
        ASSERT_EQ(board->TopState(), TopBoardState::GAMEOVER);
        // The pass after the win is what sets off the special pieces that are left.
        board->ReduceMatches(nullptr, false);
        Settle();
        EXPECT_FALSE(board->Fanfare.HasPowerUp()) << name;
    }
}

// With pieces worth 2147483647, the largest 32-bit int, a plain sum would overflow at the second
// one. The points of the combo and the score both have to stop there.
TEST_F(TurnTest, ScoresStopAtTheLargestNumber) {
    // Old levels may hold any number of points.
    auto old = Replaced(LevelDefinition::FromJson(LevelText("open"))->ToJson(false), "\"Points\":100",
                        "\"Points\":2147483647");
    board = LevelDefinition::FromJson(old, false)->BoardModel;
    MatchCombo combo;
    ScoreModel score(*board, {});
    board->ForAllTiles([&](TileModel& tile) {
        if (!tile.SwappableBlock()) return;
        // The piece is kept before it is broken, because afterwards its tile no longer has it.
        combo.matches.push_back(tile.KeepPiece());
        board->BreakBlock(tile.X(), tile.Y(), 0, {});
    });
    EXPECT_EQ(combo.GetPoints(), 2147483647);
    EXPECT_EQ(score.Score(), 2147483647);
}

// A mark is reported once on the way up, and again only after it was lost. At 1050 points the bar
// stands at 0.35. Falling from 1150 to 650 takes back the first mark, and 5650 reaches it again
// with the two above it, while the bar stops at 1.
TEST_F(TurnTest, ScoresReachTheirMarksOnce) {
    Draw("r");
    ScoreModel score(*board, {});
    std::string marks;
    score.HitBenchmarkScoreEvent.Register(this, [&](int rank, float) { marks += "+" + std::to_string(rank); });
    score.LostBenchmarkScoreEvent.Register(this, [&](int rank) { marks += "-" + std::to_string(rank); });
    score.AddPoints(950, 0);
    EXPECT_EQ(marks, "");
    score.AddPoints(100, 0);
    EXPECT_FLOAT_EQ(score.CurrentPercent(), 0.35f);
    score.AddPoints(100, 0);
    EXPECT_EQ(marks, "+0");
    score.AddPoints(-500, 0);
    score.AddPoints(5000, 0);
    EXPECT_EQ(marks, "+0-0+0+1+2");
    EXPECT_EQ(score.CurrentPercent(), 1);
    // From here on points are ignored: the total stays at 950 + 100 + 100 - 500 + 5000 = 5650.
    score.SkippedCascade = true;
    score.AddPoints(1, 0);
    EXPECT_EQ(score.Score(), 5650);
}

TEST_F(TurnTest, HowALevelEnded) {
    using enum MovesModel::FinishType;
    Draw("rg br");
    Begin({Break(BlockTypes::MATCH, BlockColors::RED, 20)}, 10);
    auto& moves = *session->MyMovesModel;
    // The values lie on both sides of each border: 1 to 3 moves left make a close win, 4 to 7
    // nothing special, and 8 a big win. None left is a case of its own.
    for (auto [left, finish] :
         {std::pair(0, LAST_MOVE_WIN), {1, CLOSE_WIN}, {3, CLOSE_WIN}, {4, NONE}, {7, NONE}, {8, BIG_WIN}}) {
        moves.DebugSetMovesLeft(left);
        // Keeps the number that a fanfare would use up, so that the win can still be judged by it.
        moves.SaveMovesLeftBeforeFanfare();
        EXPECT_EQ(moves.GetFinishType(true), finish) << left;
    }
    // Of the 20 pieces wanted, 16 are not yet close and 17 are.
    for (auto [progress, finish] : {std::pair(16, NONE), {17, CLOSE_FAIL}}) {
        session->GoalTrackers[0]->SetProgress(progress, 0);
        EXPECT_EQ(moves.GetFinishType(false), finish) << progress;
    }
    std::string changed;
    moves.DebugSetMovesLeft(2);
    moves.MovesLeftChangedEvent.Register(
        this, [&](int from, int to, float delay) { changed = gs::data::Format("{0} {1} {2}", from, to, delay); });
    board->AddMovesEvent.Invoke(5);
    // The 2 moves set above and the 5 added ones make 7, announced with a delay of 1.
    EXPECT_EQ(changed, "8 7 1");
    EXPECT_EQ(moves.BonusMovesReceived(), 5);
}

// Reaching AWAITING_MOVE on a playable board starts the search for a move, and the shuffle if
// there is none. The new order is there at once, with a move and without a ready match. The board
// then stays in SHIFTING for a second before the player may go on.
TEST_F(TurnTest, ABoardWithoutAMoveIsShuffled) {
    Draw("rgby rgby byrg");
    EXPECT_FALSE(board->HasValidMove());
    board->SetTopState(TopBoardState::PLAYABLE);
    Watch();
    board->SetMyState(BoardState::AWAITING_MOVE);
    EXPECT_TRUE(board->HasValidMove());
    EXPECT_FALSE(board->MatchExists());
    engine::Schedule->JumpToNext();
    EXPECT_EQ(story, "shuffled 0, SHIFTING 0, SHIFTING 0, AWAITING_MOVE 100");
}

// Without a view the player itself finds that there is no move and stops, and the board stays
// PLAYABLE. With one, the board reports the failed shuffle and ends the game.
TEST_F(TurnTest, AHopelessBoardEndsTheGame) {
    for (bool withView : {false, true}) {
        LevelPlayer player(LevelDefinition::FromJson(LevelText("hopeless")), LevelPlayer::Style::RANDOM);
        if (withView) player.Level().View = engine::SceneObject::Make("Level")->Add<LevelViewStandIn>();
        board = player.Level().MyBoardModel;
        Watch();
        while (player.Playing() && engine::Schedule->JumpToNext()) {
        }
        EXPECT_EQ(player.GetResult(), LevelPlayer::Result::NO_MOVE);
        EXPECT_EQ(board->TopState(), withView ? TopBoardState::GAMEOVER : TopBoardState::PLAYABLE);
        EXPECT_EQ(story.find("no order") != story.npos, withView) << story;
        EXPECT_NE(Logged().find("Reached max attempts to shuffle"), std::string::npos);
    }
}

// The handler locks the pieces as soon as the player has announced a move, so a swap is refused
// and the player has to stop with a result that says so.
TEST_F(TurnTest, AMoveThatIsRefusedEndsTheGameByName) {
    LevelPlayer player(LevelDefinition::FromJson(LevelText("open")), LevelPlayer::Style::HINT);
    player.MovedEvent.Register(
        this, [&](Vector2Int, Vector2Int) { player.Board().Areas.DisableInteractionOnBlocks(nullptr); });
    for (int step = 0; player.Playing() && step < 1000; step++) engine::Schedule->JumpToNext();
    EXPECT_EQ(player.GetResult(), LevelPlayer::Result::MOVE_REFUSED);
}

// ---------------------------------------------------------------------- Areas

TEST_F(TurnTest, TheNextAreaTakesThePiecesAboveIt) {
    // The upper half is played first.
    Draw("ygo rrg obr ... ... ...");
    auto colors = LevelDefinition::DefaultColorRatioMap();
    // The map and this variable get the same ratios, so the check below can tell whether the lower
    // area's spawner has taken over exactly these.
    auto later = (*colors)["1"] = LevelDefinition::DefaultColorRatios();
    for (int x = 0; x < 3; x++) {
        auto spawner = std::make_shared<SpawnerModel>();
        spawner->DColorRatioMap = colors;
        spawner->Name = "Custom";
        // Gives the three gaps that the first match leaves known colours: "pbp".
        spawner->ForcedQueue = std::make_shared<BlockQueue>(BlockQueue{NewBlock(x == 1 ? "blue" : "purple")});
        board->GetTile(x, 5)->SetSpawner(spawner);
    }
    AddAreas(3, {BlockColors::RED, BlockColors::GREEN});
    Begin({}, 5);
    board->SetMyState(BoardState::AWAITING_MOVE);
    // No view slides the board here, so the handler starts the next pass itself after a delay of
    // 2.
    session->GoToFocalPointEvent.Register(
        this, [this] { BoardUtil::After(*board, 2, [this] { board->ReduceMatches(nullptr, false); }); });
    EXPECT_TRUE(board->Swap(2, 3, 2, 4));
    Settle();
    // The swap completes the red row at y 4. When it breaks, "ygo" falls onto "obg" and the
    // spawners add "pbp". The lower area gets the same three rows, while the upper ones stay as
    // they are.
    EXPECT_EQ(Drawn(), "pbp ygo obg pbp ygo obg");
    EXPECT_EQ(board->GetTile(0, 2)->GetSpawnerTop()->ColorRatios, later) << "the first move was made above";
    EXPECT_EQ(board->ActiveMaxY, 3);
    EXPECT_EQ(board->MyState(), BoardState::AWAITING_MOVE);
    EXPECT_EQ(board->TopState(), TopBoardState::LOADING) << "not yet won";

    // The level has no goals of its own, so this one, three green pieces for the lower area,
    // decides the win.
    session->FocalPointGoalTrackers.at(0)->SetProgress(3, 0);
    session->OnBalanceDone();
    EXPECT_EQ(board->TopState(), TopBoardState::GAMEOVER);
}

TEST_F(TurnTest, TheGoalOfALaterAreaWaitsForIt) {
    // The first area holds four red and two green pieces. The six red ones that the level wants
    // are split into three for the first area and three for the last.
    Draw("rrg rbr bgo ... ... ... ... ... ...");
    AddAreas(3, {BlockColors::RED, BlockColors::GREEN, BlockColors::RED});
    Begin({Break(BlockTypes::MATCH, BlockColors::RED, 6), Break(BlockTypes::MATCH, BlockColors::GREEN, 3)}, 5);
    // Asked several times, as there is more than one red piece to choose from. A green one must
    // not be the target before its area is in play.
    for (int i = 0; i < 3; i++)
        EXPECT_EQ(board->Rockets.GetRocketDestination(false)->SwappableBlock()->Color, BlockColors::RED);
    // Breaks all nine pieces. Three red ones count, the fourth is more than this area wants, and
    // the two green ones come too early.
    board->ForAllActiveTiles([this](TileModel& tile) { board->BreakBlock(tile.X(), tile.Y(), 0, {}); });
    EXPECT_EQ(session->GoalTrackers[0]->Progress(), 3) << "a fourth one doesn't count for the last area";
    EXPECT_EQ(session->GoalTrackers[1]->Progress(), 0);
}

// The mat is wanted by the area and by the level, but it is one piece, so it counts once and is
// reported once.
TEST_F(TurnTest, WhatAnAreaWantsIsReportedOnce) {
    struct Reports : IBoardReports {
        int collected = 0;
        void GoalCollected(const BlockModel&, Vector2Int) override { collected++; }
    };
    auto reports = std::make_shared<Reports>();
    IBoardReports::Set(reports);
    Draw("rrg rbo bgo ... ... ...");
    board->GetTile(0, 5)->AddBlock(NewBlock("waffle_1"));
    AddAreas(3, {BlockColors::RED, BlockColors::GREEN});
    auto mat = Break(BlockTypes::WAFFLE, BlockColors::NONE, 1);
    // Changed before Begin, which sets up the session from the board and its areas.
    board->Areas.FocalPoints->front()->Goals = {mat};
    Begin({mat}, 5);
    board->BreakBlock(0, 5, 0, {.fromMatch = true});
    EXPECT_EQ(session->GoalTrackers[0]->Progress(), 1);
    EXPECT_EQ(reports->collected, 1);
    // The receiver is shared by the whole program and would otherwise go on counting in later
    // tests.
    IBoardReports::Set(nullptr);
}

TEST_F(TurnTest, WhoJoinsALevelLeavesItsAreasToOthers) {
    auto level = LevelDefinition::FromJson(LevelText("two_areas"));
    board = level->BoardModel;
    session = std::make_shared<InGameModel>();
    session->InitFromBoardModel(board, level);
    session->GoToFocalPointEvent.Register(
        this, [this] { BoardUtil::After(*board, 2, [this] { board->ReduceMatches(nullptr, false); }); });
    board->SetTopState(TopBoardState::PLAYABLE);
    // Joins the session that is already set up instead of making its own. The handler above starts
    // play in the next area, so the player must not do it as well, or two steps would run side by
    // side.
    LevelPlayer player(*session, LevelPlayer::Style::HINT);
    board->StartBoard();
    while (player.Playing() && engine::Schedule->JumpToNext()) {
    }
    EXPECT_EQ(player.GetResult(), LevelPlayer::Result::GOALS_MET);
    EXPECT_EQ(Logged().find("Two steps"), std::string::npos);
}

// The shoe that moves down counts as one of the four: 1 on the board and 4 - 1 = 3 still to come.
TEST_F(TurnTest, AShoeThatComesAlongIsNoNewOne) {
    GoDownWith(NewBlock("red_shoe"));
    EXPECT_TRUE(board->GetTile(0, 1)->HasShoe());
    EXPECT_EQ(board->Spawners.ShoeMgr->OnBoard, 1);
    EXPECT_EQ(board->Spawners.ShoeMgr->NotSpawned, 3);
}

// A bomb may have a colour or none, and moving to the next area must neither give it one nor take
// it away.
TEST_F(TurnTest, SpecialPiecesThatComeAlongKeepTheirColorOrNone) {
    for (auto color : {BlockColors::NONE, BlockColors::RED}) {
        auto bomb = NewBlock("any_bomb_breaker");
        bomb->ChangeColor(color);
        GoDownWith(bomb);
        auto* piece = board->GetSwappableBlock(0, 1);
        ASSERT_TRUE(piece);
        EXPECT_EQ(piece->Type(), BlockTypes::BOMB_BREAKER);
        EXPECT_EQ(piece->Color, color);
    }
}

// Meeting the goal first clears the cocoons that can be reached. The one below the blanket stays,
// but must not hold up the win or have it announced twice.
TEST_F(TurnTest, CocoonsGoBeforeALevelIsWon) {
    Draw("rrgo obrb");
    for (int x : {0, 3}) board->GetTile(x, 0)->AddBlock(NewBlock("cocoon_2"));
    // Nobody lifts this blanket.
    board->GetTile(3, 0)->SetBlanket(true);
    Begin({Break(BlockTypes::MATCH, BlockColors::RED, 3)}, 5);
    Watch();
    session->GoalCompletedEvent.Register(this, [this] { Tell("won"); });
    EXPECT_TRUE(board->Swap(2, 0, 2, 1));
    Settle();
    EXPECT_FALSE(board->GetTile(0, 0)->HasSpreadable());
    EXPECT_TRUE(board->GetTile(3, 0)->HasSpreadable());
    EXPECT_EQ(story.find("won"), story.rfind("won"));
    EXPECT_EQ(board->TopState(), TopBoardState::GAMEOVER);
}
}
