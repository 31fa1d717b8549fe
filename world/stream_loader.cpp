/*
 * Keeps the pieces of land near the camera's view in memory, and a shared table of named places.
 * At start and on each update Stream refreshes the frustum, but it goes through the pieces only
 * about 30 times a second, loading first and unloading after. A piece starts with UID 0, gets an
 * id when it is asked for and its object when the asset manager answers, and returns to 0 in
 * Unload. The table is filled in OnCreated, read by the static functions and emptied in
 * OnDestroyed.
 */
#include "world/stream_loader.h"
#include "app/game/game_manager.h"
#include "core/constants/layers.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "engine/base/ordered_map.h"
#include "engine/base/text.h"
#include "engine/render/camera.h"
#include "engine/render/layers.h"
#include "engine/scene/frame.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"
#include "ui/camera_manager.h"

static const Register<StreamObject> streamObject("StreamObject");
static const Register<StreamLoader> registered("StreamLoader");

namespace {
struct Places {
    // Set by the first pass over the pieces, or at creation if there is nothing to stream. It is
    // cleared together with the places.
    bool hasUpdated = false;
    engine::OrderedMap<PRTransform> byId;
    void Add(const StreamLocator& locator);
};
constinit Global<Places> places;

// The first one stays.
void Places::Add(const StreamLocator& locator) {
    // Keys are kept in lower case, so each lookup has to lower its id too: "LionBed" and "lionbed"
    // are one place.
    auto id = engine::ToLower(locator.Id);
    if (byId.Has(id))
        Log::Warning("StreamLoader", "Locator collision for " + id);
    else
        byId[id] = locator.Location;
}
}

void StreamLocator::Describe(Fields& fields) {
    ENGINE_FIELDS(Id);
    fields("Position", Location.pos);
    fields("Rotation", Location.rot);
}
void StreamAssetEntry::Describe(Fields& fields) {
    ENGINE_FIELDS(Name, PrefabName);
    fields("Center", Bounds.center);
    fields("Size", Bounds.size);
    ENGINE_FIELDS(Radius);
    fields("Position", Location.pos);
    fields("Rotation", Location.rot);
    ENGINE_FIELDS(KeepLoaded);
}

std::shared_ptr<Template> StreamAssetEntry::Read() const {
    auto& assets = ServiceManager::AssetManager();
    if (!assets.HasBundleForAsset(PrefabName)) return nullptr;
    // Both loads block the caller. The bundle comes first, because the asset is read out of it.
    assets.LoadBundleSync(assets.GetBundleNameForAsset(PrefabName), true);
    return assets.LoadAssetSync(PrefabName);
}

void StreamLoader::Describe(Fields& fields) { ENGINE_FIELDS(AssetEntry, Locators, Main); }

std::vector<StreamLocator> StreamObject::GetLocators() const { return {{engine::ToLower(Object().Name()), Pose()}}; }

void StreamLoader::OnCreated() {
    // Decided once, here: pieces added to a list that was empty at creation wouldn't be streamed.
    _isStreaming = !AssetEntry.empty();
    // The loader's own locators go in before those of the scene's objects, and so win when two
    // share a name.
    for (auto& locator : Locators) places->Add(locator);
    for (auto& object : engine::FindComponents<StreamObject>(Hidden::Include))
        for (auto& locator : object->GetLocators()) places->Add(locator);
    if (!_isStreaming) places->hasUpdated = true;
}

// The next world has places of its own, and some by the same names.
void StreamLoader::OnDestroyed() {
    *places = {};
    if (engine::ShuttingDown()) return;
    for (auto& entry : AssetEntry) Unload(entry);
}

// ---------------------------------------------------------------------- What can be seen

void StreamLoader::FrustumInfo::Refresh(const engine::Camera& camera) {
    // The corners go around the rectangle, so neighbours in the list share an edge and 0 and 2 lie
    // opposite each other. The side planes and the inner point below rely on this order.
    constexpr std::array<Vector2, 4> corners{{{0, 0}, {0, 1}, {1, 1}, {1, 0}}};
    camPosition = camera.Object().Position();
    camFarclip = camera.Far;
    Vector3 low, high;
    for (std::size_t i = 0; i < 4; i++) {
        fnear[i] = camera.ViewportToWorld({corners[i].x, corners[i].y, 1});
        ffar[i] = camera.ViewportToWorld({corners[i].x, corners[i].y, camFarclip});
        if (i == 0) {
            // The box has to start at a corner of the view. Started at the origin, it would
            // stretch from there to wherever the camera is.
            low = fnear[0] - Vector3(0.5f, 0.5f, 0.5f);
            high = fnear[0] + Vector3(0.5f, 0.5f, 0.5f);
        }
        for (Vector3 corner : {fnear[i], ffar[i]}) {
            low = {std::min(low.x, corner.x), std::min(low.y, corner.y), std::min(low.z, corner.z)};
            high = {std::max(high.x, corner.x), std::max(high.y, corner.y), std::max(high.z, corner.z)};
        }
    }
    frustumBounds = {(low + high) / 2, high - low};

    // The middle of two opposite corners at each end, which lies within the view. It tells which
    // side of a plane is the inner one.
    Vector3 inside = (fnear[0] + fnear[2] + ffar[0] + ffar[2]) / 4;
    // Gives a plane as its unit normal and an offset, so that the dot product with a point plus w
    // is the signed distance, positive inside. With normal (0, 0, 1) through z = 5, w is -5, and a
    // point at z = 8 gets 3. The normal is flipped if needed, so callers needn't care about its
    // direction.
    auto through = [&](Vector3 point, Vector3 normal) {
        normal = Normalized(normal);
        if (Dot(normal, inside - point) < 0) normal = normal * -1;
        return engine::Vector4(normal.x, normal.y, normal.z, -Dot(normal, point));
    };
    for (std::size_t i = 0; i < 4; i++) {
        Vector3 side = fnear[(i + 1) % 4] - fnear[i];
        fplanes[i] = through(fnear[i], Cross(side, ffar[i] - fnear[i]));
    }
    Vector3 ahead = camera.Object().Rotation() * Vector3(0, 0, 1);
    fplanes[4] = through(camPosition + ahead * camera.Near, ahead);
    // The corners at the far end share one depth, so any of them will do. The normal gets turned
    // back towards the camera, as the inner point lies before this plane.
    fplanes[5] = through(ffar[0], ahead);
}

static bool Touch(const engine::Bounds& one, const engine::Bounds& other) {
    // Two boxes meet if on each axis their centres are no further apart than half of both sizes
    // together: sizes 4 and 6 meet up to a distance of 5.
    Vector3 apart = one.center - other.center, reach = (one.size + other.size) / 2;
    return std::abs(apart.x) <= reach.x && std::abs(apart.y) <= reach.y && std::abs(apart.z) <= reach.z;
}

bool StreamLoader::FrustumInfo::Sees(const StreamAssetEntry& entry) const {
    Vector3 center = entry.Bounds.center;
    if (Distance(camPosition, center) >= entry.Radius + camFarclip) return false;
    // A ball is out only when it lies wholly behind one plane: with a radius of 5, a centre 4
    // units behind still counts and one 6 behind doesn't. A ball beyond a corner can pass all
    // planes, so the boxes are compared as well.
    for (auto& plane : fplanes)
        if (Dot(Vector3(plane.x, plane.y, plane.z), center) + plane.w < -entry.Radius) return false;
    return Touch(entry.Bounds, frustumBounds);
}

// The cameras of a cutscene jump, so whatever is near them has to be there.
bool StreamLoader::IsVisible(const StreamAssetEntry& entry) const {
    constexpr float NearRadius = 60;
    if (_hasCutscene && Distance(_frustum.camPosition, entry.Bounds.center) < NearRadius) return true;
    return _frustum.Sees(entry);
}

// ---------------------------------------------------------------------- Coming and going

void StreamLoader::Stream() {
    constexpr float UpdateInterval = 1 / 30.f;
    auto camera = _isStreaming ? CameraManager->GetActiveCamera() : nullptr;
    if (!camera) return;
    _hasCutscene = bool(GameManager->Cutscene);
    _frustum.Refresh(*camera);
    _timeStep += engine::Time->FrameTime();
    // The first pass doesn't wait for the interval, so HasUpdated turns true as soon as there is
    // an active camera.
    if (_timeStep < UpdateInterval && places->hasUpdated) return;
    places->hasUpdated = true;
    _timeStep = 0;
    LoadPieces();
    UnloadPieces();
}

void StreamLoader::LoadPieces() {
    auto& assets = ServiceManager::AssetManager();
    for (std::size_t i = 0; i < AssetEntry.size(); i++) {
        auto& entry = AssetEntry[i];
        // An id means that the piece is loaded or on its way, so it isn't asked for twice.
        if (entry.UID || !(entry.KeepLoaded || IsVisible(entry)) || !assets.HasBundleForAsset(entry.PrefabName))
            continue;
        // The answer may come inside the call. Without a template the entry keeps its id, so it is asked for again only
        // after it has been out of view.
        entry.UID = assets.Load(entry.PrefabName, this, [this, i](auto& asset, auto, auto&) {
            // The index is captured because a reference would dangle if the vector moved its
            // entries. Place sets only streamObj, so an answer inside the call and the id assigned
            // after it don't overwrite each other.
            if (asset) Place(AssetEntry[i], asset);
        });
    }
}

void StreamLoader::Place(StreamAssetEntry& entry, const std::shared_ptr<Template>& asset) const {
    entry.streamObj = engine::Instantiate(asset, entry.Location.pos, entry.Location.rot, Main);
    CGUtil::ReplaceLayerAll(entry.streamObj, engine::Layers->Object(GameConst::UL_DEFAULT),
                            engine::Layers->Object(GameConst::UL_WORLD));
}

void StreamLoader::UnloadPieces() {
    constexpr float UnloadTime = 0.1f;
    for (auto& entry : AssetEntry) {
        // One pass in which the piece is seen sets the timer back, so a piece at the edge of the
        // view isn't dropped and loaded again at each small move.
        if (entry.KeepLoaded || !entry.UID || IsVisible(entry)) {
            entry.UnloadTimer = 0;
            continue;
        }
        entry.UnloadTimer += engine::Time->FrameTime();
        if (entry.UnloadTimer > UnloadTime) Unload(entry);
    }
}

// Leaves the entry as it was before its first load. The UID of 0 is what lets LoadPieces ask for
// it again.
void StreamLoader::Unload(StreamAssetEntry& entry) {
    if (entry.UID) ServiceManager::AssetManager().Unload(entry.UID);
    engine::Destroy(entry.streamObj);
    entry.streamObj = nullptr;
    entry.UID = 0;
    entry.UnloadTimer = 0;
}

// ---------------------------------------------------------------------- Places

bool StreamLoader::HasUpdated() { return places->hasUpdated; }

bool StreamLoader::HasLocator(std::string_view id, bool allowFindObject) {
    if (id.empty()) return false;
    // The table is searched in lower case, while the scene is searched with the id as it was
    // written.
    return places->byId.Find(engine::ToLower(id)) || (allowFindObject && engine::FindObject(id));
}
PRTransform StreamLoader::GetLocator(std::string_view id, bool allowFindObject) {
    if (auto* place = places->byId.Find(engine::ToLower(id))) return *place;
    auto object = allowFindObject && !id.empty() ? engine::FindObject(id) : nullptr;
    // The zero quaternion of an unknown place isn't a rotation, not even the identity, whose w is
    // 1. Callers should ask HasLocator before they use the result as a pose.
    return object ? PRTransform{object->Position(), object->Rotation()} : PRTransform{{}, {0, 0, 0, 0}};
}
// "tree_pf(Clone)" becomes "tree"; other names come back whole. The result is a view into the
// name, so the name has to outlive it.
std::string_view StreamLoader::TrimExtension(std::string_view name) {
    constexpr std::string_view ending = "_pf(Clone)";
    return name.ends_with(ending) ? name.substr(0, name.size() - ending.size()) : name;
}
