/*
 * Lets zoom clouds dash in a straight line and lay ice on the cells they enter. StepAfterMove runs
 * them through TickAll while the flag shared with the web builders is set. Zoom takes a direction
 * from FindDestination, walks on until a cell is refused, and lands on the last one that was
 * accepted. The direction is remembered, so that the next dash keeps to the same row or column.
 */
#include "board/obstacles/zoom_clouds.h"
#include "board/rules/board_model.h"
#include "core/util/random.h"
#include "engine/base/registry.h"

static const engine::Register<ZoomCloudModel> zoomCloud("ZoomCloudModel");
static const engine::Register<ZoomClouds> zoomClouds("ZoomClouds");

ZoomCloudModel::ZoomCloudModel() {
    _type = BlockTypes::ZOOMCLOUD;
    _pointValue = GameConst::POINTVAL_CLOUD;
}

void ZoomCloudModel::TakeOver(const ZoomCloudModel& from) {
    ContainerModel::TakeOver(from);
    Ticks = from.Ticks;
    _lastDir = from._lastDir;
}

void ZoomCloudModel::Tick() {
    Ticks--;
    // From 3 the event is raised at 2 and at 1, but not at 0.
    if (Ticks > 0) TicksChangedEvent.Invoke(0);
}

bool ZoomCloudModel::isValidDestination(const TileModel* tile) const {
    if (!tile || !tile->Active || tile->InvisibleBrick || tile->BuilderBlock()) return false;
    // Unlike a plain carrier, it can also enter a cell without a piece, if that holds something
    // spreadable or isn't occupied.
    if (tile->HasSwappableBlock()) return !HoldsObstacle(*tile);
    return tile->HasSpreadable() || !tile->IsOccupied();
}

Direction ZoomCloudModel::FindDestination() {
    auto* here = MyTileModel();
    // Emptied first, so that each way out without a direction returns NONE. The next call then has
    // no line to keep and tries all four directions.
    auto last = std::exchange(_lastDir, Direction::NONE);
    if (!here) return _lastDir;
    auto* next = here->IsWayPoint() ? here->GetWaypointDestination() : nullptr;
    if (next && !shouldAbandonWaypoint(next)) {
        if (isValidDestination(next)) _lastDir = here->GetWayPointDirection();
        return _lastDir;
    }
    auto isAcross = [](Direction direction) { return direction == Direction::LEFT || direction == Direction::RIGHT; };
    engine::RecycledVector<Direction> free;
    for (auto direction : {Direction::LEFT, Direction::RIGHT, Direction::DOWN, Direction::UP}) {
        // After LEFT, for example, LEFT and RIGHT are tried but not DOWN or UP, so a cloud at the
        // end of its row turns back.
        bool keepsLine = last == Direction::NONE || isAcross(last) == isAcross(direction);
        if (keepsLine && isValidDestination(here->GetAdjacentTileByDirection(direction))) free.push_back(direction);
    }
    if (!free.empty()) _lastDir = CGUtil::PickRandom(free);
    return _lastDir;
}

void ZoomCloudModel::Zoom() {
    auto self = Keep();
    auto* board = MyBoardModel();
    auto* here = MyTileModel();
    // Reset before the checks, so a cloud that can't move waits the full count again.
    Ticks = NUM_TICKS;
    if (!board || !here || !board->IsActiveRange(X(), Y())) return;
    auto direction = FindDestination();
    if (direction == Direction::NONE) return Log::Warning(this, "zoom cloud cannot move");

    auto next = [&](TileModel& tile) { return board->GetActiveTile(tile.BoardPos + Step(direction)); };
    TileModel* landing = nullptr;
    int step = 0;
    for (auto* tile = next(*here); isValidDestination(tile); tile = next(*tile)) {
        // It leaves its cell at the first step that succeeds, so a blocked cloud stays where it is
        // with its way point. Between here and the landing it is on no tile, and self keeps it
        // alive.
        if (!landing) {
            if (here->IsSingleUseWayPoint()) here->RemoveWayPoint();
            here->RemoveBuilderBlock();
        }
        // Counts from 0 along the way: the third cell gets 2.
        tile->AddIceFromZoomCloud(step);
        step++;
        landing = tile;
    }
    // Its way may lead out of the part that is played. Then it waits.
    if (!landing) return;
    landing->AddBlock(self, false, true);
    ZoomEvent.Invoke(landing);
}

bool ZoomCloudModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    auto* board = MyBoardModel();
    if (ObstacleCarrierModel::Break(delay, ignoreEffect) && board) board->ZoomClouds.Remove(*this);
    return Broken;
}

std::optional<float> ZoomClouds::StepAfterMove() {
    if (!Board.WebBuilders.NeedMoveObstacleSources) return {};
    bool zoomed = TickAll([](ZoomCloudModel& cloud) { cloud.Zoom(); });
    if (!zoomed) return {};
    return 0.25f;
}
