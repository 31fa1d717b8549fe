/*
 * Shows the working level through the game's own BoardView and keeps it in step with edits.
 * UpdateBoardView throws the old view away and builds another from Editing->Board(), while Show
 * refreshes single cells and turns to UpdateBoardView when there is no view yet. Both then bring
 * the group numbers and the holes of the QvGrid up to date. The helpers look cells up in
 * _boardView, so its tiles must be set up before they run.
 */
#include "tools/editors/level/board_display.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/starting_colors.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/block_pictures.h"
#include "board/view/tile_view.h"
#include "core/constants/object_names.h"
#include "core/log/assert.h"
#include "engine/input/picks.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"
#include "tools/editors/level/editor_camera.h"
#include "tools/editors/level/level_editing.h"

void BoardDisplay::UpdateBoardView() {
    int visibleLayers = 0;
    if (_boardObject && _boardView) {
        // Read before the old board goes, so that the new view can be put back on the same layer
        // at the end. Without an old view it stays 0.
        visibleLayers = _boardView->GetVisibleLayerIndex();
        _boardView->OnCleanUpBoard();
        engine::Destroy(_boardObject);
    }
    auto& board = Editing->Board();
    _boardObject = SceneObject::Make("Board");
    if (!_boardObject) return;
    _boardObject->SetLayer(engine::Layers->Object("Board"));
    _boardView = _boardObject->Add<BoardView>();
    // The flag is kept in the level definition, so it has to be copied before the view is
    // initialised from the board.
    board.IsInfinitePath = Editing->LevelDef->InfinitePath;
    _boardView->InitFromBoardModel(board);
    _boardView->SetupTiles();
    _boardView->PopulateBoard();
    _boardView->DrawObstacleCarrierPath();
    _boardView->DrawHippoSpawners();
    // A board of 9 by 9 stands at (-4, -2), which puts its middle at x = 0 and y = 2.
    _boardObject->SetLocalPosition(QvGrid::PlaceFor(board.TileWidth, board.TileHeight));
    ShowNumbers(nullptr);
    ShowWalkers();
    if (auto cells = engine::FindComponent<QvGrid>()) {
        cells->InitFromHeightWidth(board.TileHeight, board.TileWidth);
        cells->ShowHolesOf(board);
    }
    _boardView->SetBoardTintForMode();
    _boardView->SetVisibleLayerIndex(visibleLayers);
    _boardView->UpdateVisibleLayers();
}

void BoardDisplay::Show(const TileEdits::Redraw& redraw) {
    if (redraw.All || !_boardView) return UpdateBoardView();
    for (auto cell : redraw.Cells) _boardView->RefreshTile(cell);
    ShowNumbers(&redraw.Cells);
    if (auto cells = engine::FindComponent<QvGrid>()) cells->ShowHolesOf(Editing->Board());
    _boardView->UpdateVisibleLayers();
}

TileModel* BoardDisplay::CellAt(Vector2 screenPoint) const {
    auto eye = engine::FindObject(GameConst::EDITOR_CAMERA);
    auto camera = eye ? eye->Find<engine::Camera>() : nullptr;
    if (!camera || !_boardView) return nullptr;
    Vector3 point = camera->ScreenToWorld({screenPoint.x, screenPoint.y, 1});
    // A tile answers at once. A block is traced to the tile at its own coordinates, and when there
    // is none the search goes on with the next collider.
    for (auto& hit : engine::CollidersAt(point.XY())) {
        if (hit->Object().Tag() == "tile") return hit->Object().Find<TileView>()->MyTileModel();
        auto block = hit->Object().Tag() == "block" ? hit->Object().Find<BlockView>() : nullptr;
        auto tile = block ? _boardView->GetTile(block->X(), block->Y(), true) : nullptr;
        if (tile) return tile->MyTileModel();
    }
    return nullptr;
}

// They come to the board itself only when it is played.
void BoardDisplay::ShowWalkers() const {
    auto& walkers = Editing->Board().Walkers;
    for (auto [path, name] : {std::pair(&walkers.CompanionPath, "companion"), {&walkers.RivalPath, "rival"}}) {
        // A walker stands on the first cell of its path. An empty path, or a start without a tile,
        // shows none.
        auto tile = path->empty() ? nullptr : _boardView->GetTile(path->front().x, path->front().y, true);
        if (!tile) continue;
        auto walker = tile->Object().AddChild(name)->Add<engine::Sprite>();
        walker->SetImage(LevelEditorUtil::GetSpriteForBlockType(name));
        walker->SetSortingLayer("Foreground");
    }
}

// ---------------------------------------------------------------------- The numbers of groups

void BoardDisplay::addNumberText(int number, Vector2Int cell) const {
    auto tile = _boardView->GetTile(cell.x, cell.y, true);
    auto* manager = GameResourceManager::instance();
    if (!tile || !manager) return;
    auto text = manager->SpawnGameObject("groupNumber");
    auto label = text ? text->FindBelow<engine::Label>() : nullptr;
    Assert::That(bool(label), "The template groupNumber has no text");
    if (!label) return;
    // The number is drawn one step above the piece on its cell: the swappable one if there is one,
    // else the one on the stationary layer.
    auto piece = tile->GetSwappableBlock();
    if (!piece) piece = tile->GetBlockForLayer(TileModel::STATIONARY_LAYER);
    auto sprite = piece ? piece->Object().FindBelow<engine::Sprite>() : nullptr;
    label->SetText(std::to_string(number));
    label->SetSortingLayer(sprite ? sprite->SortingLayer() : "Foreground");
    label->SetSortingOrder(sprite ? sprite->SortingOrder() + 1 : 1);
    // ShowNumbers finds the old numbers of a cell by this tag.
    text->SetTag(GameConst::TAG_NUMBER_TEXT);
    text->SetParent(&tile->Object(), Keep::LocalValues);
    text->SetLocalPosition({0.25f, -0.25f, 0});
}

// Of all groups, or only on some cells, where the old ones go.
void BoardDisplay::ShowNumbers(const std::vector<Vector2Int>* only) const {
    auto* manager = GameResourceManager::instance();
    auto& groups = Editing->Board().StartingColors.RandomColorPieceGroups;
    if (!manager || !groups) return;
    // Null comes from UpdateBoardView, whose new tiles have no old numbers to take away.
    if (only)
        for (auto cell : *only)
            if (auto tile = _boardView->GetTile(cell.x, cell.y, true))
                for (auto& child : tile->Object().Children())
                    if (child->Tag() == GameConst::TAG_NUMBER_TEXT)
                        manager->GamePiecePool->Despawn(child, &manager->Object());
    // The name of a group has to begin with its number, as std::stoi throws otherwise.
    for (auto& [name, cells] : *groups)
        for (auto cell : cells)
            if (!only || std::ranges::find(*only, cell) != only->end()) addNumberText(std::stoi(name), cell);
}
