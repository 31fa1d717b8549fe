#pragma once
#include "board/model/blocks/simple_piece.h"

// What the match finder reads: a board, or the light grid on which hints are sought. Minima are inclusive, maxima exclusive.
class MatchFinderBoardContext {
public:
    int ActiveMinX = 0, ActiveMinY = 0, ActiveMaxX = 0, ActiveMaxY = 0; // the part that is played
    int TileWidth = 0, TileHeight = 0;

    virtual ~MatchFinderBoardContext() = default;
    virtual const SimplePiece* GetSwappableBlock(int x, int y) const = 0;       // none outside the board and on an empty cell
    virtual const SimplePiece* GetActiveSwappableBlock(int x, int y) const = 0; // none, too, outside the part that is played and under a blanket
    bool IsActiveRange(int x, int y) const { return x >= ActiveMinX && x < ActiveMaxX && y >= ActiveMinY && y < ActiveMaxY; }
};
