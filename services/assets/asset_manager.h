#pragma once
#include "core/engine.h"
#include "core/records/manifests.h"
#include "services/asset_manager.h"
#include <map>

// Finds the templates that the app ships by the names of their files: "pfLion.prefab" is the template pfLion, wherever
// it lies in content/. A template stays loaded, with its pictures drawn, as long as an id holds it.
class AssetManager : public Component, public IAssetManager {
public:
    // A bundle that the device doesn't have yet, with the seconds that its download takes.
    struct Download {
        std::int64_t Size = 0;
        float Seconds = 0;
        float Progress = 0;
        bool IsRunning = false;
    };

    // By the names of the bundles. The app ships all it has, so this is empty but in tests.
    std::map<std::string, Download, std::less<>> Downloads;

    void OnCreated() override;

    std::uint32_t Load(std::string_view name, engine::OwnerRef owner, AssetLoadedCallback callback) override;
    void CancelTask(std::uint32_t id) override;
    void UnRef(std::uint32_t id) override;
    std::shared_ptr<Template> LoadAssetSync(std::string_view name) override;
    bool HasBundleForAsset(std::string_view name) const override { return !PathOf(name).empty(); }

    bool IsBundleInManifest(std::string_view name) const override;
    bool IsBundleCached(std::string_view name) const override;
    std::int64_t GetBundleSize(std::string_view name) const override;
    void CacheBundle(std::string_view name, bool preLoad, float delay,
                     const std::function<void(const std::string&)>& callback) override;
    void SetErrorState(bool silent) override;
    void ClearErrorState() override { _isLocked = false; }
    float Progress() const override;
    bool IsBusy() const override;

private:
    struct Loaded {
        std::shared_ptr<Template> asset;
        std::shared_ptr<engine::Pending> pictures;
    };

    // Empty for an unknown template.
    std::string PathOf(std::string_view name) const;

    Routine Bring(std::uint32_t id, std::string name, engine::OwnerRef owner, AssetLoadedCallback callback);
    Routine Fetch(std::string bundle, float delay, std::function<void(const std::string&)> callback);

    InternalBundleManifest _bundles;

    // The paths of all templates by file name.
    std::map<std::string, std::string, std::less<>> _paths;

    std::map<std::uint32_t, engine::RoutineHandle> _requests;
    std::map<std::uint32_t, std::shared_ptr<Loaded>> _references;

    // What some id holds, by name.
    std::map<std::string, std::weak_ptr<Loaded>, std::less<>> _loaded;

    bool _isLocked = false;
};
