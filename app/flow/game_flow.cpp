/*
 * Runs the game outside the board: it sets up and shuts down the flow machines, takes the player
 * from the title into the world, and restarts the scene when new config or player state has come
 * in. Such a change only raises a request; CheckReload honours it once the world is quiet, so that
 * no running step, tutorial or menu is cut off. The checks further down read the same state,
 * machines, menus and camera to decide whether the world may start a story or take touches. What
 * Init registers, Shutdown unregisters, so the two must change together.
 */
#include "app/config/bundle_config.h"
#include "app/config/game_config.h"
#include "app/config/local_config.h"
#include "app/flow/world_entry_steps.h"
#include "app/flow/world_state.h"
#include "app/game/current_level.h"
#include "app/game/developer_console.h"
#include "app/game/game_manager.h"
#include "app/player/player_manager.h"
#include "app/player/player_settings.h"
#include "app/player/player_state.h"
#include "app/player/state_branch.h"
#include "app/player/story_progress.h"
#include "app/start/common_startup.h"
#include "app/start/force_update.h"
#include "core/constants/menus.h"
#include "core/constants/object_names.h"
#include "core/events/global_event.h"
#include "core/flow/fsm_manager.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/spawn.h"
#include "effects/particle_manager.h"
#include "engine/scene/scenes.h"
#include "services/asset_manager.h"
#include "services/assets/precache_manager.h"
#include "services/device_manager.h"
#include "services/input_controller.h"
#include "services/partners.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "story/cutscene_manager.h"
#include "story/flow/idle_steps.h"
#include "story/skip_cutscene_button.h"
#include "story/steps/chapter_steps.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/flow_steps.h"
#include "ui/steps/menu_steps.h"
#include "ui/steps/transition_steps.h"
#include "world/world_manager.h"

// ---------------------------------------------------------------------- Start and end

// Partners learn how far the player is.
static void ReportProgress() {
    // The value sent never exceeds the last playable level. With a last level of 100, a player at
    // 42 sends currentLevel with level 42; one at 100 or 120 sends endOfContentReached with
    // maxLevel 100.
    auto parameters = gs::data::Dictionary::New();
    int reached = PlayerState::MaxLevelCompleted(), last = GameConfig::MaxPlayableLevel();
    bool isAtEnd = reached >= last;
    parameters.Set(isAtEnd ? "maxLevel" : "level", isAtEnd ? last : reached);
    Partners->Telemetry->SendAnalyticTelemetry(isAtEnd ? "endOfContentReached" : "currentLevel", parameters);
}

// It waits for what else the world has to tell.
static void TellOfOtherDevice() {
    // The machine is tested first, so without one TakeLossNotice isn't even called.
    if (!GameManager->ActionFSM || !PlayerState::TakeLossNotice()) return;
    GameManager->ActionFSM->PushLast(std::make_shared<ActionWarningMenu>(
        Localizer::Key("two_devices_title"), Localizer::Key("two_devices_message"),
        WarningController::ButtonCategories::Okay, std::function<void()>(), std::function<void()>()));
}

// The exchange lets only the first call through until Shutdown lowers the flag again. Without it a
// second call would register every handler twice and replace machines in use.
void GameFlow::Init() {
    if (std::exchange(_initialized, true)) return;
    ServiceManager::QuboClient().ConfigChangedEvent.Register(this, &GameFlow::OnConfigChanged);
    PlayerState::PlayerStateChanged().Register(this, &GameFlow::OnPlayerStateChanged);
    // These three are plain functions without an owner, so Shutdown has to name the same functions
    // to take them off again.
    GlobalEvent->WorldGivenBack.Register(&TellNews);
    GlobalEvent->WorldGivenBack.Register(&TellOfOtherDevice);
    GlobalEvent->ChapterFinished.Register(&EndChapter);
    InitColorBlind();
    PlayerState::RefreshSettings();
    trackGameBalance();
    ReportProgress();
    CurrentLevel = nullptr;
    _state = GameState::TITLE;
    GameRoot = CGUtil::FindOrCreateObject(GameConst::UO_GAMEROOT);
    // The list holds the addresses of the members, so each new machine lands in the member itself
    // and not in a copy.
    for (auto* machine : {&WorldFSM, &ActionFSM, &StoryFSM, &SoakFSM, &FullSoakFSM, &AnimalInteractFSM})
        *machine = FSMManager::CreateFSM();
}

// Undoes Init and does nothing if Init hasn't run. Afterwards Init can run again from the start.
void GameFlow::Shutdown() {
    if (!_initialized) return;
    // The board has to go while the flow still counts as initialized, since
    // LevelFlow::ShutdownBoard returns at once when it doesn't.
    ShutdownBoard(false);
    _initialized = false;
    ParticleManager::ClearWorldEffects();
    ServiceManager::QuboClient().ConfigChangedEvent.UnRegister(this, &GameFlow::OnConfigChanged);
    PlayerState::PlayerStateChanged().UnRegister(this, &GameFlow::OnPlayerStateChanged);
    GlobalEvent->WorldGivenBack.UnRegister(&TellNews);
    GlobalEvent->WorldGivenBack.UnRegister(&TellOfOtherDevice);
    GlobalEvent->ChapterFinished.UnRegister(&EndChapter);
    for (auto* machine : {&ActionFSM, &WorldFSM, &StoryFSM, &AnimalInteractFSM, &FullSoakFSM})
        if (*machine) (*machine)->Shutdown();
    CutsceneCanSkip = false;
    CutsceneDidSkip = false;
    PlayerManager::Shutdown();
    if (GameRoot) {
        // With another name, a search for the game root no longer finds the object that is about
        // to go.
        GameRoot->SetName("GameRoot_del");
        engine::Destroy(GameRoot);
        GameRoot = nullptr;
    }
    SetState(GameState::LIMBO);
    // The next StartGame thereby takes its first-time path again and enters StateWorld.
    _gameStarted = false;
}

void GameFlow::AdvanceChapter() {
    // The new chapter is stored before the story graph is set, so whatever looks up the chapter
    // during SetGraph finds the new one. Without a world only the number moves on.
    StoryUtil::SetPlayerChapter(StoryUtil::GetPlayerChapter() + 1);
    if (CurrentWorld) CurrentWorld->Story.SetGraph();
}

// From the first moment in the world on, the bundles of the player's chapters are downloaded ahead of need.
void GameFlow::EnablePrecaching() {
    auto& settings = *PrecacheManager::Settings;
    settings.EnablePrecaching = true;
    // The chapter is looked up at each call, so the limit moves along with the player. At chapter
    // 3, chapters up to 3 have priority; at chapter 0 the limit is still 1, so the first chapter
    // is included.
    settings.HasCachePriority = [](int chapter) { return chapter <= std::max(1, StoryUtil::GetPlayerChapter()); };
    // Comes after the settings, so that the first download already follows them.
    if (auto* precaching = ServiceManager::AssetManager().PCManager()) precaching->CacheNext();
}

// The first call enters the world state directly. Later calls leave the title behind a curtain of
// leaves. Steps are gathered with Chain and handed over together by PushChain, so a chain without
// that last call wouldn't run.
void GameFlow::StartGame() {
    if (!WorldFSM) return;
    if (!std::exchange(_gameStarted, true)) {
        // A config that arrived earlier is taken over here, before the world state that will use
        // it is made.
        CheckIfConfigIsDirtyAndUpdate();
        WorldFSM->Chain(std::make_shared<StateWorld>());
        WorldFSM->PushChain();
        return;
    }
    WorldFSM->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    WorldFSM->Chain(std::make_shared<ActionExitTitle>());
    WorldFSM->Chain(std::make_shared<ActionTransitionOutro>());
    // The state turns to WORLD only after the transition steps. Until then CheckIdle, CheckReload
    // and IsInteractive all refuse, as each of them asks for that state.
    WorldFSM->Chain(std::make_shared<ActionFunction>([] { GameManager->SetState(GameState::WORLD); }));
    WorldFSM->Chain(std::make_shared<ActionSetHUDState>(::HUDState::ALL));
    WorldFSM->Chain(std::make_shared<ActionShowResourcesHUD>(true));
    WorldFSM->PushChain();
}

void GameFlow::ReturnToMainMenu() {
    SetState(GameState::TITLE);
    SetHUDState(::HUDState::NONE);
    MenuManager->PushMenu(GameConst::Menu_MainMenu, true);
}

// ---------------------------------------------------------------------- Reload

void GameFlow::OnConfigChanged() {
    // Only marks the config as outdated. The new instance is made by
    // CheckIfConfigIsDirtyAndUpdate, which StartGame calls on its first run.
    _isConfigDirty = true;
    UpdateBundleAdditions();
    ForceUpdate::CheckForceUpdate();
    RequestReload();
}

void GameFlow::LoadLaunchBundles() {
    if (auto startup = CommonStartup::instance()) startup->LoadLaunchBundles();
}

void GameFlow::UpdateBundleAdditions() {
    for (auto& bundle : GameConfig::instance().BundleAdditions) {
        // An addition counts only for the exact client version it names; for the others it is
        // passed over.
        if (bundle.GameVersion != DeviceManager::GetClientVersion()) continue;
        ServiceManager::AssetManager().AppendBundle(bundle.Name, bundle.URL, bundle.CRC, bundle.Hash, bundle.AssetList);
    }
    // Only now is it known what the device still needs.
    if (ServiceManager::QuboClient().IsGSInitialized()) ServiceManager::AssetManager().ClearCache();
}

void GameFlow::OnPlayerStateChanged() {
    // The world waits for a quiet moment to reload, but the colour and settings refresh below
    // takes effect at once.
    RequestReload();
    InitColorBlind();
    PlayerState::RefreshSettings();
}

void GameFlow::CheckIfConfigIsDirtyAndUpdate() {
    // Reading the flag also lowers it, so several config changes in a row lead to a single new
    // instance.
    if (std::exchange(_isConfigDirty, false)) GameConfig::CreateInstance();
}

void GameFlow::RequestReload() {
    // A request made before the game has started is dropped, not kept for later.
    if (_gameStarted && !LocalConfig::instance()->IgnoreConfigReloads) _requestReload = true;
}

void GameFlow::CheckReload() {
    bool isQuiet = _initialized && !PauseReload && _state == GameState::WORLD && !HasAction() && !HasTutorials() &&
                   !MenuManager->HasNonResidentMenu();
    // When the moment isn't quiet the request stays raised, so a later call can still honour it.
    if (!_requestReload || !isQuiet) return;
    // Lowered before the restart begins, so that the next call doesn't start a second one while
    // the transition plays.
    _requestReload = false;
    MenuManager->SkipTitleLaunchPrompt = true;
    ReturnToSplash();
}

// The machine is a new one, since the others end with the scene. So does the start-up, which shuts this flow down; the
// scene's launcher then makes the next one.
void GameFlow::ReturnToSplash() {
    auto machine = FSMManager::CreateFSM();
    if (!machine) return;
    // On the title the scene is loaded straight away, without leaves.
    if (_state != GameState::TITLE) machine->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    machine->Chain(std::make_shared<ActionFunction>([] {
        GameManager->_boardKillMe = nullptr;
        engine::LoadScene("GameMain");
    }));
    machine->PushChain();
}

// ---------------------------------------------------------------------- The world at rest

bool GameFlow::HasTutorials() const {
    // Items still lifted by a tutorial count as well, even if none is playing any more.
    return TutorialManager::IsPlayingTutorial() || TutorialManager::HasLiftedItems();
}

// Fires WorldIdle once for each request. While the world is busy the request is kept, so the event
// comes late rather than not at all.
void GameFlow::CheckIdle() {
    // Nobody can listen to a story below a tutorial, or while the camera is on its way somewhere else.
    bool isBusy = HasAction() || TutorialManager::IsPlayingTutorial() || CameraManager->IsTweening();
    if (!_requestIdleEvent || _state != GameState::WORLD || isBusy) return;
    // Lowered before the event, so that a listener can ask for another one without having its
    // request wiped out.
    _requestIdleEvent = false;
    GlobalEvent->WorldIdle.Invoke();
}

// Stricter than CheckIdle: both machines must exist, no items may be lifted, and neither of the
// two named menus may be open.
bool GameFlow::IsWorldIdle() const {
    return _state == GameState::WORLD && !CameraManager->IsTweening() && ActionFSM && StoryFSM && !HasAction() &&
           !HasTutorials() && !MenuManager->GetMenu(GameConst::Menu_ZoneInfoMenu) &&
           !MenuManager->GetMenu(GameConst::Menu_CustomizationMode);
}

// Tutorials lead the player through the world, so it stays in use while one plays.
static bool IsFree(const std::shared_ptr<FSM>& machine) {
    // A machine that doesn't exist counts as free. The tutorial step is matched by its name as
    // text, so the compiler won't notice if the two drift apart.
    return !machine || machine->IsEmpty() || machine->ContainsStateInStack("ActionPlayTutorial");
}
bool GameFlow::IsInteractive() const {
    return !MenuManager->HasModal() && _state == GameState::WORLD && !CameraManager->IsTweening() &&
           IsFree(ActionFSM) && IsFree(StoryFSM) && !DeveloperConsole::IsOpen() && !InputController::Now->TouchingUI;
}
// Differs from IsInteractive in three ways: the story machine isn't asked, a tutorial step on the
// action machine does block, and a finger on the UI is no obstacle.
bool GameFlow::IsInteractiveUI() const {
    return !MenuManager->HasModal() && _state == GameState::WORLD && !CameraManager->IsTweening() &&
           (!ActionFSM || ActionFSM->IsEmpty()) && !DeveloperConsole::IsOpen();
}

// Can be called again and again: the button is spawned only while there is none, so copies don't
// pile up.
void GameFlow::CheckSkipMenu() {
    bool isWanted = CutsceneCanSkip && !CutsceneDidSkip;
    if (isWanted && !CutsceneManager::IsActive() && !SkipCutsceneButton::instance())
        CGUtil::SpawnFromPrefab("Menus/SkipCutscene", engine::Ref<engine::SceneObject>());
}

void GameFlow::NotifyWorldStateChanged() {
    if (auto* precaching = ServiceManager::AssetManager().PCManager()) precaching->CacheNext();
    GlobalEvent->WorldStateChanged.Invoke();
}

// In the world, a blocking menu or a cutscene that can be skipped rules the button out. In states
// not named here, such as BOARD, the answer is no.
bool GameFlow::IsOrvistaButtonCapable() const {
    if (_state == GameState::LIMBO || _state == GameState::TITLE) return true;
    return _state == GameState::WORLD && !MenuManager->IsOrvistaBlockingMenuOpen() && !CutsceneCanSkip;
}
