/*
 * Describes a found match for logs, adds up its points and gathers the tiles next to it, all from
 * the blocks in matches.
 */
#include "board/model/match_combo.h"
#include "board/rules/board_model.h"
#include "core/util/numbers.h"

std::string MatchCombo::ToString() const {
    return gs::data::Format("MatchCombo [MatchType={0}]", std::string(engine::NameOf(type))) +
           (matchPiece ? gs::data::Format("[{0} Block at ({1},{2})]", matchPiece->BlockName(), matchPiece->X(),
                                          matchPiece->Y())
                       : "") +
           gs::data::Format("[number of pieces={0}]", int(matches.size()));
}

int MatchCombo::GetPoints() const {
    int sum = 0;
    for (auto& block : matches) sum = CGUtil::Sum(sum, block->Points());
    return sum;
}

std::vector<TileModel*> MatchCombo::GetTilesAroundMatch() const {
    std::vector<TileModel*> around;
    for (auto& block : matches) {
        auto* board = block->MyBoardModel();
        auto* tile = board ? board->GetTile(block->BoardPos) : nullptr;
        // A block without a board or a tile adds no neighbours.
        if (!tile) continue;
        // Neighbouring blocks share tiles, so each tile is looked up before it is added and
        // appears once, in the order found. Tiles of the match itself aren't filtered out.
        for (auto* neighbour : tile->GetAdjacentTiles())
            if (std::find(around.begin(), around.end(), neighbour) == around.end()) around.push_back(neighbour);
    }
    return around;
}
