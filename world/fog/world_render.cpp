/*
 * Turns the state of the world's tiles into coloured discs that the mask camera draws, and answers
 * questions about clear ground and the height of the land. Tiles that look the same share a bucket
 * key and one mesh. ChangeTile and UpdateMeshes only note which keys are out of date;
 * RebuildChanged builds those meshes anew and then asks FogMaskBlur for a new picture, which draws
 * them through DrawFogMesh. Init must run before the rest, since it sets the manager and the
 * height map.
 */
#include "world/fog/world_render.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "engine/render/mesh.h"
#include "world/fog/boundary_mesh.h"
#include "world/fog/fog_mask_blur.h"
#include "world/fog/tile_anim.h"
#include "world/fog_manager.h"
#include "world/story_util.h"
#include "world/world_manager.h"

void WorldRender::Init(WorldManager& manager) {
    WorldBase::Init(manager);
    FogManager::EnableKivoFog(false);
    _heights = Manager->WorldData ? Manager->WorldData->Heights : HeightMap();
    auto side = std::size_t(std::max(_heights.gridSize, 0));
    // A map with fewer values than its grid needs is dropped whole, because HeightSample indexes
    // it without a check of its own.
    if (_heights.map.size() < side * side) _heights = {};
    if (_heights.gridSize < 1) Log::Error("WorldRender", "Error: world is missing height map");
    GlobalEvent->CutsceneClearFogEffects.Register(this, &WorldRender::ClearFogEffects);

    auto camera = engine::Instantiate("Prefabs/FogMask", &Manager->Object());
    _maskCam = camera ? camera->Find<FogMaskBlur>() : nullptr;
    if (_maskCam && Manager->WorldData) _maskCam->SetSize(Manager->WorldData->Size / 2);
    _fogMaskMat = std::make_shared<engine::Material>();
}

void WorldRender::Shutdown() {
    GlobalEvent->CutsceneClearFogEffects.UnRegister(this, &WorldRender::ClearFogEffects);
    ClearEffects();
    // Running animations are destroyed here rather than left to their timers, as they would go on
    // changing tiles of this world.
    for (auto& anim : std::exchange(_anims, {}))
        if (anim) engine::Destroy(&anim->Object());
    if (_maskCam) engine::Destroy(&_maskCam->Object());
    _maskCam = nullptr;
    _fogMeshes.clear();
    _changed.clear();
    _allChanged = false;
    _heights = {};
}

// ---------------------------------------------------------------------- The mask

std::uint32_t WorldRender::GetTileBucket(const WorldTile& tile) {
    // Packs all that decides a tile's look into one number: the upgrade state in the lowest byte,
    // trans in the next, and bit 1 of the flags as bit 17. With trans 255 and state 127 the key is
    // 65407, or 196479 with the flag. Key 0 is a tile with none of these, and it gets no mesh.
    return ((tile.flags << 16) & 0x20000) + tile.trans * 256u + tile.upgradeState;
}
Color WorldRender::GetColorForFogTile(const WorldTile& tile) {
    // Red says how far the fog has lifted, green and blue how brightly the tile is lit: trans 255
    // with state 127 gives about (1, 0.5, 0.5).
    float lit = float(tile.upgradeState) / 255;
    return {float(tile.trans) / 255, lit, lit, 1};
}

// Builds nothing yet. A hint of 0 asks for all meshes, any other for that bucket alone. The same
// key may be noted twice; Rebuild replaces the old mesh, so that costs time but draws nothing
// double.
void WorldRender::UpdateMeshes(std::uint32_t bucketKeyHint, bool fast, bool anim) {
    if (!fast) UpdateUpgradeStates(anim);
    if (bucketKeyHint == 0)
        _allChanged = true;
    else
        _changed.push_back(bucketKeyHint);
}

void WorldRender::ChangeTile(const WorldTile& tile, const std::function<void()>& change) {
    std::uint32_t old = GetTileBucket(tile);
    // Must do its work at once, since the key is read again right after it.
    change();
    std::uint32_t now = GetTileBucket(tile);
    if (old == now) return;
    // Both meshes are stale: the old one must lose the disc and the new one gain it. From key 0 to
    // 65280, just 65280 is noted.
    for (auto key : {old, now})
        if (key != 0 && std::ranges::find(_changed, key) == _changed.end()) _changed.push_back(key);
}

void WorldRender::RebuildChanged() {
    if (!_allChanged && _changed.empty()) return;
    if (std::exchange(_allChanged, false)) {
        // Buckets whose tiles have all moved on would not turn up in the tiles' present keys, so
        // the old meshes go first.
        _fogMeshes.clear();
        _changed.clear();
        for (auto& tile : Manager->State.GetTiles()) {
            auto key = GetTileBucket(*tile);
            if (key != 0 && std::ranges::find(_changed, key) == _changed.end()) _changed.push_back(key);
        }
    }
    for (auto key : _changed) Rebuild(key);
    _changed.clear();
    // What is clearer covers the rest, where tiles overlap.
    std::ranges::sort(_fogMeshes, {}, &FogMesh::bucketKey);
    // Comes last, because the picture is drawn from the sorted meshes.
    if (_maskCam) _maskCam->RenderSingleFrame();
}

// A disc for each tile.
static void AddDisc(engine::Mesh& mesh, const WorldTile& tile, Color color) {
    constexpr int Corners = 24;
    int middle = int(mesh.Positions.size());
    mesh.Positions.push_back(tile.position());
    for (int i = 0; i < Corners; i++) {
        Vector3 away = engine::AngleAxis(360.f / Corners * float(i), {0, 1, 0}) * Vector3(tile.size / 2, 0, 0);
        mesh.Positions.push_back(tile.position() + away);
        // Each disc has 25 points and 24 triangles, and the remainder closes the circle: the last
        // triangle joins corner 23 to corner 0. The caller must have made the first triangle list.
        mesh.Triangles[0].insert(mesh.Triangles[0].end(), {middle, middle + 1 + i, middle + 1 + (i + 1) % Corners});
    }
    // Fills in just the points that were added; earlier discs keep their colour.
    mesh.Colors.resize(mesh.Positions.size(), color);
}

void WorldRender::Rebuild(std::uint32_t bucketKey) {
    // The old mesh goes even if no active tile has this key any more, so an empty bucket
    // disappears. A new one is added at the end, and the caller has to sort again.
    std::erase_if(_fogMeshes, [&](auto& bucket) { return bucket.bucketKey == bucketKey; });
    auto mesh = std::make_shared<engine::Mesh>();
    mesh->Triangles.resize(1);
    for (auto& tile : Manager->State.GetTiles())
        if (tile->IsActive() && GetTileBucket(*tile) == bucketKey) AddDisc(*mesh, *tile, GetColorForFogTile(*tile));
    if (!mesh->Positions.empty()) _fogMeshes.push_back({std::move(mesh), bucketKey});
}

static float DistanceTo(const WorldTile& tile, Vector3 place) {
    auto middle = tile.position();
    return std::hypot(middle.x - place.x, middle.z - place.z);
}
// Whether the disc of a tile that is revealed reaches there.
bool WorldRender::IsLit(Vector3 place) const {
    return std::ranges::any_of(Manager->State.GetTiles(), [&](auto& tile) {
        return tile->IsRevealed() && DistanceTo(*tile, place) <= tile->size / 2;
    });
}

void WorldRender::DrawFogMesh(engine::Camera& camera) const {
    for (auto& bucket : _fogMeshes) camera.Draw(bucket.mesh, _fogMaskMat);
}

// Asks whether a circle around the place is free of fog. It fails if a tile still in fog could be
// nearer to some point of the circle than the nearest revealed one, or if part of the rim lies on
// no revealed disc.
bool WorldRender::IsClear(Vector3 place, float distance) const {
    float clear = std::numeric_limits<float>::max(), fog = clear;
    bool isInside = false;
    for (auto& tile : Manager->State.GetTiles()) {
        float away = DistanceTo(*tile, place);
        float& least = tile->IsRevealed() ? clear : fog;
        least = std::min(least, away);
        isInside = isInside || (tile->IsRevealed() && away + distance <= tile->size / 2);
    }
    // Within the circle the revealed middle is at most clear + distance away and the foggy one at
    // least fog - distance. With clear 10 and distance 5, fog must be more than 20. With no
    // revealed tile, clear keeps its huge start value and the answer is no.
    if (clear + 2 * distance >= fog) return false;
    // Where there is no tile at all, the fog never lifts.
    for (int angle = 0; angle < 360 && !isInside; angle += 60)
        if (!IsLit(place + engine::AngleAxis(float(angle), {0, 1, 0}) * Vector3(distance, 0, 0))) return false;
    return true;
}

// ---------------------------------------------------------------------- Changes that are seen

Ref<TileAnim> WorldRender::Animate(const char* name, WorldTiles tiles, WorldTiles selectionTiles) {
    // Animations destroy their own objects, so references that have gone empty are swept out
    // before another is added.
    std::erase_if(_anims, [](auto& anim) { return !anim; });
    auto anim = SceneObject::Make(name)->Add<TileAnim>();
    anim->Init(std::move(tiles), std::move(selectionTiles), Manager);
    _anims.push_back(anim);
    return anim;
}

void WorldRender::UpdateUpgradeStates(bool animate) {
    int chapter = StoryUtil::GetCurrentChapterNum();
    // After the last one there is nothing to point out.
    if (chapter < 1) return;
    WorldTiles plain, selectable;
    for (auto& tile : Manager->State.GetTiles())
        if (tile->chapter == chapter) (Manager->UI.CanSelectTile(*tile) ? selectable : plain).push_back(tile);
    if (animate) {
        Animate("TileStateAnimObject", plain, selectable)->SetAnim(TileAnim::TileAnimType::STATECHANGE, 1);
        return;
    }
    // Written without ChangeTile, so no bucket is noted here. The new look needs the full rebuild
    // that a hint of 0 asks for.
    for (auto& tile : plain) tile->upgradeState = 127;
    for (auto& tile : selectable) tile->upgradeState = WorldTile::UpgradeStateLevels;
}

void WorldRender::FadeOutTiles(const WorldTiles& chapterTiles, float fadeDuration) {
    Animate("TileFadeAnimObject", chapterTiles, chapterTiles)->SetAnim(TileAnim::TileAnimType::FADE, fadeDuration);
}

Ref<BoundaryMesh> WorldRender::CreateZoneSelection(int tileIndex, const engine::Spline* spline) {
    auto tile = Manager->State.GetTile(tileIndex);
    if (!tile) return {};
    auto outline = SceneObject::Make("ZoneSelection")->Add<BoundaryMesh>();
    outline->Init(Manager->State.GetZonedTiles(tile, false), tile->zone, spline);
    return outline;
}

float WorldRender::ClearBoundary() {
    if (!BoundaryAnim) return 0;
    auto& settings = *GameConfig::instance().Environment;
    // The last tile starts after one delay fewer than there are tiles: 5 tiles at 0.2 seconds give
    // 0.8. With an unlock duration of 1 the answer is 1.8 seconds, when the last tile is clear.
    float cascade = settings.FogTileUnlockCascadeDelay * float(BoundaryAnim->GetTileCount() - 1);
    // The 3 seconds leave the last tile time to finish and its effect to play; an unlock duration
    // above 3 would be cut short.
    BoundaryAnim->SetAnim(TileAnim::TileAnimType::CLEAR, cascade + 3);
    return settings.FogTileUnlockDuration + cascade;
}
void WorldRender::ClearFogEffects() {
    if (BoundaryAnim) BoundaryAnim->ClearUnockEffects();
    ClearEffects();
}
void WorldRender::ClearEffects() {
    // Close lets the animation end by itself a little later; only the reference is dropped at
    // once.
    if (BoundaryAnim) BoundaryAnim->Close();
    BoundaryAnim = nullptr;
}

// ---------------------------------------------------------------------- The heights of the land

float WorldRender::HeightSample(int x, int y) const {
    int last = _heights.gridSize - 1;
    // Places beyond the edge repeat the border value, so callers may ask for a neighbour outside
    // the grid. There must be at least one sample.
    return _heights.map[std::size_t(std::clamp(x, 0, last) + std::clamp(y, 0, last) * _heights.gridSize)];
}
// Blends the four samples around the place, first along x in two rows, then between the rows. At
// grid place (2.25, 3.5), a row with 4 and 8 gives 5; if the next row gives 9, the height is 7.
// Without a map the land is flat at 0.
float WorldRender::GetMapHeight(Vector3 place) const {
    if (_heights.gridSize < 1) return 0;
    float x = (place.x * _heights.scale.x + _heights.offset) / HeightMap::GRID_SCALE;
    float z = (place.z * _heights.scale.y + _heights.offset) / HeightMap::GRID_SCALE;
    int left = engine::RoundDown(x), low = engine::RoundDown(z);
    auto row = [&](int y) { return engine::Lerp(HeightSample(left, y), HeightSample(left + 1, y), x - std::floor(x)); };
    return engine::Lerp(row(low), row(low + 1), z - std::floor(z));
}
