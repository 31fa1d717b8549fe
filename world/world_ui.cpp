/*
 * Searches the tiles of the world's state, either for those that can be selected or for the one
 * nearest to a place.
 */
#include "world/world_ui.h"
#include "world/world_manager.h"

WorldTiles WorldUI::GetSelectableTiles() const {
    WorldTiles selectable;
    for (auto& tile : Manager->State.GetTiles())
        if (CanSelectTile(*tile)) selectable.push_back(tile);
    return selectable;
}

TilePtr WorldUI::GetNearestTile(engine::Vector3 place) const {
    TilePtr nearest;
    float least = std::numeric_limits<float>::max();
    for (auto& tile : Manager->State.GetTiles()) {
        auto middle = tile->position();
        float distance = engine::Distance(engine::Vector2(middle.x, middle.z), engine::Vector2(place.x, place.z));
        // A tile counts only if the place is closer to its middle than its size. Of two equally
        // near, the first stays.
        if (distance >= tile->size || distance >= least) continue;
        nearest = tile;
        least = distance;
    }
    return nearest;
}
