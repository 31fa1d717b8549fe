#include "services/assets/asset_manager.h"
#include "core/constants/resource_names.h"
#include "core/log/log.h"
#include "core/util/json.h"
#include "engine/render/draw_ahead.h"
#include "services/service_factory.h"

static const Register<AssetManager> registered("AssetManager");
static const DefaultService<IAssetManager, AssetManager> usual("AssetManager");

// Ids go on when the manager is made anew, since an old one may still be unloaded.
static constinit Global<std::uint32_t> lastId;

void AssetManager::OnCreated() {
    if (auto bundles = CGUtil::FromJson<InternalBundleManifest>(GameConst::BUNDLE_MANIFEST))
        _bundles = std::move(*bundles);
    else
        Log::Warning(this, "AssetManager: failed to load asset manifest.");
    for (auto& file : engine::Resources->Paths()) {
        constexpr std::string_view ending = ".template";
        if (!file.ends_with(ending)) continue;
        auto path = file.substr(0, file.size() - ending.size());
        _paths.emplace(path.substr(path.rfind('/') + 1), path);
    }
}

std::string AssetManager::PathOf(std::string_view name) const {
    auto found = _paths.find(name.substr(0, name.rfind(".prefab")));
    return found == _paths.end() ? "" : found->second;
}

std::uint32_t AssetManager::Load(std::string_view name, engine::OwnerRef owner, AssetLoadedCallback callback) {
    std::uint32_t id = ++*lastId;
    std::string asked(name);
    if (asked.empty() || !callback) {
        Log::Error(this, "AssetManager: RequestAsset must have a valid asset name and callback.");
    } else if (auto loaded = _loaded[asked].lock()) {
        _references[id] = loaded;
        callback(loaded->asset, id, asked);
    } else if (PathOf(asked).empty()) {
        callback({}, 0, asked);
    } else {
        _requests[id] = Start(&AssetManager::Bring, id, asked, owner, std::move(callback));
    }
    return id;
}

Routine AssetManager::Bring(std::uint32_t id, std::string name, engine::OwnerRef owner, AssetLoadedCallback callback) {
    auto load = engine::Resources->LoadAsync<Template>(PathOf(name), this);
    co_await engine::For(load);
    auto loaded = std::make_shared<Loaded>();
    loaded->asset = load->ResultAs<Template>();
    loaded->pictures = engine::DrawAhead({loaded->asset});
    co_await engine::For(loaded->pictures);
    _requests.erase(id);
    if (!owner.Alive()) co_return;
    if (loaded->asset) {
        _references[id] = loaded;
        _loaded[name] = loaded;
    }
    callback(loaded->asset, id, name);
}

void AssetManager::CancelTask(std::uint32_t id) {
    auto request = _requests.find(id);
    if (request == _requests.end()) return;
    request->second.Stop();
    _requests.erase(request);
}
void AssetManager::UnRef(std::uint32_t id) { _references.erase(id); }

std::shared_ptr<Template> AssetManager::LoadAssetSync(std::string_view name) {
    auto path = PathOf(name);
    if (!path.empty()) return engine::Resources->Load<Template>(path);
    Log::Warning(this, "Failed to load asset " + std::string(name));
    return {};
}

bool AssetManager::IsBundleInManifest(std::string_view name) const {
    return Downloads.contains(name) || std::ranges::count(_bundles.bundleList, name, &InternalBundleInfo::Name);
}
bool AssetManager::IsBundleCached(std::string_view name) const {
    auto download = Downloads.find(name);
    return download == Downloads.end() || download->second.Progress >= 1;
}
std::int64_t AssetManager::GetBundleSize(std::string_view name) const {
    if (auto download = Downloads.find(name); download != Downloads.end()) return download->second.Size;
    auto bundle = std::ranges::find(_bundles.bundleList, name, &InternalBundleInfo::Name);
    return bundle == _bundles.bundleList.end() ? 0 : bundle->Size;
}

void AssetManager::CacheBundle(std::string_view name, bool, float delay,
                               const std::function<void(const std::string&)>& callback) {
    std::string bundle(name);
    if (!IsBundleCached(name) && !Downloads[bundle].IsRunning) {
        Downloads[bundle].IsRunning = true;
        Start(&AssetManager::Fetch, bundle, delay, callback);
    } else if (callback) {
        callback(bundle);
    }
}
Routine AssetManager::Fetch(std::string bundle, float delay, std::function<void(const std::string&)> callback) {
    co_await engine::RealSeconds(delay);
    while (!IsBundleCached(bundle)) {
        co_await engine::NextFrame();
        auto& download = Downloads[bundle];
        float step = download.Seconds > 0 ? engine::Time->UnscaledFrameTime() / download.Seconds : 1;
        if (!_isLocked) download.Progress = std::min(download.Progress + step, 1.f);
    }
    Downloads[bundle].IsRunning = false;
    if (callback) callback(bundle);
}

void AssetManager::SetErrorState(bool silent) {
    if (!std::exchange(_isLocked, true) && !silent) Log::Warning(this, "AssetManager locked due to error.");
}
float AssetManager::Progress() const {
    float sum = 0;
    for (auto& [name, download] : Downloads)
        if (download.IsRunning) sum += download.Progress;
    return sum;
}
bool AssetManager::IsBusy() const {
    return !_requests.empty() ||
           std::ranges::any_of(Downloads, [](auto& download) { return download.second.IsRunning; });
}
