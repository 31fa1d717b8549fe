#include "board/rules/turn/simple_board_model.h"
#include "board/rules/board_model.h"

inline void SimpleBoardModel::Copy(int cell, const TileModel* tile) {
    auto* piece = tile && !tile->GetBlanket() ? tile->SwappableBlock() : nullptr;
    auto color = piece && piece->OwnMatchable() ? piece->Color : BlockColors::NONE;
    bool hides = piece && tile->HidesPiece(), special = piece && piece->Type() != BlockTypes::MATCH;
    _cells[std::size_t(cell)] = {piece, color, piece && tile->HasMovablePiece(), hides, special};
    _colors[std::size_t(cell)] = hides ? BlockColors::NONE : color;
}

void SimpleBoardModel::TakeArea(const BoardArea& area) {
    if (area == *this) return;
    static_cast<BoardArea&>(*this) = area;
    auto size = std::size_t((TileWidth + 2) * (TileHeight + 2));
    _cells.assign(size, {});
    _colors.assign(size, BlockColors::NONE);
    _isReached.assign(size, false);
}

void SimpleBoardModel::CopyFromBoard(const BoardModel& board) {
    TakeArea(board);
    for (int y = ActiveMinY; y < ActiveMaxY; y++)
        for (int x = ActiveMinX; x < ActiveMaxX; x++) Copy(CellAt(x, y), &board.TileAt(x, y));
}

void SimpleBoardModel::Renew(const TileModel& tile) { Copy(CellAt(tile.BoardPos), &tile); }

void SimpleBoardModel::CopyAround(const BoardModel& board, std::initializer_list<Vector2Int> places) {
    TakeArea(board);
    auto reach = [&](int cell) {
        if (_isReached[std::size_t(cell)]) return;
        _isReached[std::size_t(cell)] = true;
        _reached.push_back(cell);
        Copy(cell, board.GetActiveTile(PlaceOf(cell)));
    };
    for (auto place : places)
        if (IsActiveRange(place.x, place.y)) reach(CellAt(place));
    // A search goes on from cell to cell of one colour, and looks at their neighbours.
    auto starts = _reached.size();
    auto isOfStart = [&](int cell) {
        auto color = _cells[std::size_t(cell)].color;
        return color != BlockColors::NONE &&
               std::any_of(_reached.begin(), _reached.begin() + std::ptrdiff_t(starts),
                           [&](int start) { return _cells[std::size_t(start)].color == color; });
    };
    for (std::size_t i = 0; i < _reached.size(); i++) {
        int cell = _reached[i];
        if (i >= starts && !isOfStart(cell)) continue;
        for (int step : {-1, 1, Row(), -Row()}) reach(cell + step);
    }
    for (int cell : _reached) _isReached[std::size_t(cell)] = false;
    _reached.clear();
}

bool SimpleBoardModel::SimpleSwap(int a, int b) {
    auto& cellA = _cells[std::size_t(a)];
    auto& cellB = _cells[std::size_t(b)];
    if (!cellA.free || !cellB.free) return false;
    std::swap(cellA.piece, cellB.piece);
    std::swap(cellA.color, cellB.color);
    std::swap(cellA.special, cellB.special);
    _colors[std::size_t(a)] = cellA.hides ? BlockColors::NONE : cellA.color;
    _colors[std::size_t(b)] = cellB.hides ? BlockColors::NONE : cellB.color;
    return true;
}
