/*
 * Steps with which a story plays, awaits or ends tutorials and points at buttons. Each starts its
 * work in OnEnter and leaves through ExitState, either at once or later from OnUpdate or an event.
 * A step that registers for an event leaves it in OnExit, so that the event doesn't reach a
 * finished step.
 */
#include "story/tutorials/tutorial_steps.h"
#include "app/config/friends_tab_config.h"
#include "app/player/player_tutorials.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "engine/base/registry.h"
#include "story/tutorials/ftue_object.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/menu_manager.h"
#include "ui/novelty.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"

static const engine::Register<ActionPlayTutorial> playTutorial("ActionPlayTutorial");
static const engine::Register<ActionWaitFTUE> waitFTUE("ActionWaitFTUE");
static const engine::Register<ActionFriendsFTUE> friendsFTUE("ActionFriendsFTUE");
static const engine::Register<ActionHighlightStatusMenu> highlightStatusMenu("ActionHighlightStatusMenu");
static const engine::Register<ActionEndDialog> endDialog("ActionEndDialog");
static const engine::Register<ActionFollowAnimalTutorial> followAnimalTutorial("ActionFollowAnimalTutorial");

void ActionPlayTutorial::OnEnter() {
    auto tutorials = TutorialManager::instance();
    if (_tutorialName.empty() || !tutorials) return ExitState();
    // Registered before anything plays, so that the end of the panel isn't missed.
    MenuManager->MenuKilledEvent.Register(this, &ActionPlayTutorial::tutorialDismissed);
    if (TutorialManager::IsPlayingTutorial())
        tutorials->PlayNextTutorial(_tutorialName, false);
    else
        tutorials->PlayTutorial(_tutorialName, false, true);
}
// A panel may be missing, or the tutorial was ended before its last one.
void ActionPlayTutorial::OnUpdate() {
    if (!TutorialManager::IsPlayingTutorial()) ExitState();
}
// Follows the chain by name. When the awaited panel is killed, the step waits for its
// NextTutorial, and ends if there is none or _exitOnDone is set.
void ActionPlayTutorial::tutorialDismissed(const std::string& menu) {
    if (menu != _tutorialName) return;
    std::string next = _exitOnDone ? "" : NextTutorialOf(_tutorialName);
    if (next.empty()) return ExitState();
    _tutorialName = next;
}
void ActionPlayTutorial::OnExit() {
    MenuManager->MenuKilledEvent.UnRegister(this, &ActionPlayTutorial::tutorialDismissed);
}

void ActionWaitFTUE::OnEnter() {
    // The event of a completed tutorial has passed, so waiting for it could last for ever.
    if (PlayerState::IsTutorialCompleted(_ftueName)) return ExitState();
    GlobalEvent->TutorialCompleted.Register(this, &ActionWaitFTUE::OnCompleted);
}
void ActionWaitFTUE::OnCompleted(const std::string& name) {
    if (name == _ftueName) ExitState();
}
void ActionWaitFTUE::OnExit() { GlobalEvent->TutorialCompleted.UnRegister(this, &ActionWaitFTUE::OnCompleted); }

static const Novelty friendsPage(Novelty::Page, [] {
    // The step may start its tutorial during the push, so the answer is taken afterwards.
    if (auto& machine = GameManager->StoryFSM) machine->PushState(std::make_shared<ActionFriendsFTUE>());
    return TutorialManager::IsPlayingTutorial();
});

void ActionFriendsFTUE::OnEnter() {
    constexpr auto tutorial = "FriendsFTUE-1";
    auto config = FriendsTabConfig::instance();
    // The chapter has to be later than the one in the config: with 3, the tutorial can show from
    // chapter 4 on.
    bool isTime =
        config && TutorialManager::HelpsBeginners() && StoryUtil::GetPlayerChapter() > config->ShowAfterChapterNum;
    if (isTime && !PlayerState::IsTutorialCompleted(tutorial)) {
        // Marked before it plays, so that it isn't shown again even if it is cut short.
        PlayerState::TutorialCompleted(tutorial, true, false);
        TutorialManager::instance()->PlayTutorial(tutorial, false, true);
    }
    ExitState();
}

void ActionHighlightStatusMenu::OnEnter() {
    auto tutorials = TutorialManager::instance();
    auto hud = WorldButtons::instance();
    if (!tutorials || !hud) return ExitState();
    if (_silhouette) {
        // The manipulator has to be set first, since ForceMoveItemToForeground does nothing
        // without one.
        tutorials->MyForegroundManipulator = hud->Object().Find<ForegroundManipulator>();
        tutorials->ForceMoveItemToForeground(_item);
    }
    if (_item == Item::MapPlayButton) {
        if (_silhouette) tutorials->PlayTutorial(GameConst::TUTORIAL_InteractIntro_2, false, false);
        hud->PointAtPlayButton();
    }
    // These two end at once. Any other item keeps the step going until OnUpdate finds nothing
    // lifted.
    if (_item == Item::MapPlayButton || _item == Item::AdventureGuide) ExitState();
}
// A press gives the button back to its screen.
void ActionHighlightStatusMenu::OnUpdate() {
    if (!TutorialManager::HasLiftedItems()) ExitState();
}

void ActionEndDialog::OnEnter() {
    if (auto tutorials = TutorialManager::instance()) tutorials->DespawnAnimal();
    // The animal is sent away before listeners hear that the dialog has ended.
    GlobalEvent->DialogSequenceEnded.Invoke();
    ExitState();
}

void ActionFollowAnimalTutorial::OnEnter() {
    if (auto hud = WorldButtons::instance()) hud->FollowAnimalTutorial();
    ExitState();
}
