#pragma once
#include "board/model/block_model.h"
#include "board/model/board_area.h"

// A light copy of a board, on which matches are sought and swaps tried. It keeps its memory from one copy to the next.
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

    // none, too, outside the part that is played and under a blanket
    BlockModel* PieceAt(int cell) const { return _cells[std::size_t(cell)].piece; }
    // that the piece matches with; NONE: it doesn't
    BlockColors ColorAt(int cell) const { return _colors[std::size_t(cell)]; }
    // its piece can be swapped
    bool IsFree(int cell) const { return _cells[std::size_t(cell)].free; }
    // once more takes it back; false, and nothing changes: one isn't free
    bool SimpleSwap(int a, int b);

private:
    struct Cell {
        BlockModel* piece = nullptr;
        bool free = false, hides = false;
    };
    std::vector<Cell> _cells;
    std::vector<BlockColors> _colors;
};
