/*
 * Sets up way points as unbreakable markers on a tile layer of their own, which hold a direction
 * and whether they serve once.
 */
#include "board/obstacles/waypoints.h"
#include "board/model/tile_model.h"
#include "core/log/log.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"

static const engine::Register<WayPointModel> registered("WayPointModel");

WayPointModel::WayPointModel() {
    _type = BlockTypes::WAYPOINT;
    TileLayer = TileModel::WAY_POINT_LAYER;
    SetBreakable(false);
}

void WayPointModel::Describe(engine::Fields& fields) {
    BlockModel::Describe(fields);
    ENGINE_FIELDS(MyDirection, SingleUse);
}

std::string WayPointModel::ToString() const {
    return "waypoint_" + engine::ToLower(engine::NameOf(MyDirection)) + (SingleUse ? "" : "_loop");
}

// Doesn't call the base, so a direct call that gets past SetBreakable(false) still changes
// nothing.
bool WayPointModel::Break(float, bool) {
    Log::Error(this, "A way point is getting broken! This should never happen!");
    return false;
}
