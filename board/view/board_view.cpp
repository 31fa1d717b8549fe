/*
 * Builds the views of one board and hands out its cells. InitFromBoardModel ties the shows to the
 * model and sizes the grid, SetupTiles makes the cells' views, and PopulateBoard fills them with
 * pieces. The calls have to come in that order, since each works on what the one before has
 * stored. Lookups by cell go through GetTile, which tells the whole grid from the part in play.
 */
#include "board/view/board_view.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/blankets.h"
#include "board/view/board_scene.h"
#include "board/view/board_startup_manager.h"
#include "board/view/obstacles/basket_and_amulet.h"
#include "board/view/obstacles/blanket_view.h"
#include "board/view/obstacles/rock_view.h"
#include "board/view/shows/animal_flights.h"
#include "board/view/shows/belt_moves.h"
#include "board/view/shows/break_extras.h"
#include "board/view/shows/cloud_show.h"
#include "board/view/shows/companion_path.h"
#include "board/view/shows/falling_pieces.h"
#include "board/view/shows/hints_and_shuffles.h"
#include "board/view/shows/level_tutorial.h"
#include "board/view/shows/loot_flights.h"
#include "board/view/shows/nice_spawns.h"
#include "board/view/shows/obstacle_moves.h"
#include "board/view/shows/rainbow_animations.h"
#include "board/view/shows/special_animations.h"
#include "board/view/shows/turn_animations.h"
#include "board/view/tile_view.h"
#include "engine/render/renderer.h"
#include "ui/tutorials.h"

static const Register<BoardView> registered("BoardView");

// ---------------------------------------------------------------------- Its shows

// Each is owned by the list. Those that others begin are known by their members, too.
template <class T> T& BoardView::Add() {
    auto show = std::make_unique<T>(*this);
    // Stays good while the list grows: the vector moves only its pointers, and the show keeps its
    // place on the heap.
    auto& added = *show;
    _shows.push_back(std::move(show));
    return added;
}

// The members' own initialisers have filled the first places of _shows by now, and Begin and End
// go through the list in that order. Those earlier shows were made before _board and _tiles
// existed, so their constructors must not ask the view for cells.
BoardView::BoardView() {
    Add<BeltMoves>();
    Add<BreakExtras>();
    Add<FallingPieces>();
    Add<LootFlights>();
    Add<ObstacleMoves>();
    Add<RainbowAnimations>();
    Add<SpecialAnimations>();
    for (auto* more = ShowMaker::First; more; more = more->Next) _shows.push_back(more->Make(*this));
}
// Stands here because the header only declares BoardShow, and the list needs the whole type to
// delete its shows.
BoardView::~BoardView() = default;

// ---------------------------------------------------------------------- Its board

void BoardView::InitFromBoardModel(BoardModel& board) {
    _board = board;
    // The grid still has no size at this point, so a show's Begin finds no cells through GetTile
    // and has to work from the board it is given.
    for (auto& show : _shows) show->Begin(board);
    Object().SetName("Board");
    BoardScene::SetGameBoard(&Object());
    _width = board.TileWidth;
    _height = board.TileHeight;
    _tiles.resize(std::size_t(_width * _height));
    Falls.MovingBlockCount = 0;
    InitBlankets();
}

void BoardView::OnDestroyed() {
    auto tutorials = Tutorials::instance();
    // Leaves only if the tutorials still hold this very board. One that has already moved on to
    // another board is not disturbed.
    if (_board && tutorials && tutorials->MyBoardModel == _board) tutorials->LeaveBoard();
    for (auto& show : _shows) show->End();
}

// ---------------------------------------------------------------------- Its views

void BoardView::SetupTiles() {
    for (int y = 0; y < _height; y++)
        for (int x = 0; x < _width; x++) {
            auto tile = Object().AddChild("tile")->Add<TileView>();
            tile->InitFromTileModel(*_board->GetTile(x, y), this);
            // Row by row: on a board 9 wide, cell (2, 3) lies at 3 * 9 + 2 = 29. GetTile and
            // IsValidTile count the same way.
            _tiles[std::size_t(y * _width + x)] = tile;
        }
    DrawBorders();
    ShowExits();
}

void BoardView::PopulateBoard() {
    for (auto& tile : _tiles)
        if (tile) tile->UpdateTileWithBlocks();
    // Moss joins with what its neighbours show.
    for (auto& tile : _tiles)
        if (auto* moss =
                tile ? dynamic_cast<RockView*>(tile->GetBlockForLayer(TileModel::STATIONARY_LAYER).Get()) : nullptr)
            moss->SetSpriteForGoop(false);
    CompanionPath.UpdateCompanionTiles();
    // Set before the start advances, because the next step's action runs inside that call and may
    // ask IsPopulated. When the board is filled again later in the level, the state is another one
    // and nothing advances.
    _isPopulated = true;
    if (BoardStartupManager::GetState() == BoardStartupState::LOAD_AND_POPULATE) BoardStartupManager::AdvanceState();
}

void BoardView::OnCleanUpBoard() {
    for (auto& tile : _tiles)
        if (tile) tile->CleanUp();
}

void BoardView::InitBlankets() {
    for (auto& blanket : _board->Blankets.OnBoard) {
        auto view = engine::Instantiate("Prefabs/blanket", &Object());
        // A prefab that can't be made is left out, so _blankets can be shorter than the model's
        // list and must not be matched with it by index.
        if (!view) continue;
        _blankets.push_back(view->Find<BlanketView>());
        _blankets.back()->InitFromBlanketModel(blanket);
    }
}

// ---------------------------------------------------------------------- Its cells

Ref<TileView> BoardView::GetTile(int x, int y, bool isValid) const {
    bool isThere = isValid ? IsValidTile(x, y) : IsActiveTile(x, y);
    return isThere ? _tiles[std::size_t(y * _width + x)] : nullptr;
}
Ref<TileView> BoardView::GetTile(const TileModel* cell) const {
    return cell ? GetTile(cell->X(), cell->Y(), false) : nullptr;
}
// The range is tested first, which keeps the index inside the list.
bool BoardView::IsValidTile(int x, int y) const { return InTileRange(x, y) && _tiles[std::size_t(y * _width + x)]; }
bool BoardView::IsActiveTile(int x, int y) const { return _board && _board->IsActiveRange(x, y) && IsValidTile(x, y); }

Ref<TileView> BoardView::GetBottomRightTile() const {
    if (!_board) return {};
    // ActiveMaxX is one past the last column: with a range from 0 to 9 the search begins at column
    // 8 and goes left until a cell has a view.
    for (int x = _board->ActiveMaxX - 1; x >= _board->ActiveMinX; x--)
        if (auto tile = GetTile(x, _board->ActiveMinY, false)) return tile;
    return {};
}

void BoardView::ForAllTiles(const TileOp& op, bool isValid) const {
    for (int x = 0; x < _width; x++)
        for (int y = 0; y < _height; y++)
            if (auto tile = GetTile(x, y, isValid)) op(*tile);
}

bool BoardView::FindFlightStart(const BlockModel& block, Vector3& place, int& order) const {
    // Looks through the whole grid. The model is compared as well, since the cell may hold the
    // basket of another block. When the answer is false, place and order stay as they were.
    auto tile = GetTile(block.X(), block.Y(), true);
    // One that is hit for the last time has left its cell, but its last fruit are still to fly.
    auto basket = tile ? tile->Object().FindInChildren<FruitBasketView>() : nullptr;
    if (!basket || basket->Model().get() != &block || basket->GetCurrentLayer() < 1) return false;
    place = basket->GetCurrentPetalPosition();
    place.z = 0;
    order = basket->GetCurrentPetalSortingOrder();
    return true;
}

void BoardView::UpdateTileMaterials() {
    auto* manager = GameResourceManager::instance();
    if (!manager) return;
    // Walks the list itself, so cells outside the part in play change too.
    for (auto& tile : _tiles) {
        if (!tile) continue;
        if (auto& ground = tile->MySpriteRenderer()) ground->SetSharedMaterial(manager->TileMaterial);
        if (auto piece = tile->GetSwappableBlock()) piece->UpdateMaterial(false);
    }
}

void BoardView::ToggleMatchProbability() {
    _showMatchProbability = !_showMatchProbability;
    ForAllTiles([this](TileView& tile) { tile.ToggleMatchProbability(_showMatchProbability); }, false);
}

Vector3 BoardView::BoardTransform(Vector3 place) {
    // Being static, it goes by the board that BoardScene holds, which InitFromBoardModel sets.
    auto board = BoardScene::GameBoard();
    return board ? board->ToWorld(place) : Vector3();
}
