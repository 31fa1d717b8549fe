/*
 * Gives each booster event of the board its own handler; most hand over to StartSequence, which
 * makes the show.
 */
#pragma once
#include "board/view/shows/board_show.h"
#include "core/constants/item_kinds.h"

// What players see of a booster on the board.
class BoosterAnimations : public BoardShow {
public:
    using BoardShow::BoardShow;

private:
    void Listen() override;
    void OnBoosterSingleBlockApplied(TileModel* tm);
    void OnBoosterBombBlockApplied(TileModel* tm);
    void OnBoosterCrossApplied(TileModel* tm, const BoardModel::Tiles& affectedTiles);
    void OnBoosterRainbowApplied(TileModel* tm, const std::vector<BoardEvents::BoosterRainbowJumpData>& jumpDataList);
    void OnBoosterDoubleRainbowApplied(TileModel* tm);
    void OnSwapPieceBoosterUsed(TileModel* t1, TileModel* t2);
    void OnIllegalBoosterApplied(TileModel* tm);
    // Defined in the .cpp, so only code there can use it. Args go to the Init of the Sequence,
    // after the tile.
    template <class Sequence, class... Args>
    void StartSequence(BoosterType booster, TileModel* target, bool isStronger, const Args&... args);
};
