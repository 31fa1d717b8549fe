/*
 * Builds the grid of the board, gives access to its cells and makes it ready for play. The
 * mechanics are added while the members of the class are initialised, and setupBoard later runs
 * through them in that same order. A new board gets its size first, then its tiles, then its
 * spawners. InitBoardInGame settles the colours before the mechanics see the tiles, and StartBoard
 * then begins the first fill. Questions about hints, moves and shuffles are handed on to the
 * members that answer them.
 */
#include "board/rules/board_model.h"
#include "board/level/board_util.h"
#include "board/level/level_definition.h"
#include "board/level/spawner_model.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/adjacent_builders.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/gateways.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/moving_locks.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/obstacles/vines.h"
#include "board/obstacles/web_builders.h"
#include "board/obstacles/zoom_clouds.h"
#include "board/rules/areas/areas.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/loot.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/areas/random_tiles.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/areas/starting_colors.h"
#include "board/rules/boosters/boosters.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/hints/hints.h"
#include "board/rules/pregame/pregame.h"
#include "board/rules/specials/breakers.h"
#include "board/rules/specials/combos.h"
#include "board/rules/specials/fanfare.h"
#include "board/rules/specials/rainbows.h"
#include "board/rules/specials/rockets.h"
#include "board/rules/turn/match_finder.h"
#include "board/rules/turn/shuffle.h"
#include "core/constants/sprite_names.h"

static const engine::Register<BoardModel> registered("BoardModel");

// Each mechanic is owned by the list and known by its member.
template <class T> T& BoardModel::Add() {
    // The mechanic is made while the board itself is still being built, so its constructor must
    // not use tiles or members that are declared later. The reference stays valid when the list
    // grows, since only the pointers move.
    auto mechanic = std::make_unique<T>(*this);
    auto& added = *mechanic;
    _mechanics.push_back(std::move(mechanic));
    return added;
}

BoardModel::BoardModel() : finder(std::make_unique<MatchFinder>()) {}

// The size must be set before ResetToEmptyBoard, which makes the tiles by it, and the tiles must
// be there before the top row gets its spawners. With a height of 9 those stand in row 8. Both
// colour ratios point to the same object here, so a change made inside one shows in the other.
BoardModel::BoardModel(int width, int height) : BoardModel() {
    // While a level is in play, its board stays the current one.
    if (!BoardUtil::InGameModel()) BoardUtil::SetBoardModel(*this);
    TileWidth = width;
    TileHeight = height;
    SetActiveBoardArea(0, width, 0, height);
    ResetToEmptyBoard();
    Spawners.ColorRatios = LevelDefinition::DefaultColorRatios();
    Spawners.InitialColorRatio = Spawners.ColorRatios;
    for (int x = 0; x < width; x++) GetTile(x, height - 1)->SetSpawnerTop(std::make_shared<SpawnerModel>());
}

// Stands here because the header only declares the mechanics and the finder, and their full types
// are needed to delete them. The list of mechanics is the first member and so goes last, when the
// tiles are already gone: a mechanic's destructor must not touch them.
BoardModel::~BoardModel() = default;

std::shared_ptr<BoardModel> BoardModel::CreateSimpleBoard(int n) {
    auto board = std::make_shared<BoardModel>(n, n);
    board->ForAllActiveTiles([&](TileModel& tile) {
        // Cell (0, 0) is red, (1, 0) and (0, 1) are blue, (1, 1) is red again, so direct
        // neighbours always differ.
        tile.AddBlock(std::make_shared<BlockModel>((tile.X() + tile.Y()) % 2 ? BlockColors::BLUE : BlockColors::RED,
                                                   BlockTypes::MATCH));
    });
    board->Spawners.CreateDefaultSpawners();
    // A new board starts in REDUCING, and no fill is run here that would bring it to rest.
    board->SetMyState(BoardState::AWAITING_MOVE);
    return board;
}

// Drops the old tiles, so pointers to them are invalid afterwards.
void BoardModel::ResetToEmptyBoard() {
    _tiles.clear();
    Cells.SetSize(TileWidth, TileHeight);
    for (int y = 0; y < TileHeight; y++)
        for (int x = 0; x < TileWidth; x++) SetTile(x, y, std::make_unique<TileModel>(x, y));
}

void BoardModel::SetTile(int x, int y, std::unique_ptr<TileModel> tile) {
    // The tile has to know its board before it tells about itself.
    tile->MyBoardModel = this;
    // Brings the list to full length on the first call and changes nothing later. Places that
    // aren't set yet are null, and TileAt doesn't check for that, so fill the whole grid before
    // going over it.
    _tiles.resize(std::size_t(TileWidth * TileHeight));
    tile->Tell();
    // Once true it stays true here, even if the tile is replaced by one without such a block. It
    // has to be read before the next line moves the tile away.
    Collectibles.ExpectsPets |= tile->HasDropBlock();
    // On a board 9 wide, cell (3, 2) lies at 2 * 9 + 3 = 21. A tile that was there before is
    // deleted.
    _tiles[std::size_t(y * TileWidth + x)] = std::move(tile);
}

void BoardModel::InitAfterJsonParse() {
    auto& colors = Spawners.ColorRatioMap;
    // Only a table that is there but empty gets an entry, which holds from move 0 on. A null table
    // stays null.
    if (colors && colors->Empty()) (*colors)["0"] = Spawners.InitialColorRatio;
    Spawners.UpdateDefaultSpawners();
}

void BoardModel::InitBoardInGame() {
    Spawners.SetInitialColorRatio();
    Spawners.FixSpecialDropSpawners();
    // Comes after the two calls above, so that the default spawners are handed the settled values,
    // and before the mechanics are set up.
    Spawners.UpdateDefaultSpawners();
    setupBoard();
    GodModeCheat = false;
}

void BoardModel::setupBoard() {
    // Every mechanic is set up before the first tile is shown to any. Then each tile goes to all
    // of them in turn, so while taking up a tile a mechanic can't count on another having seen the
    // whole board.
    for (auto& mechanic : _mechanics) mechanic->SetUp();
    ForAllTiles([this](TileModel& tile) {
        for (auto& mechanic : _mechanics) mechanic->TakeUp(tile);
    });
}

void BoardModel::StartBoard() { StartSwapBalance(); }

void BoardModel::RegisterForEvents() {
    // Goes by the list as it stands at the call, so spawners that join it later need another call.
    for (auto& spawner : Spawners.SpawnersOnBoard)
        // Each set-up lists it again.
        if (spawner) spawner->TimedBlockSpawnedEvent.RegisterOnce(&TimedBlocks, &TimedBlocks::OnTimedBlockSpawned);
}
void BoardModel::UnregisterForEvents() {
    for (auto& spawner : Spawners.SpawnersOnBoard)
        if (spawner) spawner->TimedBlockSpawnedEvent.UnRegister(&TimedBlocks, &TimedBlocks::OnTimedBlockSpawned);
}

BlockModel* BoardModel::GetSwappableBlock(int x, int y) const {
    auto* tile = GetTile(x, y);
    return tile ? tile->SwappableBlock() : nullptr;
}
BlockModel* BoardModel::GetActiveSwappableBlock(int x, int y) const {
    auto* tile = GetActiveTile(x, y);
    return tile && !tile->GetBlanket() ? tile->SwappableBlock() : nullptr;
}
void BoardModel::AddBlockAt(int x, int y, BlockPtr block) {
    // Outside the part that is played, or on a tile that isn't active, the block is silently let
    // go.
    if (auto* tile = GetActiveTile(x, y); tile && tile->Active) tile->AddBlock(std::move(block));
}
void BoardModel::forTilesInRange(int x1, int y1, int x2, int y2, const std::function<void(TileModel&)>& op) {
    if (!IsActiveRange(x1, y1) || !IsActiveRange(x2, y2)) return;
    // The second corner is exclusive: from (2, 2) to (4, 4) four cells are visited.
    for (int x = x1; x < x2; x++)
        for (int y = y1; y < y2; y++) op(*GetTile(x, y));
}

void BoardModel::FillBoardWithAnyMatchObjects() {
    // Goes over the whole board, but AddBlockAt keeps blocks only on active tiles of the window.
    ForAllTiles([&](TileModel& tile) { AddBlockAt(tile.X(), tile.Y(), NewBlock(SpriteNames::ANY)); });
}

// ---------------------------------------------------------------------- As text

void BoardModel::PrintBoard() const {
    ForAllActiveTiles([](TileModel& tile) { tile.PrintTile(); });
}
void BoardModel::PrintActiveBoardSimple() const { Log::Info(this, ActiveBoardText()); }
std::string BoardModel::ActiveBoardText() const {
    std::string border;
    for (int x = ActiveMinX; x < ActiveMaxX; x++) border += " ---";
    border += " \n";
    std::string text = border;
    // Rows count from the bottom, so the highest is written first. A border opens the text and
    // another follows each row.
    for (int y = ActiveMaxY - 1; y >= ActiveMinY; y--) {
        for (int x = ActiveMinX; x < ActiveMaxX; x++) text += "|" + GetTile(x, y)->SimpleTileString();
        text += "|\n" + border;
    }
    return text;
}

// ---------------------------------------------------------------------- What others call on the board

BoardModel::HintState BoardModel::CurrentHintState() const { return Hints.CurrentHintState(); }
Hint* BoardModel::ActiveHint() const { return Hints.ActiveHint(); }
void BoardModel::OverrideHintSystem(std::shared_ptr<Hint> hint, float showDelay) {
    Hints.OverrideHintSystem(std::move(hint), showDelay);
}
void BoardModel::DisableHintSystem() { Hints.DisableHintSystem(); }
void BoardModel::RollHint() { Hints.RollHint(); }
void BoardModel::EnableHintSystem() { Hints.EnableHintSystem(); }
// StartingColors asks this and MatchExists after each round of colouring, while the blankets are
// off.
bool BoardModel::HasValidMove() { return Shuffler.HasValidMove(); }
bool BoardModel::MatchExists() { return Shuffler.MatchExists(); }
bool BoardModel::IsValidSwap(int x1, int y1, int x2, int y2) { return Shuffler.IsValidSwap(x1, y1, x2, y2); }
void BoardModel::Shuffle() { Shuffler.Shuffle(); }
int BoardModel::PathStepsRemaining() const { return Walkers.PathStepsRemaining(); }
