#include "world/world_ui.h"
#include "world/world_manager.h"

WorldTiles WorldUI::GetSelectableTiles() const {
    WorldTiles selectable;
    for (auto& tile : Manager->State.GetTiles())
        if (CanSelectTile(*tile)) selectable.push_back(tile);
    return selectable;
}
