/*
 * Moves the views of a belt's load after the model has done its own shift. Walking along the path,
 * it empties each cell before filling it with what the cell before held, and closes the ring at
 * the first. The same step hands the views to their new cells at once and starts the animation, so
 * the cells are right while the pictures are still on their way.
 */
#include "board/view/shows/belt_moves.h"
#include "board/model/board_config.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/log/log.h"
#include "services/sound_manager.h"
#include <cmath>

namespace {
// A piece, and the lily pad below it.
struct Load {
    Ref<BlockView> piece, lily;
};

// Empties the cell and hands over what it held. Reading comes first, since the two calls after it
// clear the cell.
Load Take(TileView& tile) {
    Load load{tile.GetTransportable(), tile.GetLily()};
    tile.SetTransportable(nullptr);
    tile.SetLily(nullptr);
    return load;
}
}

// The model has moved all of it already. What comes from one cell goes to the next, and the last to the first.
void BeltMoves::OnShiftBlockTo(const BoardModel::Path& cells) {
    SoundManager::PlaySFX("river_move");
    auto first = cells.empty() ? nullptr : GetTile(cells[0].x, cells[0].y, false);
    if (!first) return;
    // The animation comes before the lily pad gets its new parent.
    auto put = [this](const Load& load, const Ref<TileView>& tile) {
        conveyorShiftAnim(load.piece, tile);
        conveyorShiftAnim(load.lily, tile);
        tile->SetTransportable(load.piece);
        tile->SetLily(load.lily);
        if (!load.lily) return;
        load.lily->Object().SetParent(&tile->Object());
        load.lily->SetMyTileView(tile);
    };
    // With cells A, B, C: A is lifted, B is lifted and gets A's load, C is lifted and gets B's,
    // and C's load goes to A after the loop.
    Load carried = Take(*first);
    for (auto cell : std::span(cells).subspan(1)) {
        auto tile = GetTile(cell.x, cell.y, false);
        // A missing cell is passed over and the load goes on to the next. The first is skipped if
        // the path comes back to it, because it is filled last.
        if (!tile || tile == first) continue;
        Load next = Take(*tile);
        put(carried, tile);
        carried = next;
    }
    put(carried, first);
}

// It leans into the way, goes a little too far, and settles.
void BeltMoves::conveyorShiftAnim(const Ref<BlockView>& transit, const Ref<TileView>& dest) const {
    if (!transit || !dest) return Log::Warning(&View, "null transit or dest");
    auto& config = BoardConfig::instance();
    Vector3 to = dest->Object().Position(), way = to - transit->Object().Position();
    // Rounded, so that a piece still slightly off its cell counts as a neighbor: 0.9 becomes 1.
    float dx = std::nearbyint(way.x), dy = std::nearbyint(way.y);
    // Sideways wins when both differ by one.
    bool isSideways = dx != 0 && std::abs(dx) <= 1, isUpright = !isSideways && dy != 0 && std::abs(dy) <= 1;
    if (!isSideways && !isUpright) {
        Log::Warning(&View, "transporting to a non-neighboring conveyor tile");
        // Where a belt ends and goes on elsewhere, its load comes out of the ground there.
        transit->EndMovement();
        transit->Object().SetPosition(to);
        // Shrunk to nothing first, so that it grows from 0 to full size at the new cell.
        transit->SetChildScale({});
        engine::Scale(transit->GetChildTransform(), 1, config.ConveyorMoveDuration).With(Ease::OutBack);
        return;
    }

    float time = config.ConveyorMoveDuration, recovery = config.ConveyorRecoveryDuration, side = isSideways ? dx : dy;
    // Past the target in the direction of travel: going left with an amount of 0.1, it reaches 0.1
    // left of the cell before it slides back.
    Vector3 beyond = (isSideways ? Vector3(side, 0) : Vector3(0, side)) * config.ConveyorJiggleOvershootAmount;
    transit->SlideTo(to + beyond, time).With(Ease::InOutQuad).Then(&transit->Object(), [transit, to, recovery] {
        auto& settle = transit->SlideTo(to, recovery);
        auto& curve = BoardConfig::instance().ConveyorTranslateRecoveryCurve;
        if (!curve.Empty()) settle.With(curve);
    });
    // Five degrees to either side, then back upright. Moves up or down don't tilt.
    if (auto& picture = transit->GetChildTransform(); picture && isSideways)
        engine::TurnLocalZ(picture, side * 5, time).With(Ease::InOutQuint).Then(picture, [picture, recovery] {
            engine::TurnLocalZ(picture, 0, recovery).With(BoardConfig::instance().ConveyorRotationRecoveryCurve);
        });
    // The second scaling is delayed by this time, so it takes over as the first ends. For a move
    // of 0.4 seconds that is at 0.3.
    float squashTime = 0.75f * time;
    // Sideways gives 1.15, up 0.9 and down 1.1.
    transit->ScaleSquashAndStretch(isSideways ? 1.15f : 1 - 0.1f * side, squashTime, 0, true,
                                   isSideways ? Ease::OutQuad : Ease::InOutQuad);
    transit->ScaleSquashAndStretch(1, config.ConveyorJiggleRecoveryDuration, squashTime, true, Ease::Linear,
                                   config.ConveyorJiggleRecoveryCurve);
}
