#pragma once
#include "board/view/shows/board_show.h"

// What a move looks like: the swap, and the special piece that a match has earned.
class TurnAnimations : public BoardShow {
public:
    using BoardShow::BoardShow;

    // Each piece slides to the other's cell, and belongs there at once.
    void SwapViews(TileView& first, TileView& second);

private:
    void Listen() override;
    void OnSwap(int x1, int y1, int x2, int y2);
    void OnInvalidSwap(int x1, int y1, int x2, int y2);
    void OnSpawnBlockFromMatch(BlockModel* block);
};
