// The board of a level, and its cells.
#include "board/level/files/json_values.h"
#include "board/level/files/level_json.h"
#include "board/level/level_definition.h"
#include "board/level/spawner_model.h"
#include "board/model/dropdown_manager.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/waypoints.h"
#include "board/obstacles/web_builders.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/loot.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/areas/starting_colors.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include <charconv>

using engine::Json;

// ---------------------------------------------------------------------- Cells

void TileModel::ToJson(JsonWriter& writer) const {
    // A cell off the board writes just "a" and perhaps "i". An active one writes no "a", so
    // FromJsonData leaves Active as a new TileModel has it.
    writer.BeginObject();
    if (!Active) {
        writer("a", false);
        if (InvisibleBrick) writer("i", true);
        return writer.EndObject();
    }
    writer.Key("b");
    writer.BeginList();
    // Two kinds of block are skipped because they are stored elsewhere: the belt under "conv"
    // below, and large blocks in the board's own "LargeObstacles:" list, since one of them can
    // cover several cells.
    for (int layer = 0; layer < LAYERS; layer++)
        if (auto* block = GetBlockFromLayer(layer); block && layer != CONVEYOR_LAYER && !block->IsLarge())
            block->ToJson(writer);
    writer.EndList();
    writer("g", MyGold());
    writer("flower", MyFlower());
    if (MyPitFall()) writer("pf", true);
    // The cell keeps just the name of its spawner. Reading gives a SpawnerModel that has this name
    // and otherwise its starting values.
    if (GetSpawnerTop()) writer("s_t", GetSpawnerTop()->Name);
    if (!CanShuffle) writer("noshuff", 1);
    if (!CanBeReplaced) writer("no_replace", 1);
    writer("conv", _blocks.Keep(CONVEYOR_LAYER));
    writer.EndObject();
}

// level::Object throws if the entry is no object, so the plain json.Find calls further down can
// rely on its kind. Later keys of an inactive cell are ignored.
std::unique_ptr<TileModel> TileModel::FromJsonData(const Json& json, BoardModel& board, int x, int y) {
    auto tile = std::make_unique<TileModel>(x, y);
    tile->MyBoardModel = &board;
    ::Read(level::Object(json), "a", tile->Active);
    if (!tile->Active) {
        ::Read(json, "i", tile->InvisibleBrick);
        return tile;
    }
    // Blocks come before the gold, which refuses most of them.
    if (auto* blocks = json.Find("b"))
        for (auto& item : level::List(*blocks)) tile->AddBlock(BlockModel::FromJsonData(&item));
    if (auto* gold = json.Find("g")) tile->SetGold(GoldModel::FromJsonData(*gold));
    if (auto* flower = json.Find("flower")) tile->SetFlower(GoldModel::FromJsonData(*flower));
    // Here, and for "noshuff" and "no_replace" below, the presence of the key decides and its
    // value is never read: "pf": false would still make a pitfall.
    if (json.Find("pf")) tile->SetPitFall(std::make_shared<PitfallModel>());
    if (auto* name = json.Find("s_t")) tile->SetSpawnerTop(SpawnerModel::FromJsonData(*name, true));
    tile->CanShuffle = !json.Find("noshuff");
    tile->CanBeReplaced = !json.Find("no_replace");
    if (auto* belt = json.Find("conv"))
        tile->SetBlockOnLayer(ConveyorModel::ConveyorModelFromJson(*belt), CONVEYOR_LAYER);
    return tile;
}

// ---------------------------------------------------------------------- Writing

namespace {
// The names of the coordinates are parameters because the lists differ: belts and colour groups
// use "X" and "Y", walking paths "x" and "y". ReadPath must be given the same pair for the same
// list.
void Write(JsonWriter& writer, const char* key, const BoardModel::Path& cells, const char* x, const char* y) {
    writer.Key(key);
    writer.BeginList();
    for (auto cell : cells) {
        writer.BeginObject();
        writer(x, cell.x);
        writer(y, cell.y);
        writer.EndObject();
    }
    writer.EndList();
}
}

// Read looks keys up by name, so their order here is free, but a key renamed or added on one side
// must follow on the other. Parts that are null or empty are mostly left out, and reading then
// keeps the board's starting value.
void BoardModel::ToJson(JsonWriter& writer) const {
    writer.BeginObject();
    writer("TileHeight", TileHeight);
    writer("TileWidth", TileWidth);
    if (Spawners.ColorRatioMap) SpawnerModel::ColorRatioMapToJson(writer, "ColorRatioMap", *Spawners.ColorRatioMap);
    if (Spawners.InitialColorRatio) {
        writer.Key("InitialColorRatio");
        level::Write(writer, *Spawners.InitialColorRatio);
    }
    writer("WeightBalanceMethod", Objectives.NewWeightBalanceMethod);
    writer("objectives", Objectives.ObjectiveWeight);
    // Cells are written without their position. ReadTiles works it out from the place in the list,
    // so _tiles has to run row by row.
    writer.Key("Tiles");
    writer.BeginList();
    bool popsicles = false;
    for (auto& tile : _tiles) {
        tile->ToJson(writer);
        popsicles |= tile->HasPopsicleLayer();
    }
    writer.EndList();
    // An empty queue is written like a missing one, so a copy can't tell the two apart.
    if (Spawners.ForcedQueue && !Spawners.ForcedQueue->empty()) writer("FQ", Spawners.ForcedQueue);
    writer("ST", Spawners.SpawnTable);
    writer("DropBlocksColumnLimit", Spawners.DropBlocksColumnLimit);
    writer("DropBlocksBoardLimit", Spawners.DropBlocksBoardLimit);
    writer("RewardLoots", Loot.RewardLoots);
    writer("PenaltyLoots", Loot.PenaltyLoots);
    // An id of -1 is left out, and reading then doesn't touch the field.
    for (auto& [key, id] : {std::pair("mbreward", Loot.RewardPoolId),
                            {"mbpenalty", Loot.PenaltyPoolId},
                            {"daloot", Loot.DualAltLootPoolId},
                            {"lgloot", Loot.LargeLootPoolId}})
        if (id != -1) writer(key, id);
    if (!Loot.LootPools.empty()) writer("LootPools", Loot.LootPools);
    // Only positions go here, since the belts themselves are written with their cells. Null
    // entries, which ReadConveyors makes for listed cells without a belt, are dropped.
    Path belts;
    for (auto& belt : Conveyors.ConveyorBelts)
        if (belt) belts.push_back(belt->BoardPos);
    Write(writer, "ConveyorBelts", belts, "X", "Y");
    writer("ConveyorLinks", Conveyors.ConveyorLinks);
    // The colon is part of the key. Read looks for it with the colon too, so changing one side
    // alone would lose the obstacles.
    writer("LargeObstacles:", LargeObstacles.OnBoard);
    if (StartingColors.RandomColorPieceGroups) {
        writer.Key("Randoms");
        writer.BeginObject();
        for (auto& [number, cells] : *StartingColors.RandomColorPieceGroups)
            if (!cells.empty()) Write(writer, number.c_str(), cells, "X", "Y");
        writer.EndObject();
    }
    writer("HippoModeMgr", HippoModeMgr);
    // Once the key is out, the manager has to write one value. Without it the next key would
    // follow directly, as the writer sets no comma after a key.
    if (Spawners.ShoeMgr) {
        writer.Key("ShoeMgr");
        Spawners.ShoeMgr->ToJson(true, &writer);
    }
    if (Spawners.WildboxMgr) {
        writer.Key("WildboxMgr");
        Spawners.WildboxMgr->ToJson(true, &writer);
    }
    if (!Walkers.CompanionPath.empty()) Write(writer, "CompanionPath", Walkers.CompanionPath, "x", "y");
    if (!Walkers.RivalPath.empty()) Write(writer, "RivalPath", Walkers.RivalPath, "x", "y");
    if (WebBuilders.MaxObstacleLayers > 0) writer("max_spr_layer", WebBuilders.MaxObstacleLayers);
    auto& carrierPath = WebBuilders.ObstacleCarrierPath;
    if (!carrierPath.empty()) Write(writer, "ObstacleCarrierPath", carrierPath, "x", "y");
    if (!Blankets.OnBoard.empty()) writer("Blankets", Blankets.OnBoard);
    if (popsicles) writer("IsPopsicleMode", true);
    writer.EndObject();
}

// The copy goes through the text of a level, so it holds only what ToJson writes and Read takes
// up; a new field needs both. Weights that are written rounded lose digits: 0.333 comes back as
// 0.33. A board whose sides FromJsonData refuses gives null.
std::shared_ptr<BoardModel> BoardModel::Copy() const {
    JsonWriter writer;
    ToJson(writer);
    return FromJsonData(Json::Parse(writer.Text(), "a copied board"));
}

// ---------------------------------------------------------------------- Reading

namespace {
// Checked before the board is built, so that a wrong number in a file can't ask for more than 256
// * 256 = 65536 cells.
constexpr int LongestSide = 256;

// Entries without both are no cells.
BoardModel::Path ReadPath(const Json& json, const char* x, const char* y) {
    // Order and duplicates are kept, and cells may lie outside the board. ReadConveyors and
    // readPath test them against the board, while colour groups take them as they are.
    BoardModel::Path cells;
    for (auto& item : level::List(json)) {
        Vector2Int cell;
        if (level::ReadCoordinate(level::Object(item), x, cell.x) && level::ReadCoordinate(item, y, cell.y))
            cells.push_back(cell);
    }
    return cells;
}
// A missing key gives null and an empty list an empty table, so both survive a copy. Blocks of any
// layer are accepted, unlike in the spawn tables.
std::shared_ptr<BlockTable> ReadTable(const Json* json) {
    if (!json) return nullptr;
    auto table = std::make_shared<BlockTable>();
    level::Append(*json, *table);
    return table;
}
}

// Surplus entries are ignored, and where the list is too short the last cells stay as the
// constructor left them.
void BoardModel::ReadTiles(const Json& json) {
    auto& items = level::List(json);
    for (std::size_t i = 0; i < std::min(items.size(), _tiles.size()); i++) {
        // On a board 9 wide, index 11 is x = 11 % 9 = 2 and y = 11 / 9 = 1.
        int x = int(i) % TileWidth, y = int(i) / TileWidth;
        auto tile = TileModel::FromJsonData(items[i], *this, x, y);
        // The starting positions are noted before SetTile, because the move there leaves tile
        // empty.
        if (tile->HasGold()) Goals.StartingGoldPositions.push_back({x, y});
        if (tile->HasWaffleLayer()) Goals.StartingWafflePositions.push_back({x, y});
        if (tile->HasCage()) Goals.StartingCagePositions.push_back({x, y});
        if (tile->HasMetalRock()) Goals.StartingMetalRockPositions.push_back({x, y});
        SetTile(x, y, std::move(tile));
    }
}

// Answers null if a side is missing or out of range, and throws a JsonError if a value has the
// wrong kind. The size comes first, as Read fills cells that the constructor has made.
std::shared_ptr<BoardModel> BoardModel::FromJsonData(const Json& json) {
    int width = 0, height = 0;
    if (!::Read(level::Object(json), "TileWidth", width) || !::Read(json, "TileHeight", height)) return nullptr;
    if (width < 1 || height < 1 || width > LongestSide || height > LongestSide) return nullptr;
    auto made = std::make_shared<BoardModel>(width, height);
    made->Read(json);
    return made;
}

namespace {
void ReadLoot(const Json& json, BoardModel& board) {
    board.Loot.RewardLoots = ReadTable(json.Find("RewardLoots"));
    board.Loot.PenaltyLoots = ReadTable(json.Find("PenaltyLoots"));
    ::Read(json, "mbreward", board.Loot.RewardPoolId);
    ::Read(json, "mbpenalty", board.Loot.PenaltyPoolId);
    ::Read(json, "daloot", board.Loot.DualAltLootPoolId);
    ::Read(json, "lgloot", board.Loot.LargeLootPoolId);
    if (auto* pools = json.Find("LootPools")) {
        // The key alone sets this, even with an empty list.
        board.Loot.HasLootPools = true;
        for (auto& pool : level::List(*pools)) board.Loot.LootPools.push_back(ReadTable(&pool));
    }
}
// Needs the cells to be in place, since the list has only positions. Positions off the board or on
// inactive cells are skipped, but an active cell without a belt adds a null entry, so users of
// ConveyorBelts must check for null.
void ReadConveyors(const Json& json, BoardModel& board) {
    if (auto* belts = json.Find("ConveyorBelts"))
        for (auto cell : ReadPath(*belts, "X", "Y"))
            if (board.GetActiveTile(cell)) {
                auto* belt = board.Conveyors.getConveyorAt(cell.x, cell.y);
                board.Conveyors.ConveyorBelts.push_back(belt ? std::static_pointer_cast<ConveyorModel>(belt->Keep())
                                                             : nullptr);
            }
    if (auto* links = json.Find("ConveyorLinks"))
        for (auto& item : level::List(*links))
            if (auto link = ConveyorLink::ConveyorLinkFromJson(level::Object(item)))
                board.Conveyors.ConveyorLinks.push_back(*link);
}
// Cells of a group begin with the same colour.
void ReadColorGroups(const Json& json, BoardModel& board) {
    auto* groups = json.Find("Randoms");
    if (!groups) return;
    for (std::size_t i = 0; i < level::Object(*groups).keys.size(); i++) {
        auto& name = groups->keys[i];
        int number = 0;
        // from_chars stops at the first character that doesn't fit, so the end is compared too:
        // "12a" would give 12 but is refused, as are "" and "+7".
        auto read = std::from_chars(name.data(), name.data() + name.size(), number);
        if (read.ec != std::errc() || read.ptr != name.data() + name.size())
            throw engine::JsonError("line " + std::to_string(groups->items[i].line) +
                                    ": a group of colours has a number, not " + name);
        // The number is turned back into text so that "07" and "7" name the same group; the later
        // of the two replaces the earlier.
        if (auto cells = ReadPath(groups->items[i], "X", "Y"); !cells.empty())
            (*board.StartingColors.RandomColorPieceGroups)[std::to_string(number)] = std::move(cells);
    }
}
}

// The cells come first: belts, path flags and blankets work on them, and SetTile would replace
// cells that were already marked. "objectives" has to come before "Blankets", which writes its
// count into it.
void BoardModel::Read(const Json& json) {
    if (auto* tiles = json.Find("Tiles")) ReadTiles(*tiles);
    if (auto* table = json.Find("ST")) {
        Spawners.SpawnTable = std::make_shared<BlockTable>();
        level::AppendPieces(*table, *Spawners.SpawnTable);
    }
    ReadLoot(json, *this);
    ReadConveyors(json, *this);
    // ToJson leaves large blocks out of the cells, so they come back from this list. Entries that
    // give no obstacle are skipped.
    if (auto* obstacles = json.Find("LargeObstacles:"))
        for (auto& item : level::List(*obstacles))
            if (auto obstacle = LargeObstacleModel::LargeObstacleFromJson(&item))
                LargeObstacles.AddLargeObstacleAt(obstacle->X(), obstacle->Y(), obstacle, false);
    ReadColorGroups(json, *this);
    if (auto* map = json.Find("ColorRatioMap")) Spawners.ColorRatioMap = SpawnerModel::ParseColorRatioJson(*map);
    auto* ratio = json.Find("InitialColorRatio");
    // Without any, SetInitialColorRatio finds some later.
    Spawners.InitialColorRatio = ratio ? level::ReadStartingColors(*ratio) : nullptr;
    if (auto* weight = json.Find("objectives")) Objectives.ObjectiveWeight = ObjectiveWeightModel::FromJson(*weight);
    ::Read(json, "WeightBalanceMethod", Objectives.NewWeightBalanceMethod);
    if (auto* queue = json.Find("FQ")) {
        Spawners.ForcedQueue = std::make_shared<BlockQueue>();
        level::AppendPieces(*queue, *Spawners.ForcedQueue);
    }
    ::Read(json, "DropBlocksColumnLimit", Spawners.DropBlocksColumnLimit);
    ::Read(json, "DropBlocksBoardLimit", Spawners.DropBlocksBoardLimit);
    if (auto* manager = json.Find("ShoeMgr")) Spawners.ShoeMgr = DropdownManager::FromJsonData(*manager);
    if (auto* manager = json.Find("WildboxMgr")) Spawners.WildboxMgr = DropdownManager::FromJsonData(*manager);
    if (auto* manager = json.Find("HippoModeMgr")) HippoModeMgr = HippoModeManager::FromJsonData(*manager);
    // Shared by the three paths, with flag naming the member of the cell to set. Only repeats in a
    // row are dropped: (1,1), (1,1), (2,1), (1,1) becomes (1,1), (2,1), (1,1), so a path may
    // return to a cell.
    auto readPath = [&](const char* key, Path& path, bool TileModel::*flag) {
        auto* cells = json.Find(key);
        if (!cells) return;
        for (auto cell : ReadPath(*cells, "x", "y"))
            // What lies beside the board is no way, and who stands on the next cell already would wait there for ever.
            if (auto* tile = path.empty() || path.back() != cell ? GetTile(cell) : nullptr) {
                path.push_back(cell);
                // The flag isn't written with the cell. It follows from the path each time a board
                // is read.
                tile->*flag = true;
            }
    };
    readPath("CompanionPath", Walkers.CompanionPath, &TileModel::IsCompanionPathTile);
    readPath("RivalPath", Walkers.RivalPath, &TileModel::IsRivalPathTile);
    ::Read(json, "max_spr_layer", WebBuilders.MaxObstacleLayers);
    readPath("ObstacleCarrierPath", WebBuilders.ObstacleCarrierPath, &TileModel::IsCarrierPathTile);
    if (auto* blankets = json.Find("Blankets")) {
        for (auto& item : level::List(*blankets)) {
            auto blanket = BlanketModel::FromJsonData(&level::Object(item));
            blanket->Init(*this);
            Blankets.OnBoard.push_back(blanket);
        }
        // The count isn't stored with the weights, so it is taken from the list here.
        if (Objectives.ObjectiveWeight) Objectives.ObjectiveWeight->NumBlankets = int(Blankets.OnBoard.size());
    }
    // Comes last, when the cells are filled. It runs whether or not the file has "IsPopsicleMode",
    // which isn't read here.
    Popsicles.PopulatePopsicles();
}
