/*
 * Runs the player's stay in the world. Entering it builds one chain of steps, with a first play
 * and a return taking different ways, and hands it to the action machine; near its end the chain
 * notes the day and sets the state to WORLD. From then on the updates look for idle events, a new
 * day, a requested reload and a player who is stuck, and most of these wait until the world is
 * quiet or idle. The order of the Chain calls is the order in which the steps run.
 */
#include "app/flow/world_state.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/config/world/story_graph.h"
#include "app/flow/first_play_steps.h"
#include "app/flow/level_flow.h"
#include "app/flow/world_entry_steps.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/player_state.h"
#include "board/screens/board_steps.h"
#include "core/constants/times.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/time.h"
#include "engine/base/clock.h"
#include "engine/base/registry.h"
#include "engine/platform/app.h"
#include "services/crm.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "story/flow/after_level_steps.h"
#include "story/flow/idle_steps.h"
#include "story/flow/promotion_steps.h"
#include "story/flow/world_steps.h"
#include "story/steps/chapter_steps.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/novelty.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/flow_steps.h"
#include "ui/steps/reward_steps.h"
#include "ui/steps/transition_steps.h"
#include "ui/tutorials.h"

static const engine::Register<StateWorld> registered("StateWorld");

// ---------------------------------------------------------------------- Into the world

static void ChainLoading() {
    // The order carries meaning: the load step sets the current world, the next waits for its
    // pieces, and the fog gets its meshes before ActionWorldInit lifts it.
    Chain<ActionLoadWorld>(0);
    Chain<ActionWaitLoading>();
    Chain<ActionExitTitle>();
    Chain<ActionUpdateFog>();
    Chain<ActionEnableProgressBar>();
    Chain<ActionWorldInit>();
    Chain<ActionContentCheck>();
}

static void ChainFirstPlay() {
    // Asked once, because the beginning and the end must agree. Without a film the logo covers the
    // screen and the outro below takes it away; with one, onOpeningCutscene ends the clouds.
    bool hasFilm = ActionIntroVideo::CanPlayVideo();
    Chain<ActionFirstRun>();
    if (hasFilm)
        Chain<ActionIntroVideo>();
    else
        Chain<ActionTransitionIntro>(TransitionType::LOGO);
    Chain<ActionPlayMusic>("SadMusic");
    ChainLoading();
    Chain<ActionDelay>(1.f);
    if (!hasFilm) Chain<ActionTransitionOutro>(false);
}

// What belongs to a day. A greeting doesn't: whoever plays at midnight wasn't away.
static void ChainDay() {
    Chain<ActionGameLaunch>();
    Chain<ActionCalendarRewardsMenu>(false);
    Chain<ActionInitEvents>();
    ServiceManager::SocialEventsManager().ChainEventDialogs();
    Chain<ActionMapSale>();
}

static void ChainReturn() {
    Chain<ActionTransitionIntro>(TransitionType::LEAVES);
    ChainLoading();
    // Who has won no level yet goes straight into one, without greeting, calendar or sales.
    // OnEnter still adds its closing steps behind this one.
    if (PlayerState::MaxLevelCompleted() == 0) return Chain<ActionStartLatestLevel>(true);
    Chain<ActionSetHUDState>(HUDState::ALL);
    Chain<ActionWelcomeBack>();
    Chain<ActionFunction>(&SoundManager::PlayWorldMusic);
    Chain<ActionTransitionOutro>();
    ChainDay();
    // Like the buttons, they come when nothing else does: before the calendar they would only flash up.
    Chain<ActionShowResourcesHUD>(true);
}

// From 1970 on. 0 before the server has told its time, since presents and events wait for that.
static std::int64_t Today() {
    if (!DefaultServerTime::IsKnown()) return 0;
    // Whole days, with the time of day cut off: second 90,000 lies on day 1, as a day has 86,400.
    return CGUtil::GetUTCSecondsFromDateTime(DefaultServerTime::GetServerDate()) / GameConst::DAY_IN_SECONDS;
}

void StateWorld::OnEnter() {
    GlobalEvent->GameStateChanged.Register(this, &StateWorld::onWorldStateChanged);
    engine::App->PauseChanged.Register(this, &StateWorld::onPaused);
    ServiceManager::CRM().HideBadge();
    GameManager->SetState(GameState::CUTSCENE);
    Novelty::BeginReturn();
    // Both must hold. Once the opening story is complete, the player enters like one who returns,
    // even if FirstPlay is still true.
    bool isFirstPlay = PlayerState::FirstPlay() && BaseNode::GetNodeState(OpeningStory) != NodeState::COMPLETE;
    Chain<ActionPatchProgression>();
    if (isFirstPlay) {
        ChainFirstPlay();
        GlobalEvent->CutsceneLoaded.Register(this, &StateWorld::onOpeningCutscene);
    } else {
        ChainReturn();
    }
    Chain<ActionTrackConsecutiveDays>();
    Chain<ActionFunction>([this] {
        // Noted after the day's steps of a return, so CheckDay doesn't chain them again. If the
        // server's time is still unknown this stays 0, and CheckDay brings them as soon as the
        // time is there.
        _day = Today();
        GameManager->SetState(GameState::WORLD);
    });
    Chain<ActionTaskButtonFTUE>();
    GameManager->ActionFSM->PushChain();
    _hasEntered = true;
}

// The film has left the screen under clouds.
void StateWorld::onOpeningCutscene() {
    // Meant for the first cutscene alone, so it takes itself off before doing anything else.
    GlobalEvent->CutsceneLoaded.UnRegister(this, &StateWorld::onOpeningCutscene);
    auto* transition = TransitionManager::GetTransitionInfo();
    if (transition && transition->type == TransitionType::CLOUD)
        TransitionManager::End({}, GameConfig::instance().UI->CloudTransitionOutroDuration);
}

void StateWorld::onWorldStateChanged() {
    if (GameManager->State() != GameState::WORLD) return ServiceManager::CRM().HideBadge();
    auto& machine = GameManager->ActionFSM;
    // The check is pushed only onto an empty machine and after OnEnter is through, so that it
    // doesn't get between the steps of a running chain.
    if (machine && machine->IsEmpty() && _hasEntered) machine->PushState(std::make_shared<ActionSocialCheck>());
    ServiceManager::Mail().UpdateMail();
}

// ---------------------------------------------------------------------- In it

void StateWorld::onPaused(bool paused) {
    if (!paused && IsActive()) ServiceManager::Mail().UpdateMail();
}

void StateWorld::OnSuspend() {
    if (GameManager->State() == GameState::TITLE) _fromTitleScreen = true;
}

void StateWorld::OnResume() {
    Novelty::BeginReturn();
    GameManager->SetState(GameState::WORLD);
    SoundManager::PlayWorldMusic();
    CameraEffects->ShowWorld(true);
    CameraManager->Lock(false);
    CameraEffects->ShowBlur(false);
    // The flag is read and cleared in one go, so a suspension at the title leads to one extra
    // notice and later returns to none.
    if (std::exchange(_fromTitleScreen, false)) NotifyWorldStateChanged();
}

void StateWorld::OnUpdate() {
    CheckIdle();
    CheckDay();
    CheckReload();
    Novelty::Update();
    CameraManager->UpdateMovement();
    RescuePlayer();
}

void StateWorld::CheckIdle() {
    // Nobody can listen to a story below a tutorial, or while the camera is on its way somewhere else.
    bool isBusy = GameManager->HasAction() || Tutorials::IsPlayingTutorial() || CameraManager->IsTweening();
    // A request that comes at a bad moment isn't lost. It stays until an update finds the world
    // free.
    if (!GameManager->IdleEventRequested() || GameManager->State() != GameState::WORLD || isBusy) return;
    // Forgotten before the event is raised, so that a listener can ask for the next one without
    // having it wiped out here.
    GameManager->ForgetIdleEvent();
    GlobalEvent->WorldIdle.Invoke();
}

void StateWorld::CheckDay() {
    // The game is about to begin anew, which brings the same.
    if (_day == Today() || GameManager->IsReloadRequested() || !IsWorldQuiet()) return;
    // Set before the steps are chained, or the next update would see an old day and could chain
    // them again.
    _day = Today();
    // Its goals and events begin with a tick in a quiet world. Before the next one Play may be pressed.
    GlobalEvent->Tick.Tell();
    ServiceManager::Mail().UpdateMail();
    ChainDay();
    Chain<ActionTrackConsecutiveDays>();
    GameManager->ActionFSM->PushChainLast();
}

void StateWorld::CheckReload() {
    if (!GameManager->IsReloadRequested() || GameManager->PauseReload || !IsWorldQuiet()) return;
    // The request and the day are both settled before the splash is asked for. Otherwise the
    // updates until the leaves close could start the reload twice or chain the steps of a new day.
    GameManager->ForgetReload();
    // The leaves begin to close in the next frame only.
    _day = Today();
    MenuManager->SkipTitleLaunchPrompt = true;
    ReturnToSplash();
}

void StateWorld::RescuePlayer() {
    constexpr float patience = 2;
    auto* transition = TransitionManager::GetTransitionInfo();
    // A cover that is already being taken away doesn't count, since the player will see the world
    // without help.
    bool isCovered = transition && transition->isCovered && !transition->isEnding;
    bool hasNoButtons = GameManager->HUDState() == HUDState::NONE && !MenuManager->HasNonResidentMenu();
    bool isStuck = (isCovered || hasNoButtons) && ServiceManager::WorldTouch().IsWorldIdle();
    // Only an unbroken stretch counts: after 1.9 seconds, one frame in which something happens
    // starts again from 0. At 60 frames a second, the patience of 2 seconds lasts about 120
    // frames.
    _stuckTime = isStuck ? _stuckTime + engine::Time->FrameTime() : 0;
    if (_stuckTime < patience) return;
    Log::Warning(this, "Nothing leads the player on, so the world opens by itself.");
    Chain<ActionTransitionOutro>();
    Chain<ActionSetHUDState>(HUDState::ALL);
    Chain<ActionShowResourcesHUD>(true);
    GameManager->ActionFSM->PushChain();
}

void StateWorld::OnAlwaysUpdate() { LevelFlow::CheckCleanup(); }

void StateWorld::OnExit() {
    CameraManager->Shutdown();
    // The handlers were registered with this object, so they must be gone before it is.
    engine::App->PauseChanged.UnRegister(this, &StateWorld::onPaused);
    GlobalEvent->GameStateChanged.UnRegister(this, &StateWorld::onWorldStateChanged);
    GlobalEvent->CutsceneLoaded.UnRegister(this, &StateWorld::onOpeningCutscene);
}
