/*
 * Lists the fields of a world's layout and its parts under their stored keys.
 */
#include "app/config/world/world_data.h"

static const engine::Register<WorldData> registered("WorldData");

void WorldTile::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(index, name, flags);
    // The key differs from the member because position() is already a method. The matrices, trans
    // and upgradeState aren't listed at all.
    fields("position", place);
    ENGINE_FIELDS(size, zone, cost, chapter, dependency, descLocKey, Story, StoryGUID);
}
void WorldZone::Describe(engine::Fields& fields) { ENGINE_FIELDS(name, cost, grouped, color); }
void HeightMap::Describe(engine::Fields& fields) { ENGINE_FIELDS(map, gridSize, scale, offset); }
void LevelSnapshot::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, Position, Rotation); }
void WorldData::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Version, Size, RingCount, TileSize, CameraStartPosition, CameraStartRotation, ZoomTiltAmount,
                  MinHeight, MaxHeight, TileList, ZoneList);
    // Again key and member differ, so renaming the member leaves the key alone.
    fields("HeightMap", Heights);
    ENGINE_FIELDS(UnlockOrder, LevelBackgroundSnapshots);
}
