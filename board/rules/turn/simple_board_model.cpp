#include "board/rules/turn/simple_board_model.h"
#include "board/rules/board_model.h"

void SimpleBoardModel::CopyFromBoard(const BoardModel& board) {
    static_cast<BoardArea&>(*this) = board;
    _board = &board;
    _look++;
    auto size = std::size_t((TileWidth + 2) * (TileHeight + 2));
    if (_cells.size() < size) _cells.resize(size);
}

void SimpleBoardModel::Read(int cell) const {
    auto& read = _cells[std::size_t(cell)];
    read = {.look = _look};
    auto place = PlaceOf(cell);
    auto* tile = _board->GetActiveTile(place);
    auto* piece = tile && !tile->GetBlanket() ? tile->SwappableBlock() : nullptr;
    if (!piece) return;
    read.piece = piece;
    read.free = tile->HasSwappableBlock() && !tile->HasGold();
    read.hides = tile->HidesPiece();
    if (piece->Matchable()) read.color = piece->Color;
}

bool SimpleBoardModel::SimpleSwap(int a, int b) {
    if (!IsFree(a) || !IsFree(b)) return false;
    std::swap(_cells[std::size_t(a)].piece, _cells[std::size_t(b)].piece);
    for (int cell : {a, b}) {
        auto& changed = _cells[std::size_t(cell)];
        bool matches = changed.piece->OwnMatchable() && !changed.hides;
        changed.color = matches ? changed.piece->Color : BlockColors::NONE;
    }
    return true;
}
