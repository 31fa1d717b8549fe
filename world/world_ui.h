#pragma once
#include "world/world_base.h"
#include "world/world_data_util.h"

// Which part of the fogged land the player has picked.
class WorldUI : public WorldBase {
public:
    // An index. -1 is none.
    int SelectedIndex = -1;

    // The names of zones that cannot be opened yet.
    std::vector<std::string> ZoneLock;

    // The player must look at the fog that lifts.
    bool ForceFogReveal = false;

    void ClearSelection() { SelectedIndex = -1; }
    bool CanSelectTile(const WorldTile& tile) const { return !tile.IsRevealed() && tile.zone > 0; }
    WorldTiles GetSelectableTiles() const;

    // The tile below a place, or near it. Null beyond all land.
    TilePtr GetNearestTile(engine::Vector3 place) const;

    void Shutdown() { ClearSelection(); }
};
