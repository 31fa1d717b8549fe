/*
 * Lays pregame items onto hand-made boards and checks which cells they take, at what delay, and
 * what the board then asks of the game. Place hands a list of items to CreatePregameActions with a
 * starting delay of 0.65 s, and the records that come back give a tile and a delay. Effects that
 * come later wait in engine::Schedule, so a test drains it with JumpToNext before it reads them.
 * Giver is installed as the global IBoardGame for the length of a test and taken out afterwards.
 */
#include "board/level/in_game_model.h"
#include "board/model/board_game.h"
#include "board/model/dropdown_manager.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/layered_blocks.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/hints/hints.h"
#include "board/rules/pregame/pregame.h"
#include "board/rules/pregame/pregame_actions.h"
#include "engine/base/clock.h"
#include "gs/data/format.h"
#include "tests/support/drawn_board.h"

using enum PregameItemType;

namespace {
// Notes what the board asks of the game.
class Giver : public IBoardGame {
public:
    void AddMoreMoves(int moves) override { Tell("{0} moves at {1}", moves); }
    void GrantMovesItem(int moves) override { Tell("{0} turns at {1}", moves); }
    // The time is counted from when the Giver was made and rounded to hundredths, so the texts can
    // be compared exactly: a call 1.3 s after the start reads "1.3" in spite of small floating
    // point errors.
    void Tell(const char* text, int count) {
        said.push_back(
            gs::data::Format(text, count, float(std::round((engine::Time->GameTime() - start) * 100) / 100)));
    }
    double start = engine::Time->GameTime();
    std::vector<std::string> said;
};

class PregameTest : public BoardTest {
protected:
    PregameTest() {
        game = std::make_shared<Giver>();
        IBoardGame::Set(game);
    }
    ~PregameTest() override { IBoardGame::Set(nullptr); }

    static int Count(const BoardModel& board, BlockTypes type) {
        int count = 0;
        // A tile without a swappable block adds 0, since && stops before Type() is read.
        board.ForAllTiles(
            [&](TileModel& tile) { count += tile.SwappableBlock() && tile.SwappableBlock()->Type() == type; });
        return count;
    }
    // No piece can match.
    static std::shared_ptr<BoardModel> Full() {
        auto board = std::make_shared<BoardModel>(9, 9);
        board->ForAllTiles([](TileModel& tile) {
            // One step to the right raises the colour number by 1 and one step up by 2, modulo
            // BlockColorCount: (3, 2) gets 7 % BlockColorCount. So cells next to each other
            // differ.
            tile.AddBlock(std::make_shared<BlockModel>(BlockColors((tile.X() + 2 * tile.Y()) % BlockColorCount),
                                                       BlockTypes::MATCH));
        });
        return board;
    }
    static std::vector<BoardEvents::PregameTileData> Place(BoardModel& board, std::vector<PregameItemType> items) {
        return board.Pregame.CreatePregameActions(items, 0.65f);
    }
    std::shared_ptr<Giver> game;
};

TEST_F(PregameTest, MovesAreAddedUpAndPiecesComeOneAfterAnother) {
    auto board = Full();
    auto served = Place(*board, {PregameMoves, PregameBomb, PregameMoves});
    ASSERT_EQ(served.size(), 2);
    // The two moves items share one record, which has no tile and comes last although a moves item
    // was asked for first. The bomb takes the starting delay, and the record after it 0.15 s more.
    EXPECT_TRUE(served[0].Tile && !served[1].Tile);
    EXPECT_FLOAT_EQ(served[0].Delay, 0.65f);
    EXPECT_FLOAT_EQ(served[1].Delay, 0.8f);
    EXPECT_EQ(Count(*board, BlockTypes::BOMB_BREAKER), 1);
    // Registering after Place is early enough, as the counter event waits in the schedule. Its 2
    // is written here by the test, whereas the 2 in "2 moves" is what the board passed to
    // AddMoreMoves.
    board->AnimalBoosterMovesCounterEvent.Register(this, [&] { game->Tell("{0} counted at {1}", 2); });
    while (engine::Schedule->JumpToNext()) {
    }
    EXPECT_EQ(game->said, (std::vector<std::string>{"2 counted at 0.8", "2 moves at 1.3"}));
}

TEST_F(PregameTest, APieceInACageOrUnderACloudIsReplacedOnlyWhenAllAre) {
    for (auto cover : {"cage", "web_builder"}) {
        auto board = Full();
        board->ForAllTiles([&](TileModel& tile) {
            // Leaves (0, 0), (1, 0) and (0, 1) uncovered. Asking for four tiles therefore has to
            // fall back on one covered tile, and that one must come last: "1110".
            if (tile.X() + tile.Y() > 1) tile.AddBlock(NewBlock(cover));
        });
        std::string free;
        for (auto* tile : board->Pregame.GetTilesToPlaceBreakers(4, false))
            free += tile->X() + tile->Y() > 1 ? '0' : '1';
        EXPECT_EQ(free, "1110") << cover;
    }
}

TEST_F(PregameTest, ItemsAreServedFromTheTopDown) {
    auto board = Full();
    auto served = Place(*board, {PregameBomb, PregameLine, PregameCross, PregameRainbow, PregameButterfly});
    ASSERT_EQ(served.size(), 5);
    for (std::size_t i = 1; i < served.size(); i++) {
        EXPECT_GE(served[i - 1].Tile->Y(), served[i].Tile->Y());
        EXPECT_NEAR(served[i].Delay, served[i - 1].Delay + 0.15f, 1e-5f);
    }
    EXPECT_EQ(Count(*board, BlockTypes::MATCH), 81 - 5);
    // On a board without a rival path these two items give no record and log nothing, while the
    // unsupported one below gives none either but leaves a message.
    EXPECT_TRUE(Place(*board, {PregameFreezeHare, PregameLowLuckyChest}).empty());
    EXPECT_EQ(Logged(), "");
    EXPECT_TRUE(Place(*board, {BombSpawnBooster}).empty());
    EXPECT_NE(Logged().find("Unsupported PregameItemType: BombSpawnBooster"), std::string::npos);
}

TEST_F(PregameTest, InARaceTheRivalIsStunnedInstead) {
    auto board = Full();
    board->Walkers.RivalPath = {{0, 0}, {1, 0}, {2, 0}};
    board->Walkers.SetupCompanionModeForActiveArea(true);
    auto served = Place(*board, {PregameMoves, PregameFreezeHare, PregameFreezeHare});
    ASSERT_EQ(served.size(), 1);
    EXPECT_EQ(served[0].Tile, board->GetTile(0, 0));
    // The schedule hasn't run yet, so this call was made inside Place. One record comes back for
    // the three items, and it points at the first cell of RivalPath.
    EXPECT_EQ(game->said, std::vector<std::string>{"2 turns at 0"});
}

TEST_F(PregameTest, AShoeCanMatchAndOthersFollowIt) {
    auto board = Full();
    board->Walkers.CompanionPath = {{0, 0}, {1, 0}, {2, 0}};
    board->Walkers.SetupCompanionModeForActiveArea(true);
    board->Spawners.ShoeMgr = std::make_shared<DropdownManager>();
    auto served = Place(*board, {PregameTortoiseToken});
    ASSERT_EQ(served.size(), 1);
    EXPECT_NE(served[0].Tile->SwappableBlock()->Color, BlockColors::NONE);
    board->BreakBlock(served[0].Tile->X(), served[0].Tile->Y(), 0, {});
    board->StartSwapBalance();
    while (engine::Schedule->JumpToNext()) {
    }
    EXPECT_EQ(board->Spawners.ShoeMgr->OnBoard, 0) << "only then the next one comes by itself";
}

TEST_F(PregameTest, PiecesGoWhereTheyHelpAndSpoilNothing) {
    // The red pieces at the left can match, and beside the two goals at the right nothing can.
    std::string drawing = "rrgrbpyo bygboyrg pobygrbp ygprobyg";
    // The choice can depend on random numbers, so twenty seeds are tried instead of trusting one
    // lucky draw.
    for (int seed = 0; seed < 20; seed++) {
        engine::Random->Seed(std::uint64_t(seed));
        auto board = DrawnBoard(drawing);
        board->ForAllTiles([](TileModel& tile) { tile.CanBeReplaced = true; });
        board->GetTile(7, 0)->AddBlock(NewBlock("waffle_1"));
        InGameModel session;
        auto level = std::make_shared<LevelDefinition>();
        level->BoardModel = board;
        level->Goals = {{.Color = BlockColors::NONE, .BlockType = BlockTypes::WAFFLE, .Value = 1}};
        session.InitFromBoardModel(board, level);
        auto hints = board->Hints.FindAllActiveHintsExternal();
        auto isHinted = [&](Vector2Int cell) {
            return std::ranges::any_of(hints, [&](auto& hint) {
                return cell == Vector2Int(hint->SourceX, hint->SourceY) ||
                       cell == Vector2Int(hint->DestinationX, hint->DestinationY) ||
                       std::ranges::count(hint->HighlightCoordinates, cell) > 0;
            });
        };
        // Counts the cells beside the waffle that no hint uses. Two are needed: one is taken away
        // through LightBoxedTiles below, and the bomb must still find another.
        int best = 0;
        board->ForAllTiles([&](TileModel& tile) { best += tile.HasAdjacentGoal() && !isHinted(tile.BoardPos); });
        ASSERT_GE(best, 2);
        board->Pregame.LightBoxedTiles = {board->Pregame.GetTilesToPlaceBreakers(1, false)[0]};
        EXPECT_TRUE(board->Pregame.LightBoxedTiles[0]->HasAdjacentGoal());
        auto served = Place(*board, {PregameBomb});
        ASSERT_EQ(served.size(), 1);
        EXPECT_TRUE(served[0].Tile->HasAdjacentGoal() && !isHinted(served[0].Tile->BoardPos));
        EXPECT_NE(served[0].Tile, board->Pregame.LightBoxedTiles[0]);
    }
}

TEST_F(PregameTest, ObstaclesAreClearedWhereThereAreSome) {
    struct {
        PregameItemType item;
        const char* block;
        bool isWhole;
    } cases[] = {{PregameClearClay, "rocks", false},
                 {PregameClearStone, "metal_rock", false},
                 {PregameClearWaffle, "waffle", false},
                 {PregameClearCage, "cage", false},
                 {PregameClearCoconut, "flan", false},
                 {PregameClearVine, "vine", false},
                 {PregameClearFrog, "hippo", false},
                 {PregameClearFrog, "ssnake", false},
                 {PregameClearCoverCannon, "covercannon_up", true},
                 {PregameClearMysteryPiece, "block_hider", true},
                 {PregameClearStormCloud, "web_builder", true}};
    for (auto [item, name, isWhole] : cases) {
        SCOPED_TRACE(name);
        auto board = Full();
        auto block = NewBlock(name);
        ASSERT_TRUE(block);
        // A reference into the block, so it shows the damage done by Place. Two layers tell the
        // outcomes apart: a single hit leaves 1, an item that clears the whole obstacle leaves 0.
        auto& breaks = std::static_pointer_cast<LayeredBlockModel>(block)->Breaks;
        breaks = 2;
        EXPECT_EQ(Place(*board, {item}).size(), 1) << "and does nothing without one";
        board->GetTile(4, 4)->AddBlock(block);
        Place(*board, {item});
        EXPECT_EQ(breaks, isWhole ? 0 : 1);
    }

    auto board = Full();
    board->GetTile(4, 4)->SetGold(std::make_shared<GoldModel>());
    float collected = 0;
    // The handler stores the delay it is given. Place returns before it runs, so the 0 stays until
    // the schedule is drained.
    board->GoldCollectedEvent.Register(this, [&](BlockModel*, float delay) { collected = delay; });
    Place(*board, {PregameClearEgg});
    EXPECT_EQ(collected, 0) << "it is seen later";
    while (engine::Schedule->JumpToNext()) {
    }
    EXPECT_FLOAT_EQ(collected, 0.65f);
    EXPECT_FALSE(board->GetTile(4, 4)->HasGold());

    board = Full();
    int broken = 0;
    board->BlockBreakEvent.Register(this, [&](TileModel*, BlockModel*, bool, float) { broken++; });
    Place(*board, {PregameClearDiagonalSpecial});
    // Counts events on a 9 by 9 board: a full diagonal has 9 cells and the two beside it 8 each,
    // 25 in all.
    EXPECT_EQ(broken, 9 + 8 + 8);
}

TEST_F(PregameTest, APieceCanReplaceAnotherWhereAMoveIsLeft) {
    auto board = DrawnBoard("rrgrbpyo bygboyrg pobygrbp ygprobyg");
    board->ForAllTiles([](TileModel& tile) { tile.CanBeReplaced = tile.X() > 4; });
    // chooseTile also puts the piece there: the tile already holds a bomb when it returns. Just
    // columns 5 to 7 may be replaced, so the red match at the left stays possible.
    auto* tile = board->Pregame.chooseTile(PregameBomb);
    ASSERT_TRUE(tile);
    EXPECT_GT(tile->X(), 4);
    EXPECT_EQ(tile->SwappableBlock()->Type(), BlockTypes::BOMB_BREAKER);
    EXPECT_TRUE(board->HasValidMove());

    auto* red = board->GetTile(0, 3);
    // This call doesn't depend on CanBeReplaced, which is false in column 0. The new piece takes
    // over the colour of the one it replaces.
    board->Pregame.SetSwappableByItemType(PregameCross, *red);
    EXPECT_EQ(red->SwappableBlock()->Type(), BlockTypes::X_BREAKER);
    EXPECT_EQ(red->SwappableBlock()->Color, BlockColors::RED);
    board->Pregame.SetSwappableByItemType(PregameRainbow, *red);
    EXPECT_EQ(red->SwappableBlock()->Type(), BlockTypes::X_BREAKER) << "only plain pieces are replaced";
}
}
