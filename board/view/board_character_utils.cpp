#include "board/view/board_character_utils.h"
#include "board/view/tile_view.h"

void BoardCharacterUtils::MoveBlock(const Ref<TileView>& first, const Ref<TileView>& second, bool blocked,
                                    float moveSeconds) {
    if (!first || !second) return;
    if (auto character = blocked ? nullptr : first->GetCompanionBlock())
        second->SetBlockAtLayer(TileModel::COMPANION_LAYER, character);
    auto piece = second->GetSwappableBlock();
    auto* cell = second->MyTileModel();
    if (!piece || (cell && cell->SwappableBlock() == piece->Model().get())) return;
    first->ExpectBlockAtLayer(TileModel::SWAP_LAYER, piece);
    piece->SlideTo(first->Object().Position(), moveSeconds).With(Ease::OutQuad);
    // The character is in front of it then.
    engine::Scale(piece->GetChildTransform(), 0, moveSeconds / 2).With(Ease::InOutSine).PingPong(2);
}
