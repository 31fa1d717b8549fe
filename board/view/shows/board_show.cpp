/*
 * Ties a show to its board: Begin subscribes, End lets go, and the helpers pass on to the view.
 */
#include "board/view/shows/board_show.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"

void BoardShow::Begin(BoardModel& board) {
    // Set before Listen, which reads the board's events from it.
    _board = board;
    Listen();
}

void BoardShow::End() {
    // Skipped without a board, whose events these are.
    if (_board) _heard.End();
}

Tween BoardShow::After(float seconds, engine::Callback<void()> call) const {
    return engine::After(&View, seconds, std::move(call));
}

SceneObject& BoardShow::Object() const { return View.Object(); }
Ref<TileView> BoardShow::GetTile(int x, int y, bool isValid) const { return View.GetTile(x, y, isValid); }
Ref<TileView> BoardShow::TileOf(const TileModel* cell) const {
    return cell ? GetTile(cell->X(), cell->Y(), true) : nullptr;
}
