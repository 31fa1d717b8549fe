#include "app/config/bundle_config.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/player/story_progress.h"
#include "app/start/common_startup.h"
#include "core/constants/menus.h"
#include "core/text/localizer.h"
#include "engine/platform/device.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/asset_manager.h"
#include "services/device_manager.h"
#include "services/partner/orvista_integrator.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"

// More bytes than this aren't loaded over a phone's network without asking.
constexpr std::int64_t DOWNLOAD_WARN_LIMIT = 5242880;

// How long the start waits for the game services, in seconds.
constexpr double GSTimeOut = 7.5;

void CommonStartup::LoadLaunchBundles() {
    if (!GameConfig::instance().Mode->DownloadOnLaunch) return;
    // Bundles that the server replaces are loaded from their new address at once.
    UpdateBundleAdditions();
    auto& assets = ServiceManager::AssetManager();
    int chapter = StoryUtil::GetLaunchChapter();
    std::vector<std::string> wanted;
    std::int64_t size = 0;
    for (auto& bundle : BundleConfig::config().bundles) {
        bool isNeeded = assets.IsBundleInManifest(bundle.bundleName) && !assets.IsBundleCached(bundle.bundleName) &&
                        bundle.chapter <= chapter;
        if (!isNeeded) continue;
        wanted.push_back(bundle.bundleName);
        size += assets.GetBundleSize(bundle.bundleName);
    }
    // What an earlier profile waits for is loaded all the same. The start would wait for it without end.
    if (wanted.empty() && _bundlesLoaded >= _bundlesTotal) return;

    // Nothing is loaded before the player has agreed.
    assets.SetErrorState(true);
    // A profile that signs in meanwhile asks once more for those that are on their way. Each is then told of twice.
    _bundlesTotal += int(wanted.size());
    for (auto& name : wanted) {
        assets.CacheBundle(name, true, 0, this, [this](const std::string& loaded) {
            Log::Info(this, "CACHE COMPLETE: " + loaded);
            _bundlesLoaded++;
        });
        Log::Info("CommonStartup", "CACHING: " + name);
    }
    if (size <= DOWNLOAD_WARN_LIMIT || !engine::Device->IsMobile) return AcceptDownload();
    Log::Warning(this, "Will download {0} bytes.", size);
    ShowDownloadDialog(int(size >> 20));
}

void CommonStartup::UpdateBundleAdditions() {
    for (auto& bundle : GameConfig::instance().BundleAdditions) {
        if (bundle.GameVersion != DeviceManager::GetClientVersion()) continue;
        ServiceManager::AssetManager().AppendBundle(bundle.Name, bundle.URL, bundle.CRC, bundle.Hash, bundle.AssetList);
    }
    // Only now is it known what the device still needs.
    if (ServiceManager::QuboClient().IsGSInitialized()) ServiceManager::AssetManager().ClearCache();
}

void CommonStartup::ShowDownloadDialog(int megabytes) {
    MenuManager->PushMenu(GameConst::Menu_WarningPopup, true);
    // It speaks the language of the player's profile, which may still change.
    if (auto integrator = OrvistaIntegrator::Instance()) {
        integrator->ApplyProfileLocale();
        integrator->OnNewUserLoggedIn.Register(this, [this, megabytes](const auto&) { AskForDownload(megabytes); });
    }
    if (AskForDownload(megabytes)) return;
    Log::Error(this, "The player can't be asked about the download, so it begins.");
    AcceptDownload();
}

bool CommonStartup::AskForDownload(int megabytes) {
    auto menu = MenuManager->GetMenu(GameConst::Menu_WarningPopup);
    auto controller = menu ? menu->Find<WarningController>() : nullptr;
    if (!controller) return false;
    std::string message =
        Localizer::Key("notifydlc_message") + " " + std::to_string(megabytes) + Localizer::Key("notifydlc_megabyte");
    controller->Show(Localizer::Key("notifydlc_title"), message, WarningController::ButtonCategories::Accept,
                     [self = Ref<CommonStartup>(this)] {
                         if (self) self->AcceptDownload();
                     },
                     {});
    return true;
}

void CommonStartup::AcceptDownload() {
    ServiceManager::AssetManager().ClearErrorState();
    if (auto bar = ProgressBar ? ProgressBar->Object().Parent() : nullptr) bar->SetActive(true);
}

bool CommonStartup::CheckLoadComplete() {
    auto& assets = ServiceManager::AssetManager();
    float done = 1;
    if (_bundlesTotal > 0)
        done = std::clamp((assets.Progress() + float(_bundlesLoaded)) / float(_bundlesTotal), 0.f, 1.f);
    if (ProgressBar) ProgressBar->FillAmount = done;
    if (LoadingText) LoadingText->SetText(Localizer::Percent(int(done * 100)));
    bool areBundlesThere = _bundlesLoaded >= _bundlesTotal && !assets.HasCriticalDownload();
    bool isTimeOver = engine::Time->RealTime() - _startTime > GSTimeOut;
    return areBundlesThere && (ServiceManager::QuboClient().IsGSInitialized() || isTimeOver);
}
