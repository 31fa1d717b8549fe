#pragma once
#include "core/engine.h"
#include "world/tiles/world_data_util.h"
#include "world/world_base.h"

class ZoneInfoPopup;

// Which part of the fogged land the player has picked. The camera flies there, and a menu tells about it.
class WorldUI : public WorldBase {
public:
    // Of the selected zone.
    Ref<ZoneInfoPopup> CurrentZoneInfo;

    // An index. -1 is none.
    int SelectedIndex = -1;

    // The names of zones that cannot be opened yet.
    std::vector<std::string> ZoneLock;

    // The player must look at the fog that lifts.
    bool ForceFogReveal = false;

    TilePtr GetSelectedTile() const;
    void ClearSelection();

    // A second time, or another tile of the same zone, takes the selection away. So does whatever can't be selected.
    void SelectTile(int tileIndex);

    bool CanSelectTile(const WorldTile& tile) const { return !tile.IsRevealed() && tile.zone > 0; }
    WorldTiles GetSelectableTiles() const;

    // The tile below a place, or near it. Null beyond all land.
    TilePtr GetNearestTile(Vector3 place) const;

    // Turns a tap of this frame into a selection.
    void UpdateTileSelection();

    // The mark of a zone that is bought at once. None for others.
    Ref<SceneObject> getZoneLocator(const WorldTile& tile) const;

    void Shutdown() { ClearSelection(); }

private:
    // The present touch began on the interface.
    bool _hasUI = false;
};
