/*
 * Draws the ways of the companion and its rival on the cells, plants a flag at their ends, and
 * points the player to what matters. The markers that DrawCompanionPath leaves in the tiles are
 * what HighlightPath later lights up, and the flag that it plants is what AnimateCheckeredFlag
 * moves, so the drawing comes before both. DoShoeAndPathHighlights is a step of the level's start
 * and hands on to BoardStartupManager on each of its branches. HighlightGoal stands apart and
 * searches the tiles afresh on each call.
 */
#include "board/view/shows/companion_path.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_levels.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/hiders.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/board_scene.h"
#include "board/view/board_startup_manager.h"
#include "board/view/board_view.h"
#include "board/view/level_menu.h"
#include "board/view/obstacles/gold_view.h"
#include "board/view/tile_view.h"
#include "effects/particle_manager.h"
#include "services/sound_manager.h"

// ---------------------------------------------------------------------- The ways

void CompanionPath::UpdateCompanionTiles() {
    DrawCompanionPath(_board->Walkers.CompanionPath);
    // The rival's way comes second, so where both ways end in a flag, the remembered one is the
    // rival's.
    DrawCompanionPath(_board->Walkers.RivalPath);
}

namespace {
// By where a cell's neighbours lie, in the order in which the pictures name them.
struct Side {
    Vector2Int step;
    std::string_view name;
};
constexpr Side sides[] = {{{-1, 0}, "left"}, {{1, 0}, "right"}, {{0, 1}, "top"}, {{0, -1}, "bottom"}};

// Builds the picture's name from the sides on which the cell before and the cell after lie. For
// the path (2,3), (3,3), (3,4) the names are "way_right_end", "way_left_top" and "way_bottom_end".
// Both ends of a way thus get "_end"; "_start" is left for a cell that touches neither neighbour,
// such as a way of one cell. The order of the sides array is part of the names and can't change
// without the pictures.
std::string NameOfWay(const BoardModel::Path& path, std::size_t at) {
    std::string name = "way";
    int joined = 0;
    for (auto& side : sides) {
        auto isThere = [&](std::size_t other) { return other < path.size() && path[other] - path[at] == side.step; };
        // Before the first cell there is none: the number runs over.
        if (!isThere(at - 1) && !isThere(at + 1)) continue;
        name += "_" + std::string(side.name);
        joined++;
    }
    if (joined == 0) return name + "_start";
    return joined == 1 ? name + "_end" : name;
}
}

void CompanionPath::DrawCompanionPath(const BoardModel::Path& path) {
    auto* manager = GameResourceManager::instance();
    if (!manager) return;
    for (std::size_t i = 0; i < path.size(); i++) {
        auto tile = GetTile(path[i].x, path[i].y, true);
        auto* cell = tile ? tile->MyTileModel() : nullptr;
        // The cell's own flags choose the look, not the path being drawn: a cell that has both
        // flags gets the companion's marker.
        if (!cell || (!cell->IsCompanionPathTile && !cell->IsRivalPathTile)) continue;
        bool isCompanions = cell->IsCompanionPathTile;
        auto made = manager->SpawnGameObject(isCompanions ? "companion_tile" : "rival_tile");
        if (!made) continue;
        made->SetParent(&tile->Object(), Keep::LocalValues);
        // The old marker goes only when a new one has been spawned, so drawing again neither
        // stacks markers nor leaves a gap if the spawn fails.
        if (tile->CompanionTile) tile->CompanionTile->DespawnBlock();
        auto marker = made->Find<SpriteObject>();
        tile->CompanionTile = marker;
        if (marker) marker->SetSprite(manager->LoadSprite((isCompanions ? "dirt_" : "grass_") + NameOfWay(path, i)));
        if (i + 1 == path.size()) PlantCheckeredFlag(*tile);
    }
}

// It may stand there from the last time that the board was shown.
void CompanionPath::PlantCheckeredFlag(TileView& tile) {
    // Found by name under the tile, so a second drawing uses the same flag again instead of adding
    // another.
    auto flag = tile.Object().Child("CheckeredFlag(Clone)");
    if (!flag) flag = engine::Instantiate("Prefabs/CheckeredFlag", &tile.Object());
    if (!flag) return;
    flag->SetLocalPosition({0, 0, BoardScene::GetSpriteLayerOffset("GamePieceUnder")});
    _checkeredFlagGO = flag;
    _checkeredFlagTileView = tile;
}

void CompanionPath::BringWalkers() {
    auto& walkers = _board->Walkers;
    for (auto* way : {&walkers.CurrentPathForFocalPoint, &walkers.CurrentRivalPathForFocalPoint}) {
        auto start = way->empty() ? nullptr : GetTile(way->front().x, way->front().y, true);
        // A walker that already stands at the start is left alone, which makes a repeated call
        // harmless to it. An empty way has no start and ends here too, so back() below has a cell
        // to read.
        if (!start || start->GetCompanionBlock()) continue;
        start->UpdateTileForLayer(TileModel::COMPANION_LAYER);
        start->UpdateTileWithSwappableBlock();
        if (auto end = GetTile(way->back().x, way->back().y, true)) end->UpdateTileWithSwappableBlock();
    }
}

// It leaps up to the player, hangs there, and comes down with a bump.
void CompanionPath::AnimateCheckeredFlag() {
    if (!_checkeredFlagGO || !_checkeredFlagTileView) return;
    auto flag = _checkeredFlagGO;
    Ref<SceneObject> cell = _checkeredFlagTileView->Object();
    Vector3 stand = flag->LocalPosition();
    constexpr Vector3 ahead(0, 0, -10);
    // The flag is a child of the cell, so the whole cell comes forward for the leap. It goes back
    // by the same offset, not to a stored position, so a move made by others meanwhile isn't lost.
    cell->SetLocalPosition(cell->LocalPosition() + ahead);
    engine::MoveLocal(flag, stand + Vector3(-0.8f, 1.5f, 0), 0.45f).With(Ease::OutExpo);
    engine::Scale(flag, 1.8f, 0.45f).With(Ease::OutSine).Then(flag, [=] {
        // It hangs for 0.2 seconds after a rise of 0.45 and falls for 0.4, so it lands 1.05
        // seconds after the start. Both tweens share delay and length; the one for the scale
        // carries the next step and has to end with the move.
        engine::MoveLocal(flag, stand, 0.4f).Delay(0.2f).With(Ease::InExpo);
        engine::Scale(flag, 1, 0.4f).Delay(0.2f).With(Ease::InSine).Then(flag, [=] {
            cell->SetLocalPosition(cell->LocalPosition() - ahead);
            engine::Scale(flag, 0.9f, 0.2f).With(Ease::OutExpo).Then(flag, [flag] { engine::Scale(flag, 1, 0.1f); });
        });
    });
}

// ---------------------------------------------------------------------- While a level begins

void CompanionPath::DoShoeAndPathHighlights() {
    constexpr float step = 0.2f, first = 0.75f, repeat = 20;
    auto level = GameManager->CurrentLevel;
    if (!_board || !level) return BoardStartupManager::AdvanceState();
    // Without the companion, or on a level played before, the start isn't held up. Otherwise it
    // goes on after 0.25 + 1 seconds.
    if (!_board->Walkers.CompanionModeActive || PlayerState::HasPlayedLevel(level->Name())) {
        HighlightPath(step, first, repeat);
        return BoardStartupManager::AdvanceState();
    }
    After(0.25f, [this] {
        SoundManager::PlaySFX("highlight_tokens");
        HighlightBlocks(BlockTypes::SHOE);
        HighlightPath(step, first, repeat);
        After(1, [] { BoardStartupManager::AdvanceState(); });
    });
}

void CompanionPath::HighlightBlocks(BlockTypes type) {
    View.ForAllTiles(
        [type](TileView& tile) {
            auto piece = tile.GetSwappableBlock();
            if (piece && piece->Model() && piece->Model()->Type() == type) piece->Highlight(0, false);
        },
        false);
}

// Sends a wave of light along the way: with a first delay of 0.75 and a step of 0.2, the fifth
// cell lights up at 1.55 seconds. It then calls itself again after repeatDelay, counted from the
// start of the wave, until the board is gone or the way is empty. Each call from elsewhere starts
// a chain of its own beside it.
void CompanionPath::HighlightPath(float incrementDelay, float initialDelay, float repeatDelay) {
    if (!_board || _board->Walkers.CompanionPath.empty()) return;
    float delay = initialDelay;
    for (auto cell : _board->Walkers.CompanionPath) {
        // What lies beyond the area in play is covered.
        auto tile = GetTile(cell.x, cell.y, false);
        if (tile && tile->CompanionTile)
            After(delay, [path = tile->CompanionTile] {
                if (path) ParticleManager::Play(EffectId::PathHighlightEffect, path->Object().Position());
            });
        // Cells without a marker use up their step as well, so the wave keeps its pace across
        // gaps.
        delay += incrementDelay;
    }
    After(repeatDelay, [=, this] { HighlightPath(incrementDelay, initialDelay, repeatDelay); });
}

bool CompanionPath::HighlightGoal(int count, float delay, bool playEffect) {
    constexpr int hidden = 3;
    std::vector<Ref<BlockView>> popsicles, hiders;
    std::vector<Ref<GoldView>> golds;
    View.ForAllTiles(
        [&](TileView& tile) {
            if (auto toy = tile.GetBlockForLayer(TileModel::POPSICLE_LAYER)) popsicles.push_back(toy);
            auto snow = tile.GetBlockForLayer(TileModel::CONTAINER_LAYER);
            auto* cocoon = snow ? dynamic_cast<SpreadingObstacleModel*>(snow->Model().get()) : nullptr;
            // Gold counts as hidden only while the obstacle above it has at least 3 breaks left;
            // the same bound holds for the hiders below.
            if (cocoon && cocoon->Breaks >= hidden && tile.MyGold) golds.push_back(tile.MyGold);
            auto piece = tile.GetSwappableBlock();
            auto* hider = piece ? dynamic_cast<BlockHiderModel*>(piece->Model().get()) : nullptr;
            if (hider && hider->Breaks >= hidden) hiders.push_back(piece);
        },
        false);
    if (popsicles.empty() && golds.empty() && hiders.empty()) return false;
    if (auto* menu = LevelMenu::instance()) menu->LetAnimalReact();
    auto show = [&](auto& views) {
        // Shuffles from the back, so that the first count views are a random choice without
        // repeats. Range has to stay below i, or the swap would reach past the end.
        for (int i = int(views.size()); i > 1; i--)
            std::swap(views[std::size_t(i - 1)], views[std::size_t(engine::Chance->Range(0, i))]);
        for (int i = 0; i < count && i < int(views.size()); i++) views[std::size_t(i)]->Highlight(delay, playEffect);
    };
    // The count holds for each kind by itself: with a count of 2, five popsicles and one gold give
    // three highlights.
    show(popsicles);
    show(golds);
    show(hiders);
    return true;
}
