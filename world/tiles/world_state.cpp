/*
 * Answers which tiles belong together and changes their state as the story goes on. RevealChapter
 * goes through RevealTile to SetTileState, which spreads the change over the tile's group and its
 * locked border, and LiftFog then fades whatever is revealed but still covered.
 * UpdateChapterRevealed instead writes past chapters straight into the data set, without events or
 * fading. The lists returned share their tiles with the data set, so a change to a tile shows
 * everywhere. Init must come first, as the queries and changes rely on the loaded tiles and the
 * manager.
 */
#include "world/tiles/world_state.h"
#include "app/config/game_config.h"
#include "app/config/world/world_config.h"
#include "app/game/game_manager.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "world/story_util.h"
#include "world/world_manager.h"

void WorldState::Init(WorldManager& manager) {
    WorldBase::Init(manager);
    // One more than the highest chapter, so that the chapter number itself is the index: 12
    // chapters need slots 0 to 12.
    _chapterRevealed.assign(std::size_t(GameConfig::MaxChapter()) + 1, false);
    Load();
}
void WorldState::Load() {
    if (Manager->WorldData) _dataSet.Load(GameManager->WorldEntry().Name);
}

// ---------------------------------------------------------------------- Which tiles

TilePtr WorldState::GetTile(int index) const {
    return _dataSet.HasTile(index) ? _dataSet.TileList[std::size_t(index)] : nullptr;
}

template <class Test> static WorldTiles TilesThat(const WorldTiles& tiles, Test test) {
    WorldTiles found;
    for (auto& tile : tiles)
        if (test(*tile)) found.push_back(tile);
    return found;
}
WorldTiles WorldState::GetTiles(std::uint32_t flags, std::optional<std::string_view> zoneName) const {
    return TilesThat(GetTiles(), [&](const WorldTile& tile) {
        return tile.flags & flags && (!zoneName || GetZoneName(tile.zone) == *zoneName);
    });
}
WorldTiles WorldState::GetWalkableTiles(std::optional<std::string_view> zoneName) const {
    return TilesThat(GetTiles(TileFlags::Revealed, zoneName), [](const WorldTile& tile) { return !tile.IsLocked(); });
}

WorldTiles WorldState::GetZonedTiles(const TilePtr& tile, bool includeLocked) const {
    WorldTiles group{tile};
    // The whole list is searched, so the given tile is found again among its zone and is not added
    // twice.
    if (_dataSet.GroupedZoneOf(*tile))
        group = TilesThat(GetTiles(), [&](const WorldTile& other) { return other.zone == tile->zone; });
    if (!includeLocked) return group;
    // takeAll must be true here, or the locked tiles that this filter wants would be dropped
    // beforehand. Tiles that belong to a zone are left out, since they are revealed with their own
    // zone.
    auto border = TilesThat(GetConnectedTiles(group, true, false), [](const WorldTile& tile) {
        return tile.IsLocked() && !tile.IsPersistent() && !tile.IsRevealed() && tile.zone == 0;
    });
    group.insert(group.end(), border.begin(), border.end());
    return group;
}
WorldTiles WorldState::GetZonedTiles(int tileIndex, bool includeLocked) const {
    auto tile = GetTile(tileIndex);
    return tile ? GetZonedTiles(tile, includeLocked) : WorldTiles();
}

WorldTiles WorldState::GetConnectedTiles(const WorldTile& tile, bool takeAll, bool zoneLock) const {
    WorldTiles connected;
    for (std::size_t slot = 0; slot < 6; slot++) {
        // A tile's six places start at six times its index, so the third neighbour of tile 2 is at
        // 14. An empty place holds -1, for which GetTile gives null.
        auto neighbor = GetTile(_dataSet.nTable[6 * std::size_t(tile.index) + slot]);
        if (!neighbor || !neighbor->IsActive()) continue;
        // Zone 0 is open to all zones. With zoneLock, a tile of zone 2 reaches zones 0 and 2 but
        // not zone 3. takeAll passes over this test.
        bool isOpen = !zoneLock || tile.zone == 0 || neighbor->zone == 0 || tile.zone == neighbor->zone;
        if (takeAll || (!neighbor->IsLocked() && isOpen)) connected.push_back(neighbor);
    }
    return connected;
}
WorldTiles WorldState::GetConnectedTiles(const WorldTiles& tiles, bool takeAll, bool zoneLock) const {
    WorldTiles connected;
    for (auto& tile : tiles)
        for (auto& neighbor : GetConnectedTiles(*tile, takeAll, zoneLock))
            if (!std::ranges::count(tiles, neighbor) && !std::ranges::count(connected, neighbor))
                connected.push_back(neighbor);
    return connected;
}

std::string WorldState::GetZoneName(int index) const {
    bool isThere = index >= 0 && std::size_t(index) < GetZones().size();
    return isThere ? GetZones()[std::size_t(index)].name : "";
}
int WorldState::GetZoneIndex(std::string_view name) const {
    auto zone = std::ranges::find(GetZones(), name, &WorldZone::name);
    return zone == GetZones().end() ? -1 : int(zone - GetZones().begin());
}

// ---------------------------------------------------------------------- Their state

void WorldState::RevealChapter(int chapter, bool silent, float fadeDuration) {
    // The negative case is tested first because the cast to an unsigned index would turn it into a
    // huge number.
    if (chapter < 0 || std::size_t(chapter) >= _chapterRevealed.size() || _chapterRevealed[std::size_t(chapter)])
        return;
    _chapterRevealed[std::size_t(chapter)] = true;
    // The tiles are gathered before any changes. In a grouped zone the first tile reveals the
    // others, which RevealTile then skips, so the zone raises one event and not one for each tile.
    for (auto& tile : TilesThat(GetTiles(), [&](const WorldTile& tile) { return tile.chapter == chapter; }))
        RevealTile(tile->index, silent);
    LiftFog(fadeDuration);
}
void WorldState::LiftFog(float fadeDuration) {
    // Tiles whose fade has already moved on from 0 are left out, so a second call does not start
    // them over.
    auto isCovered = [](const WorldTile& tile) { return tile.IsRevealed() && tile.trans == 0; };
    Manager->Render.FadeOutTiles(TilesThat(GetTiles(), isCovered), fadeDuration);
}
void WorldState::RevealTile(int index, bool silent) {
    auto tile = GetTile(index);
    if (!tile || !tile->IsActive() || tile->IsRevealed()) return;
    SetTileState(index, TileFlags::Revealed);
    if (!silent) GlobalEvent->TileRevealed.Invoke(index);
}
void WorldState::SetTileState(int index, std::uint32_t flags) {
    if (!_dataSet.HasTile(index)) return Log::Warning("WorldState", "index out of range for UpdateTileState");
    // The group is complete before the first flag is written. This matters because the border is
    // chosen by the very flags that the loop replaces.
    for (auto& tile : GetZonedTiles(index, true)) _dataSet.SetFlags(tile->index, flags);
}
void WorldState::SetStateAll(std::uint32_t flags) {
    bool hasChanged = false;
    for (auto& tile : GetTiles()) {
        auto before = tile->flags;
        _dataSet.SetFlags(tile->index, flags);
        hasChanged |= tile->flags != before;
    }
    // Raised once after the loop, and only if some flags differ; setting the same state again
    // stays quiet.
    if (hasChanged) Manager->OnWorldChanged();
}

// ---------------------------------------------------------------------- Their order

TilePtr WorldState::TileInOrder(int position) const {
    auto* data = Manager ? Manager->WorldData.get() : nullptr;
    bool isThere = data && position >= 0 && std::size_t(position) < data->UnlockOrder.size();
    return isThere ? GetTile(data->UnlockOrder[std::size_t(position)]) : nullptr;
}

// Tiles with chapter 0 are left alone. This does not mark chapters in _chapterRevealed.
void WorldState::UpdateChapterRevealed() {
    int present = StoryUtil::GetCurrentChapterNum();
    for (auto& tile : GetTiles())
        if (tile->chapter > 0 && tile->chapter < present && !tile->IsRevealed())
            _dataSet.SetFlags(tile->index, TileFlags::Revealed);
    auto& order = Manager->WorldData->UnlockOrder;
    // Entries that point to no tile are passed over, since GetTile gives null for them.
    auto next = std::ranges::find_if(order, [&](int index) {
        auto tile = GetTile(index);
        return tile && tile->chapter >= present;
    });
    // With chapters 1, 1, 2, 3 in the order and chapter 2 present, the index becomes 2. If the
    // first entry already fits, or none does, the index stays as it was.
    if (next != order.end() && next != order.begin()) SetUnlockIndex(int(next - order.begin()));
}

// The given chapter itself is not counted. For chapter 2, a grouped zone of three tiles at 50 and
// a single tile at 20, all covered and in chapter 1, make 70.
int WorldState::GetTileCostsUpToChapter(int chapter) const {
    int costs = 0;
    std::vector<int> countedZones;
    for (auto& tile : GetTiles()) {
        if (tile->chapter <= 0 || tile->chapter >= chapter || tile->IsRevealed()) continue;
        if (_dataSet.GroupedZoneOf(*tile)) {
            if (std::ranges::count(countedZones, tile->zone)) continue;
            countedZones.push_back(tile->zone);
        }
        costs += _dataSet.GetCost(*tile);
    }
    return costs;
}

void WorldState::UnlockAllDependencies() {
    for (auto& tile : GetTiles()) {
        if (!tile->IsLocked() || tile->dependency.empty()) continue;
        // Only this one bit is cleared. SetFlags would replace the state and start the fog again.
        tile->flags &= ~TileFlags::Locked;
        std::erase(Manager->UI.ZoneLock, GetZoneName(tile->zone));
    }
}
