#pragma once
#include "board/model/block_model.h"
#include "board/model/board_area.h"

// A light copy of a board, on which matches are sought and swaps tried without touching the real one. It follows the
// board: each time it copies the cells that have changed.
// Its cells are numbered row by row, with a border of empty ones, so that a search needs no bounds: beside a cell lie
// those with the numbers before and after its own, below and above it those a Row() away.
class SimpleBoardModel : public BoardArea {
public:
    // Answers whether there was anything to copy.
    bool Follow(const BoardModel& board);

    // The same for a single cell that has changed.
    void Renew(const TileModel& tile);

    int Row() const { return TileWidth + 2; }
    int CellAt(int x, int y) const { return (y + 1) * Row() + x + 1; }
    int CellAt(Vector2Int place) const { return CellAt(place.x, place.y); }
    Vector2Int PlaceOf(int cell) const { return {cell % Row() - 1, cell / Row() - 1}; }
    int Size() const { return int(_cells.size()); }

    // What the piece matches with. It is NONE if the piece doesn't match.
    BlockColors ColorAt(int cell) const { return BlockColors(*ColorsFrom(cell)); }

    // The same for that cell and all after it. One may look beyond the board by a few rows, which are empty.
    const signed char* ColorsFrom(int cell) const { return _colors.data() + _margin + cell; }

    // The same for a place where nothing hides the piece.
    const signed char* OwnColorsFrom(int cell) const { return _ownColors.data() + _margin + cell; }

    // There is none outside the part that is played and under a blanket.
    BlockModel* PieceAt(int cell) const { return _cells[std::size_t(cell)].piece; }

    // Whether its piece can be swapped, and then whether it is a plain one.
    static constexpr signed char Stays = 0, Plain = 1, Special = 2;
    const signed char* KindsFrom(int cell) const { return _kinds.data() + _margin + cell; }
    bool IsFree(int cell) const { return *KindsFrom(cell) != Stays; }
    bool operator==(const SimpleBoardModel& other) const {
        return _cells == other._cells && _colors == other._colors && _ownColors == other._ownColors &&
               _kinds == other._kinds;
    }

    // A second call takes it back. Answers false and changes nothing if one of them isn't free.
    bool SimpleSwap(int a, int b);

private:
    struct Cell {
        BlockModel* piece = nullptr;
        bool hides = false;
        bool operator==(const Cell&) const = default;
    };

    // Begins with empty cells.
    void TakeArea(const BoardArea& area);
    void Copy(int cell, const TileModel& tile);
    void SetColor(int cell, signed char own);

    std::vector<Cell> _cells;

    // What a search asks for again and again lies close together.
    std::vector<signed char> _colors, _ownColors, _kinds;

    // So many places before the first cell and after the last are empty in these.
    int _margin = 0;

    // What it follows, and how many changes of it it has seen.
    engine::Ref<const BoardModel> _board;
    std::uint64_t _changes = 0;
};
