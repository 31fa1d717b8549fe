#include "app/config/world/world_data.h"

static const engine::Register<WorldData> registered("WorldData");

void WorldTile::Describe(engine::Fields& fields) {
    fields("index", index);
    fields("name", name);
    fields("flags", flags);
    fields("position", place);
    fields("size", size);
    fields("zone", zone);
    fields("cost", cost);
    fields("chapter", chapter);
    fields("dependency", dependency);
    fields("descLocKey", descLocKey);
    fields("Story", Story);
    fields("StoryGUID", StoryGUID);
}
void WorldZone::Describe(engine::Fields& fields) {
    fields("name", name);
    fields("cost", cost);
    fields("grouped", grouped);
    fields("color", color);
}
void HeightMap::Describe(engine::Fields& fields) {
    fields("map", map);
    fields("gridSize", gridSize);
    fields("scale", scale);
    fields("offset", offset);
}
void LevelSnapshot::Describe(engine::Fields& fields) {
    fields("Name", Name);
    fields("Position", Position);
    fields("Rotation", Rotation);
}
void WorldData::Describe(engine::Fields& fields) {
    fields("Version", Version);
    fields("Size", Size);
    fields("RingCount", RingCount);
    fields("TileSize", TileSize);
    fields("CameraStartPosition", CameraStartPosition);
    fields("CameraStartRotation", CameraStartRotation);
    fields("ZoomTiltAmount", ZoomTiltAmount);
    fields("MinHeight", MinHeight);
    fields("MaxHeight", MaxHeight);
    fields("TileList", TileList);
    fields("ZoneList", ZoneList);
    fields("HeightMap", Heights);
    fields("UnlockOrder", UnlockOrder);
    fields("LevelBackgroundSnapshots", LevelBackgroundSnapshots);
}
