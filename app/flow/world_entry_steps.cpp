/*
 * Takes a world from its bundle to the screen in the steps of a state machine. Loading can begin
 * early with Preload, and at the latest when the load step is entered; both share the one pending
 * load, whose bundle callback starts a routine that reads the scene in slices and then adds it.
 * The load step polls that load in its updates, starts the world when scene, root and land are
 * ready, and so sets GameManager->CurrentWorld. Later steps look at that pointer and do without a
 * world where it is null.
 */
#include "app/flow/world_entry_steps.h"
#include "app/config/world/world_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_manager.h"
#include "app/player/player_state.h"
#include "app/player/story_progress.h"
#include "app/start/common_startup.h"
#include "core/constants/menus.h"
#include "core/constants/object_names.h"
#include "core/log/log.h"
#include "core/pools/persistent_resources.h"
#include "core/text/localizer.h"
#include "effects/effect_catalogue.h"
#include "engine/base/clock.h"
#include "engine/base/text.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/material.h"
#include "engine/scene/added_scene.h"
#include "engine/scene/read_ahead.h"
#include "engine/scene/resources.h"
#include "engine/scene/template.h"
#include "hud/title_screen.h"
#include "services/analytics.h"
#include "services/asset_manager.h"
#include "services/assets/precache_manager.h"
#include "services/input_controller.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/transition_steps.h"
#include "world/stream_loader.h"
#include "world/walkable_land.h"
#include "world/world_manager.h"

static const engine::Register<ActionLoadWorld> loadWorld("ActionLoadWorld");
static const engine::Register<ActionWaitLoading> waitLoading("ActionWaitLoading");
static const engine::Register<ActionUpdateFog> updateFog("ActionUpdateFog");
static const engine::Register<ActionExitTitle> exitTitle("ActionExitTitle");
static const engine::Register<ActionWorldInit> worldInit("ActionWorldInit");
static const engine::Register<ActionShutdownWorld> shutdownWorld("ActionShutdownWorld");

// ---------------------------------------------------------------------- The scene

// The load that runs, from its bundle to its objects.
struct PendingWorld {
    bool isUnderWay = false, hasFailed = false;
    std::shared_ptr<engine::AddedScene> scene;
    double start = 0;

    // Tells late answers of an earlier load.
    int number = 0;

    // The player has left the title and waits for it.
    bool isAwaited = false;

    // The scene is large. Read in one frame, it would hold up the title or the clouds.
    std::shared_ptr<engine::Pending> parts;

    // The buttons around the world, and what shows first: the film or the calendar.
    std::vector<std::shared_ptr<engine::Pending>> screens;

    // The right side is built from the old number and screens before it replaces the object, so
    // all other fields fall back to their defaults. The higher number makes routines of this load
    // stop. The screens survive, since ActionWorldInit pushes its menu after the load has
    // finished.
    void Finish() { *this = {.number = number + 1, .screens = std::move(screens)}; }
    // For a load that is given up: its scene is taken out again, while Finish alone lets go of the
    // pointer and leaves the scene in place.
    void Forget() {
        if (scene) scene->Unload();
        Finish();
    }
};
static constinit engine::Global<PendingWorld> pending;

// Reads what a world is made of, a little in each frame, and has its land drawn.
static engine::Routine ReadWorld(std::string path, int number) {
    // True as well when another load has taken over. It must be asked again after a wait, since
    // pending may have changed in between.
    auto isHurried = [number] { return number != pending->number || pending->isAwaited; };
    auto isRead = [isHurried] { return isHurried() || pending->parts->Done(); };
    pending->parts = engine::ReadAhead(path);
    co_await engine::Until(isRead);
    // A hurried read ends here without a scene, and AddWorld goes straight on to add it.
    auto scene = isHurried() ? nullptr : engine::Resources->Peek<engine::Template>(path);
    if (!scene) co_return;
    WalkableLand::DrawAhead(*scene);
    for (auto& loader : scene->Root().FindAllBelow<StreamLoader>())
        for (auto& piece : loader->AssetEntry) {
            if (isHurried()) co_return;
            piece.Read();
            // One piece a frame: 30 pieces take 30 frames, unless the player begins to wait.
            co_await engine::NextFrame();
        }
}

static engine::Routine AddWorld(std::string scene, int number) {
    if (!pending->isAwaited) co_await ReadWorld("Scenes/" + scene, number);
    // The number is compared after the wait, as a load forgotten meanwhile must not put its scene
    // into the place of the next one.
    if (number == pending->number) pending->scene = engine::AddScene(scene);
}

// An index of 0 or more is an early load, which also picks the world entry. A negative one means
// that the player already waits and that GameManager holds the entry, as OnEnter has set it.
void ActionLoadWorld::Preload(int worldIndex) {
    // Comes first, since it resets the fields set below and raises the number that the callback
    // captures.
    pending->Forget();
    pending->isUnderWay = true;
    pending->isAwaited = worldIndex < 0;
    pending->start = engine::Time->RealTime();
    if (!MenuManager->GetMenu(GameConst::Menu_StatusBanner))
        pending->screens = {engine::ReadAhead("Menus/" + std::string(GameConst::Menu_StatusBanner)),
                            engine::ReadAhead(PlayerState::FirstPlay() ? "Films/intro_video" : "Menus/CalendarMenu")};
    if (worldIndex >= 0) GameManager->SetWorldEntry(WorldConfig::GetWorldEntry(worldIndex));
    std::string scene = GameManager->WorldEntry().ShortScenePath(), bundle = engine::ToLower(scene);
    // Holds the number of this load by value. A bundle that arrives after the load was given up
    // finds a higher one and adds nothing.
    auto add = [scene, number = pending->number](const std::string&) {
        if (number == pending->number) engine::Start(engine::Nobody, AddWorld, scene, number);
    };
    auto& assets = ServiceManager::AssetManager();
    // What ships outside of all bundles is there already.
    if (!assets.IsBundleInManifest(bundle)) return add(bundle);
    assets.CacheBundle(bundle, true, 0, engine::Nobody, [add](const std::string& name) {
        if (ServiceManager::AssetManager().GetBundle(name)) return add(name);
        Log::Error("ActionLoadWorld", "(ActionLoadWorld) Unable to load bundle: " + name);
        // The failure is only noted. The popup comes from an update of the load step, so below the
        // title the player sees nothing of it yet.
        pending->hasFailed = true;
    });
}

void ActionLoadWorld::OnEnter() {
    GameManager->SetWorldEntry(WorldConfig::GetWorldEntry(_worldIndexToLoad));
    std::string scene = GameManager->WorldEntry().ShortScenePath();
    // An entry without a scene ends the step at once and starts no world.
    if (scene.empty()) return ExitState();
    Log::Info(this, "Loading scene: " + scene + " -- OnMaster: True");
    if (!pending->isUnderWay) Preload(-1);
    // Cuts the slow reading short: ReadWorld sees it at its next check, and AddWorld then adds the
    // scene.
    pending->isAwaited = true;
}

void ActionLoadWorld::OnUpdate() {
    // The player has closed the popup.
    if (!pending->isUnderWay) Preload(-1);
    auto& scene = pending->scene;
    if (pending->hasFailed || (scene && scene->Failed())) return AskToTryAgain();
    if (!scene || !scene->Done() || ServiceManager::AssetManager().IsBusy()) return;
    // StartWorld takes the first tagged object with at(0), so a scene without one has to count as
    // a failed load.
    if (engine::FindTagged(GameConst::TAG_WORLD_ROOT).empty()) return AskToTryAgain();
    // The world begins with its animals, which need land to stand on.
    if (auto land = engine::FindComponent<WalkableLand>(); land && land->IsBeingSurveyed()) return;
    // Counts from Preload, so time spent on the title is included. It must be read before Finish
    // sets the start back to 0.
    ServiceManager::Analytics().AppTimeSpan("HitPlay_FirstScene", engine::Time->RealTime() - pending->start);
    pending->Finish();
    StartWorld();
    ExitState();
}

// The popup lies above this step, which tries again when it is closed.
void ActionLoadWorld::AskToTryAgain() {
    pending->Forget();
    MenuManager->ShowWarningNM(Localizer::Key("download_error_title"), Localizer::Key("download_error"),
                               WarningController::ButtonCategories::TryOrReset, {}, [] { ReturnToSplash(); });
}

// Where the data or the manager is lacking, it returns without setting CurrentWorld, and OnUpdate
// leaves the step all the same.
void ActionLoadWorld::StartWorld() {
    CommonStartup::BringBoardResources();
    GameManager->WorldRoot = engine::FindTagged(GameConst::TAG_WORLD_ROOT).at(0);
    auto& entry = GameManager->WorldEntry();
    if (!entry.DataRef) return Log::Error(this, "WorldData not found for " + entry.Name);
    if (PlayerState::FirstPlay()) ServiceManager::QuboClient().CheckFirstPlay();
    auto object = engine::Instantiate(engine::Resources->Load<engine::Template>("Prefabs/WorldManager"));
    auto world = object ? object->Find<WorldManager>() : nullptr;
    if (!world) return;
    // Set before Init, so that whatever Init calls finds the current world.
    GameManager->CurrentWorld = world;
    world->Init(entry.DataRef);
}

// ---------------------------------------------------------------------- What follows

void ActionWaitLoading::OnUpdate() {
    bool isWorldThere = !GameManager->CurrentWorld || StreamLoader::HasUpdated();
    if (isWorldThere && !ServiceManager::AssetManager().IsBusy()) ExitState();
}

void ActionUpdateFog::OnUpdate() {
    // From a start of 1, the first update only counts down to 0, and the second does the work.
    if (_frameCount-- > 0) return;
    if (auto world = GameManager->CurrentWorld) world->Render.UpdateMeshes(0, false, false);
    ExitState();
}

void ActionExitTitle::OnEnter() {
    TitleScreen::KillTitleScreen();
    TitleScreen::KillBlackScreen();
}
void ActionExitTitle::OnUpdate() {
    engine::Resources->ReleaseUnused();
    ExitState();
}

// From the first moment in the world on, the bundles of the player's chapters are downloaded ahead of need.
static void EnablePrecaching() {
    auto& settings = *PrecacheManager::Settings;
    settings.EnablePrecaching = true;
    // Reads the player's chapter at each call, so it follows the progress. At chapter 0 or 1 it
    // admits chapters up to 1, at chapter 3 those up to 3.
    settings.HasCachePriority = [](int chapter) { return chapter <= std::max(1, StoryUtil::GetPlayerChapter()); };
    if (auto* precaching = ServiceManager::AssetManager().PCManager()) precaching->CacheNext();
}

// While the leaves are closed, the graphics chip learns how to draw what comes up in play, and the largest menus are read.
// These stay until memory is low.
static engine::Routine PrepareForPlay() {
    struct {
        const char* name;
        bool hasPicture;
    } materials[] = {{"Backdrop", false}, {"BoardPulse", false}, {"CloudBank", true},
                     {"GreyedOut", true}, {"HealingWood", true}, {"Silhouette", true}};
    for (auto& [name, hasPicture] : materials) {
        if (auto material = engine::Resources->Load<engine::Material>("Materials/" + std::string(name)))
            engine::LearnAhead(*material, hasPicture);
        // Six materials, the effects and seven menus each end with such a pause, which spreads the
        // work over 14 frames.
        co_await engine::NextFrame();
    }
    // The calendar sparkles as soon as it opens.
    EffectCatalogue::instance();
    co_await engine::NextFrame();
    for (auto* name : {GameConst::Menu_CalendarMenu, GameConst::Menu_RewardsMenu, GameConst::Menu_AdventureMenu,
                       GameConst::Menu_SettingsMenu, GameConst::Menu_PowerupPurchaseMenu,
                       GameConst::Menu_OutOfMovesMenu, GameConst::Menu_PostgameMenu}) {
        if (auto menu = PersistentResources::Load(GameConst::MENU_RESOURCE_PATH + std::string(name))) menu->Plan();
        co_await engine::NextFrame();
    }
}

void ActionWorldInit::OnEnter() {
    PlayerManager::Init();
    CameraEffects->ShowWorld(true);
    if (auto world = GameManager->CurrentWorld) world->ClearFog();
    engine::GlobalValues->SetFloat("_WorldSaturation", 1);
    if (!MenuManager->GetMenu(GameConst::Menu_StatusBanner)) {
        GameManager->SetHUDState(HUDState::NONE);
        MenuManager->PushMenu(GameConst::Menu_StatusBanner, true);
        // These were kept through Finish for the sake of this push and can go now.
        pending->screens.clear();
    }
    ServiceManager::AssetManager().Init();
    EnablePrecaching();
    ServiceManager::Mail().UpdateMail();
    InputController::ReCalibrate();
    // Started for Nobody, since this step ends in the next line while the routine still has many
    // frames to run.
    engine::Start(engine::Nobody, PrepareForPlay);
    ExitState();
}

void ActionShutdownWorld::OnEnter() {
    // Shut down while the pointer still leads to the world. Clearing it afterwards is what the
    // null checks in the other steps rely on.
    if (auto world = GameManager->CurrentWorld) world->Shutdown();
    GameManager->CurrentWorld = nullptr;
    ExitState();
}
