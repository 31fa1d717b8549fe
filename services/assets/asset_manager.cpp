/*
 * Answers requests for templates and bundles from two lists, AssetToBundle and BundleToInfo, which
 * Init fills and AppendBundle may change later. What is loaded already is answered within the
 * call; the rest becomes a task in _requestTasks, under an id from the shared counter. CancelTask
 * takes that id while the task is listed, and Ref and UnRef use it to keep the counts by which
 * bundles are held. What screens ask for is worked out anew from the tasks and requests.
 */
#include "services/assets/asset_manager.h"
#include "core/constants/resource_names.h"
#include "core/log/log.h"
#include "core/util/json.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/bundles/download_cache.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "services/assets/cache_management.h"
#include "services/service_factory.h"

static const Register<AssetManager> registered("AssetManager");
static const DefaultService<IAssetManager, AssetManager> usual("AssetManager");

namespace {
struct Shared {
    engine::Ref<AssetManager> instance;

    // Ids go on when the manager is made anew, since an old one may still be unloaded.
    std::uint32_t nextId = 1;
};
constinit Global<Shared> shared;

// Cuts off the folders: "Animals/pfLion.prefab" gives "pfLion.prefab". Without a slash rfind gives
// npos, and npos + 1 wraps to 0, so the whole name stays. Files of the same name in two folders
// share one key.
std::string_view KeyOf(std::string_view assetName) { return assetName.substr(assetName.rfind('/') + 1); }
}

engine::Ref<AssetManager> AssetManager::Instance() { return shared->instance; }

// ---------------------------------------------------------------------- The lists

void AssetManager::Init() {
    if (std::exchange(_isInitialized, true)) return;
    shared->instance = this;
    ReadManifests();
    _precaching.Init(*this);
}

void AssetManager::ReadManifests() {
    auto assets = CGUtil::FromJson<InternalAssetManifest>(GameConst::ASSET_MANIFEST);
    // Without the list of assets the bundles aren't read either, so both lists stay empty and
    // CleanCache deletes nothing.
    if (!assets) return Log::Warning(this, "AssetManager: failed to load asset manifest.");
    for (auto& asset : assets->assetList)
        if (!AssetToBundle.emplace(KeyOf(asset.AssetName), asset.BundleName).second)
            Log::Warning(this, "AssetManager: duplicate asset found in manifest: " + asset.AssetName);
    if (auto bundles = CGUtil::FromJson<InternalBundleManifest>(GameConst::BUNDLE_MANIFEST))
        for (auto& bundle : bundles->bundleList) BundleToInfo.emplace(bundle.Name, bundle);
}

// Changes where a listed bundle comes from; an unlisted one is ignored together with its assets.
// Unlike the manifest it overrides: an asset that another bundle listed moves to this one, while
// ids that hold it still count on the old bundle.
void AssetManager::AppendBundle(std::string_view name, std::string_view url, std::uint32_t crc, std::string_view hash,
                                const std::vector<std::string>& assets) {
    auto found = BundleToInfo.find(name);
    if (found == BundleToInfo.end()) return;
    found->second.Hash = hash;
    found->second.URL = url;
    found->second.CRC = crc;
    found->second.IsSizeKnown = false;
    for (auto& asset : assets) AssetToBundle[std::string(KeyOf(asset))] = name;
}

// The pointer leads into the map, whose entries keep their place when others are added. It is null
// for an unlisted bundle, so check it first.
const InternalBundleInfo* AssetManager::InfoOf(std::string_view bundle) const {
    auto found = BundleToInfo.find(bundle);
    return found == BundleToInfo.end() ? nullptr : &found->second;
}
std::int64_t AssetManager::GetBundleSize(std::string_view name) const {
    auto* info = InfoOf(name);
    return info ? info->Size : 0;
}
std::string AssetManager::GetBundleURL(std::string_view name) const {
    auto* info = InfoOf(name);
    return info ? info->URL : "";
}
std::uint32_t AssetManager::GetBundleCRC(std::string_view name) const {
    auto* info = InfoOf(name);
    return info ? info->CRC : 0;
}
int AssetManager::GetBundlePriority(std::string_view name) const {
    auto* info = InfoOf(name);
    return info ? info->Priority : 0;
}

static bool IsVersion(std::string_view text) {
    return text.size() == 32 && text.find_first_not_of("0123456789abcdefABCDEF") == text.npos;
}
// Callers get 32 lower-case digits in any case: an unlisted bundle, or a version of another length
// or with other characters, gives 32 zeros.
std::string AssetManager::GetBundleVersion(std::string_view name) const {
    auto* info = InfoOf(name);
    return info && IsVersion(info->Version) ? engine::ToLower(info->Version) : std::string(32, '0');
}

bool AssetManager::IsBundleCached(std::string_view name) const {
    auto* info = InfoOf(name);
    if (!info) return false;
    if (info->IsResident()) return true;
    // Versions are written in lower case by those who make them, so waiting tasks cost no memory here.
    bool isPlain =
        IsVersion(info->Version) && std::ranges::none_of(info->Version, [](char c) { return c <= 'F' && c >= 'A'; });
    return engine::Downloads->Holds(info->URL, isPlain ? info->Version : GetBundleVersion(name));
}

std::string AssetManager::GetBundleNameForAsset(std::string_view name) const {
    auto found = AssetToBundle.find(name);
    return found == AssetToBundle.end() ? "" : found->second;
}
bool AssetManager::HasBundleForAsset(std::string_view name) const {
    auto found = AssetToBundle.find(name);
    return found != AssetToBundle.end() && IsBundleCached(found->second);
}

std::string AssetManager::GetUrl(std::string_view bundle) const {
    auto* info = InfoOf(bundle);
    if (!info) {
        Log::Error(this, "Bundle information not found for bundle: " + std::string(bundle));
        return "";
    }
    if (!info->IsResident()) return info->URL;
    return engine::Files->Content() + "/Bundles/" + GetPlatformPrefix() + std::string(bundle);
}

namespace {
struct PlatformNames {
    engine::Platform platform;
    const char *prefix, *name;
};
constexpr PlatformNames platforms[] = {
    {engine::Platform::Mac, "osx_", "OSX"},    {engine::Platform::Windows, "win_", "Windows"},
    {engine::Platform::IPhone, "ios_", "iOS"}, {engine::Platform::Android, "and_", "Android"},
    {engine::Platform::Web, "web_", "WebGL"},
};
const PlatformNames& NamesOfPlatform() {
    // Static, because a reference to it is returned. A platform outside the table gets an empty
    // prefix and name, with a warning each time.
    static constexpr PlatformNames none{engine::Platform::Linux, "", ""};
    auto found = std::ranges::find(platforms, engine::Device->Platform, &PlatformNames::platform);
    if (found != std::end(platforms)) return *found;
    Log::Warning("AssetManager", "AssetManager: Unsupported platform for asset bundles.");
    return none;
}
}
std::string AssetManager::GetPlatformPrefix() { return NamesOfPlatform().prefix; }
std::string AssetManager::GetPlatformName() { return NamesOfPlatform().name; }

std::uint32_t AssetManager::FNV32(std::string_view text) {
    std::uint32_t hash = 0x811C9DC5;
    // For "a", 0x811C9DC5 ^ 0x61 is 0x811C9DA4, and the product, cut to 32 bits, is 0xE40C292C.
    // The bytes must be unsigned, or those above 127 would be sign-extended and change the upper
    // bits too.
    for (unsigned char byte : text) hash = (hash ^ byte) * 16777619;
    return hash;
}

// ---------------------------------------------------------------------- The cache

void AssetManager::ClearCache() {
    if (!std::exchange(_hasCleaned, true)) Start(&AssetManager::CleanCache);
}
Routine AssetManager::CleanCache() {
    // With an empty list, everything in the cache would count as unlisted and be deleted.
    if (BundleToInfo.empty()) co_return;
    while (!CacheManagement::CleanCacheManifest(*this)) co_await engine::Seconds(1);
}

// ---------------------------------------------------------------------- What callers ask for

std::uint32_t AssetManager::Add(RequestTask task) {
    task.UID = shared->nextId++;
    _requestTasks.push_back(std::make_shared<RequestTask>(std::move(task)));
    return _requestTasks.back()->UID;
}

// Calls back before it returns when the asset is loaded or listed nowhere, and queues a task
// otherwise. So a caller must be ready for the callback before it has the id.
std::uint32_t AssetManager::Load(std::string_view name, engine::OwnerRef owner, AssetLoadedCallback callback) {
    if (!callback || name.empty()) {
        Log::Warning(this, "AssetManager: RequestAsset must have a valid asset name and callback.");
        return shared->nextId++;
    }
    if (auto loaded = LoadedAssets.find(name); loaded != LoadedAssets.end()) {
        std::uint32_t id = shared->nextId++;
        // Its own pointer to the template, because the callback may call UnRef, which can erase
        // the entry.
        auto asset = loaded->second.asset;
        // Checked before Ref, so that an owner who is gone leaves nothing held.
        if (!owner.Alive()) return id;
        // Comes before the callback, which gets the id and may give it back at once.
        Ref(id, name);
        callback(asset, id, std::string(name));
        return id;
    }
    if (auto bundle = AssetToBundle.find(name); bundle != AssetToBundle.end())
        return Add({bundle->second, std::string(name), 0, engine::Time->GameTime(), owner, std::move(callback)});
    std::uint32_t id = shared->nextId++;
    // No bundle lists it: the callback gets no template, and 0 instead of the id returned, for
    // there is nothing to UnRef.
    if (owner.Alive()) callback({}, 0, {});
    return id;
}

void AssetManager::CacheBundle(std::string_view name, bool preLoad, float delay, engine::OwnerRef owner,
                               BundleCallback callback) {
    std::string bundle(name);
    // Without preLoad it is enough that the bundle is cached or a request for it is under way.
    // With it, only a bundle in memory will do.
    if (HasLoadedBundle(name) || (!preLoad && (IsBundleCached(name) || _requests.contains(name)))) {
        if (callback && owner.Alive()) callback(bundle);
        return;
    }
    // The bundle is held even when nobody is left to be told, or another who was promised it would lose it.
    auto finish = [this, bundle, preLoad, owner, callback = std::move(callback)](auto&, auto, auto&) {
        if (preLoad) UpdateBundleRefCount(bundle, 1);
        if (callback && owner.Alive()) callback(bundle);
    };
    // The empty asset name makes this a task for the bundle alone. With a delay of 5 at game time
    // 20 it begins at 25.
    Add({bundle, "", 0, engine::Time->GameTime() + delay, engine::Nobody, std::move(finish)});
}

// Only marks the task, which stays in the list. A request with this id that isn't a web download
// isn't stopped here.
void AssetManager::CancelTask(std::uint32_t id) {
    if (auto* task = TaskOf(id)) task->Status = LoadStatus::CANCELLED;
    for (auto& [name, request] : _requests)
        if (request->UID == id)
            if (auto* download = dynamic_cast<WebBundleRequest*>(request.get())) download->Abort();
}

std::shared_ptr<engine::Bundle> AssetManager::LoadBundleSync(std::string_view name, bool registerIt) {
    if (auto loaded = LoadedBundles.find(name); loaded != LoadedBundles.end()) {
        // Whoever loaded it first may let go of it.
        if (registerIt && !std::exchange(loaded->second._isRegistered, true)) loaded->second._refCount++;
        return loaded->second.Bundle;
    }
    auto* info = InfoOf(name);
    if (!info || !info->IsResident()) {
        Log::Warning(this, "Cannot LoadSync from non resident bundle " + std::string(name));
        return {};
    }
    std::shared_ptr<engine::Bundle> bundle;
    auto bytes = engine::Files->Read(GetUrl(name));
    if (bytes) engine::Guard("reading a bundle", [&] { bundle = engine::Bundle::Read(std::move(*bytes)); });
    if (!bundle) {
        Log::Warning(this, "Failed to load bundle " + std::string(name));
        return {};
    }
    bundle->Open();
    // Unregistered, it isn't entered in LoadedBundles: GetBundle doesn't find it, no count
    // applies, and the next call reads the file again.
    if (!registerIt) return bundle;
    // Whoever waits for it finds it now.
    if (auto request = _requests.find(name); request != _requests.end()) _requests.erase(request);
    // The count of 1 is the registration itself. The flag is set with it, so registering again
    // adds nothing.
    LoadedBundles[std::string(name)] = {bundle, 1, true};
    return bundle;
}

// Needs the bundle in memory already and loads none itself. The template isn't entered in
// LoadedAssets and no id holds it, so the bundle's count doesn't rise.
std::shared_ptr<Template> AssetManager::LoadAssetSync(std::string_view name) {
    auto bundle = GetBundle(GetBundleNameForAsset(KeyOf(name)));
    auto asset = bundle ? bundle->Load<Template>(BundleAssetRequest::FileOf(KeyOf(name))) : nullptr;
    if (!asset) Log::Warning(this, "Failed to load asset " + std::string(name));
    return asset;
}

std::shared_ptr<engine::Bundle> AssetManager::GetBundle(std::string_view name) const {
    auto found = LoadedBundles.find(name);
    return found == LoadedBundles.end() ? nullptr : found->second.Bundle;
}

// ---------------------------------------------------------------------- Who holds what

void AssetManager::Ref(std::uint32_t id, std::string_view name) {
    if (UIDToAsset.contains(id)) return;
    auto bundle = LoadedBundles.find(GetBundleNameForAsset(name));
    bool isInBundle = bundle != LoadedBundles.end();
    // The bundle is noted with the id, since AppendBundle may move the asset before UnRef comes.
    // If it went from bundle A to B meanwhile, the count of A still falls.
    UIDToAsset[id] = {std::string(name), isInBundle ? bundle->first : ""};
    if (isInBundle) bundle->second._refCount++;
}
// An unknown id, or one given back already, changes nothing. With two ids on one asset and a count
// of 2, the first call keeps the asset and leaves 1, the second drops the asset and leaves 0. The
// bundle isn't unloaded here.
void AssetManager::UnRef(std::uint32_t id) {
    auto held = UIDToAsset.extract(id);
    if (!held) return;
    auto& [name, home] = held.mapped();
    bool isHeld = std::ranges::any_of(UIDToAsset, [&](auto& other) { return other.second.name == name; });
    if (!isHeld) LoadedAssets.erase(name);
    auto bundle = LoadedBundles.find(home);
    if (bundle != LoadedBundles.end()) bundle->second._refCount--;
}
// For pins, which have no id: whoever adds 1 must also take it back. Nothing happens unless the
// bundle is loaded.
void AssetManager::UpdateBundleRefCount(std::string_view name, int delta) {
    auto bundle = LoadedBundles.find(name);
    if (bundle == LoadedBundles.end()) return;
    bundle->second._refCount += delta;
    Log::Debug(this, "Bundle ({0}) ref count is now {1}", name, bundle->second._refCount);
}
int AssetManager::RefCountOf(std::string_view bundle) const {
    auto found = LoadedBundles.find(bundle);
    return found == LoadedBundles.end() ? 0 : found->second._refCount;
}

void AssetManager::UnloadAll() {
    for (auto& task : _requestTasks) task->Status = LoadStatus::CANCELLED;
    // While IsBusy says yes, what is loaded stays, with its ids and counts. Tasks are cancelled
    // and precaching is reset all the same.
    if (!IsBusy()) {
        LoadedAssets.clear();
        // A late UnRef of an old id must not unload the next bundle of that name.
        UIDToAsset.clear();
        for (auto& [name, loaded] : std::exchange(LoadedBundles, {})) loaded.Bundle->Unload();
    }
    _precaching.Reset();
}

void AssetManager::OnDestroyed() {
    if (!engine::ShuttingDown()) UnloadAll();
    BusyEvent = {};
    IdleEvent = {};
    // A newer manager may have put itself here in Init already, and must stay.
    if (shared->instance.Raw() == this) shared->instance = nullptr;
}

// ---------------------------------------------------------------------- What screens ask for

bool AssetManager::CountsAsBusy(const RequestTask& task) const {
    // A task for an asset always counts. One for a bundle alone counts only in strict mode, and
    // not while it waits for its next try.
    return !task.AssetName.empty() || (_strictBusyMode && !task.IsRetrying);
}
bool AssetManager::IsCaching() const {
    if (!_precaching.IsCaching()) return false;
    // Without a network the next try is all that is left of it, and players go on meanwhile.
    return std::ranges::none_of(_requestTasks, [&](auto& task) {
        return task->IsRetrying && task->AssetName.empty() && task->BundleName == _precaching.Head();
    });
}
bool AssetManager::IsBusy() const {
    return IsCaching() || std::ranges::any_of(_requestTasks, [this](auto& task) { return CountsAsBusy(*task); });
}
bool AssetManager::HasActiveDownload() const {
    if (WebBundleRequest::CanDownload()) return false;
    return std::ranges::any_of(_requestTasks,
                               [this](auto& task) { return CountsAsBusy(*task) && !IsBundleCached(task->BundleName); });
}
float AssetManager::Progress() const {
    // A sum, not a mean: requests at 0.75 and 0.5 give 1.25, and no requests give 0.
    float sum = 0;
    for (auto& [name, request] : _requests) sum += request->Progress();
    return sum;
}
bool AssetManager::IsUnloaded() const {
    return LoadedAssets.empty() && LoadedBundles.empty() && _requests.empty() && _requestTasks.empty();
}
void AssetManager::SetErrorState(bool silent) {
    // A silent call sets the lock too. Listeners are told only when it was open before, so after a
    // silent call a loud one tells nobody until ClearErrorState.
    if (std::exchange(_errorLocked, true) || silent) return;
    Log::Warning(this, "AssetManager locked due to error.");
    ErrorEvent.Tell();
}

std::string AssetManager::GetLoadedBundles() const {
    std::string names;
    for (auto& [name, bundle] : LoadedBundles) names += name + "\n";
    return names;
}
std::string AssetManager::GetLoadedAssets() const {
    std::string names;
    for (auto& [name, asset] : LoadedAssets) names += name + "\n";
    return names;
}
