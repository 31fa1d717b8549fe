/*
 * Reads level JSON into a LevelDefinition, looks at the board, the rewritten JSON and the log, and
 * in some tests plays the level through a LevelPlayer. The input is the shared every_key text, the
 * shipped content files, or a board of three by two cells put together by Small. What a reader
 * puts up with shows in the log, and what it refuses arrives as an engine::JsonError. Logged()
 * hands over what has gathered since it was last read, so the order of those calls decides which
 * message belongs to which step. The log, the schedule and the installed IBoardGame outlive a
 * single statement or case, so tests empty or reset them as they go.
 */
#include "board/level/files/level_json.h"
#include "board/level/level_player.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/waypoints.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/companion/companion_and_rival.h"
#include "core/util/text.h"
#include "tests/support/board_test.h"
#include "tests/support/rounds.h"
#include "tests/support/source_dir.h"
#include <ctime>

using engine::Json;

namespace {

// Changes the first occurrence only. A text that isn't found fails the test, but the function
// still returns, so the rest of the test runs on the unchanged text.
std::string Replaced(std::string text, std::string_view from, std::string_view to) {
    auto place = text.find(from);
    EXPECT_NE(place, text.npos) << from;
    // replace throws when its position lies past the end, so npos must not reach it.
    return place == text.npos ? text : text.replace(place, from.size(), to);
}

// Where two documents differ, whatever their layout.
std::string Difference(const Json& a, const Json& b, const std::string& path = "level") {
    // Numbers compare by value, so 1 and 1.0 are equal, and text counts only between two text
    // values. Keys must also come in the same order. The line named is that of the first document.
    if (a.kind != b.kind || a.boolean != b.boolean || a.number != b.number ||
        (a.kind == Json::Text && a.text != b.text) || a.keys != b.keys || a.items.size() != b.items.size())
        return path + " in line " + std::to_string(a.line);
    // The sizes are known to be equal here, so the same index fits both documents. The keys run
    // parallel to the items, and a list has none, so its items go by number, as in
    // level/BoardModel/Tiles/4. The first difference found ends the search.
    for (std::size_t i = 0; i < a.items.size(); i++)
        if (auto found =
                Difference(a.items[i], b.items[i], path + "/" + (a.keys.empty() ? std::to_string(i) : a.keys[i]));
            !found.empty())
            return found;
    return {};
}

// Small makes whole levels, while Entry and Stored read and write a single block without a level
// around it.
class LevelFileTest : public BoardTest {
protected:
    // A level with one line of JSON for its board, if any, and one for the rest.
    static std::string Small(std::string_view board, std::string_view more = "\"rev\": 1") {
        // Both arguments are complete members without a comma at either end. An empty board leaves
        // BoardModel out altogether, so a test that wants a plain board has to pass some harmless
        // key.
        return "{" + std::string(more) +
               (board.empty() ? ""
                              : ", \"BoardModel\": {\"TileWidth\": 3, \"TileHeight\": 2, " + std::string(board) + "}") +
               "}";
    }
    // Null comes back for an entry that names no known block, so callers that go straight to a
    // field must pass a known name.
    static BlockPtr Entry(std::string_view json) {
        auto parsed = Json::Parse(json, "a block");
        return BlockModel::FromJsonData(&parsed);
    }
    // Two blocks with the same text count as equal in these tests, so a field that isn't written
    // can't be compared this way.
    static std::string Stored(const BlockModel& block) {
        JsonWriter writer;
        block.ToJson(writer);
        return writer.Text();
    }
};

TEST_F(LevelFileTest, EveryKeyComesBack) {
    auto text = LevelText("every_key");
    // The same map in its other form. The newer one numbers its entries and keeps the threshold in
    // SWITCH, so entry "1" stands for 3, while here the threshold itself is the key. Both must be
    // written in the newer form.
    auto older = Replaced(
        text,
        R"({"0": {"SWITCH": "0", "DICT": {"BLUE": 1.0, "RED": 0.5, "GREEN": 1.0, "ORANGE": 1.0}}, "1": {"SWITCH": "3", "DICT": {"RED": 2.0}}})",
        R"({"0": {"BLUE": 1, "RED": 0.5, "GREEN": 1, "ORANGE": 1}, "3": {"RED": 2}})");
    for (auto& file : {text, older}) {
        auto level = LevelDefinition::FromJson(file);
        // This refers to the list inside the level, so the erase below changes what ToJson writes.
        auto& restricted = level->LevelSpawners["left"]->RestrictedEntries;
        // One of them came by its name only.
        ASSERT_EQ(restricted.size(), 2u);
        EXPECT_EQ(restricted[0]->ToString(), "any_shoe");
        restricted.erase(restricted.begin());
        EXPECT_EQ(Difference(Json::Parse(text, "the file"), Json::Parse(level->ToJson(), "written")), "");
    }
    // Neither form may leave a message, though the second isn't the one that is written.
    EXPECT_EQ(Logged(), "");
}

TEST_F(LevelFileTest, WhatIsReadStandsInItsPlace) {
    auto board = LevelDefinition::FromJson(LevelText("every_key"))->BoardModel;
    EXPECT_EQ(board->GetTile(2, 0)->GetIceBlock()->Breaks, 2);
    // The obstacle's own tile, moved by (1, 1), is the cell (1, 1), so it was put at (0, 0). The
    // next check shows that a cell it merely covers knows of it too.
    EXPECT_EQ(board->GetTile(1, 1),
              board->LargeObstacles.OnBoard.at(0)->MyTileModel()->GetAdjacentTileByOffset({1, 1}));
    EXPECT_TRUE(board->GetTile(1, 1)->HasLargeObstacle());
    EXPECT_TRUE(board->GetTile(7, 0)->HasGold() && board->GetTile(7, 0)->HasRockBlock());
    EXPECT_EQ(board->GetTile(0, 6)->GetSpawnerTop()->DropBlocksBoardLimit, 4);
    // Compares the objects, not their contents: two cells with a spawner must not share one, or a
    // change to one would show in the other.
    EXPECT_NE(board->GetTile(0, 6)->GetSpawnerTop(), board->GetTile(1, 6)->GetSpawnerTop());
    // It stays so until the board gives it its own.
    EXPECT_EQ(board->GetTile(2, 6)->GetSpawnerTop()->DropBlocksBoardLimit, 0);
    EXPECT_EQ(board->Goals.StartingGoldPositions, (BoardModel::Path{{7, 0}}));
    EXPECT_TRUE(board->GetTile(4, 4)->GetBlanket() && board->GetTile(5, 4)->GetBlanket() &&
                !board->GetTile(6, 4)->GetBlanket());
    EXPECT_EQ(board->Objectives.ObjectiveWeight->NumBlankets, 1);
    EXPECT_TRUE(board->GetTile(0, 4)->IsCompanionPathTile && board->GetTile(1, 2)->IsRivalPathTile &&
                board->GetTile(5, 1)->IsCarrierPathTile);

    // Tiles run row by row, so with a width of 3 the entry i stands at (i % 3, i / 3). Green is
    // entry 2 and lands on (2, 0), yellow is entry 4 and lands on (1, 1), and the inactive entry 5
    // is (2, 1).
    board =
        LevelDefinition::FromJson(
            Small(
                R"("Tiles": [{"b": ["red"]}, {"b": ["blue"]}, {"b": ["green"]}, {}, {"b": ["yellow"]}, {"a": false}])"))
            ->BoardModel;
    EXPECT_EQ(board->GetTile(1, 1)->SwappableBlock()->ToString(), "yellow");
    EXPECT_EQ(board->GetTile(2, 0)->SwappableBlock()->ToString(), "green");
    EXPECT_FALSE(board->GetTile(2, 1)->Active);
}

TEST_F(LevelFileTest, LevelsWithoutAKeyHaveItsDefault) {
    struct PlusThree : IBoardGame {
        int AdditionalMovesOffset() const override { return 3; }
    };
    // Has to be in place before a level is read, because the offset goes into Moves during
    // reading.
    IBoardGame::Set(std::make_shared<PlusThree>());
    struct Case {
        const char* level;
        int moves = 10;
        std::array<int, 3> scores{500, 1000, 1500};
        const char *name = "0_0", *signature = "";
    };
    // The offset is added to moves that the file gives, 20 becoming 23, but not to the default of
    // 10. Scores have to rise: 0, 0, 0 becomes 1, 2, 3, and 3000, 2000 becomes 3000, 3001, while
    // the third score, which that file lacks, keeps its default of 1500. The last two files differ
    // by one space and still get different signatures, so the signature depends on the exact text.
    for (auto& [json, moves, scores, name, signature] : {
             Case{"{}"},
             Case{R"({"Moves": 20, "RewardScores": [0, 0, 0]})", 23, {1, 2, 3}},
             Case{R"({"World": 2, "LevelNumber": 15, "InfinitePath": true, "RewardScores": [3000, 2000]})",
                  10,
                  {3000, 3001, 1500},
                  "2_15_ip"},
             Case{R"({"rev": 7})", 10, {500, 1000, 1500}, "0_0", "rev7-eb32fa89c18475e9672ca31cb431dba9"},
             Case{R"({"rev":  7})", 10, {500, 1000, 1500}, "0_0", "rev7-294346cf6e841f50eabc640dbec8618a"},
         }) {
        auto level = LevelDefinition::FromJson(json);
        EXPECT_EQ(level->Moves, moves) << json;
        EXPECT_EQ(level->RewardScores, scores) << json;
        EXPECT_EQ(level->FileName, name) << json;
        EXPECT_EQ(level->Signature, signature) << json;
    }
    // The game is shared by the whole process, so the three extra moves would otherwise reach
    // later tests. The checks above don't leave the test when they fail, so this line is still
    // reached.
    IBoardGame::Set(nullptr);
}

TEST_F(LevelFileTest, KindsOfLevelsAreToldByPathsAndGoals) {
    using enum BlockTypes;
    struct Case {
        int companion, rival;
        std::vector<std::pair<BlockTypes, int>> goals;
        const char *type, *mode;
        int score;
    };
    // Without goals the paths decide: none is an order, the companion's alone a path, both a race.
    // A goal goes before them, as the gold level shows, which has both paths and is still "gold".
    // In the monkey case several kinds of goals are mixed, and the MATCH goal with the highest
    // count doesn't decide the type.
    for (auto& [companion, rival, goals, type, mode, score] : {
             Case{0, 0, {}, "order", "order", 0},
             Case{5, 0, {}, "path", "tortoise", 10000},
             Case{5, 2, {}, "race", "hare", 10000},
             Case{2, 2, {{GOLD, 3}}, "gold", "penguin", 2500},
             Case{0, 0, {{HIPPO, 3}, {POPSICLE, 2}, {MATCH, 9}}, "monkey", "monkey", 10000},
             Case{0, 0, {{WAFFLE, 3}}, "waffle", "panda", 3000},
         }) {
        LevelDefinition level;
        level.BoardModel = std::make_shared<BoardModel>(5, 5);
        // Only the lengths of the paths are set. Their positions stay at the default, which is
        // enough to tell the kinds apart.
        level.BoardModel->Walkers.CompanionPath.resize(std::size_t(companion));
        level.BoardModel->Walkers.RivalPath.resize(std::size_t(rival));
        for (auto& [kind, count] : goals)
            level.Goals.push_back({Goal::GoalTypes::Collect, BlockColors::NONE, kind, count});
        EXPECT_EQ(level.GetLevelType(), type);
        EXPECT_EQ(level.GetLevelModeName(), mode);
        EXPECT_EQ(level.CalculateMinimumScoreTier(), score) << type;
        // Comes last, because it blanks the mode name that was checked above.
        level.InfinitePath = true;
        EXPECT_EQ(level.GetLevelModeName(), "");
    }
}

TEST_F(LevelFileTest, OldLevelsRunColumnByColumn) {
    auto text = Small(R"("Tiles": [{"b": ["red", "ice_2", "grass"]}, {"a": false}, {"b": ["rocks_3"]}])",
                      R"("Moves": 7, "RewardScores": [1, 2, 3])");
    // The false here and in FromJson below chooses the old form for writing and for reading, so
    // both calls must agree.
    auto old = LevelDefinition::FromJson(text)->ToJson(false);
    // In the old form the index is x * height + y. The rocks are the third entry of the new form,
    // at (2, 0), and with a height of 2 become item 4. Each tile's Blocks are indexed by layer.
    // The parsed document is a temporary that lives to the end of this statement, so the pointers
    // from Find must not be kept.
    EXPECT_EQ(Json::Parse(old, "old")
                  .Find("BoardModel")
                  ->Find("Tiles")
                  ->items[4]
                  .Find("Blocks")
                  ->items[TileModel::STATIONARY_LAYER]
                  .kind,
              Json::Object);
    auto level = LevelDefinition::FromJson(old, false);
    auto& board = *level->BoardModel;
    EXPECT_EQ(level->Moves, 7);
    EXPECT_EQ(level->RewardScores[2], 3);
    EXPECT_EQ(board.GetTile(0, 0)->SwappableBlock()->ToString(), "red");
    EXPECT_EQ(static_cast<LayeredBlockModel*>(board.GetTile(0, 0)->GetBlockFromLayer(TileModel::ICE_LAYER))->Breaks, 2);
    // The old form doesn't keep it.
    EXPECT_FALSE(board.GetTile(0, 0)->HasGrassLayer());
    EXPECT_FALSE(board.GetTile(1, 0)->Active);
    EXPECT_EQ(board.GetTile(2, 0)->GetStationaryBlock()->Breaks, 3);
    EXPECT_EQ(Logged(), "");
    // Only the log matters here. The new form accepts a board without Tiles and says nothing of
    // it, as the colour test further down relies on.
    LevelDefinition::FromJson(R"({"BoardModel": {"TileWidth": 2, "TileHeight": 2}})", false);
    EXPECT_EQ(Logged(), "Error parsing BoardModel json - no Tiles exist\n");
}

// A name that no block has would leave a hole in the level.
TEST_F(LevelFileTest, ShippedLevelsNameKnownBlocksAndStayTheSameWhenStored) {
    // A lambda can't name itself, so it is passed in as self, and the recursion needs the return
    // type written out.
    auto check = [](auto&& self, const Json& json) -> void {
        // Lets everything but text pass. A block written as an object is reached later by the walk
        // through the items, where its own "name" is checked.
        auto expectKnown = [](const Json& name) {
            EXPECT_TRUE(name.kind != Json::Text || NewBlock(name.text)) << name.text << " in line " << name.line;
        };
        if (auto* name = json.Find("name")) expectKnown(*name);
        // The file has a list of them, or one.
        if (auto* blocks = json.Find("b")) {
            expectKnown(*blocks);
            if (blocks->kind == Json::List) std::for_each(blocks->items.begin(), blocks->items.end(), expectKnown);
        }
        for (auto& item : json.items) self(self, item);
    };
    std::string folder = SourceDir("/content/JsonCompressed/");
    for (auto& file : engine::Files->List(folder)) {
        SCOPED_TRACE(file);
        auto text = *engine::Files->Read(folder + file);
        check(check, Json::Parse(text, file));
        auto level = LevelDefinition::FromJson(text);
        ASSERT_TRUE(level->BoardModel);
        auto written = level->ToJson();
        // The file isn't compared with the output, as its form may differ. The first writing
        // settles the form, and reading and writing that once more must not change a character.
        EXPECT_EQ(LevelDefinition::FromJson(written)->ToJson(), written);
    }
}

// ---------------------------------------------------------------------- Blocks

TEST_F(LevelFileTest, EveryKindOfBlockIsStoredAndReadAgain) {
    // The keys of these three files are the names of the blocks. They are a member of the
    // temporary document, which the loop keeps alive until it ends.
    for (auto* file : {"pieces", "obstacles", "containers"})
        for (auto& name :
             Json::Parse(*engine::Files->Read(SourceDir("/content/Blocks/") + std::string(file) + ".json"), file)
                 .keys) {
            auto block = NewBlock(name);
            ASSERT_TRUE(block) << name;
            auto stored = Stored(*block);
            auto json = Json::Parse(stored, name);
            // Large obstacles have a reader of their own, so the prototype decides which one gets
            // the text.
            auto again =
                block->IsLarge() ? LargeObstacleModel::LargeObstacleFromJson(&json) : BlockModel::FromJsonData(&json);
            ASSERT_TRUE(again) << stored;
            BlockModel &before = *block, &after = *again;
            // typeid gives the real class only through a reference to the object. It catches a
            // block that is written alike but comes back as another class, which the comparison of
            // texts would miss.
            EXPECT_EQ(typeid(after), typeid(before)) << stored;
            EXPECT_EQ(Stored(*again), stored);
        }
}

TEST_F(LevelFileTest, EntriesChangeTheirPrototype) {
    // The block lives only to the end of the expression, so the number is returned by value. The
    // cast isn't checked, so the entry must name a layered block.
    auto breaks = [](std::string_view entry) { return static_cast<LayeredBlockModel&>(*Entry(entry)).Breaks; };
    EXPECT_EQ(breaks(R"({"name": "ice", "hit": 2})"), 2);
    EXPECT_EQ(breaks(R"({"name": "ice", "hit": "2"})"), 2);
    EXPECT_EQ(Logged(), "");
    // A number in quotes is accepted, but one that isn't made of digits counts as 0 and leaves a
    // message.
    EXPECT_EQ(breaks(R"({"name": "ice", "hit": "x"})"), 0);
    EXPECT_EQ(Logged(), "Non-digit character found in a digit only field!\n");

    auto way = [](std::string_view entry) { return std::static_pointer_cast<WayPointModel>(Entry(entry)); };
    // single_use is read only along with dir. Without it the flag in the entry has no effect, and
    // the waypoint stays as its prototype is.
    EXPECT_FALSE(way(R"({"name": "waypoint_left_loop", "single_use": true})")->SingleUse);
    EXPECT_TRUE(way(R"({"name": "waypoint_left_loop", "dir": 3, "single_use": true})")->SingleUse);
    EXPECT_EQ(way(R"({"name": "waypoint_left_loop", "dir": 3})")->MyDirection, Direction::RIGHT);

    // An unknown name, an object without a name and values that are neither text nor object all
    // give null instead of an exception.
    for (auto* nothing : {"\"no such block\"", R"({"name": "no such block"})", R"({"hit": 2})", "null", "7"})
        EXPECT_FALSE(Entry(nothing)) << nothing;
}

// ---------------------------------------------------------------------- Colours and pieces that can't be

TEST_F(LevelFileTest, UnknownColoursAreLeftOut) {
    // Its only colour is one of them.
    auto level =
        LevelDefinition::FromJson(R"({"BoardModel":{"TileWidth":3,"TileHeight":1,"InitialColorRatio":{"PINK":1},)"
                                  R"("Tiles":[{"b":["any"]},{"b":["any"]},{"b":["any"]}]}})");
    // Dropping PINK leaves the ratio empty. The pieces called "any" still need a colour when the
    // session starts, so an equal balance takes its place and is logged.
    EXPECT_EQ(Logged(), "line 1: no colour is called PINK\n");
    InGameModel session;
    session.InitFromBoardModel(level->BoardModel, level);
    level->BoardModel->ForAllTiles([](TileModel& tile) { EXPECT_NE(tile.SwappableBlock()->Color, BlockColors::NONE); });
    EXPECT_TRUE(Logged().starts_with("Initial Color Ratio is not set up! Using equal color balance\n"));

    auto board = LevelDefinition::FromJson(Small("\"InitialColorRatio\": {\"YELLOW\": 2, \"Red\": 1,\n\"NONE\": 1, "
                                                 "\"BLUE\": 0.5}"))
                     ->BoardModel;
    EXPECT_EQ(*board->Spawners.InitialColorRatio, (ColorRatio{{BlockColors::YELLOW, 2}, {BlockColors::BLUE, 0.5f}}));
    EXPECT_EQ(Logged(), "line 1: no colour is called Red\nline 2: no colour is called NONE\n");
}

TEST_F(LevelFileTest, ACellGoesWithoutUnknownPieces) {
    auto level = LevelDefinition::FromJson(
        Small(R"("Tiles": [{"b": ["any"]}, {"b": ["anny", "ice_2"]}])", R"("FileName": "mt_1")"));
    // Only the unknown piece is lost. The ice named in the same cell stays.
    EXPECT_TRUE(level->BoardModel->GetTile(1, 0)->GetIceBlock());
    EXPECT_EQ(Logged(), "mt_1: no piece is called anny, so the cell (1, 0) goes without it\n");
}

TEST_F(LevelFileTest, OnlyPiecesComeOutOfASpawner) {
    // Of all blocks there are, those that stand where pieces do.
    std::string queue, table;
    int pieces = 0;
    for (auto* file : {"pieces", "obstacles", "containers"})
        for (auto& name :
             Json::Parse(*engine::Files->Read(SourceDir("/content/Blocks/") + std::string(file) + ".json"), file)
                 .keys) {
            queue += (queue.empty() ? "\"" : ", \"") + name + "\"";
            table += (table.empty() ? "" : ", ") + ("{\"b\": \"" + name + "\", \"p\": 1}");
            // Adds one for each block whose prototype lies in the layer of the pieces. This is the
            // number of entries that must survive in every list below.
            pieces += NewBlock(name)->TileLayer == TileModel::SWAP_LAYER;
        }
    // Each list also begins with an entry that can't be used, an unknown name in the queue and a
    // table row without a block. Neither may be counted.
    auto both = "\"FQ\": [\"no such block\", " + queue + "], \"ST\": [{\"p\": 1}, " + table + "]";
    // The same lists go to the board and to a spawner of its own, and the table once more under
    // the threshold 3, so that each place that reads entries is tried.
    auto level = LevelDefinition::FromJson(Small(both, "\"LevelSpawners\": {\"left\": {\"Name\": \"left\", " + both +
                                                           ", \"DynamicSpawnTable\": {\"3\": [" + table + "]}}}"));
    auto& own = *level->LevelSpawners["left"];
    auto& board = *level->BoardModel;
    for (auto* blocks : {board.Spawners.ForcedQueue.get(), own.ForcedQueue.get()})
        EXPECT_EQ(std::ssize(*blocks), pieces);
    for (auto* blocks : {board.Spawners.SpawnTable.get(), own.SpawnTable.get(), own.DynamicSpawnTable["3"].get()}) {
        EXPECT_EQ(std::ssize(*blocks), pieces);
        for (auto& entry : *blocks) {
            // The cell is emptied first, so the check can't be met by the piece before. A copy is
            // placed, which leaves the table's own block off the board.
            board.GetTile(0, 0)->SetSwappableBlock(nullptr);
            board.GetTile(0, 0)->AddBlock(entry.Block->Copy());
            EXPECT_TRUE(board.GetTile(0, 0)->SwappableBlock()) << entry.Block->ToString();
        }
    }
    // Many entries are left out, each with its message, so only the beginning is compared.
    EXPECT_TRUE(Logged().starts_with("line 1: only pieces come out of a spawner. This entry is left out\n"));
}

TEST_F(LevelFileTest, ALevelOfASingleColourComesToRest) {
    // A level pours one colour when nothing else can come from anywhere. BLUE with a weight of 0
    // doesn't count beside RED, but a threshold with nothing except BLUE at 0 does not make a
    // single colour. A second colour at a later threshold, a spawn table, or a spawner with its
    // own ratio is enough to be free of the message, and so is having no ratio at all.
    struct {
        std::string board, more;
        bool pours;
    } cases[] = {
        {R"("ColorRatioMap": {"0": {"RED": 1, "BLUE": 0}, "3": {"RED": 2}})", "", true},
        {R"("InitialColorRatio": {"RED": 1})", "", true},
        {R"("ColorRatioMap": {"0": {"RED": 1}, "3": {"BLUE": 2}})", "", false},
        {R"("ColorRatioMap": {"0": {"RED": 1}, "3": {"BLUE": 0}})", "", false},
        {R"("ColorRatioMap": {"0": {"RED": 1}}, "ST": [{"b": "any_rocket", "p": 1}])", "", false},
        {"\"ColorRatioMap\": {\"0\": {\"RED\": 1}}, \"Tiles\": [{}, {}, {}, {\"s_t\": \"left\"}]",
         R"(, "LevelSpawners": {"left": {"Name": "left", "DColorRatioMap": {"0": {"GREEN": 1}}}})", false},
        {"", "", false},
    };
    for (auto& [board, more, pours] : cases) {
        auto level =
            LevelDefinition::FromJson(Small(board.empty() ? "\"mbreward\": 1" : board, R"("FileName": "x")" + more));
        EXPECT_EQ(Logged(), pours ? "x pours a single colour, so its board matches without end\n" : "") << board;
        if (!pours) continue;
        LevelPlayer player(level, LevelPlayer::Style::HINT);
        // Goes from one scheduled event to the next without waiting, until the game is over or
        // nothing is scheduled. A board that went on matching for ever would keep this loop busy.
        while (player.Playing() && engine::Schedule->JumpToNext()) {
        }
        EXPECT_EQ(player.GetResult(), LevelPlayer::Result::GOALS_MET) << "there are none";
        // Throws away what was logged during play, or the next case would find it in its own
        // comparison.
        Logged();
    }
}

TEST_F(LevelFileTest, ACopyHasItAll) {
    struct PlusThree : IBoardGame {
        int AdditionalMovesOffset() const override { return 3; }
    };
    IBoardGame::Set(std::make_shared<PlusThree>());
    auto level = LevelDefinition::FromJson(LevelText("every_key"));
    auto copy = level->Copy();
    // If the board can't be copied, the empty text is refused by the parser and the test fails.
    EXPECT_EQ(Difference(Json::Parse(level->BoardModel->Copy() ? copy->ToJson() : "", "the copy"),
                         Json::Parse(level->CopyCompressed()->ToJson(), "the other")),
              "");
    // Reading adds 3 to Moves. A copy that went through the file form without allowing for that
    // would have them added twice, so a level with 20 in its file must stay at 23 and not become
    // 26.
    EXPECT_EQ(copy->Moves, level->Moves);
    // The signature depends on the exact text that was read, so a copy has to take it over and
    // can't get it from text written anew.
    EXPECT_EQ(copy->Signature, level->Signature);
    EXPECT_EQ(copy->LevelSpawners.Count(), level->LevelSpawners.Count());
    EXPECT_EQ(copy->BoardModel->Walkers.CompanionPath, level->BoardModel->Walkers.CompanionPath);
    IBoardGame::Set(nullptr);
}

// ---------------------------------------------------------------------- Damage

TEST_F(LevelFileTest, DamagedLevelsAreRefusedWithTheirFileAndLine) {
    struct Case {
        std::string text, message;
    };
    std::string deep;
    // None of these objects is closed. The parser has to stop at its limit of depth, long before
    // it could notice the missing ends or use up the stack.
    for (int i = 0; i < 100'000; i++) deep += R"({"name": "block_hider", "hblock": )";
    for (auto& [text, message] : {
             Case{"", "x.json:1: expected a value"},
             Case{"[]", "x.json: line 1: expected an object"},
             Case{"{\"Moves\": 3,\n\"InfinitePath\": 1}", "x.json: line 2: expected true or false"},
             Case{R"({"Goals": [{"GoalType": 2}]})", "x.json: line 1: GoalType can't be 2"},
             Case{Small("\"Tiles\": [{\"b\": [" + deep), "x.json:1: expected fewer values inside each other"},
         })
        try {
            LevelDefinition::FromJson(text, true, "x.json");
            // Reached only when nothing was thrown. The text is cut because the nested case is
            // over three million characters long.
            ADD_FAILURE() << text.substr(0, 80);
        } catch (const engine::JsonError& error) {
            EXPECT_EQ(error.what(), message);
        }
    auto text = Small(R"("Tiles": [{"b": ["red"]}, {"b": [{"name": "rocks", "hit": 2}], "flower": {"Hidden": true}}])");
    // Each shorter beginning is tried, from the empty text to the one that lacks just the last
    // brace. The whole text is left out, as it is valid.
    for (std::size_t end = 0; end < text.size(); end++)
        EXPECT_THROW(LevelDefinition::FromJson(text.substr(0, end)), engine::JsonError) << end;
}

TEST_F(LevelFileTest, BoardsOfNoSizeAreNoBoards) {
    // A side must be from 1 to 256, so 0, -1, 257 and a missing height each leave the level
    // without a board. The rest of the level is read all the same.
    for (auto* size : {"\"TileWidth\": 0, \"TileHeight\": 5", "\"TileWidth\": 5, \"TileHeight\": -1",
                       "\"TileWidth\": 5, \"TileHeight\": 257", "\"TileWidth\": 5"}) {
        auto level = LevelDefinition::FromJson(
            "{\"BoardModel\": {" + std::string(size) +
            R"(, "Tiles": [{}, {}]}, "LevelSpawners": {"left": {"Name": "left"}}, "FocalPoints": [{"w": 3}]})");
        EXPECT_FALSE(level->BoardModel) << size;
        EXPECT_EQ(level->LevelSpawners.Count(), 1u);
        EXPECT_EQ(level->FocalPoints->size(), 1u);
    }
}

// Where each question copied the board, this took over a minute. Sixteen times the cells may take a few times that long.
TEST_F(LevelFileTest, TheLargestBoardBeginsSoon) {
    // clock() counts processor time, so waiting doesn't add to it. Building the text is left out
    // of the measurement, while reading, starting the session and the search for matches are in
    // it.
    auto measure = [](int size) {
        std::string tiles = "{\"b\": [\"any\"]}";
        for (int i = 1; i < size * size; i++) tiles += ", {\"b\": [\"any\"]}";
        auto text = std::to_string(size);
        auto start = std::clock();
        auto level = LevelDefinition::FromJson("{\"BoardModel\": {\"TileWidth\": " + text +
                                               ", \"TileHeight\": " + text + ", \"Tiles\": [" + tiles + "]}}");
        InGameModel session;
        session.InitFromBoardModel(level->BoardModel, level);
        EXPECT_FALSE(level->BoardModel->MatchExists());
        return double(std::clock() - start);
    };
    // The first one takes its memory from the system, which lasts as long as that is busy.
    measure(256);
    double small = measure(64);
    // 256 by 256 is 65,536 cells and 64 by 64 is 4,096, a ratio of 16. The factor 5 leaves room
    // for noise, while time that grew with the square of the cells would come to 256 times as
    // much.
    EXPECT_LT(measure(256), 16 * 5 * small);
}

TEST_F(LevelFileTest, DamagedBoardsAreRepaired) {
    std::string tiles = "\"Tiles\": [";
    for (int i = 0; i < 1006; i++) tiles += "{\"b\": [\"red\"]},";
    // There are 1006 entries for six cells, and a comma after the last. The surplus is ignored and
    // the cells are filled as usual.
    auto board = LevelDefinition::FromJson(Small(tiles + "]"))->BoardModel;
    board->ForAllTiles([](TileModel& tile) { EXPECT_TRUE(tile.HasSwappableBlock()); });

    // Three entries fill the row y = 0 only. The cells of y = 1, which have none, still get the
    // spawners.
    board = LevelDefinition::FromJson(Small("\"Tiles\": [{\"b\": [\"red\"]}, {}, {}]"))->BoardModel;
    board->ForAllTiles([&](TileModel& tile) { EXPECT_EQ(tile.HasSpawner(), tile.Y() == 1); });

    // There is one loot pool and l_t is 99, so the gateway finds nothing to give. Starting the
    // board and writing the gateway must both get by with a message.
    board = LevelDefinition::FromJson(
                Small(R"("Tiles": [{"b": [{"name": "gateway", "l_t": 99}]}], "LootPools": [[{"b": "red", "p": 1}]])"))
                ->BoardModel;
    board->InitBoardInGame();
    EXPECT_FALSE(board->GetTile(0, 0)->SwappableBlock());
    EXPECT_NE(Logged().find("Gateway at [Tile: X={0}, Y={0}] has empty loot pool! Please fix!"), std::string::npos);
    // The log was emptied by the check above, so the message looked for below must come from the
    // writing.
    JsonWriter writer;
    board->GetTile(0, 0)->ContainerBlock()->ToJson(writer);
    EXPECT_NE(Logged().find("Make sure the gateway has a valid loot pool"), std::string::npos);

    std::string nested = "\"red\"";
    for (int i = 0; i < 20; i++) nested = "{\"name\": \"block_hider\", \"hblock\": " + nested + "}";
    board = LevelDefinition::FromJson(Small("\"Tiles\": [{\"b\": [" + nested + "]}]"))->BoardModel;
    int depth = 0;
    // The cast isn't checked, so each block on the way must be a hider. It holds because the
    // nesting is cut off long before the red piece, and the innermost hider that is kept has a
    // null HiddenBlock, which ends the loop.
    for (auto* block = board->GetTile(0, 0)->SwappableBlock(); block;
         block = static_cast<BlockHiderModel*>(block)->HiddenBlock.get())
        depth++;
    // The piece itself, and eight inside each other.
    EXPECT_EQ(depth, 9);
    EXPECT_EQ(Logged(), "line 1: pieces are hidden in each other too deeply\n");

    board =
        LevelDefinition::FromJson(
            Small(
                R"("Blankets": [{"X": 1, "Y": 1, "W": 2000000000, "H": 2000000000, "G": {}}, {"X": -2000, "Y": 0, "W": 2147483647, "H": 1}],
        "LargeObstacles:": ["red", {"name": "hippo", "x": 2147483647, "y": -2147483648}], "CompanionPath": [{"x": 9, "y": 0}, {"x": 1, "y": 0}, {"x": 1, "y": 0}])"))
            ->BoardModel;
    // The first blanket is cut to x >= 1 in the row y = 1. The second begins at -2000 and still
    // reaches across all of y = 0. Only (0, 1) stays bare.
    board->ForAllTiles([&](TileModel& tile) { EXPECT_EQ(tile.GetBlanket(), tile.Y() == 0 || tile.X() >= 1); });
    // (9, 0) lies off a board three cells wide and is dropped, and the repeated (1, 0) is kept
    // once.
    EXPECT_EQ(board->Walkers.CompanionPath, (BoardModel::Path{{1, 0}}));

    auto level = LevelDefinition::FromJson(
        Small("\"Tiles\": []", R"("FocalPoints": [{"x": 2147483647, "w": 3, "y": -2147483648, "h": -1}])"));
    LevelPlayer player(level, LevelPlayer::Style::RANDOM);
    // There is no such area, and the board stays as it is.
    EXPECT_EQ(level->BoardModel->ActiveMaxX, 3);

    level = LevelDefinition::FromJson(Small("\"Tiles\": []", R"("FocalPoints": [])"));
    EXPECT_FALSE(level->FocalPoints) << "or nothing would be left to do";
}

// Whatever number a level holds, it is refused or can be played.
TEST_F(LevelFileTest, NoNumberIsTooOdd) {
    auto text =
        Replaced(LevelText("every_key"),
                 "// Every key that a level can have, in the order and the form in which levels are written.", "");
    // The point belongs to the number, so 1.0 is replaced as a whole and counted once.
    auto isDigit = [](char c) { return (c >= '0' && c <= '9') || c == '.'; };
    int numbers = 0;
    for (std::size_t at = 0; at < text.size(); at++) {
        // Only numbers after a space are changed. Digits inside names such as ice_2, or right
        // after a bracket or a minus sign, stay.
        if (!isDigit(text[at]) || text[at - 1] != ' ') continue;
        std::size_t end = at;
        while (isDigit(text[end])) end++;
        numbers++;
        for (auto* odd : {"0", "-1", "99", "1000000", "-1000000"}) {
            // Only every Stride-th number is tried, though all are counted, so Stride must not be
            // 0.
            if (numbers % Stride) continue;
            auto changed = text.substr(0, at) + odd + text.substr(end);
            // Shows up to 60 characters before the number and some after it. Taking the larger
            // value first keeps the unsigned difference from wrapping: at 20 it gives 0, at 100 it
            // gives 40.
            SCOPED_TRACE(changed.substr(std::max(at, std::size_t(60)) - 60, 90));
            try {
                auto level = LevelDefinition::FromJson(changed);
                // An odd width or height leaves no board, which counts as a proper outcome.
                if (!level->BoardModel) continue;
                LevelPlayer player(level, LevelPlayer::Style::RANDOM);
                // The limit of 400 events is needed because an odd number can make a level that
                // doesn't end by itself.
                for (int i = 0; i < 400 && player.Playing() && engine::Schedule->JumpToNext();) i++;
            } catch (const engine::JsonError&) {
            }
        }
        at = end;
    }
    // Fails if the search found hardly any numbers, since the loop would then pass without having
    // tried much.
    EXPECT_GT(numbers, 100);
}
}
