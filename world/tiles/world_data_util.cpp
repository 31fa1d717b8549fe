/*
 * Builds the working tiles of a world from its layout and answers questions about cost, zone and
 * name. InitFromData copies the layout, or generates rings of hexagons when it has no tiles, then
 * sets the starting flags and matrices and lastly the neighbour table. That table and the tile
 * indices both follow the order of TileList, so they hold only while that order stays as it is.
 */
#include "world/tiles/world_data_util.h"
#include "app/config/world/world_config.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

using engine::Matrix4, engine::Vector2, engine::Vector3;

// From the middle of a hexagon to that of its neighbour, for a size of 1.
static constexpr float step = 0.866f;

void WorldDataUtil::InitFromData(std::string_view worldName) {
    auto data = WorldConfig::GetWorldEntry(worldName).DataRef;
    // This comes before the list is cleared, so a world without data leaves the tiles already
    // loaded in place.
    if (!data) return Log::Error("WorldDataUtil", "WorldData is null.");
    TileList.clear();
    for (auto& tile : data->TileList.empty() ? GenerateTiles(*data) : data->TileList) {
        TileList.push_back(std::make_shared<WorldTile>(tile));
        // A layout from which a tile was taken may count otherwise.
        TileList.back()->index = int(TileList.size()) - 1;
    }
    // GetCost looks into ZoneList for grouped zones, so the zones must be in place before the loop
    // below.
    ZoneList = data->ZoneList;
    for (auto& tile : TileList) {
        bool isFirst = tile == TileList[0];
        // A free first tile is where the world starts, so its flags are replaced and it lies open.
        // Any other free tile cannot be bought and gets Locked on top of the flags it has.
        if (GetCost(*tile) == 0 && isFirst) tile->flags = TileFlags::Active | TileFlags::Revealed;
        if (GetCost(*tile) == 0 && !isFirst) tile->flags |= TileFlags::Locked;
        Vector3 scale{tile->size, 1, tile->size}, place = tile->place;
        tile->matrix = Matrix4::Pose(place, {}, scale);
        // The second matrix has x and z negated: a tile at (3, 0, -2) is placed at (-3, 0, 2).
        tile->lwMatrix = Matrix4::Pose({-place.x, place.y, -place.z}, {}, scale);
    }
    FindNeighbors();
}

void WorldDataUtil::FindNeighbors() {
    constexpr std::size_t slots = 6;
    nTable.assign(slots * TileList.size(), -1);
    for (std::size_t i = 0; i < TileList.size(); i++) {
        std::size_t found = 0;
        for (std::size_t k = 0; k < TileList.size(); k++) {
            float distance = Distance(TileList[i]->position(), TileList[k]->position());
            // The tenth on top allows for the wider columns of generated tiles. With a size of 2
            // the limit is about 1.91; neighbours lie about 1.73 or 1.75 away, and the next tiles
            // 3 or more.
            if (k == i || distance >= 1.1f * step * TileList[i]->size) continue;
            // A seventh neighbour is counted for the error below but not written, as it would land
            // in the places of the next tile.
            if (found < slots) nTable[slots * i + found] = int(k);
            found++;
        }
        if (found > slots) Log::Error("WorldDataUtil", "Error: error in neighbor table calculation.");
    }
}

void WorldDataUtil::Load(std::string_view worldName) {
    if (TileList.empty()) InitFromData(worldName);
}

std::vector<WorldTile> WorldDataUtil::GenerateTiles(const WorldData& worldData) {
    float size = worldData.TileSize;
    std::vector<WorldTile> tiles;
    auto add = [&](Vector2 place, std::uint32_t flags) {
        tiles.push_back({.index = int(tiles.size()), .flags = flags, .place = {place.x, 0, place.y}, .size = size});
    };
    add({}, TileFlags::Active);
    constexpr Vector2 sides[] = {{1, 0.5f}, {0, 1}, {-1, 0.5f}, {-1, -0.5f}, {0, -1}, {1, -0.5f}};
    for (int ring = 1; ring <= worldData.RingCount; ring++) {
        // Each ring starts at its lowest corner and walks six sides of ring steps back to it,
        // adding a tile after each step. Two rings give 1 + 6 + 12 = 19 tiles.
        Vector2 place{0, -step * size * float(ring)};
        for (Vector2 side : sides)
            for (int i = 0; i < ring; i++) {
                // A little more than the tiles are wide, so that a gap stays between the columns.
                place += {0.76f * size * side.x, step * size * side.y};
                add(place, Length(place) < worldData.Size / 2 ? TileFlags::Active : TileFlags::Inactive);
            }
    }
    return tiles;
}

const WorldZone* WorldDataUtil::GroupedZoneOf(const WorldTile& tile) const {
    bool hasZone = tile.zone > 0 && std::size_t(tile.zone) < ZoneList.size();
    return hasZone && ZoneList[std::size_t(tile.zone)].grouped ? &ZoneList[std::size_t(tile.zone)] : nullptr;
}
int WorldDataUtil::GetCost(const WorldTile& tile) const {
    auto* zone = GroupedZoneOf(tile);
    // Each tile of a grouped zone answers with the price of the whole zone, so whoever adds up
    // costs must count such a zone once.
    return zone ? zone->cost : tile.cost;
}
void WorldDataUtil::SetFlags(int tileIndex, std::uint32_t newFlags) {
    if (!HasTile(tileIndex)) return;
    auto& tile = *TileList[std::size_t(tileIndex)];
    tile.SetState(newFlags);
    // A trans of 0 is also what WorldState::LiftFog looks for when it gathers revealed tiles to
    // fade.
    tile.trans = 0;
}
int WorldDataUtil::GetNamedTileIndex(std::string_view tileName) const {
    auto tile = std::ranges::find(
        TileList, tileName, [](auto& tile) -> auto& { return tile->name; });
    return tile == TileList.end() ? 0 : (*tile)->index;
}

void WorldDataUtil::Save(std::string_view worldName) const {
    if (worldName.empty()) return Log::Error("WorldDataUtil", "WorldName is empty.");
    std::string states;
    // One character for each tile in list order: states 1, 4 and 0 become "140".
    for (auto& tile : TileList) states += char('0' + tile->State());
    auto record = gs::data::Data::Obj("V", CURRENT_SAVE_VERSION, "UI", TileUnlockIndex, "TS", states);
    PlayerState::SetValue(StateKey(GameConst::WORLD_SAVE_KEY, worldName), gs::data::JSON::Stringify(record));
}
