/*
 * Decides what follows a finished level, with one step for each matter. OnEnter compares the last
 * game's result and the player's progress with the step's own conditions, and calls ExitState when
 * there is nothing to do. Steps built on ActionMenu leave the opening of their menu to its
 * OnEnter. The task button and rating steps listen to MenuManager instead, end from their handlers
 * and stop listening in OnExit.
 */
#include "story/flow/after_level_steps.h"
#include "app/config/game_config.h"
#include "app/config/notification_config.h"
#include "app/config/soak_test.h"
#include "app/player/player_flags.h"
#include "app/player/player_manager.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "core/constants/menus.h"
#include "core/constants/tutorials.h"
#include "core/log/log.h"
#include "services/device_manager.h"
#include "services/notification_service.h"
#include "services/plugins/ozm_plugin.h"
#include "services/service_manager.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/menu_manager.h"
#include "ui/transition_manager.h"
#include "world/story_util.h"

static const engine::Register<ActionUpdatePlayer> updatePlayer("ActionUpdatePlayer");
static const engine::Register<ActionNoteOptinCheckMenu> noteOptinCheckMenu("ActionNoteOptinCheckMenu");
static const engine::Register<ActionTaskButtonFTUE> taskButtonFTUE("ActionTaskButtonFTUE");
static const engine::Register<ActionIntroGameLoop> introGameLoop("ActionIntroGameLoop");
static const engine::Register<ActionIntroEventLoop> introEventLoop("ActionIntroEventLoop");
static const engine::Register<ActionRateApp> rateApp("ActionRateApp");

// The last level, if it was one of the main path and won. 0 for any other.
static int WonLevel() {
    auto& last = GameManager->PostGameInfo;
    return last.wonGame && last.location == LevelLocation::MAIN ? last.level : 0;
}

void ActionUpdatePlayer::OnEnter() {
    if (GameManager->PostGameInfo.wonGame) PlayerManager::UpdatePlayers();
    ExitState();
}

ActionNoteOptinCheckMenu::ActionNoteOptinCheckMenu()
    : ActionMenu(GameConst::Menu_IncentivizePushNotificationMenu, GameStateGroup::NONE) {}

void ActionNoteOptinCheckMenu::OnEnter() {
    auto& levels = GameConfig::instance().NotificationOptIn->LevelsToRequest;
    // After a lost level, or one off the main path, this looks for 0, which counts only if the
    // list itself holds 0.
    bool isTime = std::ranges::count(levels, WonLevel()) > 0;
    // The service is asked last, because its call may already trigger the request: after a level
    // that isn't listed it must not run.
    if (!isTime || !ServiceManager::NotificationService().CheckAndTriggerNotificationOptIn()) return ExitState();
    ActionMenu::OnEnter();
}

void ActionTaskButtonFTUE::OnEnter() {
    constexpr int level = 2;
    bool isTime = PlayerState::MaxLevelCompleted() >= level && StoryUtil::IsTaskAffordable();
    // Either tutorial is enough: who has learned of the journal in the other one needs no pointer
    // to it.
    bool isFound = PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_TaskButton_1) ||
                   PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_JournalFTUE_2, GameConst::TUT_FEATURE_GUIDE);
    // While a story still hides the journal or the whole world, nothing could be pressed below the panel.
    bool isSeen = GameManager->HUDState() == HUDState::ALL && !TransitionManager::HasTransition();
    if (!isTime || isFound || !isSeen || !TutorialManager::HelpsBeginners()) return ExitState();
    // Listens before the tutorial starts, so that a menu pushed during that call is noticed too.
    MenuManager->MenuPushedEvent.Register(this, &ActionTaskButtonFTUE::menuPushed);
    TutorialManager::instance()->PlayTutorial(GameConst::TUTORIAL_TaskButton_1, false, true);
}
// Nobody waits for a panel that isn't there.
void ActionTaskButtonFTUE::OnUpdate() {
    if (!TutorialManager::IsPlayingTutorial()) ExitState();
}
void ActionTaskButtonFTUE::menuPushed(const std::string& name) {
    // Other menus may open meanwhile; the step goes on waiting.
    if (name != GameConst::Menu_AdventureMenu) return;
    // Who closes the game before is shown the way again.
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_TaskButton_1, true, false);
    if (auto tutorials = TutorialManager::instance()) tutorials->RemoveCurrentTutorial();
    ExitState();
}
void ActionTaskButtonFTUE::OnExit() {
    MenuManager->MenuPushedEvent.UnRegister(this, &ActionTaskButtonFTUE::menuPushed);
}

// Settled when the step is made, not when it is entered, so the level's result must be known by
// then. Both numbers must be 1: a player with five levels done who wins level 1 again has 5 and 1,
// and sees nothing.
ActionIntroGameLoop::ActionIntroGameLoop(const char* menu, bool force)
    : ActionMenu(menu, GameStateGroup::BOARD), _play(PlayerState::MaxLevelCompleted() == 1 && WonLevel() == 1),
      _force(force) {}
ActionIntroGameLoop::ActionIntroGameLoop(bool force) : ActionIntroGameLoop(GameConst::Menu_GameLoopPopup, force) {}
ActionIntroEventLoop::ActionIntroEventLoop(bool force) : ActionIntroGameLoop(GameConst::Menu_EventLoopPopup, force) {}

void ActionIntroGameLoop::OnEnter() {
    if (_play || _force)
        ActionMenu::OnEnter();
    else
        ExitState();
}

void ActionRateApp::OnEnter() {
    // The flag is set by the first attempt, even if nothing is shown afterwards. During a soak
    // test the condition stops before it, and the flag stays as it was.
    if (SoakTest::Active() || std::exchange(GameManager->AskRateThisSession, true)) return ExitState();
    // Here the system asks, and the step doesn't wait for an answer. Without a network, or on
    // other systems, the game's own menu below takes over.
    if (DeviceManager::IsIOS103OrGreater() && DeviceManager::IsDeviceConnectedToNetwork()) {
        GameManager->SetHUDState(HUDState::ALL);
        PlayerState::SetAppRaterRequestLevel();
        OzmPlugin::RequestAppReview();
        return ExitState();
    }
    if (PlayerState::HasSeenAppRater()) return ExitState();
    // Registered before the push, so that no closing is missed. If the push fails no closing will
    // come, and the step has to end by itself.
    MenuManager->MenuPoppedEvent.Register(this, &ActionRateApp::menuPopped);
    if (!MenuManager->PushMenu(GameConst::Menu_AppRaterMenu, true)) ExitState();
}
void ActionRateApp::menuPopped(const std::string& name) {
    if (name == GameConst::Menu_AppRaterMenu) ExitState();
}
void ActionRateApp::OnExit() { MenuManager->MenuPoppedEvent.UnRegister(this, &ActionRateApp::menuPopped); }
