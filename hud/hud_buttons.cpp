/*
 * Answers presses on the HUD by queueing steps, opening menus or moving the camera. Handlers
 * guarded by TakePress first claim the press there, then name their steps with Chain and hand them
 * over together through PushChain, or PushChainLast for the settings. The order of the Chain calls
 * is the order in which the screens should follow each other. Handlers that can interrupt a lesson
 * call EndTutorial, and TellClick reports clicks. The camera, TutorialManager, SocialPanel and the
 * current world are shared with the rest of the game, and the last three may be missing, so they
 * are tested before use.
 */
#include "app/config/animals/animal_config.h"
#include "app/player/mail.h"
#include "app/player/player_tutorials.h"
#include "app/store/inventory_cosmetics.h"
#include "board/screens/board_steps.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/constants/tutorials.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "events/out_of_levels_event.h"
#include "hud/status_menu.h"
#include "hud/title_screen.h"
#include "services/analytics.h"
#include "services/qubo_client.h"
#include "services/response_code.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"
#include "services/social/social_service.h"
#include "services/sound_manager.h"
#include "social/social_panel_controller.h"
#include "story/flow/after_level_steps.h"
#include "story/flow/idle_steps.h"
#include "story/flow/promotion_steps.h"
#include "story/steps/animal_menu_steps.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/menu_steps.h"
#include "ui/steps/reward_steps.h"
#include "ui/steps/transition_steps.h"
#include "world/steps/camera_steps.h"
#include "world/world_manager.h"

// What the buttons of the HUD lead to: chains of steps on GameManager->ActionFSM.

namespace {

void PushChain() { GameManager->ActionFSM->PushChain(); }

// Reports under the one name of the status banner, so the text in what is all that tells the
// buttons apart.
void TellClick(std::string_view what) {
    ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_StatusBanner, what);
}
void EndTutorial() {
    if (auto tutorials = TutorialManager::instance()) tutorials->RemoveCurrentTutorial();
}
bool HasBottomBar() { return GameManager->HUDState() == HUDState::BOTTOM || GameManager->HUDState() == HUDState::ALL; }

// All levels have been won.
void ShowEndOfContent() {
    auto keys = OutOfLevelsEvent::instance();
    // With the hunt active, 0 wins choose the popup and 1 or more the menu. Without an instance,
    // or with the hunt inactive, the end-of-content menu comes instead.
    if (keys && keys->IsActive())
        // Whoever has found a key knows how the hunt goes.
        Chain<ActionMenu>(keys->GetPlayerWins() > 0 ? GameConst::OUT_OF_LEVELS_EVENT_MENU
                                                    : GameConst::OUT_OF_LEVELS_EVENT_POPUP,
                          GameStateGroup::NONE);
    else
        Chain<ActionEndOfContentMenu>(true);
    // These steps follow whichever menu was chosen above. The resources and the whole HUD return
    // before a context link or a sale gets its turn.
    Chain<ActionShowResourcesHUD>(true);
    Chain<ActionSetHUDState>(HUDState::ALL);
    Chain<ActionHandleContextLink>();
    Chain<ActionMapReady>();
    Chain<ActionMapSale>();
    PushChain();
}
}

// Claims a press, or answers false and changes nothing. A claim has ClearButtonPress called after
// 0.2, which ends it. Since success has this side effect, a caller with conditions of its own must
// test them first, or a press that it then refuses would still block the next one.
bool StatusMenu::TakePress(bool needsBottomBar) {
    constexpr float handling = 0.2f;
    if (WasButtonPressed() || AreButtonsLocked() || (needsBottomBar && !HasBottomBar())) return false;
    _buttonPressed = true;
    CallIn(handling, &StatusMenu::ClearButtonPress);
    return true;
}

// Kept apart from _buttonPressed and held longer, 0.5 instead of 0.2. Passing false resets the
// flag at once and schedules nothing.
void StatusMenu::SetEventBadgePressed(bool pressed) {
    constexpr float handling = 0.5f;
    _eventBadgePressed = pressed;
    if (pressed) CallIn(handling, &StatusMenu::ClearBadgePress);
}

void StatusMenu::PlayButtonPressed() {
    if (!TakePress(true)) return;
    // Leaves after the press is claimed but before the click is reported, so this way out sends no
    // Enter_GreenPlayButton.
    if (OutOfLevelsEvent::IsOutOfLevels()) return ShowEndOfContent();
    TellClick("Enter_GreenPlayButton");
    SoundManager::PlaySFX(SFXNames::PRE_GAME_MENU_IN);
    Chain<ActionSetGameState>(GameState::PREGAME_SELECT);
    Chain<ActionStartLatestLevel>(false);
    PushChain();
    ForgetHand();
    if (!TutorialManager::IsPlayingTutorial()) return;
    // The bubble is a menu of its own and is popped here before the tutorial is removed.
    MenuManager->PopNow(GameConst::Menu_TutorialSpeechBubble);
    EndTutorial();
}

void StatusMenu::CollectionPressed() {
    if (!TakePress(true)) return;
    EndTutorial();
    // checkIdle puts the notice on the collection button while this flag is set, so it has to be
    // cleared when the player goes to look.
    InventoryManager::SetNewOutfitUnlock(false);
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    TellClick("Enter_CollectionButton");
    Chain<ActionShowResourcesHUD>(false);
    Chain<ActionSetHUDState>(HUDState::NONE);
    Chain<ActionTransitionIntro>(TransitionType::LEAVES);
    Chain<ActionAnimalInteract>(AnimalConfig::LION, AnimalInteractManager::OpenType::Collections);
    Chain<ActionTransitionOutro>();
    // Asked while the chain is being built, not when its steps run. If the story still has
    // something to do, the HUD stays hidden at the end of this chain.
    if (GameManager->StoryFSM->IsEmpty()) {
        Chain<ActionShowResourcesHUD>(true);
        Chain<ActionSetHUDState>(HUDState::ALL);
    }
    PushChain();
}

// The inbox comes only when the makers have written. Other letters wait in the social panel.
bool StatusMenu::HaveMakersWritten() {
    auto& client = ServiceManager::QuboClient();
    // One letter from an admin is enough, however many others there are. An empty mailbox gives
    // false.
    return std::ranges::any_of(ServiceManager::Mail().Mailbox(),
                               [&](auto& mail) { return client.IsAdmin(mail->FromId); });
}

void StatusMenu::InboxPressed() {
    if (!TakePress(true)) return;
    EndTutorial();
    // Without a social panel the inbox menu opens even if no admin has written, as there is
    // nowhere else to go.
    if (SocialPanel && !HaveMakersWritten()) return SocialPanel->MessagesButtonPressed();
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    TellClick("MessagesButton");
    Chain<ActionMenu>(GameConst::Menu_InboxMenu, GameStateGroup::NONE);
    PushChain();
}

// Also marks the building lesson as completed. CheckBuildTutorial tests that mark, so the idle HUD
// won't start the lesson after the player has come here alone.
void StatusMenu::CustomizePressed() {
    if (!TakePress(true)) return;
    // Must be asked before EndTutorial, which removes the very tutorial that this looks for.
    // Outside a lesson the camera stays where it is.
    if (TutorialManager::IsPlayingTutorial()) {
        GameManager->PushState(std::make_shared<ActionMoveToObject>("C01_EmmaHouse_CAM", 0.4f, 0.4f, false));
        EndTutorial();
    }
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    TellClick("CustomizeButton");
    // Who has found it needn't be led there.
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_BuildFTUE_1, true, false);
    MenuManager->PushMenu(GameConst::Menu_CustomizationMode, true);
}

// Needs no bottom bar, so it can work in HUD states where the play button is refused.
void StatusMenu::SettingsPressed() {
    if (!TakePress(false)) return;
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    Chain<ActionSetGameState>(GameState::SETTINGS);
    Chain<ActionMenu>(GameConst::Menu_SettingsMenu, GameStateGroup::WORLD);
    GameManager->ActionFSM->PushChainLast();
}

// ---------------------------------------------------------------------- The journal

void StatusMenu::JournalPressed() {
    if (!AreButtonsLocked()) TakePress(false);
}

void StatusMenu::SafariButtonPressed() {
    // Only looks at whether a press is being handled and claims none itself, unlike the handlers
    // that use TakePress.
    if (WasButtonPressed() || !HasBottomBar()) return;
    TellClick("Open_TaskMenuButton");
    OpenTaskMenu();
}

// The menu isn't opened directly: AdventureButton is sent an event and acts on it. If the button
// is missing or locked, the lesson and its arrow stay as they are.
void StatusMenu::OpenTaskMenu() {
    if (!AdventureButton || AreButtonsLocked()) return;
    EndTutorial();
    AdventureButton->Send("Pressed");
    CGUtil::SetActive(GuideTutorialArrow, false);
}

void StatusMenu::ExplainLeaves() { GameManager->PushState(std::make_shared<ActionIntroGameLoop>(true)); }
void StatusMenu::ExplainEvents() { GameManager->PushState(std::make_shared<ActionIntroEventLoop>(true)); }

// ---------------------------------------------------------------------- The world

void StatusMenu::ContinueToCurrentParkPressed() {
    if (HasBottomBar()) TellClick("Enter_GreenPlayButton");
}

void StatusMenu::GoToPark() {
    // A running action takes the place of TakePress as the guard here, so this chain isn't pushed
    // on top of one that is still at work.
    if (GameManager->HasAction()) return;
    TellClick("GoToParkButton");
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    Chain<ActionSetHUDState>(HUDState::ALL);
    PushChain();
}

void StatusMenu::ChooseWorldButton() {
    if (SocialPanel) SocialPanel->AnimateMainPanel(false);
    // Drops the actions still held, so that nothing left over from before competes with the chain
    // that brings the HUD back.
    GameManager->ActionFSM->PopAll();
    Chain<ActionSetHUDState>(HUDState::ALL);
    PushChain();
}

void StatusMenu::ZoomPressed() {
    // TakePress stands last on purpose: a press refused because the camera is locked or moving
    // leaves the other buttons free.
    if (CameraManager->IsLocked() || CameraManager->IsTweening() || !TakePress(false)) return;
    // Over an animal that it follows, the camera stays low.
    CameraManager->Follow(nullptr, false);
    CameraManager->ToggleZoomLevel();
}

// A null animal is ignored, so a name that the world doesn't know leaves the camera alone.
static void Follow(const MapAnimalPtr& animal, bool isTutorial) {
    if (animal) CameraManager->Follow(animal->model, isTutorial);
}
// An empty name means the next animal in turn, which is how BinocularsPressed uses it. Any other
// name picks that animal.
void StatusMenu::FollowAnimal(const std::string& name) {
    TellClick("BinocularsButton");
    auto world = GameManager->CurrentWorld;
    if (world) Follow(name.empty() ? world->Animals.GetNextAnimal() : world->Animals.GetMapAnimal(name), false);
}
void StatusMenu::BinocularsPressed() {
    if (!CameraManager->IsLocked() && TakePress(false)) FollowAnimal("");
}
void StatusMenu::FollowAnimalTutorial() {
    if (auto world = GameManager->CurrentWorld) Follow(world->Animals.GetMapAnimal(AnimalConfig::LION), true);
}

void StatusMenu::OnReturnToMainMenuPressed() {
    // One of these is enough to refuse the way back, and the player is told nothing. A new kind of
    // screen that must not be left this way belongs in this list.
    bool isBusy = GameManager->State() != GameState::WORLD || GameManager->HasAction() || Tutorials::HasTutorials() ||
                  IsLooksOpen() || MenuManager->GetMenu(GameConst::Menu_ZoneInfoMenu);
    if (!isBusy) TitleScreen::ReturnToMainMenu();
}

// An empty result counts as Failed for the message to the player. The waiting menu goes first,
// before any message can appear.
void StatusMenu::OnLoginCompleted(const std::optional<LoginResult>& result) {
    MenuManager->PopNow(GameConst::Menu_WaitingMenu);
    ServiceManager::SocialService().HandleResult(result, false);
    MenuManager->MessageUserIfError(result ? result->Status : ResponseCode::Failed);
}

// Looks for the daily lesson's name inside tutName, so a longer name that contains it counts too.
// The lesson must also be recorded as completed before the quest button is brought forward.
void StatusMenu::TutorialDone(const std::string& tutName) {
    if (tutName.find(GameConst::TUTORIAL_DailyIntro_1) == std::string::npos ||
        !PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_DailyIntro_1))
        return;
    ServiceManager::Analytics().TutorialStep("DailyFeats-1");
    if (auto tutorials = TutorialManager::instance())
        tutorials->ForceMoveItemToForeground(TutorialManager::MoveableTutorialItem::QuestButton);
}
