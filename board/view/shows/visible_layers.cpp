// Parts of the board fade so that others can be seen: kind by kind for the makers of levels, and around the area in play.
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/web_builders.h"
#include "board/view/board_view.h"
#include "board/view/obstacles/blanket_view.h"
#include "board/view/obstacles/gold_view.h"
#include "board/view/obstacles/marker_views.h"
#include "board/view/tile_view.h"
#include "core/constants/object_names.h"
#include "core/util/objects.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"

static constexpr float Faint = 0.1f;

void BoardView::ToggleVisibleLayers(bool up) {
    // Stays between 0 and 9, so further steps at either end change nothing.
    _visibleLayerIndex = std::clamp(_visibleLayerIndex + (up ? 1 : -1), 0, 9);
    UpdateVisibleLayers();
}

void BoardView::UpdateVisibleLayers() {
    using enum SpawnerModel::SpawnerLocation;
    // A kind is faint from its own step onwards. At index 3 the containers and stationary pieces
    // are faint, while the swappable ones, at step 4, are still full.
    auto at = [this](int step) { return _visibleLayerIndex >= step ? Faint : 1; };
    for (auto& blanket : _blankets)
        if (blanket) blanket->Object().SetActive(_visibleLayerIndex < 1);
    SetAlphaOnLayers({TileModel::CONTAINER_LAYER}, at(2));
    SetAlphaOnLayers({TileModel::STATIONARY_LAYER}, at(3));
    SetAlphaOnLayers({TileModel::SWAP_LAYER}, at(4));
    // The numbers of their groups stand on the cells.
    ForAllTiles(
        [alpha = at(4)](TileView& tile) {
            // Only the direct children of the tile are looked at here. Labels inside the pieces
            // are faded by SetAlphaOnLayers.
            for (auto& child : tile.Object().Children())
                if (child->Tag() == GameConst::TAG_NUMBER_TEXT) child->Find<engine::Label>()->SetAlpha(alpha);
        },
        false);
    // One step after the swappable pieces, so at index 4 the hider itself is faint and its
    // contents are set to full.
    SetAlphaOnBlockHiderContents(at(5));
    SetAlphaOnLayers({TileModel::ICE_LAYER, TileModel::WAFFLE_LAYER}, at(6));
    if (_visibleLayerIndex < 7)
        IsolateSpawnersByLocation({TOP, BOTTOM, LEFT, RIGHT});
    else
        IsolateSpawnersByLocation({TOP});
}

void BoardView::SetAlphaOnLayers(const std::vector<int>& layers, float alpha) {
    auto fade = [&](TileView& tile) {
        for (int layer : layers) {
            // Gold is shown or hidden, not faded: any alpha other than exactly 1 switches it off.
            // This comes before the test for a view, so gold on a cell without a stationary block
            // is handled too.
            if (layer == TileModel::STATIONARY_LAYER && tile.MyGold) tile.MyGold->Object().SetActive(alpha == 1);
            auto view = tile.GetBlockForLayer(layer);
            if (!view) continue;
            view->SetAlpha(alpha);
            // The moves that are left until something happens.
            for (auto& text : view->Object().FindAllBelow<engine::Label>()) text->SetAlpha(alpha);
        }
    };
    ForAllTiles(fade, false);
}

void BoardView::SetAlphaOnBlockHiderContents(float alpha) {
    auto fade = [alpha](TileView& tile) {
        auto piece = tile.GetSwappableBlock();
        // The cell may be empty and a view may have no model, so both are tested before the type
        // is read.
        if (!piece || !piece->Model() || piece->Model()->Type() != BlockTypes::BLOCK_HIDER) return;
        auto hidden = CGUtil::FindChildRecursive(&piece->Object(), "hidden_block");
        if (auto sprite = hidden ? hidden->Find<engine::Sprite>() : nullptr) sprite->SetAlpha(alpha);
    };
    ForAllTiles(fade, false);
}

void BoardView::IsolateSpawnersByLocation(const std::vector<SpawnerModel::SpawnerLocation>& locations) {
    bool isShown = std::ranges::find(locations, SpawnerModel::SpawnerLocation::TOP) != locations.end();
    ForAllTiles(
        [isShown](TileView& tile) {
            if (tile.SpawnerTop) tile.SpawnerTop->Object().SetActive(isShown);
        },
        false);
}

void BoardView::ShowBlocksAndTiles(bool hideInactive, bool hideTiles, float alpha) {
    for (auto& tile : _tiles) {
        if (!tile) continue;
        // Without hideInactive every tile is made active, and hideTiles and alpha play no part.
        // With it, they apply to the tiles outside the active area.
        if (!hideInactive || IsActiveTile(tile->X(), tile->Y()))
            tile->SetActive(true);
        else
            tile->SetInactive(hideTiles, alpha, true);
    }
}

// ---------------------------------------------------------------------- Ways and spawners

static Ref<SceneObject> MarkTile(TileView& tile, std::string_view name) {
    auto* manager = GameResourceManager::instance();
    auto marker = manager ? manager->SpawnGameObject(name) : nullptr;
    // The marker keeps its own local values, so it sits on the tile with the offset and scale it
    // was made with. The result is null if there is no manager or nothing was spawned.
    if (marker) marker->SetParent(&tile.Object(), Keep::LocalValues);
    return marker;
}

void BoardView::DrawHippoSpawners() {
    if (!_board || !_board->HippoModeMgr) return;
    for (auto& animals : _board->HippoModeMgr->AnimalManagers) {
        // The count starts again for each group of animals.
        int number = 0;
        for (auto& spawner : animals.AnimalSpawns) {
            // Counted before the tile is looked up, so a spawner without a cell still uses up its
            // number and the third one is always 3.
            number++;
            auto tile = GetTile(spawner.Origin.x, spawner.Origin.y, true);
            auto marker = tile ? MarkTile(*tile, HippoModeSpawner::GetSpriteName(spawner)) : nullptr;
            auto label = marker ? marker->FindBelow<engine::Label>() : nullptr;
            // A marker without a label stays on the tile, just without a number.
            if (!label) continue;
            // Without numbering the text is cleared, so that nothing written on the marker
            // beforehand shows.
            label->SetText(animals.NumberedSpawnerMode ? std::to_string(number) : "");
            // The label joins the sorting layer of the marker's sprite, so that the two are sorted
            // together against the rest of the board.
            if (auto sprite = marker->FindBelow<engine::Sprite>()) label->SetSortingLayer(sprite->SortingLayer());
        }
    }
}

void BoardView::DrawObstacleCarrierPath() {
    // The path is a help for building levels and is not drawn in normal play.
    if (!_board || !IBoardGame::Get().IsLevelEditorActive()) return;
    for (auto cell : _board->WebBuilders.ObstacleCarrierPath)
        if (auto tile = GetTile(cell.x, cell.y, true)) MarkTile(*tile, "carrier_tile");
}
