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
    // For a question about few cells, so that the answer takes as long on a board of any size: copies only what a search
    // from these places can reach, also when their pieces have been swapped.
    void CopyAround(const BoardModel& board, std::initializer_list<Vector2Int> places);

    // For a cell whose piece has changed its colour.
    void Renew(const TileModel& tile);

    int Row() const { return TileWidth + 2; }
    int CellAt(int x, int y) const { return (y + 1) * Row() + x + 1; }
    int CellAt(Vector2Int place) const { return CellAt(place.x, place.y); }
    Vector2Int PlaceOf(int cell) const { return {cell % Row() - 1, cell / Row() - 1}; }
    std::size_t Size() const { return _cells.size(); }

    // What the piece matches with. It is NONE if the piece doesn't match.
    BlockColors ColorAt(int cell) const { return _colors[std::size_t(cell)]; }
    // The same for whoever looks around the cell: by the distance from it.
    const BlockColors* ColorsAround(int cell) const { return _colors.data() + cell; }
    // The same for a place where nothing hides the piece.
    BlockColors OwnColorAt(int cell) const { return _cells[std::size_t(cell)].color; }
    // There is none outside the part that is played and under a blanket.
    BlockModel* PieceAt(int cell) const { return _cells[std::size_t(cell)].piece; }
    // Whether it holds another piece than a plain one.
    bool IsSpecial(int cell) const { return _cells[std::size_t(cell)].special; }
    // Whether its piece can be swapped.
    bool IsFree(int cell) const { return _cells[std::size_t(cell)].free; }
    bool operator==(const SimpleBoardModel& other) const { return _cells == other._cells && _colors == other._colors; }

    // A second call takes it back. Answers false and changes nothing if one of them isn't free.
    bool SimpleSwap(int a, int b);

private:
    struct Cell {
        BlockModel* piece = nullptr;
        BlockColors color = BlockColors::NONE;
        bool free = false;
        bool hides = false;
        bool special = false;
        bool operator==(const Cell&) const = default;
    };
    // Begins with empty cells where the last board had another size or was played elsewhere.
    void TakeArea(const BoardArea& area);
    // There is none outside the board.
    void Copy(int cell, const TileModel* tile);

    std::vector<Cell> _cells;
    // What a search asks for again and again lies close together.
    std::vector<BlockColors> _colors;
    // The cells that the last CopyAround reached.
    std::vector<int> _reached;
    std::vector<bool> _isReached;
};
