/*
 * Keeps the upgrade states of the tiles and answers for the height of the land and the reach of
 * the fog. Init takes its own copy of the height map, which the height queries read until Shutdown
 * empties it. The tiles themselves belong to State and are reached through Manager.
 */
#include "world/world_render.h"
#include "core/log/log.h"
#include "story/story_util.h"
#include "world/world_manager.h"

void WorldRender::Init(WorldManager& manager) {
    // Comes first, because the next line already needs Manager.
    WorldBase::Init(manager);
    _heights = Manager->WorldData ? Manager->WorldData->Heights : HeightMap();
    if (_heights.gridSize < 1) Log::Error("WorldRender", "Error: world is missing height map");
}

void WorldRender::UpdateMeshes(std::uint32_t, bool fast, bool anim) {
    if (!fast) UpdateUpgradeStates(anim);
}
void WorldRender::UpdateUpgradeStates(bool) {
    int chapter = StoryUtil::GetCurrentChapterNum();
    for (auto& tile : Manager->State.GetTiles())
        if (tile->chapter == chapter)
            tile->upgradeState = Manager->UI.CanSelectTile(*tile) ? WorldTile::UpgradeStateLevels : 127;
}
void WorldRender::FadeOutTiles(const WorldTiles& tiles, float) {
    for (auto& tile : tiles) tile->trans = WorldTile::TransLevels;
}

float WorldRender::HeightSample(int x, int y) const {
    int last = _heights.gridSize - 1;
    // Rows lie one after another, and places outside repeat the edge. With gridSize 4, (2,1) reads
    // entry 6, and (5,1) reads entry 7 as (3,1) does.
    return _heights.map[std::size_t(std::clamp(x, 0, last) + std::clamp(y, 0, last) * _heights.gridSize)];
}
float WorldRender::GetMapHeight(engine::Vector3 place) const {
    if (_heights.gridSize < 1) return 0;
    float x = (place.x * _heights.scale.x + _heights.offset) / HeightMap::GRID_SCALE;
    float z = (place.z * _heights.scale.y + _heights.offset) / HeightMap::GRID_SCALE;
    int left = engine::RoundDown(x), low = engine::RoundDown(z);
    // Blends along x within a row; the return then blends two rows along z. At x 2.25, column 2
    // weighs 0.75 and column 3 weighs 0.25.
    auto row = [&](int y) { return engine::Lerp(HeightSample(left, y), HeightSample(left + 1, y), x - std::floor(x)); };
    return engine::Lerp(row(low), row(low + 1), z - std::floor(z));
}

bool WorldRender::IsClear(engine::Vector3 place) const {
    constexpr float Margin = 1;
    float clear = std::numeric_limits<float>::max(), fog = clear;
    for (auto& tile : Manager->State.GetTiles()) {
        auto middle = tile->position();
        float& least = tile->IsRevealed() ? clear : fog;
        least = std::min(least, std::hypot(middle.x - place.x, middle.z - place.z));
    }
    // With revealed land 3 away, fog at 6 is clear and fog at 5 is not. Without any revealed tile
    // the answer is false.
    return clear + 2 * Margin < fog;
}
