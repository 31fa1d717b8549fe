#include "board/rules/turn/simple_board_model.h"
#include "board/rules/board_model.h"

void SimpleBoardModel::CopyFromBoard(const BoardModel& board) {
    static_cast<BoardArea&>(*this) = board;
    auto size = std::size_t((TileWidth + 2) * (TileHeight + 2));
    _cells.assign(size, {});
    _colors.assign(size, BlockColors::NONE);
    _isWhole = true;
    for (int y = ActiveMinY; y < ActiveMaxY; y++)
        for (int x = ActiveMinX; x < ActiveMaxX; x++) Copy(CellAt(x, y), *board.GetTile(x, y));
}

void SimpleBoardModel::CopyWhenAsked(const BoardModel& board) {
    static_cast<BoardArea&>(*this) = board;
    _board = &board;
    auto size = std::size_t((TileWidth + 2) * (TileHeight + 2));
    if (_isWhole || _cells.size() != size) {
        _cells.resize(size);
        _colors.assign(size, Unread);
    } else {
        for (int cell : _read) _colors[std::size_t(cell)] = Unread;
    }
    _read.clear();
    _isWhole = false;
}

void SimpleBoardModel::Read(int cell) const {
    _read.push_back(cell);
    _cells[std::size_t(cell)] = {};
    _colors[std::size_t(cell)] = BlockColors::NONE;
    if (auto* tile = _board->GetActiveTile(PlaceOf(cell))) Copy(cell, *tile);
}

void SimpleBoardModel::Copy(int cell, const TileModel& tile) const {
    auto* piece = tile.SwappableBlock();
    if (!piece || tile.GetBlanket()) return;
    _cells[std::size_t(cell)] = {piece, tile.HasSwappableBlock() && !tile.HasGold(), tile.HidesPiece()};
    if (piece->Matchable()) _colors[std::size_t(cell)] = piece->Color;
}

bool SimpleBoardModel::SimpleSwap(int a, int b) {
    if (!IsFree(a) || !IsFree(b)) return false;
    std::swap(_cells[std::size_t(a)].piece, _cells[std::size_t(b)].piece);
    for (auto i : {std::size_t(a), std::size_t(b)}) {
        bool matches = _cells[i].piece->OwnMatchable() && !_cells[i].hides;
        _colors[i] = matches ? _cells[i].piece->Color : BlockColors::NONE;
    }
    return true;
}
