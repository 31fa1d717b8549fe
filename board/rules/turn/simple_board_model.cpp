#include "board/rules/turn/simple_board_model.h"
#include "board/rules/board_model.h"

void SimpleBoardModel::CopyFromBoard(const BoardModel& board) {
    static_cast<BoardArea&>(*this) = board;
    auto size = std::size_t((TileWidth + 2) * (TileHeight + 2));
    _cells.assign(size, {});
    _colors.assign(size, BlockColors::NONE);
    for (int y = ActiveMinY; y < ActiveMaxY; y++)
        for (int x = ActiveMinX; x < ActiveMaxX; x++) {
            auto* tile = board.GetTile(x, y);
            auto* piece = tile->SwappableBlock();
            if (!piece || tile->GetBlanket()) continue;
            auto cell = std::size_t(CellAt(x, y));
            _cells[cell] = {piece, tile->HasSwappableBlock() && !tile->HasGold(), tile->HidesPiece()};
            if (piece->Matchable()) _colors[cell] = piece->Color;
        }
}

bool SimpleBoardModel::SimpleSwap(int a, int b) {
    if (!IsFree(a) || !IsFree(b)) return false;
    std::swap(_cells[std::size_t(a)].piece, _cells[std::size_t(b)].piece);
    for (auto i : {std::size_t(a), std::size_t(b)})
        _colors[i] = _cells[i].piece->OwnMatchable() && !_cells[i].hides ? _cells[i].piece->Color : BlockColors::NONE;
    return true;
}
