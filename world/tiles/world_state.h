#pragma once
#include "world/tiles/world_data_util.h"
#include "world/world_base.h"
#include <optional>

// The tiles of the world: which lie under fog, which belong together, and which come next. An empty list is the answer
// where nothing fits.
class WorldState : public WorldBase {
public:
    void Init(WorldManager& manager) override;
    void Shutdown() { _dataSet.Clear(); }

    // Does nothing when tiles are there.
    void Load();

    // Tiles are not stored: how far the player is in the story says which lie under fog.
    void Save() {}

    const WorldTiles& GetTiles() const { return _dataSet.TileList; }
    const std::vector<WorldZone>& GetZones() const { return _dataSet.ZoneList; }
    const WorldDataUtil& DataSet() const { return _dataSet; }

    // Null outside the list.
    TilePtr GetTile(int index) const;

    // Those that have one of the flags. A name asks for those of one zone.
    WorldTiles GetTiles(std::uint32_t flags, std::optional<std::string_view> zoneName = {}) const;

    // Where animals can be.
    WorldTiles GetWalkableTiles(std::optional<std::string_view> zoneName = {}) const;

    // What is revealed together with a tile: its zone when that is grouped. With includeLocked, also the tiles around
    // that nobody can open.
    WorldTiles GetZonedTiles(const TilePtr& tile, bool includeLocked) const;
    WorldTiles GetZonedTiles(int tileIndex, bool includeLocked) const;

    // The neighbours. takeAll takes locked ones too. zoneLock leaves out those of other zones.
    WorldTiles GetConnectedTiles(const WorldTile& tile, bool takeAll, bool zoneLock) const;
    WorldTiles GetConnectedTiles(const WorldTiles& tiles, bool takeAll, bool zoneLock) const;

    // Lifts the fog over a chapter's land, once. A silent one raises no event.
    void RevealChapter(int chapter, bool silent, float fadeDuration);

    void RevealTile(int index, bool silent);

    // Shows all that has been revealed, the locked tiles around it included.
    void LiftFog(float fadeDuration);

    // Sets the state of a tile and of all that is revealed with it.
    void SetTileState(int index, std::uint32_t flags);

    void SetStateAll(std::uint32_t flags);

    // Reveals the land of past chapters, and goes on with the first tile of the present one.
    void UpdateChapterRevealed();

    // In leaves, for what is still under fog.
    int GetTileCostsUpToChapter(int chapter) const;

    // Locked tiles that wait for something wait no longer.
    void UnlockAllDependencies();

    // -1 and an empty text for what is not there.
    std::string GetZoneName(int index) const;
    int GetZoneIndex(std::string_view name) const;

    // The order in which tiles are opened. Null at its ends.
    TilePtr GetNextTile() const { return TileInOrder(GetUnlockIndex()); }
    TilePtr GetPrevTile() const { return TileInOrder(GetUnlockIndex() - 1); }
    int GetUnlockIndex() const { return _dataSet.TileUnlockIndex; }
    void SetUnlockIndex(int index) { _dataSet.TileUnlockIndex = index; }
    void IncrementUnlockIndex(int amount) { _dataSet.TileUnlockIndex += amount; }

private:
    TilePtr TileInOrder(int position) const;
    WorldDataUtil _dataSet;
    std::vector<bool> _chapterRevealed;
};
