/*
 * Runs the loaded world as a set of parts and answers questions about its tiles. Init gives the
 * parts their manager in a fixed order, then brings up the fog, the camera and the change event.
 * End shuts the parts down, and Reset, Shutdown and OnDestroyed all go through it. The tile
 * queries build on State and its data set.
 */
#include "world/world_manager.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/store/player_currency.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "effects/particle_manager.h"
#include "engine/base/text.h"
#include "engine/render/screen.h"
#include "ui/camera_manager.h"
#include "ui/physical_back_button.h"
#include "world/map_effect.h"
#include "world/story_util.h"

static const Register<WorldManager> registered("WorldManager");

namespace {
// Without such a tile it rains where the player looks.
struct Weather : IWeather {
    Ref<EffectController> Create(const EffectData& effect, std::string_view tileName) const override {
        auto world = GameManager->CurrentWorld;
        if (auto tile = world ? world->GetTileByNameOrID(tileName) : nullptr)
            return CreateMapEffect(effect, tile->position());
        auto& screen = *engine::Screen;
        return CreateMapEffect(effect,
                               CameraManager->ScreenToGround({float(screen.Width()) / 2, float(screen.Height()) / 2}));
    }
};
}

void WorldManager::OnCreated() {
    // The callbacks capture nothing and ask for the current world each time, so they hold across a
    // change of worlds and answer 0 or false without one.
    CameraManager->HeightOfLand = [](Vector3 place) {
        auto world = GameManager->CurrentWorld;
        return world ? world->Render.GetMapHeight(place) : 0;
    };
    CameraManager->ChapterOfLand = &StoryUtil::GetClearedChapter;
    *PhysicalBackButton::IsWorldWatched = [] {
        auto world = GameManager->CurrentWorld;
        return world && world->UI.ForceFogReveal;
    };
}

void WorldManager::Init(std::shared_ptr<class WorldData> data) {
    // Has to be in place before the parts start, since Render.Init reads the height map from it.
    WorldData = std::move(data);
    State.Init(*this);
    Render.Init(*this);
    Story.Init(*this);
    UI.Init(*this);
    Animals.Init(*this);
    WorldObjects.Init(*this);
    IWeather::Set(std::make_shared<Weather>());
    // The parts are already started here, but the first meshes, the camera and the event are left
    // out, so this call does not sign up for world changes.
    if (!StoryUtil::CheckDuplicateNodes()) return Log::Error(this, "Duplicate story GUID detected. Game will not run.");
    Render.UpdateUpgradeStates(false);
    Render.UpdateMeshes(0, false, false);
    CameraManager->Init();
    GlobalEvent->WorldStateChanged.Register(this, &WorldManager::OnWorldChanged);
}

void WorldManager::End() {
    UI.Shutdown();
    Render.Shutdown();
    Animals.Shutdown();
    State.Shutdown();
    Story.Shutdown();
    WorldObjects.Shutdown();
}
void WorldManager::Reset(bool reload) {
    End();
    ParticleManager::ClearWorldEffects();
    // End leaves WorldData alone, so the same layout can be handed in again.
    if (reload) Init(WorldData);
}
void WorldManager::Shutdown() {
    engine::CancelTweens(&Object());
    GlobalEvent->WorldStateChanged.UnRegister(this, &WorldManager::OnWorldChanged);
    End();
    // Dropped only after End, so the parts still have the layout while they shut down.
    WorldData = nullptr;
    engine::Destroy(&Object());
}
void WorldManager::OnDestroyed() {
    // Covers an object that goes without Shutdown. After a Shutdown the same steps run again, so
    // each part has to bear being shut down twice.
    GlobalEvent->WorldStateChanged.UnRegister(this, &WorldManager::OnWorldChanged);
    End();
}

void WorldManager::ClearFog() {
    // With 0 chapters cleared this gives 2, with 5 it gives 5, as far as ClampChapter lets them
    // pass.
    int last = GameManager->ClampChapter(std::max(2, StoryUtil::GetClearedChapter()));
    for (int chapter = 1; chapter <= last; chapter++) State.RevealChapter(chapter, false, 0);
    // The chapters are all revealed first, and one update at the end of the frame then shows them
    // together.
    Start(&WorldManager::CallUpdateMeshes);
}
Routine WorldManager::CallUpdateMeshes() {
    co_await engine::EndOfFrame();
    Render.UpdateMeshes(0, false, false);
}
void WorldManager::OnWorldChanged() {
    UI.ClearSelection();
    Render.UpdateMeshes(0, false, true);
}

// ---------------------------------------------------------------------- Tiles

TilePtr WorldManager::GetTile(std::string_view tileName) const {
    auto tile = std::ranges::find(
        GetTiles(), tileName, [](auto& tile) -> auto& { return tile->name; });
    return tile == GetTiles().end() ? nullptr : *tile;
}
TilePtr WorldManager::GetTileByNameOrID(std::string_view tileValue) const {
    if (tileValue.empty()) return nullptr;
    // A name wins over a number: a tile named "12" is found before the one with index 12.
    if (auto tile = GetTile(tileValue)) return tile;
    auto index = engine::ToInteger(tileValue);
    // A number too large for int, such as 3000000000, finds nothing instead of being cut down to
    // the index of some other tile.
    return index && std::in_range<int>(*index) ? GetTile(int(*index)) : nullptr;
}
// Null costs 0, which a caller cannot tell from a tile that is free.
int WorldManager::GetCost(const TilePtr& tile) const { return tile ? State.DataSet().GetCost(*tile) : 0; }

bool WorldManager::CanUpgrade(int tileIndex) const {
    // The two questions differ: -1 only weighs prices against the leaves, while a given index
    // looks at the state and the borders and leaves the price out.
    if (tileIndex == -1)
        return std::ranges::any_of(UI.GetSelectableTiles(),
                                   [&](auto& tile) { return GetCost(tile) <= PlayerState::GetLeavesBalance(); });
    auto tile = GetTile(tileIndex);
    if (!tile || !tile->IsActive() || tile->IsLocked() || tile->IsRevealed()) return false;
    // One member that touches revealed land is enough, so a tile in the middle of its group can
    // open through another at the edge.
    return std::ranges::any_of(State.GetZonedTiles(tile, false), [&](auto& member) {
        return std::ranges::any_of(State.GetConnectedTiles(*member, false, false),
                                   [](auto& neighbor) { return neighbor->IsRevealed(); });
    });
}

bool WorldManager::canIncrementUnlockIndex(int tileIndex) const {
    auto next = State.GetNextTile(), tile = GetTile(tileIndex);
    if (!next) return false;
    // The index may move on only after the next tile has been revealed.
    if (!next->IsRevealed()) {
        Log::Error(this, "Attempting to unlock index on non-revealed tile.");
        return false;
    }
    // Another tile of the same zone counts only when that zone is grouped; otherwise it must be
    // the next tile itself.
    return tile == next || (tile && State.DataSet().GroupedZoneOf(*next) && tile->zone == next->zone);
}

bool WorldManager::IsInGroupedZone(int tileIndex1, int tileIndex2) const {
    auto tile = GetTile(tileIndex1), other = GetTile(tileIndex2);
    // Two tiles that share a zone which isn't grouped still give false.
    return tile && other && State.DataSet().GroupedZoneOf(*tile) && tile->zone == other->zone;
}

int WorldManager::getTileInGroupWithStoryId(int tileIndex) const {
    auto tile = GetTile(tileIndex);
    // A tile with its own story is answered before the group is searched. An unknown index comes
    // back unchanged, as does one whose group has no story.
    if (!tile || !tile->StoryGUID.empty()) return tileIndex;
    for (auto& member : State.GetZonedTiles(tile, false))
        if (!member->StoryGUID.empty()) return member->index;
    return tileIndex;
}

Vector3 WorldManager::GetZoneCenter(const TilePtr& tile) const {
    // The tile must not be null. The result is the middle of the box around all members, not their
    // average: x of 0, 1 and 8 gives 4, not 3.
    Vector3 low = tile->position(), high = low;
    for (auto& member : State.GetZonedTiles(tile, State.DataSet().GroupedZoneOf(*tile))) {
        Vector3 place = member->position();
        low = {std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z)};
    }
    return engine::Lerp(low, high, 0.5f);
}
Vector3 WorldManager::GetRandomPositionInTile(int tileIndex) const {
    auto tile = GetTile(tileIndex);
    // An unknown index gives the origin, which looks like any other place to the caller.
    if (!tile) return {};
    // The square root spreads the places evenly over the disc; without it they would crowd at the
    // middle. For a size of 10, a share of 0.25 gives a distance of 2.
    float distance = 0.4f * tile->size * std::sqrt(engine::Chance->Share());
    Vector3 away = engine::AngleAxis(engine::Chance->Range(0.f, 360.f), {0, 1, 0}) * Vector3(distance, 0, 0);
    return tile->position() + away + Vector3(0, 0.1f, 0);
}
