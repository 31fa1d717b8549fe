#pragma once
#include "board/model/block_model.h"
#include "board/model/board_area.h"

// A light copy of a board, on which matches are sought and swaps tried without touching the real one. It has to be made
// anew after a change on the board, and keeps its memory for that.
// Its cells are numbered row by row, with a border of empty ones, so that a search needs no bounds: beside a cell lie
// those with the numbers before and after its own, below and above it those a Row() away.
class SimpleBoardModel : public BoardArea {
public:
    void CopyFromBoard(const BoardModel& board);
    // For a question about few cells: each is copied when it is first asked for, so that the answer takes as long on a
    // board of any size.
    void CopyWhenAsked(const BoardModel& board);

    int Row() const { return TileWidth + 2; }
    int CellAt(int x, int y) const { return (y + 1) * Row() + x + 1; }
    int CellAt(Vector2Int place) const { return CellAt(place.x, place.y); }
    Vector2Int PlaceOf(int cell) const { return {cell % Row() - 1, cell / Row() - 1}; }
    std::size_t Size() const { return _cells.size(); }

    // What the piece matches with. It is NONE if the piece doesn't match.
    BlockColors ColorAt(int cell) const {
        if (_colors[std::size_t(cell)] == Unread) Read(cell);
        return _colors[std::size_t(cell)];
    }
    // There is none outside the part that is played and under a blanket.
    BlockModel* PieceAt(int cell) const { return At(cell).piece; }
    // Whether its piece can be swapped.
    bool IsFree(int cell) const { return At(cell).free; }
    // A second call takes it back. Answers false and changes nothing if one of them isn't free.
    bool SimpleSwap(int a, int b);

private:
    struct Cell {
        BlockModel* piece = nullptr;
        bool free = false;
        // Its piece can't match, whatever it is.
        bool hides = false;
    };
    // The colour of a cell that is still to be copied.
    static constexpr auto Unread = BlockColors(-2);
    const Cell& At(int cell) const {
        if (_colors[std::size_t(cell)] == Unread) Read(cell);
        return _cells[std::size_t(cell)];
    }
    void Read(int cell) const;
    void Copy(int cell, const TileModel& tile) const;

    const BoardModel* _board = nullptr;
    mutable std::vector<Cell> _cells;
    mutable std::vector<BlockColors> _colors;
    // Which cells were copied since CopyWhenAsked.
    mutable std::vector<int> _read;
    bool _isWhole = true;
};
