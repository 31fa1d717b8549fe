#pragma once
#include "board/view/shows/board_show.h"

// How a belt carries its load on by one cell.
class BeltMoves : public BoardShow {
public:
    using BoardShow::BoardShow;

private:
    void Listen() override { Hear(_board->ConveyorShiftEvent, &BeltMoves::OnShiftBlockTo); }
    void OnShiftBlockTo(const BoardModel::Path& cells);
    void conveyorShiftAnim(const Ref<BlockView>& transit, const Ref<TileView>& dest) const;
};
