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
#include "app/rewards/login_calendar.h"
#include "board/screens/board_steps.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "engine/base/clock.h"
#include "engine/base/registry.h"
#include "engine/platform/app.h"
#include "engine/scene/resources.h"
#include "services/crm.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"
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
    Chain<ActionLoadWorld>(0);
    Chain<ActionWaitLoading>();
    Chain<ActionUpdateFog>();
    Chain<ActionEnableProgressBar>();
    Chain<ActionExitTitle>();
    Chain<ActionWorldInit>();
    Chain<ActionContentCheck>();
}

static void ChainFirstPlay() {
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

static void ChainReturn() {
    Chain<ActionTransitionIntro>(TransitionType::LEAVES);
    ChainLoading();
    if (PlayerState::MaxLevelCompleted() == 0) return Chain<ActionStartLatestLevel>(true);
    Chain<ActionSetHUDState>(HUDState::ALL);
    Chain<ActionShowResourcesHUD>(true);
    Chain<ActionWelcomeBack>();
    Chain<ActionFunction>(&SoundManager::PlayWorldMusic);
    Chain<ActionTransitionOutro>();
    Chain<ActionGameLaunch>();
    Chain<ActionCalendarRewardsMenu>(false);
    Chain<ActionInitEvents>();
    ServiceManager::SocialEventsManager().ChainEventDialogs();
    Chain<ActionMapSale>();
}

void StateWorld::OnEnter() {
    engine::Resources->ReleaseUnused();
    GlobalEvent->GameStateChanged.Register(this, &StateWorld::onWorldStateChanged);
    engine::App->PauseChanged.Register(this, &StateWorld::onPaused);
    ServiceManager::CRM().HideBadge();
    GameManager->SetState(GameState::CUTSCENE);
    Novelty::BeginReturn();
    bool isFirstPlay = PlayerState::FirstPlay() && BaseNode::GetNodeState(OpeningStory) != NodeState::COMPLETE;
    Chain<ActionPatchProgression>();
    if (isFirstPlay) {
        ChainFirstPlay();
        GlobalEvent->CutsceneLoaded.Register(this, &StateWorld::onOpeningCutscene);
    } else {
        ChainReturn();
    }
    Chain<ActionTrackConsecutiveDays>();
    Chain<ActionFunction>([] { GameManager->SetState(GameState::WORLD); });
    Chain<ActionTaskButtonFTUE>();
    GameManager->ActionFSM->PushChain();
    _hasEntered = true;
}

// The film has left the screen under clouds.
void StateWorld::onOpeningCutscene() {
    GlobalEvent->CutsceneLoaded.UnRegister(this, &StateWorld::onOpeningCutscene);
    auto* transition = TransitionManager::GetTransitionInfo();
    if (transition && transition->type == TransitionType::CLOUD)
        TransitionManager::End({}, GameConfig::instance().UI->CloudTransitionOutroDuration);
}

void StateWorld::onWorldStateChanged() {
    if (GameManager->State() != GameState::WORLD) return ServiceManager::CRM().HideBadge();
    auto& machine = GameManager->ActionFSM;
    if (machine && machine->IsEmpty() && _hasEntered) machine->PushState(std::make_shared<ActionSocialCheck>());
    ServiceManager::Mail().UpdateMail();
}

// ---------------------------------------------------------------------- In it

// Phones keep an app for weeks. What a day brings comes at once, also for whoever only looks in.
void StateWorld::onPaused(bool paused) {
    if (paused || !IsActive()) return;
    ServiceManager::Mail().UpdateMail();
    if (!CalendarDayReward::IsWaiting()) return;
    // Until then the present may have been taken. An empty step would ask for offers once more.
    WhenWorldIsQuiet([] {
        if (CalendarDayReward::IsWaiting()) GameManager->PushState(std::make_shared<ActionCalendarRewardsMenu>(false));
    });
}

void StateWorld::OnSuspend() {
    if (GameManager->State() == GameState::TITLE) _fromTitleScreen = true;
}

void StateWorld::OnResume() {
    Novelty::BeginReturn();
    engine::Resources->ReleaseUnused();
    GameManager->SetState(GameState::WORLD);
    SoundManager::PlayWorldMusic();
    CameraEffects->ShowWorld(true);
    CameraManager->Lock(false);
    CameraEffects->ShowBlur(false);
    if (std::exchange(_fromTitleScreen, false)) NotifyWorldStateChanged();
}

void StateWorld::OnUpdate() {
    CheckIdle();
    CheckReload();
    Novelty::Update();
    CameraManager->UpdateMovement();
    RescuePlayer();
}

void StateWorld::CheckIdle() {
    // Nobody can listen to a story below a tutorial, or while the camera is on its way somewhere else.
    bool isBusy = GameManager->HasAction() || Tutorials::IsPlayingTutorial() || CameraManager->IsTweening();
    if (!GameManager->IdleEventRequested() || GameManager->State() != GameState::WORLD || isBusy) return;
    GameManager->ForgetIdleEvent();
    GlobalEvent->WorldIdle.Invoke();
}

void StateWorld::CheckReload() {
    bool isQuiet = GameManager->Initialized() && !GameManager->PauseReload &&
                   GameManager->State() == GameState::WORLD && !GameManager->HasAction() &&
                   !Tutorials::HasTutorials() && !MenuManager->HasNonResidentMenu();
    if (!GameManager->IsReloadRequested() || !isQuiet) return;
    GameManager->ForgetReload();
    MenuManager->SkipTitleLaunchPrompt = true;
    ReturnToSplash();
}

void StateWorld::RescuePlayer() {
    constexpr float patience = 2;
    auto* transition = TransitionManager::GetTransitionInfo();
    bool isCovered = transition && transition->isCovered && !transition->isEnding;
    bool hasNoButtons = GameManager->HUDState() == HUDState::NONE && !MenuManager->HasNonResidentMenu();
    bool isStuck = (isCovered || hasNoButtons) && ServiceManager::WorldTouch().IsWorldIdle();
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
    engine::App->PauseChanged.UnRegister(this, &StateWorld::onPaused);
    GlobalEvent->GameStateChanged.UnRegister(this, &StateWorld::onWorldStateChanged);
    GlobalEvent->CutsceneLoaded.UnRegister(this, &StateWorld::onOpeningCutscene);
}
