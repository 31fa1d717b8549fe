#pragma once
#include "board/model/block_model.h"
#include "board/model/board_area.h"

// A light copy of a board, on which matches are sought and swaps tried without touching the real one. It copies a cell
// when it is first asked for, so that a question about one swap costs the same on a board of any size. After a change on
// the board it has to look again.
// Its cells are numbered row by row, with a border of empty ones, so that a search needs no bounds: beside a cell lie
// those with the numbers before and after its own, below and above it those a Row() away.
class SimpleBoardModel : public BoardArea {
public:
    void CopyFromBoard(const BoardModel& board);
    int Row() const { return TileWidth + 2; }
    int CellAt(int x, int y) const { return (y + 1) * Row() + x + 1; }
    int CellAt(Vector2Int place) const { return CellAt(place.x, place.y); }
    Vector2Int PlaceOf(int cell) const { return {cell % Row() - 1, cell / Row() - 1}; }
    std::size_t Size() const { return _cells.size(); }

    // There is none outside the part that is played and under a blanket.
    BlockModel* PieceAt(int cell) const { return At(cell).piece; }
    // What the piece matches with. It is NONE if the piece doesn't match.
    BlockColors ColorAt(int cell) const { return At(cell).color; }
    // Whether its piece can be swapped.
    bool IsFree(int cell) const { return At(cell).free; }
    // A second call takes it back. Answers false and changes nothing if one of them isn't free.
    bool SimpleSwap(int a, int b);

private:
    struct Cell {
        BlockModel* piece = nullptr;
        // When it was read: what an earlier look saw is forgotten.
        std::int64_t look = 0;
        BlockColors color = BlockColors::NONE;
        bool free = false;
        // Its piece can't match, whatever it is.
        bool hides = false;
    };
    const Cell& At(int cell) const {
        auto& found = _cells[std::size_t(cell)];
        if (found.look != _look) Read(cell);
        return found;
    }
    void Read(int cell) const;

    const BoardModel* _board = nullptr;
    std::int64_t _look = 0;
    mutable std::vector<Cell> _cells;
};
