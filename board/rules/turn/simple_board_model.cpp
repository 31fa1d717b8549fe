/*
 * Keeps a flat copy of the board in step by comparing change counts, and swaps pieces within it.
 * Follow has to come first, since it sizes the arrays that Renew and SimpleSwap write to.
 */
#include "board/rules/turn/simple_board_model.h"
#include "board/rules/board_model.h"

// Hiding belongs to the cell, not the piece: a red piece swapped into a hiding cell keeps red as
// its own colour but shows NONE. The cell's flag must therefore be set before this call.
inline void SimpleBoardModel::SetColor(int cell, signed char own) {
    auto place = std::size_t(_margin + cell);
    _ownColors[place] = own;
    _colors[place] = _cells[std::size_t(cell)].hides ? (signed char)(BlockColors::NONE) : own;
}

inline void SimpleBoardModel::Copy(int cell, const TileModel& tile) {
    auto* piece = tile.GetBlanket() ? nullptr : tile.SwappableBlock();
    bool matches = piece && piece->OwnMatchable();
    bool isPlain = piece && piece->Type() == BlockTypes::MATCH;
    _cells[std::size_t(cell)] = {piece, piece && tile.HidesPiece()};
    _kinds[std::size_t(_margin + cell)] = !piece || !tile.HasMovablePiece() ? Stays : isPlain ? Plain : Special;
    SetColor(cell, (signed char)(matches ? piece->Color : BlockColors::NONE));
}

void SimpleBoardModel::TakeArea(const BoardArea& area) {
    static_cast<BoardArea&>(*this) = area;
    // With a TileWidth of 9 a row has 11 cells, and the margin is 4 * 11 + 16 = 60 places at
    // either end.
    _margin = 4 * Row() + 16;
    auto size = std::size_t((TileWidth + 2) * (TileHeight + 2)), withMargins = size + 2 * std::size_t(_margin);
    _cells.assign(size, {});
    _colors.assign(withMargins, (signed char)(BlockColors::NONE));
    _ownColors = _colors;
    _kinds.assign(withMargins, Stays);
}

bool SimpleBoardModel::Follow(const BoardModel& board) {
    auto& cells = board.Cells;
    bool isNew = _board != &board || static_cast<const BoardArea&>(board) != *this;
    if (!isNew && _changes == cells.Changes()) return false;
    if (isNew) {
        TakeArea(board);
        _board = &board;
        _changes = 0;
    }
    cells.ForChanged(*this, _changes, [&](int x, int y) { Copy(CellAt(x, y), board.TileAt(x, y)); });
    _changes = cells.Changes();
    return true;
}

// If 7 changes were seen and the board is at 8, the count moves on. At 9 it stays, so that Follow
// still fetches the rest.
void SimpleBoardModel::Renew(const TileModel& tile) {
    Copy(CellAt(tile.BoardPos), tile);
    // Unless something else has changed, too.
    if (_board->Cells.Changes() == _changes + 1) _changes++;
}

// Doesn't touch the change count, so Follow won't undo a swap that is left standing.
bool SimpleBoardModel::SimpleSwap(int a, int b) {
    if (!IsFree(a) || !IsFree(b)) return false;
    std::swap(_cells[std::size_t(a)].piece, _cells[std::size_t(b)].piece);
    std::swap(_kinds[std::size_t(_margin + a)], _kinds[std::size_t(_margin + b)]);
    auto colorA = *OwnColorsFrom(a);
    SetColor(a, *OwnColorsFrom(b));
    SetColor(b, colorA);
    return true;
}
