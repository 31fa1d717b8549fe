#pragma once
#include "board/view/shows/board_show.h"

// How a board's pieces come down after it has settled. The board waits until all have landed.
class FallingPieces : public BoardShow {
public:
    using BoardShow::BoardShow;
    void End() override;

private:
    void Listen() override;
    void OnBlocksFalling();
    bool TakeView(TileView& to, BlockModel& piece) const;
    bool DropBlock(TileView& tile, bool fromSpawner, float delay);
    void WaitForFallingBlocks();

    // Of the present falls.
    std::vector<float> _columnDelays;
    std::vector<Vector2> _pathPoints;
    std::vector<Ref<TileView>> _pathTiles;
    Tween _fallsPoll;
};
