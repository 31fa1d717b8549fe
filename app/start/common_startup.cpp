/*
 * Runs the start of the game as one routine spread over many frames. PreInit sets up what loading
 * needs, the launch bundles follow, and PostInit starts the services, the lasting objects and the
 * managers. Then the title or the game itself takes over, and the board's resources are read
 * behind it. The component belongs to its scene, while CommonRoot and its prefabs outlive it, so a
 * later start runs the same steps but finds those objects in place. After that it passes on
 * changes of the network, memory warnings and the end of the app.
 */
#include "app/start/common_startup.h"
#include "animals/animal_icon_manager.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/config/quality_config.h"
#include "app/flow/board_ports.h"
#include "app/flow/world_entry_steps.h"
#include "app/game/game_manager.h"
#include "app/game/start_flow.h"
#include "app/player/player_state.h"
#include "app/start/content_notifier.h"
#include "app/start/crash_reporting.h"
#include "app/start/force_update.h"
#include "board/model/game_resource_manager.h"
#include "core/constants/menus.h"
#include "core/constants/object_names.h"
#include "core/pools/persistent_resources.h"
#include "core/text/script_localization.h"
#include "core/util/lists.h"
#include "core/util/objects.h"
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/render/text/label.h"
#include "engine/scene/read_ahead.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "gs/core/events.h"
#include "hud/title_screen.h"
#include "services/achievement_service.h"
#include "services/analytics.h"
#include "services/asset_manager.h"
#include "services/daily_quest_manager.h"
#include "services/device_manager.h"
#include "services/haptic_feedback.h"
#include "services/notification_service.h"
#include "services/partner/orvista_integrator.h"
#include "services/platform_achievement_service.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "services/ticket_manager.h"
#include "ui/menu_manager.h"

static const Register<CommonStartup> registered("CommonStartup");
static constinit Global<Ref<CommonStartup>> current;

Ref<CommonStartup> CommonStartup::instance() { return *current; }

void CommonStartup::Describe(Fields& fields) {
    ENGINE_FIELDS(LoadingCanvas, ProgressBar, LoadingText);
    fields("GamePrefabs", _gamePrefabs);
}

void CommonStartup::OnCreated() {
    // The first component keeps the place. A second one removes its own object before its routine
    // has begun.
    if (*current) return engine::Destroy(&Object());
    Log::Info(this, "Startup at {0}", engine::Time->RealTime());
    *current = this;
    Start(&CommonStartup::Init);
}

engine::Routine CommonStartup::Init() {
    PreInit();
    _startTime = engine::Time->RealTime();
    while (!CheckLoadComplete()) co_await engine::NextFrame();
    // This may set off further loads, so the same wait follows a second time.
    LoadLaunchBundles();
    while (!CheckLoadComplete()) co_await engine::NextFrame();
    if (LoadingCanvas) LoadingCanvas->Object().SetActive(false);
    // Code above this line runs before StartServices and, on a first start, before CommonRoot
    // exists.
    PostInit();
    Log::Info(this, "App version {0}", engine::Device->AppVersion);
    Log::Info(this, "Startup complete at {0}", engine::Time->RealTime());
    ServiceManager::Analytics().AppTimeSpan("GameStart_PlayEnabled", engine::Time->RealTime());

    // The server's configuration may still come before the very first level, if there is a server.
    if (engine::Device->IsMobile && PlayerState::FirstPlay() && ServiceManager::QuboClient().HasServer())
        co_await engine::Seconds(GameConfig::instance().FirstPlayConfigDelay);

    // Read and reset in one step, even where there is no title screen, so the flag holds for a
    // single start.
    bool skipsTitle = std::exchange(MenuManager->SkipTitleLaunchPrompt, false);
    if (TitleScreen::HasTitleScreen() && !skipsTitle) {
        MenuManager->PushMenu(GameConst::Menu_MainMenu, true);
    } else {
        TitleScreen::SpawnBlackScreen();
        ServiceManager::StartFlow().StartGame();
    }
    // Begins after the title or the game was set going, so neither waits for it. The shared board
    // resources are made once the reading has ended.
    _board = engine::ReadAhead("Board/BoardRoot");
    co_await engine::For(_board);
    BringBoardResources();
}

void CommonStartup::BringBoardResources() {
    // An existing instance stays, so calling this again does nothing while there is one.
    if (!GameResourceManager::instance())
        engine::Instantiate("Board/GameResources", engine::FindObject(GameConst::UO_COMMONROOT));
}

// The device's, where the game speaks it.
static void ChooseLanguage() {
    std::string language;
    if (!GameConfig::instance().Mode->EnglishOnly) {
        // A partner's profile stays while the game begins again, and so does its language.
        auto partner = OrvistaIntegrator::Instance();
        if (partner && partner->CurrentOrvistaProfile()) return partner->ApplyProfileLocale();
        std::string locale = Locale::GetLocale();
        language = ScriptLocalization::LanguageOfCode(locale);
        // If "pt-BR" as a whole names no language, "pt" is tried. When that fails too, or the game
        // is in English only, the name stays empty and English is set below.
        if (language.empty()) language = ScriptLocalization::LanguageOfCode(locale.substr(0, locale.find('-')));
    }
    ScriptLocalization::SetCurrentLanguage(language.empty() ? "English" : language);
}

void CommonStartup::PreInit() {
    // The game services tell it to the servers.
    ChooseLanguage();
    ServiceManager::QuboClient().InitService();
    ServiceManager::AssetManager().SetShouldUnloadBundles(engine::Device->IsMobile);
    // What failed while the scene changed has reached nobody. It is tried again.
    ServiceManager::AssetManager().ClearErrorState();
    CrashReporting::Init();
    // Called here and again in PostInit, after the prefabs below CommonRoot were made, so it has
    // to bear being run twice.
    MenuManager->Init();
    auto& rotation = *engine::Services->Rotation;
    rotation.Allow({engine::ScreenOrientation::LandscapeLeft, engine::ScreenOrientation::LandscapeRight});
    rotation.Set(DeviceManager::GetStartupOrientation());
    QualityConfig::CreateInstance();
}

// Each by itself: one that fails costs its own features only, and the title comes all the same.
static void StartServices() {
    engine::Guard("the warnings of the game services", [] { ServiceManager::QuboClient().RegisterForWarnings(); });
    // These steps share one guard: if one throws, those after it don't run. The additions come
    // before "common" is loaded, so that this load can already follow them.
    engine::Guard("the assets", [] {
        ServiceManager::AssetManager().Init();
        CommonStartup::UpdateBundleAdditions();
        // What nearly every screen needs stays in memory.
        ServiceManager::AssetManager().LoadBundleSync("common", true);
    });
    engine::Guard("the daily quests", [] { ServiceManager::DailyQuestManager().Init(); });
    engine::Guard("the live events", [] { ServiceManager::SocialEventsManager().Init(); });
    engine::Guard("the achievements", [] { ServiceManager::Achievement().Init(); });
    engine::Guard("the platform's achievements", [] { ServiceManager::PlatformAchievement().Init(); });
    engine::Guard("the notifications", [] { ServiceManager::NotificationService().Init(); });
    engine::Guard("the haptic feedback", [] { HapticFeedback::Init(); });
    engine::Guard("the player's state", [] { PlayerState::Init(); });
    engine::Guard("the tickets", [] { ServiceManager::TicketManager().Init(); });
    // Its first use starts the clock of the game.
    engine::Guard("the clock of the game", [] { ServiceManager::TimeManager(); });
}

void CommonStartup::PostInit() {
    StartServices();

    // The root survives a change of scene. A reload finds it here and doesn't make the prefabs a
    // second time.
    if (!engine::FindObject(GameConst::UO_COMMONROOT)) {
        auto root = SceneObject::Make(GameConst::UO_COMMONROOT);
        root->SetPersistent(true);
        for (auto& prefab : _gamePrefabs) engine::Instantiate(prefab, root);
    }
    MenuManager->Init();
    // The prefabs and this call come before the two checks below, because ForceUpdate and
    // PolicyHelper drop their menu when GameManager has no ActionFSM.
    GameManager->Init();
    ContentNotifier::Register();
    BoardPorts::Connect();
    ForceUpdate::CheckForceUpdate();
    PolicyHelper::CheckPolicyAcceptance();
    ActionLoadWorld::Preload(0);
    ServiceManager::Analytics().AppInitEnd();
    _sessions.TrySendInitialSessionData();
    // OnDestroyed takes this back. Otherwise the event would go on calling a component that has
    // left with its scene.
    if (auto device = DeviceManager::instance())
        device->ReachabilityChangedEvent.Register(this, &CommonStartup::OnReachabilityChanged);
}

void CommonStartup::OnReachabilityChanged(engine::Reachability network) {
    // The session data hears of each change, a lost connection included. The game services are
    // told only when there is a network, whichever kind it is.
    _sessions.TrySendReachabilityUpdate();
    if (network != engine::Reachability::None) ServiceManager::QuboClient().FireEvent(gs::GSEvent::NETWORK_AVAILABLE);
}

void CommonStartup::OnUpdate() {
    // Asked every frame, though not before the game services are ready.
    if (ServiceManager::QuboClient().IsGSInitialized()) PlayerState::CheckServerUpdate();
}

// The same call that CrashListener makes after an exception: it writes the player's progress onto
// the device.
void CommonStartup::OnQuit() { ServiceManager::QuboClient().Commit(); }

// The instance has to be emptied here, or OnCreated of the next start would find the place taken
// and destroy its own object.
void CommonStartup::OnDestroyed() {
    if (auto device = DeviceManager::instance())
        device->ReachabilityChangedEvent.UnRegister(this, &CommonStartup::OnReachabilityChanged);
    // A second one never became the instance.
    if (*current != this) return;
    *current = nullptr;
    // By now instance() returns none, so nothing called from the shutdown can reach this component
    // through it.
    GameManager->Shutdown();
}

void CommonStartup::OnLowMemory() {
    // Divides by 2 to the 20th: 524288000 is logged as 500.
    Log::Warning(this, "Warning: App received memory warning ({0})", double(engine::Device->MemoryInUse()) / (1 << 20));
    // The pool is missing until the board's resources have been made, and a warning can come
    // earlier than that.
    if (auto pieces = GameResourceManager::instance(); pieces && pieces->GamePiecePool) pieces->GamePiecePool->Cull();
    AnimalIconManager::instance().Clear(false);
    PersistentResources::UnRefAll();
    // Has to be last: what the pool, the icons and the persistent resources let go of counts as
    // unused only afterwards.
    engine::Resources->ReleaseUnused();
}
