#pragma once
#include "board/view/shows/board_show.h"

// What goes along with a break: the bonuses that a piece carried leave it, and the companion takes fright.
class BreakExtras : public BoardShow {
public:
    using BoardShow::BoardShow;

private:
    void Listen() override;
    void OnBlockBreak(TileModel* tm, BlockModel* bm, bool ignoreEffect, float delay);
    void coinPlus(Vector2Int cell, float delay);
    void gemPlus(Vector2Int cell, float delay);
    void meterPlus(Vector2Int cell, float delay);
    void babaPlus(Vector2Int cell, float delay);
    void ShrinkAway(std::string_view bonus, int order, Vector2Int cell, float delay);
    void OnDestroyLargeBlock(LargeObstacleModel* obstacle, float delay);
};
