/*
 * Checks that editing a level's text changes only what was edited, and that resizing a board keeps
 * its contents together. The level tests mostly take one path: a level is opened or built, changed
 * in memory, written by LevelFile::With over the text it came from, and compared as text, as JSON
 * or through Facts. With called on an empty LevelFile writes a whole new text instead. The
 * remaining tests cover JsonEdit alone, starting colours of grouped cells, and the emptying of
 * folders. Several tests read the real content folder, so its levels and block lists are part of
 * what is tested.
 */
#include "board/level/spawner_model.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/areas/areas.h"
#include "board/rules/areas/starting_colors.h"
#include "board/rules/companion/companion_and_rival.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/board_test.h"
#include "tools/editors/json_edit.h"
#include "tools/editors/level/board_resize.h"
#include "tools/editors/level/editor_util.h"
#include "tools/editors/level/level_file.h"

namespace {
using engine::Json;

class LevelFileTest : public BoardTest {
protected:
    // The lines that are in one text only.
    static std::vector<std::string> Changed(const std::string& before, const std::string& after) {
        // Lines are paired by position, not matched up as a diff tool would. One inserted line
        // therefore also counts the lines after it wherever they differ from their new neighbours,
        // so a small result shows that the lines kept their places.
        auto a = engine::Split(before, '\n'), b = engine::Split(after, '\n');
        std::vector<std::string> changed;
        // The result holds the new wording of each line. Where the new text is shorter, an empty
        // string stands for the lost line, so the count still includes it.
        for (std::size_t i = 0; i < std::max(a.size(), b.size()); i++)
            if (i >= a.size() || i >= b.size() || a[i] != b[i]) changed.emplace_back(i < b.size() ? b[i] : "");
        return changed;
    }
};

TEST(JsonEditTest, TouchesOnlyWhatChanged) {
    struct Case {
        const char *text, *before, *after, *result;
    };
    // The value before may hold more than the text does: in the first case "c" is 0 before and
    // after but not in the text, so it stays out, while "a" and "b" are edited in place and both
    // remarks survive. The last case puts an escaped quote, a bracket and a comment opening inside
    // a string, where none of them may end or begin anything.
    for (auto& [text, before, after, result] :
         {Case{"{ // first\n  \"a\": 1, // one\n  \"b\": [1, 2]\n}", R"({"a": 1, "b": [1, 2], "c": 0})",
               R"({"a": 2, "b": [1, 2, 3], "c": 0})", "{ // first\n  \"a\": 2, // one\n  \"b\": [1, 2, 3]\n}"},
          // What is left out comes only when it is no longer usual.
          {R"({"a": 1})", R"({"a": 1, "c": 0})", R"({"a": 1, "c": 5})", R"({"a": 1, "c": 5})"},
          {R"({"a": 1, "b": 2, "c": 3})", R"({"a": 1, "b": 2, "c": 3})", R"({"c": 4})", R"({"c": 4})"},
          {R"({"a": 1, "b": 2, "c": 3})", R"({"a": 1, "b": 2, "c": 3})", R"({"a": 1})", R"({"a": 1})"},
          {"[\n  {\"x\": 1},\n  {\"x\": 2}\n]", R"([{"x": 1}, {"x": 2}])", R"([{"x": 1}, {"x": 3}, {"x": 2}])",
           "[\n  {\"x\": 1},\n  {\"x\": 3},\n  {\"x\": 2}\n]"},
          {"[1, 2, 3, 4]", "[1, 2, 3, 4]", "[1, 4]", "[1, 4]"},
          {"[1, 2, 3, 4]", "[1, 2, 3, 4]", "[3, 4]", "[3, 4]"},
          {R"({"a": "x\"]/*"/**/, "b": []})", R"({"a": "x\"]/*", "b": []})", R"({"a": "x\"]/*", "b": [7]})",
           R"({"a": "x\"]/*"/**/, "b": [7]})"}})
        EXPECT_EQ(JsonEdit().Apply(text, Json::Parse(before, "before"), Json::Parse(after, "after")), result) << text;
}

TEST_F(LevelFileTest, ShippedLevelsStayAsTheyAre) {
    int levels = 0;
    for (auto& each : engine::Files->List(engine::Files->Content() + "/JsonCompressed")) {
        auto name = each.substr(0, each.find('.'));
        auto file = LevelFile::Open(name);
        ASSERT_TRUE(file) << name;
        auto level = file->Level();
        EXPECT_FALSE(file->Differs(*level)) << name;
        EXPECT_EQ(file->With(*level), file->Text()) << name;
        // A resize there and back must give the same text to the byte, so what the new row brought
        // with it has to leave with it.
        auto higher = ResizedLevel(*level, ResizeDirection::TOP, true);
        EXPECT_TRUE(file->Differs(*higher)) << name;
        auto back = ResizedLevel(*higher, ResizeDirection::TOP, false);
        EXPECT_EQ(file->With(*back), file->Text()) << name << " after a row came and went";
        // Two values are changed, so at most two lines may differ. It can be one if both stand on
        // the same line.
        level->Moves++;
        level->Revision++;
        EXPECT_LE(Changed(file->Text(), file->With(*level)).size(), 2u) << name;
        levels++;
    }
    // Without a lower bound an empty or misplaced folder would let the loop pass with nothing
    // checked.
    EXPECT_GE(levels, 43);
}

// What stands where beside plain pieces, with all settings of its class.
std::string Facts(const BoardModel& board) {
    // Two boards are compared as one string, so a failure prints the piece and the field that
    // differ.
    std::string facts;
    board.ForAllTiles([&](TileModel& tile) {
        for (int layer = 0; layer < TileModel::LAYERS; layer++) {
            auto* block = tile.GetBlockFromLayer(layer);
            if (!block || block->ToString() == "any") continue;
            // Both the tile and the block's own position are written, so a block that hangs on the
            // right tile but believes it is elsewhere shows up.
            facts += tile.ToString() + " " + block->ToString() + " of " + std::to_string(block->X()) + "," +
                     std::to_string(block->Y());
            auto* type = engine::Type::Of(typeid(*block));
            // A block whose class has no registered type adds only its name and place.
            for (auto& field : type ? type->AllFields() : std::vector<engine::Field>()) {
                facts += " " + std::string(field.name) + "=";
                engine::WriteValue(facts, field.In(block), *field.kind);
            }
            facts += "\n";
        }
    });
    return facts;
}

// Saved, opened again and compared: each piece that there is, as it is and as makers change it.
TEST_F(LevelFileTest, EveryPieceComesBack) {
    int pieces = 0;
    // An ASSERT in here leaves the lambda, not the test: the loop goes on with the next name, and
    // the failed piece is not counted.
    auto check = [&](const std::string& name, auto change) {
        auto level = LevelDefinition::EditorDefaultLevel();
        auto block = NewBlock(name);
        ASSERT_TRUE(block) << name;
        change(*block);
        // Files know special pieces of any colour only.
        if (block->IsPowerUp()) block->Color = BlockColors::NONE;
        if (auto large = std::dynamic_pointer_cast<LargeObstacleModel>(block)) {
            // The position is set before InitLocations and before the obstacle joins the board's
            // own list. Other blocks are simply added to their tile.
            large->BoardPos = {5, 4};
            large->InitLocations();
            level->BoardModel->LargeObstacles.AddLargeObstacleAt(5, 4, large, false);
        } else {
            level->BoardModel->GetTile(5, 4)->AddBlock(block);
        }
        // An empty LevelFile has no earlier text to lean on, so everything about the piece must
        // come from the level itself.
        auto text = LevelFile().With(*level);
        auto file = LevelFile::Read(text, name);
        ASSERT_TRUE(file) << name;
        EXPECT_EQ(Facts(*file->Level()->BoardModel), Facts(*level->BoardModel)) << name;
        EXPECT_LT(text.size(), 8000u) << name << " makes the file long";
        pieces++;
    };
    for (auto& path : engine::Files->List(engine::Files->Content() + "/Blocks"))
        for (auto& name : Json::Parse(*engine::Files->Read(engine::Files->Content() + "/Blocks/" + path), path).keys) {
            // Each name runs twice, first as NewBlock makes it and then with settings changed,
            // because a value left as usual could be lost in writing without being noticed.
            check(name, [](BlockModel&) {});
            check(name, [](BlockModel& block) {
                // What gives something at each hit has no number of them, and all cannons take three.
                bool hasHits = block.IsLayered() && block.OwnBreakable() && block.Type() != BlockTypes::COVERCANNON;
                // The cast relies on IsLayered, which hasHits has already asked.
                if (hasHits) static_cast<LayeredBlockModel&>(block).Breaks = 2;
                if (block.Type() == BlockTypes::MATCH) block.Set(BlockModel::BlockModifier::COIN);
            });
        }
    // Each name counts twice, so this needs at least 101 names from the block files.
    EXPECT_GT(pieces, 200);
}

TEST_F(LevelFileTest, OnePieceIsOneLine) {
    auto file = LevelFile::Open("mt_6");
    auto level = file->Level();
    level->BoardModel->GetTile(3, 4)->AddBlock(NewBlock("box_3"));
    level->Revision++;
    auto changed = Changed(file->Text(), file->With(*level));
    // One line is the revision, the other the whole row of tiles, since a row shares a line. The
    // piece at x 3 is the fourth of the nine entries.
    ASSERT_EQ(changed.size(), 2u);
    EXPECT_NE(changed[0].find("\"rev\": 2"), std::string::npos);
    EXPECT_EQ(changed[1], R"(      {"b": ["any"]}, {"b": ["any"]}, {"b": ["any"]}, {"b": ["box_3"]}, {"b": ["any"]}, )"
                          R"({"b": ["any"]}, {"b": ["any"]}, {"b": ["any"]}, {"b": ["any"]},)");
}

TEST_F(LevelFileTest, ANewLevelHasARowInEachLine) {
    auto level = LevelDefinition::EditorDefaultLevel();
    level->FileName = "mt_22";
    auto text = LevelFile().With(*level);
    EXPECT_EQ(LevelDefinition::FromJson(text)->ToJson(), level->ToJson());
    EXPECT_LT(engine::Split(text, '\n').size(), 25u) << text;
    // Two tiles directly after one line break show that tiles are not spread over a line each.
    EXPECT_NE(text.find("\n      {\"b\": [\"any\"]}, {\"b\""), text.npos) << text;
}

// A board with one of everything that has a place: all stays on its cells.
TEST_F(LevelFileTest, AResizeMovesEverything) {
    // Tiles run row by row from y 0, the bottom row, so the cell at x 1, y 1 is entry 1 * 5 + 1 =
    // 6, the first conveyor. The top row, y 3, holds the spawners, and the four empty tiles at the
    // right are the room for the basket at 3, 2.
    auto level = LevelDefinition::FromJson(R"({"BoardModel": {"TileWidth": 5, "TileHeight": 4, "Tiles": [
        {"b": ["red"]}, {"b": ["any"]}, {"b": ["any"]}, {"b": ["any"]}, {"b": ["any"]},
        {"b": ["any"]}, {"b": ["any"], "conv": {"conveyor_type": 1, "X": 1, "Y": 1, "NextX": 2, "NextY": 1}},
            {"b": ["any"], "conv": {"conveyor_type": 1, "X": 2, "Y": 1, "NextX": 3, "NextY": 1}}, {"b": ["any"]}, {"b": ["any"]},
        {"b": ["any"]}, {"b": ["any"]}, {"b": ["any"]}, {"b": []}, {"b": []},
        {"b": ["any"], "s_t": "default"}, {"b": ["any"], "s_t": "default"}, {"b": ["any"]}, {"b": []}, {"b": []}],
        "ConveyorBelts": [{"X": 1, "Y": 1}, {"X": 2, "Y": 1}], "ConveyorLinks": [{"fx": 2, "fy": 1, "tx": 1, "ty": 1}],
        "LargeObstacles:": [{"name": "fruit_basket", "x": 3, "y": 2}],
        "CompanionPath": [{"x": 0, "y": 1}, {"x": 0, "y": 2}], "RivalPath": [{"x": 4, "y": 0}, {"x": 4, "y": 1}],
        "Blankets": [{"X": 1, "Y": 1, "W": 2, "H": 2, "G": {"Value": 3}}], "Randoms": {"1": [{"X": 1, "Y": 2}]},
        "HippoModeMgr": {"Managers": {"33": {"Type": 33, "AnimalSpawns": [{"Type": 33, "X": 1, "Y": 1}]}}}},
        "FocalPoints": [{"x": 0, "y": 0, "w": 5, "h": 4,
            "HippoModeMgr": {"Managers": {"33": {"Type": 33, "AnimalSpawns": [{"Type": 33, "X": 2, "Y": 1}]}}}}]})");
    // A column at the left moves every x up by one. Positions are stored in many places besides
    // the tiles, and each of the following checks looks at one of them: the conveyor's NextX goes
    // from 2 to 3, for example.
    auto wider = ResizedLevel(*level, ResizeDirection::LEFT, true);
    auto& board = *wider->BoardModel;
    EXPECT_EQ(board.TileWidth, 6);
    EXPECT_EQ(board.GetTile(1, 0)->SwappableBlock()->Color, BlockColors::RED);
    EXPECT_EQ(board.Walkers.CompanionPath, (BoardModel::Path{{1, 1}, {1, 2}}));
    EXPECT_EQ(board.Walkers.RivalPath, (BoardModel::Path{{5, 0}, {5, 1}}));
    EXPECT_EQ(board.Conveyors.ConveyorBelts[0]->NextX, 3);
    EXPECT_EQ(board.Conveyors.ConveyorLinks[0].FromX, 3);
    EXPECT_EQ(board.LargeObstacles.OnBoard[0]->BoardPos, Vector2Int(4, 2));
    EXPECT_EQ(board.Blankets.OnBoard[0]->X, 2);
    EXPECT_EQ((*board.StartingColors.RandomColorPieceGroups)["1"], (std::vector<Vector2Int>{{2, 2}}));
    EXPECT_EQ(board.HippoModeMgr->GetAllSpawnLocations().at(0).Origin, Vector2Int(2, 1));
    EXPECT_EQ((*wider->FocalPoints)[0]->HippoModeMgr->GetAllSpawnLocations().at(0).Origin, Vector2Int(3, 1));
    // The focal point spanned the full width, so it grows from 5 to 6 instead of moving, yet the
    // spawn location inside it still moves from x 2 to 3.
    EXPECT_EQ((*wider->FocalPoints)[0]->Point, Vector2Int(0, 0)) << "the new column is played, too";
    EXPECT_EQ((*wider->FocalPoints)[0]->Width, 6);
    EXPECT_TRUE(board.GetTile(0, 3)->HasSpawner()) << "nothing would fall into the new column";
    EXPECT_FALSE(board.GetTile(0, 2)->HasSpawner());
    EXPECT_EQ(ResizedLevel(*wider, ResizeDirection::LEFT, false)->ToJson(), level->ToJson());

    // This takes away x 4. The basket reaches from x 3 into that column and goes as a whole, the
    // rival's path lay entirely in it and ends up empty, and the companion's path at x 0 keeps
    // both cells.
    auto narrow = ResizedLevel(*level, ResizeDirection::RIGHT, false);
    EXPECT_TRUE(narrow->BoardModel->LargeObstacles.OnBoard.empty()) << "it was cut";
    EXPECT_TRUE(narrow->BoardModel->Walkers.RivalPath.empty());
    EXPECT_EQ(narrow->BoardModel->Walkers.CompanionPath.size(), 2u);
    EXPECT_EQ((*narrow->FocalPoints)[0]->Width, 4);

    auto high = ResizedLevel(*level, ResizeDirection::TOP, true);
    EXPECT_TRUE(high->BoardModel->GetTile(0, 4)->HasSpawner());
    EXPECT_EQ((*high->FocalPoints)[0]->Height, 5) << "pieces fall in from there";
    EXPECT_EQ(ResizedLevel(*high, ResizeDirection::TOP, false)->ToJson(), level->ToJson());

    // The row removed is the one that held the spawners, so the row below, y 2, must have one
    // afterwards.
    auto low = ResizedLevel(*level, ResizeDirection::TOP, false);
    EXPECT_TRUE(low->BoardModel->GetTile(0, 2)->HasSpawner()) << "pieces still fall";
}

// Whatever the pieces are that begin with the same colour.
TEST_F(LevelFileTest, ColorGroupsHoldChestsToo) {
    // Group "1" mixes five any_wildbox cells with one plain "any" at 3, 1, so the colour must be
    // shared across kinds of piece.
    auto level = LevelDefinition::FromJson(R"({"BoardModel": {"TileWidth": 4, "TileHeight": 3, "Tiles": [
        {"b": ["any_wildbox"]}, {"b": ["any"]}, {"b": ["any_wildbox"]}, {"b": ["any"]},
        {"b": ["any"]}, {"b": ["any_wildbox"]}, {"b": ["any"]}, {"b": [{"name": "any", "rdm": 1}]},
        {"b": ["any_wildbox"]}, {"b": ["any"]}, {"b": ["any_wildbox"]}, {"b": ["any"]}],
        "Randoms": {"1": [{"X": 0, "Y": 0}, {"X": 2, "Y": 0}, {"X": 1, "Y": 1}, {"X": 3, "Y": 1}, {"X": 0, "Y": 2},
                          {"X": 2, "Y": 2}]}}})");
    auto& board = *level->BoardModel;
    auto color = [&](int x, int y) { return board.GetTile(x, y)->SwappableBlock()->Color; };
    // With four colours to choose from, six cells coloured one by one would seldom agree by
    // chance.
    board.StartingColors.ReplaceAnyBlocks(
        {{BlockColors::RED, 1}, {BlockColors::BLUE, 1}, {BlockColors::GREEN, 1}, {BlockColors::YELLOW, 1}});
    for (auto cell : {Vector2Int(2, 0), {1, 1}, {3, 1}, {0, 2}, {2, 2}}) EXPECT_EQ(color(cell.x, cell.y), color(0, 0));
}

class EditorFolderTest : public FolderTest {};
TEST_F(EditorFolderTest, IsEmptiedOnlyAsFarAsAsked) {
    auto make = [this] {
        for (auto name : {"/shots/a.png", "/shots/old/b.png"}) engine::Files->Write(folder + name, "x");
        // The file is made read-only, so deleting has to cope with files that cannot be written.
        chmod((folder + "/shots/a.png").c_str(), 0444);
    };
    make();
    LevelEditorUtil::DeleteDirectory(folder + "/shots", false);
    // With false the files directly inside go, but the subfolder stays. List marks a folder with a
    // slash at the end.
    EXPECT_EQ(engine::Files->List(folder + "/shots"), std::vector<std::string>{"old/"});
    // The read-only picture is gone by now, so it can be written afresh.
    make();
    // What a link leads to belongs to somebody else.
    engine::Files->Write(folder + "/others/c.png", "x");
    std::filesystem::create_directory_symlink(folder + "/others", folder + "/shots/link");
    // The link itself has to disappear while the folder it points to keeps its file. The path ends
    // in a slash here, unlike in the call above.
    LevelEditorUtil::RecreateFolder(folder + "/shots/");
    EXPECT_TRUE(engine::Files->Exists(folder + "/others/c.png"));
    EXPECT_TRUE(engine::Files->IsFolder(folder + "/shots"));
    EXPECT_TRUE(engine::Files->List(folder + "/shots").empty());
}
}
