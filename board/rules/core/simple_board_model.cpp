/*
 * Holds a flat copy of the board's swappable pieces, on which two of them can change places
 * without touching the board. CopyFromBoard has to run first, since it sets the dimensions by
 * which the cells are found.
 */
#include "board/rules/core/simple_board_model.h"
#include "board/rules/core/board_model.h"
#include "engine/base/clock.h"

void SimpleBoardModel::CopyFromBoard(const BoardModel& board) {
    static_cast<MatchFinderBoardContext&>(*this) = board;
    _cells.resize(std::size_t(TileWidth * TileHeight));
    for (int y = 0; y < TileHeight; y++)
        for (int x = 0; x < TileWidth; x++) {
            auto* tile = board.GetTile(x, y);
            auto* piece = tile->SwappableBlock();
            auto& cell = At(x, y);
            cell.filled = piece;
            cell.blanket = tile->GetBlanket();
            cell.open = !cell.blanket && !tile->ContainerBlock() && !tile->HasGold();
            // An empty cell keeps its old piece, so filled must be asked first. With LastMove at
            // 0, only swaps on this copy count as moves.
            if (piece) cell.piece = piece->SimplifiedClone(), cell.piece.LastMove = 0;
        }
}

const SimplePiece* SimpleBoardModel::GetSwappableBlock(int x, int y) const {
    return x >= 0 && y >= 0 && x < TileWidth && y < TileHeight && At(x, y).filled ? &At(x, y).piece : nullptr;
}
const SimplePiece* SimpleBoardModel::GetActiveSwappableBlock(int x, int y) const {
    return IsActiveRange(x, y) && At(x, y).filled && !At(x, y).blanket ? &At(x, y).piece : nullptr;
}

bool SimpleBoardModel::SimpleSwap(int x1, int y1, int x2, int y2) {
    if (!IsOpen(x1, y1) || !IsOpen(x2, y2) || !At(x1, y1).filled || !At(x2, y2).filled) return false;
    auto &a = At(x1, y1).piece, &b = At(x2, y2).piece;
    std::swap(a, b);
    // The positions went along with the pieces; this gives each cell its own back.
    std::swap(a.BoardPos, b.BoardPos);
    a.LastMove = b.LastMove = int(engine::Time->Frame());
    return true;
}
