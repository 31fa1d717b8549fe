// What lies around the cells: the border that follows their shape, and the frame and masks of an area.
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/config/biome_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/level/level_definition.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/collectibles.h"
#include "board/rules/areas/areas.h"
#include "board/rules/areas/goals.h"
#include "board/view/board_mask_view.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/obstacles/container_views.h"
#include "board/view/obstacles/rock_view.h"
#include "board/view/tile_view.h"
#include "effects/particle_manager.h"
#include "engine/input/picks.h"
#include "engine/render/renderer.h"

// ---------------------------------------------------------------------- Around the cells

bool BoardView::EmptySpace(const Ref<TileView>& tile) {
    // A cell without a tile or without a model counts as empty, just like an inactive one.
    auto* model = tile ? tile->MyTileModel() : nullptr;
    return !model || !model->Active;
}

// How a side goes on at one of its ends: around the corner, into the angle with the next cell, or straight on.
static std::string EndOfSide(std::string_view side, std::string_view end, bool beyondIsEmpty, bool besideIsEmpty) {
    // The diagonal cell is asked first and decides alone if it is filled. For the left end of a
    // top side, a filled cell to the upper left gives "_left_bevel"; otherwise an empty cell to
    // the left gives "_left_corner", and a filled one "_top".
    if (!beyondIsEmpty) return "_" + std::string(end) + "_bevel";
    if (besideIsEmpty) return "_" + std::string(end) + "_corner";
    return "_" + std::string(side);
}

static void CheckBorders(const BoardView& board, TileView& tile, int x, int y) {
    auto empty = [&](int dx, int dy) { return BoardView::EmptySpace(board.GetTile(x + dx, y + dy, true)); };
    bool up = empty(0, 1), right = empty(1, 0), down = empty(0, -1), left = empty(-1, 0);
    bool upRight = empty(1, 1), downRight = empty(1, -1), downLeft = empty(-1, -1), upLeft = empty(-1, 1);
    // A side that touches a filled cell gets an empty name.
    auto side = [](bool isOpen, std::string name, std::string first, std::string second) {
        return isOpen ? name + first + second : "";
    };
    // A cell that stands alone gets "top_left_corner_right_corner" for its top, one in the middle
    // of a straight upper edge "top_top_top". Each side names its ends in a fixed order: left
    // before right, top before bottom.
    tile.SetBorders(
        side(up, "top", EndOfSide("top", "left", upLeft, left), EndOfSide("top", "right", upRight, right)),
        side(right, "right", EndOfSide("right", "top", upRight, up), EndOfSide("right", "bottom", downRight, down)),
        side(down, "bottom", EndOfSide("bottom", "left", downLeft, left),
             EndOfSide("bottom", "right", downRight, right)),
        side(left, "left", EndOfSide("left", "top", upLeft, up), EndOfSide("left", "bottom", downLeft, down)));
}

void BoardView::DrawBorders() {
    for (int y = 0; y < _height; y++)
        for (int x = 0; x < _width; x++)
            if (auto tile = GetTile(x, y, true); !EmptySpace(tile)) CheckBorders(*this, *tile, x, y);
}

void BoardView::ShowExits(bool on) {
    // The old arrows go first, whatever is asked for, so repeated calls don't pile them up and a
    // call with false only clears.
    for (auto& arrows : std::exchange(_exits, {}))
        if (arrows) engine::Destroy(&arrows->Object());
    if (!on || !_board || !_board->Goals.IsDropMechanicLevel()) return;
    for (auto* exit : _board->Collectibles.GetActiveBottomTiles()) {
        auto tile = GetTile(exit);
        if (!tile) continue;
        _exits.push_back(ParticleManager::Play(EffectId::DropParticleEffect,
                                               tile->Object().Position() + Vector3(0, -0.35f, -7.5f),
                                               engine::FromAngles({-105, 0, 0}), -1, &tile->Object()));
    }
}

// Moss and snow join with that around them, and let go of what is gone.
static void JoinWithNeighbours(const TileView& tile) {
    if (auto* moss = dynamic_cast<RockView*>(tile.GetBlockForLayer(TileModel::STATIONARY_LAYER).Get()))
        moss->SetSpriteForBreaks(false);
    if (auto* snow = dynamic_cast<SpreadingObstacleView*>(tile.GetBlockForLayer(TileModel::CONTAINER_LAYER).Get()))
        snow->SetSpriteForBreaks(false);
}

void BoardView::RefreshTile(Vector2Int cell) {
    auto tile = GetTile(cell.x, cell.y, true);
    if (!tile) return;
    // Read before anything is updated: whether the tile has a ground picture tells how it was last
    // drawn, and the model tells how it is now.
    bool wasEmpty = !tile->MySpriteRenderer()->Image(), isEmpty = EmptySpace(tile);
    tile->UpdateTileWithBlocks();
    for (auto& near : tile->GetSurroundingTiles()) JoinWithNeighbours(*near);
    JoinWithNeighbours(*tile);
    // Only a cell that has appeared or vanished changes the outline, so the rest is skipped for a
    // mere change of blocks.
    if (wasEmpty == isEmpty) return;
    tile->UpdateGround();
    // The names of borders depend on all eight cells around, so the whole square of 3 by 3 is
    // drawn again.
    for (int x = cell.x - 1; x <= cell.x + 1; x++)
        for (int y = cell.y - 1; y <= cell.y + 1; y++) {
            auto near = GetTile(x, y, true);
            if (!near) continue;
            // Removed even from a cell that is empty now, which would otherwise keep the borders
            // of its former shape.
            near->RemoveBorders();
            if (!EmptySpace(near)) CheckBorders(*this, *near, x, y);
        }
    // The borders were made anew, so the tint is laid over the sprites once more.
    SetBoardTintForMode();
}

// ---------------------------------------------------------------------- Around an area

namespace {
// A corner has a piece for each of its sides.
struct FramePiece {
    // The name of the picture and its offset from the middle of the cell.
    const char* sprite;
    float x, y;
};
// Slightly more than half a cell, which puts a piece just beyond the edge at 0.5.
constexpr float Out = 0.533f;
using Pieces = std::vector<FramePiece>;

Pieces PiecesAt(bool isLeft, bool isRight, bool isBottom, bool isTop) {
    // Corners come before sides, because a corner cell lies on two of them and the first match
    // wins. An area of 3 by 3 gets 4 * 2 pieces for its corners and 4 for its sides, 12 in all;
    // its inner cell gets none.
    if (isLeft && isBottom) return {{"bottom_left_corner_bottom", 0, -Out}, {"left_left_bottom_corner", -Out, 0}};
    if (isLeft && isTop) return {{"top_left_corner_top", 0, Out}, {"left_top_corner_left", -Out, 0}};
    if (isRight && isTop) return {{"top_top_right_corner", 0, Out}, {"right_top_corner_right", Out, 0}};
    if (isRight && isBottom) return {{"bottom_bottom_right_corner", 0, -Out}, {"right_right_bottom_corner", Out, 0}};
    if (isLeft) return {{"left_left_left", -Out, 0}};
    if (isBottom) return {{"bottom_bottom_bottom", 0, -Out}};
    if (isRight) return {{"right_right_right", Out, 0}};
    if (isTop) return {{"top_top_top", 0, Out}};
    return {};
}
}

// How strongly the frame shows. Darker ones look as if cells were missing in the corners of an area.
static constexpr float FrameAlpha = 0.4f;

static void drawExternalBorder(std::string_view spriteName, int x, int y, float xOffset, float yOffset) {
    auto* manager = GameResourceManager::instance();
    auto root = BoardScene::Frame().Border;
    if (!manager || !root) return;
    auto piece = root->AddChild(std::string(spriteName));
    piece->SetLayer(engine::Layers->Object("Board"));
    piece->SetLocalPosition({float(x) + xOffset, float(y) + yOffset, 0});
    auto sprite = piece->Add<engine::Sprite>();
    sprite->SetImage(manager->LoadSprite(spriteName));
    sprite->SetSharedMaterial(manager->TileMaterial);
    sprite->SetSortingLayer("Foreground");
    sprite->SetSortingOrder(-15);
    // On a board that isn't large the pieces are there but can't be seen, until FadeExternalBorder
    // brings them in.
    sprite->SetAlpha(BoardUtil::IsLargeBoard() ? FrameAlpha : 0);
}

void BoardView::CreateExternalBorders(int maxFocalWidth, int maxFocalHeight) {
    auto root = BoardScene::Frame().Border;
    if (!root) return;
    // The root stands on the middle of the lower left cell, so the column and row of a cell serve
    // as its local position.
    root->SetPosition(BoardScene::PlaceForArea({maxFocalWidth, maxFocalHeight}));
    // Pieces of an earlier area are removed, so this can be called again for the next one. The
    // background is a child of the same root and has to stay.
    for (auto& child : root->Children())
        if (child->Name() != "InternalBoardBackground") engine::Destroy(child);
    for (int y = 0; y < maxFocalHeight; y++)
        for (int x = 0; x < maxFocalWidth; x++)
            for (auto& piece : PiecesAt(x == 0, x == maxFocalWidth - 1, y == 0, y == maxFocalHeight - 1))
                drawExternalBorder(piece.sprite, x, y, piece.x, piece.y);
}

// Only these two animals reach beyond the board.
void BoardView::FadeExternalBorder(bool fadeIn) {
    auto root = BoardScene::Frame().Border;
    auto* animal = BoardScene::Animal();
    auto* data = animal ? animal->Data() : nullptr;
    bool reachesOut = data && (data->Name == "Aardvark" || data->Name == "Crocodile");
    if (!root || !reachesOut) return;
    constexpr float time = 0.25f;
    // Each sprite has a fade of its own, which asks whether the sprite still exists, since the
    // frame may be built anew within the quarter of a second.
    for (auto& piece : root->Children())
        if (auto sprite = piece->Find<engine::Sprite>())
            engine::Schedule->Value(&Object(), fadeIn ? 0 : FrameAlpha, fadeIn ? FrameAlpha : 0, time,
                                    [sprite](float alpha) {
                                        if (sprite) sprite->SetAlpha(alpha);
                                    });
    // The root is switched on for fading in but not off after fading out; the pieces are then
    // merely transparent.
    if (fadeIn) root->SetActive(true);
}

// ---------------------------------------------------------------------- What hides the rest of a large board

static Ref<BoardMaskView> MaskOfLargeBoard() { return BoardUtil::IsLargeBoard() ? BoardScene::Frame().Mask : nullptr; }

// The lower left corner of an area of that size.
static Vector3 CornerOf(Vector2Int area) { return BoardScene::PlaceForArea(area) - Vector3(0.5f, 0.5f, 0); }

void BoardView::CreateExternalBordersMask() {
    auto mask = MaskOfLargeBoard();
    if (!mask) return;
    // Measures the cells that are active now, whereas CreateBoardMask takes the greatest extent of
    // all areas.
    auto size = GetActiveTileDimensions();
    mask->CreateExternalBorderMask(CornerOf(size), Vector3(size));
    // The same value in all three channels changes the brightness but not the hue.
    float grey = BoardConfig::instance().BackgroundTintValue;
    mask->SetTint({grey, grey, grey, 1});
}

void BoardView::CreateBoardMask(float delay) {
    auto mask = MaskOfLargeBoard();
    if (!mask) return;
    auto size = GetMaxBoardDimensions();
    mask->CreateBoardMask(CornerOf(size), Vector3(size), delay);
}

Vector2Int BoardView::GetMaxBoardDimensions() const {
    // With one area or none, the whole grid counts.
    bool hasAreas = _board && _board->Areas.FocalPoints && _board->Areas.FocalPoints->size() > 1;
    if (!hasAreas) return {_width, _height};
    Vector2Int most{0, 0};
    for (auto& area : *_board->Areas.FocalPoints) {
        // Width and height are taken separately, so the result may fit no single area: extents of
        // 9 by 5 and 6 by 8 give 9 by 8.
        most.x = std::max(most.x, area->ActiveMaxX() - area->ActiveMinX());
        most.y = std::max(most.y, area->ActiveMaxY() - area->ActiveMinY());
    }
    return most;
}

Vector2Int BoardView::GetActiveTileDimensions() const {
    // The lower bound starts above the columns and rows to be expected, so the first active cell
    // replaces it.
    Vector2Int low(999, 999), high(0, 0);
    for (int x = 0; x < _width; x++)
        for (int y = 0; y < _height; y++)
            if (IsActiveTile(x, y)) {
                low = {std::min(low.x, x), std::min(low.y, y)};
                high = {std::max(high.x, x), std::max(high.y, y)};
            }
    // Both ends belong to the area: active columns from 2 to 8 make 8 - 2 + 1 = 7. Gaps between
    // them count too.
    return {high.x - low.x + 1, high.y - low.y + 1};
}

// ---------------------------------------------------------------------- Colours

void BoardView::SetBoardTintForMode() {
    auto config = BiomeConfig::instance();
    if (!config) return;
    auto* biome = GameManager->CurrentLevel ? config->GetCurrentBiome() : nullptr;
    // The universal tint serves when the configuration demands it and also when there is no level
    // or no biome to ask.
    SetTint(biome && !config->UseUniversalTint ? biome->BoardTint : config->UniversalBoardTint);
}

// Cells and their borders are known by their names.
void BoardView::SetTint(const BoardTintConfig& tint) {
    // Goes through the sprites that the engine finds, not just those below this board, so other
    // objects must not have these parts in their names. A name with both parts counts as a border,
    // as that is asked first.
    for (auto& sprite : engine::FindComponents<engine::Sprite>()) {
        auto& name = sprite->Object().Name();
        if (name.find("border_") != name.npos)
            sprite->SetTint(tint.InternalBorder);
        else if (name.find("tile_") != name.npos)
            sprite->SetTint(tint.TileColor);
    }
}
