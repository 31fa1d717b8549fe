#pragma once
#include "board/model/blocks/simple_piece.h"
#include "board/rules/core/match_finder_board_context.h"
#include <vector>

class BoardModel;

// A light copy of a board on which a search for hints tries swaps. It keeps its memory from one search to the next.
class SimpleBoardModel : public MatchFinderBoardContext {
public:
    void CopyFromBoard(const BoardModel& board);
    const SimplePiece* GetSwappableBlock(int x, int y) const override;
    const SimplePiece* GetActiveSwappableBlock(int x, int y) const override;
    bool IsOpen(int x, int y) const { return IsActiveRange(x, y) && At(x, y).open; } // no container, no blanket
    bool SimpleSwap(int x1, int y1, int x2, int y2);                                 // exchanges two free pieces; false, and nothing changes: one is missing

private:
    struct Cell {
        SimplePiece piece;
        bool filled = false, open = false, blanket = false;
    };
    const Cell& At(int x, int y) const { return _cells[std::size_t(y * TileWidth + x)]; }
    Cell& At(int x, int y) { return _cells[std::size_t(y * TileWidth + x)]; }
    std::vector<Cell> _cells;
};
