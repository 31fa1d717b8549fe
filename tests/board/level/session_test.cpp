/*
 * Runs sessions on small drawn boards and checks how goals, score, moves and resources are
 * counted, and when coaching and live events step in. Begin joins a board and its goals in a level
 * and starts an InGameModel with both; the tests then act on the board, or raise its events by
 * hand, and read the session's trackers. Flights and the follow-up of a swap run on
 * engine::Schedule, so results are read after stepping it with JumpToNext. Hooks of the
 * surrounding game come from an IBoardGame that has to be set before the session begins.
 */
#include "board/level/in_game_model.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/model/dropdown_manager.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/generators.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/spawners.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "tests/support/drawn_board.h"

using enum BlockTypes;
using TopBoardState = BoardModel::TopBoardState;

namespace {
// What a level in play counts, and how it begins and ends.
class SessionTest : public BoardTest {
protected:
    // The session gets the board twice, directly and inside the level, and both must be the same
    // object. The level is filled in completely before InitFromBoardModel sees it.
    std::shared_ptr<InGameModel> Begin(std::shared_ptr<BoardModel> board, std::vector<Goal> goals,
                                       bool infinite = false) {
        auto level = std::make_shared<LevelDefinition>();
        level->BoardModel = board;
        level->Goals = std::move(goals);
        level->InfinitePath = infinite;
        auto session = std::make_shared<InGameModel>();
        session->InitFromBoardModel(board, level);
        return session;
    }
    // The kind of goal is left at the default of Goal here, while Collect names its kind.
    static Goal Break(BlockTypes type, BlockColors color, int value) {
        return {.Color = color, .BlockType = type, .Value = value};
    }
    static Goal Collect(BlockTypes type, int value) {
        return {Goal::GoalTypes::Collect, BlockColors::NONE, type, value};
    }
};

TEST_F(SessionTest, WhatCountsForAGoal) {
    struct {
        Goal goal;
        const char* piece;
        BlockColors color;
        // Both numbers are what a single CollectGoal leaves on a fresh tracker. It has counted no
        // board, so -1 in onBoard means one piece fewer than before, and 0 means the piece isn't
        // gone or didn't match.
        int progress, onBoard;
    } cases[] = {
        {Break(MATCH, BlockColors::RED, 5), "red", BlockColors::RED, 1, -1},
        {Break(MATCH, BlockColors::RED, 5), "blue", BlockColors::BLUE, 0, 0},
        // A special piece of the colour counts, too.
        {Break(MATCH, BlockColors::RED, 5), "any_row_breaker", BlockColors::RED, 1, -1},
        {Break(MATCH, BlockColors::RED, 5), "any_row_breaker", BlockColors::NONE, 0, 0},
        {Break(ROW_BREAKER, BlockColors::NONE, 5), "any_row_breaker", BlockColors::RED, 1, -1},
        // A layer of it is left.
        {Break(ICE, BlockColors::NONE, 5), "ice_2", BlockColors::NONE, 1, 0},
        {Break(HIPPO, BlockColors::NONE, 5), "croc", BlockColors::NONE, 1, 0},
    };
    for (auto& [goal, name, color, progress, onBoard] : cases) {
        GoalTrackerModel tracker(goal);
        auto piece = NewBlock(name);
        piece->Color = color;
        tracker.CollectGoal(nullptr, piece.get(), 0);
        EXPECT_EQ(tracker.Progress(), progress) << name;
        EXPECT_EQ(tracker.OnBoard, onBoard) << name;
    }

    // The tracker starts at 9 of 10. The first three pieces overshoot to 10 - 9 - 3 = -2, and the
    // second three are ignored; otherwise -5 would remain.
    GoalTrackerModel tracker(Break(MATCH, BlockColors::RED, 10), 9);
    auto three = NewBlock("red");
    three->SetCount(3);
    for (int i = 0; i < 2; i++) tracker.CollectGoal(nullptr, three.get(), 0);
    EXPECT_EQ(tracker.GoalsRemaining(), -2) << "what comes after the last no longer counts";
}

// However many fell and were opened before.
TEST_F(SessionTest, AChestComesWheneverNoneIsLeft) {
    auto board = DrawnBoard("rg br");
    board->Spawners.CreateDefaultSpawners();
    board->Spawners.WildboxMgr = std::make_shared<DropdownManager>();
    // Nine is well above the three rounds below, so neither limit can be what holds a chest back.
    board->Spawners.WildboxMgr->TotalDropdowns = board->Spawners.WildboxMgr->MaxDropdownsOnBoard = 9;
    auto session = Begin(board, {Break(WILDBOX, BlockColors::NONE, 5)});
    auto& tile = *board->GetTile(0, 1);
    for (int i = 0; i < 3; i++) {
        tile.SpawnBlockAt(0, 0);
        // The chest is used after RemoveBlock has taken it from its cell, so it has to be held
        // here.
        auto chest = tile.SwappableBlock()->Keep();
        ASSERT_EQ(chest->Type(), WILDBOX) << i;
        tile.RemoveBlock();
        // The chest isn't opened by hits. Setting its layers to zero and calling the tracker
        // directly take their place.
        static_cast<LayeredBlockModel&>(*chest).Breaks = 0;
        session->GoalTrackers[0]->CollectGoal(nullptr, chest.get(), 0);
        // The manager is told by hand that no chest is left, which is the condition for the next
        // round to bring one.
        board->Spawners.WildboxMgr->OnBoard = 0;
    }
}

TEST_F(SessionTest, CollectedThingsCountWithoutEnd) {
    auto board = DrawnBoard("rg br");
    // Each goal wants one thing and two are collected. The eggs go on to 2, while the flowers stay
    // at 1.
    auto session = Begin(board, {Collect(GOLD, 1), Collect(FLOWER, 1)});
    for (int i = 0; i < 2; i++) {
        board->Collectibles.CollectEgg(*board->GetTile(0, 0), 0.5f);
        board->Collectibles.CollectFlower(*board->GetTile(1, 0), 0);
    }
    EXPECT_EQ(session->GoalTrackers[0]->Progress(), 0) << "it still flies";
    // JumpToNext returns false once nothing is scheduled any more, so this plays all flights to
    // their end.
    while (engine::Schedule->JumpToNext()) {
    }
    EXPECT_EQ(session->GoalTrackers[0]->Progress(), 2);
    EXPECT_EQ(session->GoalTrackers[1]->Progress(), 1);
    EXPECT_EQ(session->MyScoreModel->Score(), 8000);
}

TEST_F(SessionTest, PiecesOfAColourBringResources) {
    auto board = DrawnBoard("rg br");
    auto session = Begin(board, {});
    ResourceTrackerModel tracker(*session, NewBlock("red"), "coins", 5);
    // The last row of a drawing is y = 0, so these two cells hold the blue and the red piece of
    // "br".
    for (int x : {0, 1}) board->BreakBlock(x, 0, 0, {});
    EXPECT_EQ(tracker.Progress, 15);
}

TEST_F(SessionTest, TheRoundsEndIsReported) {
    auto board = DrawnBoard("rrb .br ..g");
    // The rocks fill the three cells that the drawing leaves empty, so the six drawn pieces remain
    // and can be counted as "any".
    for (auto [x, y] : {std::pair(0, 0), {1, 0}, {0, 1}}) board->GetTile(x, y)->AddBlock(NewBlock("rocks_2"));
    // The flower shares its cell with a rock and still counts as showing further down.
    board->GetTile(0, 1)->SetFlower(std::make_shared<GoldModel>());
    for (auto name : {"grass", "ice_2"}) board->GetTile(2, 0)->AddBlock(NewBlock(name));
    auto session = Begin(board, {Break(MATCH, BlockColors::RED, 40), Break(ROCK, BlockColors::NONE, 10),
                                 Collect(FLOWER, 0), Break(GRASS, BlockColors::NONE, 0)});
    EXPECT_EQ(session->GoalTrackers[0]->OnBoard, 3);
    EXPECT_EQ(board->Goals.GoalsOnBoard, 3) << "of pieces only";
    session->GoalTrackers[0]->SetProgress(10, 0);
    session->GoalTrackers[1]->SetProgress(10, 0);
    // Amounts are summed before dividing: of 40 + 10 wanted, 10 + 10 are done, so 30 of 50 remain.
    // That is 60, not the mean of 75 and 0, and the two goals of 0 add nothing. The scale is 0 to
    // 100 here, but 0 to 1 in the JSON below.
    EXPECT_FLOAT_EQ(board->Goals.GetPercentGoalRemaining(), 60);
    auto data = gs::data::JSON::Stringify(board->Goals.GetRoundEndGoalData());
    EXPECT_TRUE(data.starts_with(
        R"({"Goal1":{"type":"MATCH","color":"RED","amount":40,"remaining":30,"percentRemaining":0.75},"Goal2":{"type":"ROCK","color":"NONE",)"))
        << data;

    auto map = board->Goals.CreateHeatMap();
    // Each entry begins with x and y, and the cells are listed column by column.
    EXPECT_EQ(map["ROCK"], (std::vector<std::string>{"0,0,L2", "0,1,L2", "1,0,L2"}));
    EXPECT_EQ(map["FLOWER"], std::vector<std::string>{"0,1,L2"});
    // Just one of the nine cells was given grass. What is listed, and counted below, are the eight
    // that still lack it.
    EXPECT_EQ(map["grass"].size(), 8);

    auto count = [&](const char* name) { return board->Goals.CountTypeOnBoard(name, 0, 3, 0, 3); };
    // A rock counts once per cell however many layers it has, so three times rocks_2 gives 3 and
    // not 6. Ice is different.
    EXPECT_EQ(count("rocks"), 3);
    EXPECT_EQ(count("ice"), 2) << "each layer";
    EXPECT_EQ(count("red"), 3);
    EXPECT_EQ(count("any"), 6);
    EXPECT_EQ(count("grass"), 8);
    EXPECT_EQ(count("flower_showing"), 1);
}

// ---------------------------------------------------------------------- Coaching

class Teaching : public IBoardGame {
public:
    // Each case sets its own Level. Ended counts the calls by which the session closes the
    // coaching.
    int Level = 3, Ended = 0;
    int MainLevel() const override { return Level; }
    bool HasTutorials() const override { return true; }
    void EndCurrentTutorial() override { Ended++; }
};

TEST_F(SessionTest, WhoeverSwapsInVainIsCoachedOnTheFirstLevels) {
    // The fifth vain swap brings the coaching, and further ones don't repeat it. Level 3 gets it,
    // levels 4 and 0 don't, and neither does a path without end.
    struct {
        int level, swaps;
        bool infinite;
        int coached;
    } cases[] = {{3, 4, false, 0}, {3, 5, false, 1}, {3, 9, false, 1},
                 {4, 9, false, 0}, {0, 9, false, 0}, {3, 9, true, 0}};
    for (auto [level, swaps, infinite, coached] : cases) {
        SCOPED_TRACE(testing::Message() << level << " " << swaps << " " << infinite);
        auto game = std::make_shared<Teaching>();
        game->Level = level;
        IBoardGame::Set(game);
        auto board = DrawnBoard("rgbrgb gbrgbr rrgrbg");
        auto session = Begin(board, {Break(MATCH, BlockColors::RED, 50)}, infinite);
        struct Counter : engine::Owner {
            int count = 0;
            void Count() { count++; }
        } counter;
        session->ForceCoachingEvent.Register(&counter, &Counter::Count);
        // The board leaves AWAITING_MOVE and enters it again, as it would around a real swap.
        // Setting the same state twice would be no change.
        auto wait = [&] {
            board->SetMyState(BoardModel::BoardState::SWAPPING);
            board->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
        };
        for (int i = 0; i < swaps; i++) {
            // Raising the event is enough: no pieces move, so the board stays as drawn for all
            // swaps of a case.
            board->InvalidSwapEvent.Invoke(0, 0, 1, 0);
            wait();
        }
        EXPECT_EQ(counter.count, coached);
        // A swap that works closes the coaching if there was one, and otherwise must not call
        // EndCurrentTutorial at all.
        board->SwapEvent.Invoke(2, 0, 3, 0);
        EXPECT_EQ(game->Ended, coached);
        wait();
        EXPECT_EQ(counter.count, coached);
    }
    // The game is set for the whole program, so it would otherwise outlast this test.
    IBoardGame::Set(nullptr);
}

// ---------------------------------------------------------------------- Live events

class Collecting : public IBoardGame {
public:
    BlockColors CollectionEventColor() const override { return BlockColors::RED; }
};

TEST_F(SessionTest, TheColourOfAnEventTakesThePlaceOfTheMostCommonOne) {
    using Entries = std::initializer_list<ColorRatio::Entry>;
    IBoardGame::Set(std::make_shared<Collecting>());
    // The colour to give way is picked once for the whole map. In the first case that is green,
    // with 6 at the start: red takes its 6 and green gets 0. The later entry has no green and
    // stays as it is, although blue is the heaviest there. In the second case a goal needs green,
    // so blue gives its 3 to red in both entries.
    struct {
        Entries start, later;
        const char* after;
        std::vector<Goal> goals;
    } cases[] = {
        {{{BlockColors::BLUE, 3.f}, {BlockColors::GREEN, 6.f}, {BlockColors::RED, 0.f}},
         {{BlockColors::BLUE, 3.f}, {BlockColors::RED, 0.f}},
         "BLUE 3 GREEN 0 RED 6, BLUE 3 RED 0"},
        // Without green pieces nobody could win.
        {{{BlockColors::BLUE, 3.f}, {BlockColors::GREEN, 6.f}, {BlockColors::RED, 0.f}},
         {{BlockColors::BLUE, 3.f}, {BlockColors::RED, 0.f}},
         "BLUE 0 GREEN 6 RED 3, BLUE 0 RED 3",
         {Break(MATCH, BlockColors::GREEN, 5)}},
        // The colour comes anyway.
        {{{BlockColors::BLUE, 3.f}, {BlockColors::RED, 0.f}},
         {{BlockColors::BLUE, 1.f}, {BlockColors::RED, 0.5f}},
         "BLUE 3 RED 0, BLUE 1 RED 0.5"},
        // The level has no place for the colour.
        {{{BlockColors::BLUE, 3.f}}, {{BlockColors::BLUE, 1.f}}, "BLUE 3, BLUE 1"},
    };
    for (auto& [start, later, after, goals] : cases) {
        auto board = DrawnBoard("rg br");
        // The initial ratio and the entry "0" of the map are one object, so a change through
        // either is seen through both.
        board->Spawners.InitialColorRatio = std::make_shared<ColorRatio>(start);
        board->Spawners.ColorRatioMap = std::make_shared<ColorRatioTable>(std::initializer_list<ColorRatioTable::Entry>{
            {"0", board->Spawners.InitialColorRatio}, {"5", std::make_shared<ColorRatio>(later)}});
        // The session itself isn't needed afterwards. Its start changes the ratios held by the
        // board, and those are read below.
        Begin(board, goals);
        std::string text;
        for (auto& [move, ratio] : *board->Spawners.ColorRatioMap) {
            // No blank follows the comma, because the format below puts one before each colour
            // except the very first.
            if (!text.empty()) text += ",";
            for (auto& [color, weight] : *ratio)
                text += gs::data::Format(text.empty() ? "{0} {1}" : " {0} {1}", engine::NameOf(color), weight);
        }
        EXPECT_EQ(text, after);
    }
}

// ---------------------------------------------------------------------- A path without end

TEST_F(SessionTest, APathWithoutEndGoesOnWithTheNextBoard) {
    auto board = DrawnBoard("rrgrr obryo");
    // Without spawners nothing falls in from above, so chance can't add matches that would change
    // the count of moves.
    board->Spawners.RemoveSpawners();
    auto session = Begin(board, {Break(MATCH, BlockColors::RED, 5)}, true);
    int finished = 0;
    session->InfinitePathGoalCompletedEvent.Register(this, [&] { finished++; });
    session->GoalCompletedEvent.Register(this, [] { ADD_FAILURE() << "it can't be won"; });
    board->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
    // This makes five in a row.
    EXPECT_TRUE(board->Swap(2, 0, 2, 1));
    while (engine::Schedule->JumpToNext()) {
    }
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(board->TopState(), TopBoardState::UNPLAYABLE);
    // The level starts with 10 moves and the swap costs one, which makes 12 in all.
    EXPECT_EQ(session->MyMovesModel->MovesLeft(), 10 - 1 + 2 + 1) << "two for the match, one for the goal";

    auto next = DrawnBoard("rrg obr");
    int score = session->MyScoreModel->Score();
    // Goals start afresh on the new board, while score and moves are carried over.
    session->InitFromNewBoard(next);
    EXPECT_FALSE(session->AreAllGoalsComplete());
    EXPECT_TRUE(next->Swap(2, 0, 2, 1));
    engine::Schedule->JumpToNext();
    EXPECT_EQ(session->MyScoreModel->Score(), score + 300);
    // From the 12 moves carried over the swap takes one, and a match of three brings none back.
    EXPECT_EQ(session->MyMovesModel->MovesLeft(), 11);
}

TEST_F(SessionTest, OnAPathWithoutEndLongMatchesBringMoves) {
    // Three in a row and a square bring nothing, four in a line bring one move, and five bring two
    // whether in a line or in an L or T. A line of six brings no more than five.
    for (auto [drawing, moves] : {std::pair("rrr", 0),
                                  {"rr rr", 0},
                                  {"rrrr", 1},
                                  {"r r r r", 1},
                                  {"r.. r.. rrr", 2},
                                  {".r. .r. rrr", 2},
                                  {"rrrrr", 2},
                                  {"rrrrrr", 2}}) {
        auto board = DrawnBoard(drawing);
        // The flag is set on the board itself, as no session is started; the grants are read from
        // the board's own event.
        board->IsInfinitePath = true;
        int granted = 0;
        // Grants are added up, so a match reported in several parts would still be compared by its
        // total.
        board->AddMovesEvent.Register(this, [&](int more) { granted += more; });
        board->ReduceMatches(nullptr, false);
        EXPECT_EQ(granted, moves) << drawing;
    }
}

TEST_F(SessionTest, ALevelBeginsWithSomePiecesOfALiveEvent) {
    struct Event : IBoardGame {
        StartingPieces StartingBahBahPieces() const override { return {3, 1}; }
    };
    IBoardGame::Set(std::make_shared<Event>());
    auto board = DrawnBoard("rrgrr obryo");
    auto session = Begin(board, {Break(MATCH, BlockColors::RED, 5)});
    int marked = 0;
    // The piece is used without a check, which holds because the drawing leaves no cell empty.
    // Three of the ten must be marked, the first number the event gives.
    board->ForAllTiles(
        [&](TileModel& tile) { marked += tile.SwappableBlock()->Has(BlockModel::BlockModifier::BAHBAH); });
    EXPECT_EQ(marked, 3);
}
}
