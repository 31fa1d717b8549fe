#pragma once
#include "app/config/world/world_data.h"

// Tiles are shared: an animation may still hold some when the world is made anew.
using TilePtr = std::shared_ptr<WorldTile>;
using WorldTiles = std::vector<TilePtr>;

// The tiles and zones of the loaded world. They begin as a copy of the layout and are not stored.
struct WorldDataUtil {
    static constexpr int CURRENT_SAVE_VERSION = 104;

    // Empty before a layout is loaded.
    WorldTiles TileList;
    std::vector<WorldZone> ZoneList;

    // The place in WorldData::UnlockOrder of the tile that comes next.
    int TileUnlockIndex = 0;

    // The indices of each tile's neighbours, six places for each tile. -1 is none.
    std::vector<int> nTable;

    void InitFromData(std::string_view worldName);

    // Does nothing when tiles are there.
    void Load(std::string_view worldName);

    // Writes the state of all tiles into the player's state. The game reads it nowhere.
    void Save(std::string_view worldName) const;

    void Clear() { *this = {}; }

    // A field of hexagonal tiles in rings around the middle.
    static std::vector<WorldTile> GenerateTiles(const WorldData& worldData);

    bool HasTile(int index) const { return index >= 0 && std::size_t(index) < TileList.size(); }

    // Null for zone 0 and outside the list.
    const WorldZone* GroupedZoneOf(const WorldTile& tile) const;

    // What the tile costs, or its whole zone when that is bought at once.
    int GetCost(const WorldTile& tile) const;

    // Replaces the state of a tile. Its fog begins anew.
    void SetFlags(int tileIndex, std::uint32_t newFlags);

    // 0 when no tile has that name.
    int GetNamedTileIndex(std::string_view tileName) const;

private:
    void FindNeighbors();
};
