#pragma once
#include "app/start/session_data_monitor.h"
#include "core/engine.h"
#include "engine/platform/device.h"

namespace engine {
class Canvas;
class Image;
class Label;
}

// Brings the game from its first scene to the title: the game services, the bundles that the player's chapter needs,
// then everything that lives for the whole run, below the object "CommonRoot". It goes with its scene. A reload makes a
// new one, which goes past the title.
class CommonStartup : public Component {
public:
    // None before the start and after a quit.
    static Ref<CommonStartup> instance();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnUpdate() override;
    void OnQuit() override;
    void OnDestroyed() override;
    void OnLowMemory() override;

    // Brings in the bundles that the player's chapter needs: app/start/launch_bundles.cpp.
    void LoadLaunchBundles();

    // What all boards share, unless it is there. It is read while the title shows.
    static void BringBoardResources();

    // The server can have this version of the app load bundles from other places.
    static void UpdateBundleAdditions();

    // Made once, below "CommonRoot". The machines of the game come with them.
    std::vector<std::shared_ptr<Template>> _gamePrefabs;

    // The loading screen.
    Ref<engine::Canvas> LoadingCanvas;
    Ref<engine::Image> ProgressBar;
    Ref<engine::Label> LoadingText;

private:
    engine::Routine Init();
    void PreInit();
    void PostInit();
    void OnReachabilityChanged(engine::Reachability network);

    bool CheckLoadComplete();
    void ShowDownloadDialog(int megabytes);
    bool AskForDownload(int megabytes);
    void AcceptDownload();
    int _bundlesTotal = 0, _bundlesLoaded = 0;
    double _startTime = 0;
    SessionDataMonitor _sessions;
    std::shared_ptr<engine::Pending> _board;
};
