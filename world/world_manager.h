#pragma once
#include "core/engine.h"
#include "world/animals/world_animals.h"
#include "world/fog/world_render.h"
#include "world/objects/world_objects.h"
#include "world/tiles/world_state.h"
#include "world/world_story.h"
#include "world/zones/world_ui.h"

// The world that is loaded, as GameManager->CurrentWorld: the map of tiles under its fog, and all that lives and stands
// there. Each concern is a part of its own:
//     if (auto world = GameManager->CurrentWorld) world->State.RevealChapter(3, false, 0.5f);
class WorldManager : public Component {
public:
    WorldRender Render;
    WorldUI UI;
    WorldState State;
    WorldAnimals Animals;
    WorldStory Story;
    class WorldObjects WorldObjects;

    // The layout. None after the end.
    std::shared_ptr<class WorldData> WorldData;

    // Starts the world.
    void Init(std::shared_ptr<class WorldData> data);

    // Ends it and, with reload, starts it anew.
    void Reset(bool reload);

    // Ends it for good, with its object.
    void Shutdown();

    void OnCreated() override;
    void OnLateUpdate() override { Render.RebuildChanged(); }
    void OnDestroyed() override;

    // Loads the tiles when there are none.
    void PrepareForReset() { State.Load(); }

    // Shows the land of all chapters that the player has reached, and that of the first two.
    void ClearFog();

    // Closes the selection and shows the fog as it is now.
    void OnWorldChanged();

    // Tiles. Null and empty when nothing fits.
    const WorldTiles& GetTiles() const { return State.GetTiles(); }
    TilePtr GetTile(int tileIndex) const { return State.GetTile(tileIndex); }
    TilePtr GetTile(std::string_view tileName) const;
    TilePtr GetTileByNameOrID(std::string_view tileValue) const;
    int GetCost(const TilePtr& tile) const;

    // Whether the player can open the land there: it borders on what is open. With -1, whether the leaves suffice for
    // any.
    bool CanUpgrade(int tileIndex) const;

    // The tile, or one that is opened with it, is the next in the order.
    bool canIncrementUnlockIndex(int tileIndex) const;

    bool IsInGroupedZone(int tileIndex1, int tileIndex2) const;

    // The tile of the group that has a story, else the tile itself.
    int getTileInGroupWithStoryId(int tileIndex) const;

    Vector3 GetZoneCenter(const TilePtr& tile) const;
    Vector3 GetRandomPositionInTile(int tileIndex) const;

private:
    void End();
    Routine CallUpdateMeshes();
};
