/*
 * Decides which buttons around the world are in view. Animate joins the HUD state with the
 * question whether a modal menu is open, and hands the answer to AnimateTopMenu and
 * AnimateBottomMenu. These call the Show methods, several of which add conditions of their own,
 * such as a finished task or a letter that waits. _isSocialOpen keeps buttons away while the
 * social panel is open, and _isBottomShown lets new mail refresh the inbox button alone. OnCreated
 * registers the events and OnDestroyed has to undo each of them.
 */
#include "hud/status_menu.h"
#include "app/config/game_config.h"
#include "app/player/mail.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/player/story_progress.h"
#include "app/store/inventory_cosmetics.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/constants/story_words.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/text/localize.h"
#include "core/util/objects.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "engine/ui/tweens.h"
#include "events/out_of_levels_event.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"
#include "social/social_panel_controller.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "world/choice_task.h"
#include "world/story_util.h"
#include "world/task_state_manager.h"
#include "world/world_manager.h"

static const Register<StatusMenu> registered("StatusMenu");
// The cast gives null if the present WorldButtons are of another kind, so callers have to check
// the result.
Ref<StatusMenu> StatusMenu::instance() { return dynamic_cast<StatusMenu*>(WorldButtons::instance().Get()); }

void StatusMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(MainCanvas, CameraCanvas, GroupCanvas, TopBar, AdventureButton, SpiritChestButton,
                  EventBadgesRightAligned, EventBadgesBottomAligned, SocialPanel, PlayButton, CollectionButton,
                  CustomizeButton, InboxButton, SettingsButton, CRMButton, StoreButton, PlayButtonText, PlayButtonImage,
                  PlayButtonDisabled, PlayButtonKeys, PlayButtonGlow, HardModePlayButton, HardModePlayButtonGlow,
                  SuperHardModePlayButton, SuperHardModePlayButtonGlow, PlayButtonTutorialArrow, GuideTutorialArrow,
                  CollectionToolTip, CollectionToolTipText, CollectionsNumNotice, QuestNumNotice, InboxNumNotice,
                  NoClickBlocker, UnlockAnimalNotificationImage);
    fields("PlayButtonPressed", &StatusMenu::PlayButtonPressed);
    fields("CollectionPressed", &StatusMenu::CollectionPressed);
    fields("CustomizePressed", &StatusMenu::CustomizePressed);
    fields("InboxPressed", &StatusMenu::InboxPressed);
    fields("SettingsPressed", &StatusMenu::SettingsPressed);
    fields("BinocularsPressed", &StatusMenu::BinocularsPressed);
    fields("SafariButtonPressed", &StatusMenu::SafariButtonPressed);
    fields("ContinueToCurrentParkPressed", &StatusMenu::ContinueToCurrentParkPressed);
    fields("GoToPark", &StatusMenu::GoToPark);
    fields("ChooseWorldButton", &StatusMenu::ChooseWorldButton);
    fields("ZoomPressed", &StatusMenu::ZoomPressed);
    fields("FollowAnimal", &StatusMenu::FollowAnimal);
    fields("OnReturnToMainMenuPressed", &StatusMenu::OnReturnToMainMenuPressed);
}

void StatusMenu::OnCreated() {
    WorldButtons::OnCreated();
    // Has to be asked before the bar is made. A bar that was already there is shown, while a new
    // one starts hidden and waits for OnStart or a later state.
    bool hasBar = bool(ResourcesHUD);
    if (!hasBar)
        if (auto bar = engine::Instantiate(TopBar)) ResourcesHUD = bar->Find<class ResourcesHUD>();
    ResourcesHUD::ShowAll(hasBar);
    GlobalEvent->HUDStateChanged.Register(this, &StatusMenu::Animate);
    GlobalEvent->GameStateChanged.Register(this, &StatusMenu::OnGameStateChanged);
    GlobalEvent->TutorialCompleted.Register(this, &StatusMenu::TutorialDone);
    GlobalEvent->StartLevel.Register(this, &StatusMenu::OnLevelStarted);
    GlobalEvent->OutOfLevelsEventChanged.Register(this, &StatusMenu::Animate);
    MenuManager->MenuPushedEvent.Register(this, &StatusMenu::OnMenuChanged);
    MenuManager->MenuPoppedEvent.Register(this, &StatusMenu::OnMenuChanged);
    // The mail service may have no such event, hence the pointer. OnDestroyed asks for it in the
    // same way.
    if (auto* updated = ServiceManager::Mail().MailUpdatedEvent()) updated->Register(this, &StatusMenu::OnMailUpdated);
    // The buttons start out of view. OnStart brings them in if _animateOnStart is set, and
    // otherwise the next event that leads to Animate does.
    ShowSettingsButton(false);
    AnimateBottomMenu(false);
    if (CameraCanvas) CameraCanvas->Viewer = CameraManager->GetUICamera();
    CallEvery(1, 1, &StatusMenu::checkIdle);
}

void StatusMenu::OnStart() {
    std::vector<std::shared_ptr<engine::Asset>> soon{engine::Resources->Load<Template>("Menus/PregameMenu"),
                                                     engine::Resources->Load<Template>("Menus/LeavesTransitionMenu"),
                                                     TopBar};
    // The buttons are away during stories, and come back in one piece.
    for (auto& image : Object().FindAllBelow<engine::Image>(Self::Include, Hidden::Include))
        soon.push_back(image->GetPicture());
    // The search above includes hidden objects because OnCreated has sent the buttons away.
    // Without that, their pictures could be missed here.
    _drawn = engine::DrawAhead(soon);
    if (!_animateOnStart) return;
    ResourcesHUD::ShowAll(true);
    Animate();
}

void StatusMenu::OnDestroyed() {
    GlobalEvent->HUDStateChanged.UnRegister(this, &StatusMenu::Animate);
    GlobalEvent->GameStateChanged.UnRegister(this, &StatusMenu::OnGameStateChanged);
    GlobalEvent->TutorialCompleted.UnRegister(this, &StatusMenu::TutorialDone);
    GlobalEvent->StartLevel.UnRegister(this, &StatusMenu::OnLevelStarted);
    GlobalEvent->OutOfLevelsEventChanged.UnRegister(this, &StatusMenu::Animate);
    MenuManager->MenuPushedEvent.UnRegister(this, &StatusMenu::OnMenuChanged);
    MenuManager->MenuPoppedEvent.UnRegister(this, &StatusMenu::OnMenuChanged);
    if (auto* updated = ServiceManager::Mail().MailUpdatedEvent())
        updated->UnRegister(this, &StatusMenu::OnMailUpdated);
    for (auto& button : {CollectionButton, SettingsButton, PlayButton})
        if (button) engine::CancelTweens(button);
    // The bar is a separate object made from TopBar, so it doesn't go with this one by itself. The
    // base class comes last, after the events and tweens are undone.
    if (ResourcesHUD) engine::Destroy(&ResourcesHUD->Object());
    WorldButtons::OnDestroyed();
}

// ---------------------------------------------------------------------- What is in view

void StatusMenu::Animate() {
    auto state = GameManager->HUDState();
    // Has to be read before AnimateBottomMenu, which makes the button active. Only a change from
    // away to present fades in; otherwise the group would flash at every event. It also covers a
    // missing PlayButton for the last line.
    bool wasAway = PlayButton && !PlayButton->Active();
    bool isFree = !MenuManager->HasModal();
    // HUDState::TOP without a modal menu gives top = true and bottom = false. With a modal menu
    // both are false, whatever the state.
    bool top = isFree && (state == HUDState::TOP || state == HUDState::ALL);
    bool bottom = isFree && (state == HUDState::BOTTOM || state == HUDState::ALL);
    AnimateTopMenu(top);
    AnimateBottomMenu(bottom);
    if (wasAway && PlayButton->Active()) FadeIn();
}

// After a menu or a story the next menu may open at once. What comes back then would only flash in between, so nobody sees
// it yet.
void StatusMenu::FadeIn() {
    constexpr float untilNext = 0.06f, coming = 0.15f, untilGone = 0.1f;
    if (!GroupCanvas) return;
    engine::CancelTweens(GroupCanvas);
    GroupCanvas->Alpha = 0;
    // Asked again at every step, so a menu that opens during the fade puts the group back to 0 at
    // once.
    auto fade = [this](float alpha) { GroupCanvas->Alpha = MenuManager->HasModal() ? 0 : alpha; };
    engine::Schedule->Value(GroupCanvas, 0.f, 1.f, coming, fade).Delay(untilNext);
    // The fade ends after 0.06 + 0.15 = 0.21 seconds. A menu that opened just then needs 0.1 more
    // for its buttons to shrink away, so at 0.31 the group can be opaque again. Without this it
    // could stay at 0 after the menu has closed.
    engine::After(GroupCanvas, untilNext + coming + untilGone, [this] { GroupCanvas->Alpha = 1; });
}

// All others make room for the open social panel.
void StatusMenu::OnGameStateChanged() {
    bool isOpen = GameManager->State() == GameState::SOCIALPANEL;
    // The event also comes for other changes of state. Only opening or closing the panel goes on,
    // and the flag is already new when Animate reads it below.
    if (std::exchange(_isSocialOpen, isOpen) == isOpen) return;
    // The panel is part of the group that fades in, and leaves first.
    constexpr float leaving = 0.15f;
    if (isOpen) {
        ResourcesHUD::ShowAll(false);
        return Animate();
    }
    // Otherwise a story or a visit has closed it.
    if (GameManager->State() == GameState::WORLD && GameManager->HUDState() != HUDState::NONE)
        ResourcesHUD::ShowTypes({ResourceType::Coins, ResourceType::Leaves}, leaving);
    // Animate waits until the panel has had its 0.15 seconds to leave. It looks at the state anew,
    // so a panel that has opened again by then still keeps the buttons away.
    CallIn(leaving, &StatusMenu::OnSocialClosed);
}
// The buttons come back first, so those who hear MenuStateExited find them in place.
void StatusMenu::OnSocialClosed() {
    Animate();
    GlobalEvent->MenuStateExited.Invoke();
}

// The social panel follows the top half even while it is open. The settings button makes room for
// it.
void StatusMenu::AnimateTopMenu(bool inToView) {
    ShowSocialPanel(inToView);
    ShowSettingsButton(inToView && !_isSocialOpen);
}

void StatusMenu::AnimateBottomMenu(bool inToView) {
    inToView = inToView && !_isSocialOpen;
    // Kept for OnMailUpdated, which may come at any time and must not bring the inbox button into
    // a hidden half.
    _isBottomShown = inToView;
    ShowEventBadges(inToView);
    ShowSpiritChestButton(inToView);
    ShowAdventureButton(inToView);
    ShowStoreButton(inToView);
    ShowPlayButton(inToView);
    ShowCollectionButton(inToView);
    ShowCustomizeButton(inToView);
    ShowInboxButton(inToView);
    ShowCRMButton(inToView);
}

// Doesn't ask for the HUD state or a modal menu as Animate does. The next Animate decides anew and
// may undo what is set here.
void StatusMenu::ZoneUIShowing(bool showing) {
    ShowSettingsButton(!showing);
    AnimateBottomMenu(!showing);
}

// ---------------------------------------------------------------------- Buttons

static bool HasMenu(const char* name) {
    // A button whose menu isn't among the resources stays away instead of leading nowhere.
    return engine::Resources->Has(GameConst::MENU_RESOURCE_PATH + std::string(name));
}

// A button that leaves can't be pressed from the first moment, though it is still seen shrinking
// for 0.1 seconds and goes inactive after that. One that comes back drops a shrinking still under
// way and returns to full size, or it could stay small.
static void ShowButton(const Ref<SceneObject>& button, bool show) {
    constexpr float shrinking = 0.1f;
    if (!button) return;
    if (auto control = button->Find<engine::Button>()) control->SetInteractable(show);
    if (show) {
        engine::CancelTweens(button);
        button->SetLocalScale(1);
        button->SetActive(true);
    } else if (button->Active()) {
        engine::Scale(button, 0, shrinking).Then(button, [button] { button->SetActive(false); });
    }
}

void StatusMenu::ShowEventBadges(bool show) {
    constexpr float fading = 0.1f;
    for (auto& row : {EventBadgesRightAligned, EventBadgesBottomAligned}) {
        auto group = row ? row->Find<engine::CanvasGroup>() : nullptr;
        // A row without a CanvasGroup is passed over altogether, so its visibility isn't changed
        // either.
        if (!group) continue;
        engine::CancelTweens(group);
        // Below an event's page that opens as a story begins, nobody could play a visit of that story.
        group->Interactable = show;
        if (show) {
            group->Alpha = 1;
            row->SetActive(true);
        } else if (row->Active()) {
            engine::Fade(group, 0, fading).Then(row, [row] { row->SetActive(false); });
        }
    }
}
// The flag changes only together with the animation. When an open tab stays under a modal menu it
// remains true, so the next call with true finds nothing to do and the panel doesn't come in
// twice.
void StatusMenu::ShowSocialPanel(bool show) {
    if (!SocialPanel || _isSocialShown == show) return;
    // What is told or asked over an open panel leaves it open.
    if (MenuManager->HasModal() && SocialPanel->CurrentTab() != SocialPanelTabs::None) return;
    _isSocialShown = show;
    SocialPanel->Animate(show);
}
void StatusMenu::ShowSpiritChestButton(bool show) {
    if (SpiritChestButton) SpiritChestButton->Send("SetVisible", show);
}
void StatusMenu::ShowAdventureButton(bool show) {
    if (AdventureButton) AdventureButton->Send("SetVisible", show);
}
void StatusMenu::ShowNewTask() {
    if (AdventureButton) AdventureButton->Send("AddTask");
}
void StatusMenu::ShowStoreButton(bool) { CGUtil::SetActive(StoreButton, false); }
void StatusMenu::ShowCRMButton(bool show) { CGUtil::SetActive(CRMButton, show); }

void StatusMenu::ShowSettingsButton(bool inToView) {
    ShowButton(SettingsButton, inToView && HasMenu(GameConst::Menu_SettingsMenu));
}

bool StatusMenu::HasAlbum() const {
    // The menu has to exist, and either the tutorial or the task is enough to open the album.
    return HasMenu(GameConst::Menu_Animal_Interact) &&
           (PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_WashFTUE_2) ||
            StoryUtil::IsTaskComplete(GameConst::CH1_TASK2));
}
void StatusMenu::ShowCollectionButton(bool show) {
    bool isShown = show && HasAlbum();
    ShowButton(CollectionButton, isShown);
    // Its point would show at nothing.
    if (!isShown) CGUtil::SetActive(CollectionToolTip, false);
    if (isShown)
        SetNumNotice(CollectionsNumNotice, PlayerState::GetBool(GameConst::PLAYER_COLLECTION_NOTICE) ||
                                               InventoryManager::HasNewOutfitUnlock());
}

// From the first mended place on that can look different.
static bool HasLooksToChange() {
    // A place counts as soon as its task is past INCOMPLETE, unless it is kept out of build mode.
    // Only loaded tasks are looked at, and with the yard finished the search isn't needed.
    auto canChange = [](auto& place) {
        return !place->DisableBuildMode && TaskStateManager::GetState(place->TaskId) != TaskState::INCOMPLETE;
    };
    return StoryUtil::IsTaskComplete(GameConst::CH1_YARD) ||
           std::ranges::any_of(TaskStateManager::GetLoadedChoiceTasks(), canChange);
}
void StatusMenu::ShowCustomizeButton(bool show) {
    ShowButton(CustomizeButton, show && HasMenu(GameConst::Menu_CustomizationMode) && HasLooksToChange());
}

// Shows the button while at least one letter can be read and this is the place for it. Locked
// letters count for the button but not for its notice, and an empty list gives no notice, as
// all_of is true for it.
void StatusMenu::ShowInboxButton(bool show) {
    // This is a copy of the list, so the letters erased below stay in the mailbox.
    auto letters = ServiceManager::Mail().Mailbox();
    // Without a network nobody knows the names of those who wrote. Their letters wait until then.
    std::erase_if(letters, [](auto& mail) { return mail->IsRedeemed || !mail->Sender(); });
    // The social panel has a button of its own for the letters of all others.
    bool leadsToNews = HaveMakersWritten(), isNeeded = leadsToNews || !SocialPanelController::HasButtons();
    // If the makers haven't written and the social panel has its own buttons, this one stays away
    // even with three letters waiting.
    ShowButton(InboxButton, show && HasMenu(GameConst::Menu_InboxMenu) && isNeeded && !letters.empty());
    // It is called what it opens.
    if (auto name = InboxButton ? InboxButton->FindBelow<Localize>() : nullptr)
        name->SetTerm(leadsToNews ? "inbox_title" : "social_panel_messages");
    // What is locked calls nobody.
    SetNumNotice(InboxNumNotice, !std::ranges::all_of(letters, [](auto& mail) { return mail->IsLocked(); }));
}

// The first letter has come, or the last one was taken.
void StatusMenu::OnMailUpdated() { ShowInboxButton(_isBottomShown); }

// The label's parent is switched, so the whole notice goes and not just its text. It shows a mark,
// not a count.
void StatusMenu::SetNumNotice(const Ref<engine::Label>& text, bool show) {
    if (!text) return;
    CGUtil::SetActive(text->Object().Parent(), show);
    text->SetText("!");
}

// Past the last level there is still something to play if the event offers a level of its own.
bool StatusMenu::HasLevel() const {
    auto keys = OutOfLevelsEvent::instance();
    return !OutOfLevelsEvent::IsOutOfLevels() || (keys && !keys->GetLevel().empty());
}
void StatusMenu::ShowPlayButton(bool show) {
    ShowButton(PlayButton, show);
    // Hides the arrow but keeps _pointsAtPlay, so ShowHand can bring it back with the button.
    if (!show) return CGUtil::SetActive(PlayButtonTutorialArrow, false);
    ShowHand();

    constexpr Color brown{0.353f, 0.2f, 0.024f, 1}, grey{0.725f, 0.663f, 0.549f, 1};
    auto& config = GameConfig::instance();
    int last = GameConfig::MaxPlayableLevel();
    // With 300 as the last level, a player at 301 sees 300. The inner max keeps the upper bound at
    // 1 or more even if last is 0, since std::clamp needs bounds in order.
    int level = std::clamp(PlayerState::CurrentLevel(), 1, std::max(last, 1));
    bool hasEnded = !HasLevel();
    // Also while the hunt rests: its page tells until when.
    auto keys = OutOfLevelsEvent::instance();
    bool leadsToKeys = OutOfLevelsEvent::IsOutOfLevels() && keys && keys->IsActive();
    // The level's number means nothing while the button leads to the keys, so the hard looks are
    // left off then.
    bool isHard = !leadsToKeys && std::ranges::count(config.HardLevels, level) > 0;
    bool isSuperHard = !leadsToKeys && std::ranges::count(config.SuperHardLevels, level) > 0;
    CGUtil::SetActive(PlayButtonImage, false);
    CGUtil::SetActive(HardModePlayButton, isHard);
    CGUtil::SetActive(SuperHardModePlayButton, isSuperHard);
    // If the event is active but has no level at the moment, the disabled look and the keys show
    // together and no glow does.
    CGUtil::SetActive(PlayButtonDisabled, hasEnded);
    CGUtil::SetActive(PlayButtonGlow, !hasEnded && !isHard && !isSuperHard);
    CGUtil::SetActive(HardModePlayButtonGlow, !hasEnded && isHard);
    CGUtil::SetActive(SuperHardModePlayButtonGlow, !hasEnded && isSuperHard);
    CGUtil::SetActive(PlayButtonKeys, leadsToKeys);
    if (!PlayButtonText) return;
    // The parent is switched off for the keys, which hides the number even though the label itself
    // is set active and filled below.
    PlayButtonText->Object().Parent()->SetActive(!leadsToKeys);
    PlayButtonText->Object().SetActive(true);
    PlayButtonText->SetText(std::to_string(level));
    PlayButtonText->OutlineColor = PlayButtonText->ShadowColor = hasEnded ? grey : brown;
}

// Only remembers the wish and lets ShowHand decide. The arrow may thus appear later, when the
// button is next shown.
void StatusMenu::PointAtPlayButton() {
    _pointsAtPlay = true;
    ShowHand();
}
// Not while something else is explained, either.
void StatusMenu::ShowHand() {
    // The arrow also gives way to a task that the player can afford, and to locked buttons.
    CGUtil::SetActive(PlayButtonTutorialArrow, _pointsAtPlay && !_buttonsLocked && !StoryUtil::IsTaskAffordable());
}
// Drops the wish itself, so the next ShowPlayButton doesn't bring the arrow back.
void StatusMenu::ForgetHand() {
    _pointsAtPlay = false;
    CGUtil::SetActive(PlayButtonTutorialArrow, false);
}

// Gives the group its input back and leaves its alpha to FadeIn.
void StatusMenu::FixCanvasGroup() {
    if (GroupCanvas) GroupCanvas->Interactable = true;
}
void StatusMenu::HideUpgradeZoneUI() {
    if (auto world = GameManager->CurrentWorld) world->UI.ClearSelection();
}
