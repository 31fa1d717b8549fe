#pragma once
#include "core/engine.h"
#include "core/records/manifests.h"
#include "services/asset_manager.h"
#include "services/assets/precache_manager.h"
#include "services/assets/requests.h"
#include <map>

// Brings templates out of bundles. Two lists that ship with the app say which bundle holds an asset and where a bundle
// comes from. Each frame it looks at what is under way, moves all tasks on, and unloads the bundles that nobody holds.
//
// A task waits for its bundle, then for its asset, then answers. Tasks for the same things share one request. A bundle
// counts the ids that hold one of its assets, and those who have pinned it.
class AssetManager : public Component, public IAssetManager {
public:
    // Seconds after which a bundle that nobody waits for is asked for again.
    static constexpr float RetryDelay = 8;

    // None, or destroyed, before the first use.
    static engine::Ref<AssetManager> Instance();

    void OnCreated() override { Init(); }
    void OnUpdate() override;
    void OnDestroyed() override;

    void Init() override;
    std::uint32_t Load(std::string_view name, engine::OwnerRef owner, AssetLoadedCallback callback) override;
    void CancelTask(std::uint32_t id) override;
    void Ref(std::uint32_t id, std::string_view name) override;
    void UnRef(std::uint32_t id) override;
    std::shared_ptr<Template> LoadAssetSync(std::string_view name) override;
    bool HasBundleForAsset(std::string_view name) const override;
    std::string GetBundleNameForAsset(std::string_view name) const override;

    void CacheBundle(std::string_view name, bool preLoad, float delay, engine::OwnerRef owner,
                     BundleCallback callback) override;
    std::shared_ptr<engine::Bundle> LoadBundleSync(std::string_view name, bool registerIt) override;
    void AppendBundle(std::string_view name, std::string_view url, std::uint32_t crc, std::string_view hash,
                      const std::vector<std::string>& assets) override;
    void UpdateBundleRefCount(std::string_view name, int delta) override;
    void ClearCache() override;
    bool IsBundleInManifest(std::string_view name) const override { return BundleToInfo.contains(name); }
    bool IsBundleCached(std::string_view name) const override;
    std::shared_ptr<engine::Bundle> GetBundle(std::string_view name) const override;
    bool HasLoadedBundle(std::string_view name) const override { return LoadedBundles.contains(name); }
    std::int64_t GetBundleSize(std::string_view name) const override;
    std::string GetBundleURL(std::string_view name) const override;
    std::uint32_t GetBundleCRC(std::string_view name) const override;
    std::string GetBundleVersion(std::string_view name) const override;
    int GetBundlePriority(std::string_view name) const override;
    PrecacheManager* PCManager() override { return &_precaching; }

    bool IsBusy() const override;
    bool StrictBusyMode() const override { return _strictBusyMode; }
    void SetStrictBusyMode(bool strict) override { _strictBusyMode = strict; }
    bool HasActiveDownload() const override;
    float Progress() const override;
    bool IsUnloaded() const override;
    bool InErrorState() const override { return _errorLocked; }
    void SetErrorState(bool silent) override;
    void ClearErrorState() override { _errorLocked = false; }
    void UnloadAll() override;
    void SetShouldUnloadBundles(bool should) override { _shouldUnloadBundles = should; }

    std::string GetLoadedBundles() const override;
    std::string GetLoadedAssets() const override;
    int GetTotalAssetCount() const override { return int(AssetToBundle.size()); }
    int GetLoadedAssetCount() const override { return int(LoadedAssets.size()); }

    // All bundles that are listed, by their names.
    using BundleList = std::map<std::string, InternalBundleInfo, std::less<>>;
    const BundleList& Bundles() const { return BundleToInfo; }

    // How many ids hold the assets of a loaded bundle, with those who have pinned it.
    int RefCountOf(std::string_view bundle) const;

    // How many ids hold an asset.
    int GetReferenceCount() const { return int(UIDToAsset.size()); }

    // With what the names of this platform's bundles begin, and what people call it.
    static std::string GetPlatformPrefix();
    static std::string GetPlatformName();

    // The 32-bit FNV-1a hash of a text.
    static std::uint32_t FNV32(std::string_view text);

private:
    enum class LoadStatus { WAITING, LOADING_BUNDLE, LOADING_ASSET, COMPLETE, CANCELLED };
    struct LoadedBundle {
        std::shared_ptr<engine::Bundle> Bundle;
        int _refCount = 0;

        // It stays for the rest of the run, which counts once.
        bool _isRegistered = false;
    };
    struct LoadedAsset {
        std::shared_ptr<Template> asset;
        std::shared_ptr<engine::Pending> pictures;
    };
    struct RequestTask {
        // Without an asset it only wants the bundle.
        std::string BundleName, AssetName;
        std::uint32_t UID;

        // In game time. It does nothing before.
        double BeginTime;

        engine::OwnerRef Owner;
        AssetLoadedCallback Callback;
        LoadStatus Status = LoadStatus::WAITING;

        // It has failed and waits for its next try.
        bool IsRetrying = false;

        bool CanRun() const { return engine::Time->GameTime() >= BeginTime; }
    };
    using Task = std::shared_ptr<RequestTask>;
    using Requests = std::map<std::string, std::unique_ptr<BaseRequest>, std::less<>>;

    // The steps of a frame.
    void FinishRequests();
    void AdvanceTasks();
    void UnloadBundles();
    void TellBusy();

    void Take(BaseRequest& request);
    void TakeAsset(AssetRequest& request, bool isCancelled);
    void TakeBundle(BundleRequest& request, bool isCancelled);
    void HandleFailure(BaseRequest& request);

    void Advance(RequestTask& task);
    bool BeginNext(RequestTask& task);
    void CheckProgress(RequestTask& task);
    void Complete(RequestTask& task, const std::shared_ptr<Template>& asset);
    std::unique_ptr<BaseRequest> LoadBundle(const RequestTask& task);

    bool HasAsset(std::string_view name) const { return LoadedAssets.contains(name) || _requests.contains(name); }
    bool HasBundle(std::string_view name) const { return LoadedBundles.contains(name) || _requests.contains(name); }
    bool IsNamedByTask(std::string_view bundle, std::uint32_t exceptId = 0) const;
    RequestTask* TaskOf(std::uint32_t id) const;
    const InternalBundleInfo* InfoOf(std::string_view bundle) const;
    bool CountsAsBusy(const RequestTask& task) const;
    bool IsCaching() const;
    std::string GetUrl(std::string_view bundle) const;
    std::uint32_t Add(RequestTask task);
    void ReadManifests();
    Routine CleanCache();

    // Names of assets are those of their files.
    std::map<std::string, std::string, std::less<>> AssetToBundle;
    BundleList BundleToInfo;
    std::map<std::string, LoadedBundle, std::less<>> LoadedBundles;
    std::map<std::string, LoadedAsset, std::less<>> LoadedAssets;

    // By the names of bundles and assets.
    Requests _requests;
    std::vector<Task> _requestTasks;

    // The assets that ids hold, each with the bundle that counts it. Later the asset may be listed in another one.
    struct HeldAsset {
        std::string name, bundle;
    };
    std::map<std::uint32_t, HeldAsset> UIDToAsset;

    PrecacheManager _precaching;
    bool _isInitialized = false, _strictBusyMode = false, _shouldUnloadBundles = true;
    bool _errorLocked = false, _lastBusyState = false, _hasCleaned = false;
};
