/*
 * Sets up a way point as an unbreakable block on its own layer, describes its two settings and
 * builds its name from them.
 */
#include "board/model/blocks/waypoints.h"
#include "board/model/blocks/tile_model.h"
#include "core/log.h"
#include "engine/base/registry.h"

static const engine::Register<WayPointModel> registered("WayPointModel");

WayPointModel::WayPointModel() {
    _type = BlockTypes::WAYPOINT;
    TileLayer = TileModel::WAY_POINT_LAYER;
    SetBreakable(false);
}

void WayPointModel::Describe(engine::Fields& fields) {
    BlockModel::Describe(fields);
    fields("MyDirection", MyDirection);
    fields("SingleUse", SingleUse);
}

std::string WayPointModel::ToString() const {
    // MyDirection is the index, so the order must follow its values. The first gives "waypoint_up"
    // for single use, otherwise "waypoint_up_loop".
    constexpr const char* names[] = {"up", "down", "left", "right", "none"};
    return std::string("waypoint_") + names[int(MyDirection)] + (SingleUse ? "" : "_loop");
}

bool WayPointModel::Break(float, bool) {
    Log::Error(this, "A way point is getting broken! This should never happen!");
    return false;
}
