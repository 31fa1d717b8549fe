/*
 * Turns the moves that the board has worked out into falling views, then tells the board when they
 * have landed. OnBlocksFalling finds or makes the view of each moved piece, DropBlock sends it
 * along its path, and WaitForFallingBlocks polls the shared count in View.Falls until it is zero
 * and calls BalanceDone.
 */
#include "board/view/shows/falling_pieces.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/log/log.h"

void FallingPieces::Listen() { Hear(_board->BlocksFallingEvent, &FallingPieces::OnBlocksFalling); }

void FallingPieces::End() {
    // Without this a poll still under way could answer the board after the show has ended.
    _fallsPoll.Cancel();
    BoardShow::End();
}

// In each column the lowest piece starts at once, and each one above it a little after the one below.
void FallingPieces::OnBlocksFalling() {
    if (GameManager->BoardShutdownPending()) {
        Log::Error(&View, "OnBlocksFalling called post shutdown");
    } else {
        _columnDelays.assign(std::size_t(_board->ActiveMaxX + 1), 0.f);
        // Rows go from the bottom up, for the views as much as for the delays. If A falls from row
        // 1 to 0 and B from 2 to 1, A's view must leave row 1 before B's is put there, or it would
        // be overwritten.
        for (int y = _board->ActiveMinY; y < _board->ActiveMaxY; y++)
            for (int x = _board->ActiveMinX; x < _board->ActiveMaxX; x++) {
                auto tile = GetTile(x, y, false);
                auto* piece = _board->GetActiveTile(x, y)->SwappableBlock();
                // A path of fewer than two cells means that the piece hasn't moved.
                if (!tile || !piece || piece->MovePath.size() < 2) continue;
                bool isNew = !TakeView(*tile, *piece);
                if (isNew) tile->OnSpawn(*piece);
                auto& delay = _columnDelays[std::size_t(x)];
                DropBlock(*tile, isNew, delay);
                delay += BoardConfig::instance().CascadeColumnDelay;
            }
    }
    View.UpdateTileMaterials();
    WaitForFallingBlocks();
}

// The view of a piece still stands on a cell of its way. False: it has none yet.
bool FallingPieces::TakeView(TileView& to, BlockModel& piece) const {
    for (auto cell : piece.MovePath) {
        auto from = GetTile(cell.x, cell.y, true);
        auto view = from ? from->GetSwappableBlock() : nullptr;
        if (!view || view->Model().get() != &piece) continue;
        if (from.Get() != &to) {
            from->SetSwappableBlock(nullptr);
            to.SetSwappableBlock(view);
        }
        return true;
    }
    return false;
}

bool FallingPieces::DropBlock(TileView& tile, bool fromSpawner, float delay) {
    auto view = tile.GetSwappableBlock();
    auto* piece = view ? view->Model().get() : nullptr;
    if (!piece) return false;
    auto& path = piece->MovePath;
    auto first = GetTile(0, 0, true);
    // HasMoved keeps a view that is already on its way from being sent off twice.
    if (view->HasMoved || path.size() < 2 || !first) return view->HasMoved;
    Vector3 origin = first->Object().Position();
    _pathPoints.clear();
    _pathTiles.clear();
    for (auto cell : path) {
        _pathPoints.push_back({origin.x + float(cell.x), origin.y + float(cell.y)});
        _pathTiles.push_back(GetTile(cell.x, cell.y, false));
    }
    view->SetTileQueue(_pathTiles);
    view->SetFallCount(View.Falls);
    view->FallTo(tile.Object().Position(), BoardUtil::GetGravity(), float(piece->StepCount), double(piece->BalanceTime),
                 _pathPoints, delay);
    // Asked after FallTo, which is what sets the view moving. A new piece starts out invisible.
    view->SetAlpha(fromSpawner && view->IsMoving() ? 0 : 1);
    // The fall has used up both values; the next one counts from zero.
    piece->StepCount = 0;
    piece->BalanceTime = 0;
    view->HasMoved = true;
    return true;
}

// One wait for each board: the board counts on a single answer.
void FallingPieces::WaitForFallingBlocks() {
    constexpr float period = 0.033333335f;
    // A new fall during a wait replaces the old poll, so BalanceDone isn't called twice for it.
    _fallsPoll.Cancel();
    if (!_board || GameManager->BoardShutdownPending()) return;
    if (View.Falls.MovingBlockCount == 0) return _board->BalanceDone();
    _fallsPoll = BoardUtil::After(*_board, period, [self = Ref<FallingPieces>(this)] {
        if (self) self->WaitForFallingBlocks();
    });
}
