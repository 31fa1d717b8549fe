/*
 * Helpers for characters that walk over cells: they look up a cell, swap a character with the
 * piece in its way, and measure the straight part of a path.
 */
#include "board/view/board_character_utils.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"

Ref<TileView> BoardCharacterUtils::GetTile(const BoardView* board, int x, int y) {
    return board ? board->GetTile(x, y, false) : nullptr;
}

void BoardCharacterUtils::MoveBlock(const Ref<TileView>& first, const Ref<TileView>& second, bool blocked,
                                    float moveSeconds) {
    if (!first || !second) return;
    if (auto character = blocked ? nullptr : first->GetCompanionBlock())
        second->SetBlockAtLayer(TileModel::COMPANION_LAYER, character);
    auto piece = second->GetSwappableBlock();
    auto* cell = second->MyTileModel();
    // The model already has this piece in the second cell, so it belongs there and must not slide
    // back.
    if (!piece || (cell && cell->SwappableBlock() == piece->Model().get())) return;
    first->ExpectBlockAtLayer(TileModel::SWAP_LAYER, piece);
    piece->SlideTo(first->Object().Position(), moveSeconds).With(Ease::OutQuad);
    // The character is in front of it then.
    engine::Scale(piece->GetChildTransform(), 0, moveSeconds / 2).With(Ease::InOutSine).PingPong(2);
}

int BoardCharacterUtils::GetStepsLeftInDirectionOnPath(const BoardEvents::Path& path, Vector2Int start,
                                                       Vector2Int next) {
    auto cell = std::ranges::find(path, next);
    if (cell == path.end()) return 0;
    auto direction = next - start;
    int count = 0;
    // The step from the start itself isn't counted. From (0,0) with next (1,0), a path on through
    // (2,0), (3,0) and (3,1) gives 2.
    for (; cell + 1 != path.end() && cell[1] - cell[0] == direction; cell++) count++;
    return count;
}
