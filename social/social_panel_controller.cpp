/*
 * Drives the column of social buttons and the panel that opens from it, with one page at a time. A
 * press goes through Toggle, which closes the panel if that tab is already open; otherwise it
 * swaps the page, records the tab in _currentTab and has AnimateMainPanel bring the panel in.
 * Closing resets _currentTab at once but switches the pages off half a second later through
 * TabChanged, so opening again must cancel that call. Events about clan, mail and connection keep
 * buttons, badges and the open page up to date while the panel is enabled.
 */
#include "social/social_panel_controller.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/mail.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "services/analytics.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/clan_service.h"
#include "services/social/mail_service.h"
#include "services/social/social_login.h"
#include "services/social/social_service.h"
#include "services/sound_manager.h"
#include "social/clans/clan_manager_access.h"
#include "social/clans/clan_menu_controller.h"
#include "social/clans/find_clan_controller.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/menu_manager.h"
#include "ui/notification_icon.h"
#include "ui/steps/menu_steps.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"

static const Register<SocialPanelController> registered("SocialPanelController");

using enum SocialPanelTabs;

static void TellClick(std::string_view what) { ServiceManager::Analytics().AppPopupClicked("SocialPanel", what); }

void SocialPanelController::Describe(Fields& fields) {
    ENGINE_FIELDS(PanelAnimator, MainPanel, TopLevelBackButton, GemIdleFX, TitleText, Title, Page, BackerImage,
                  SocialPanel, Tabs, ClanButton, ChatButton, MessageButton, MapButton, InviteButton, EventsButton,
                  SettingsButton, MessagesPanel, MessageIcon, MapPanel, InvitePanel, InviteIcon, EventPanel, EventIcon,
                  ChatPanel, ChatIcon, ClanPanel, ClanIcon, NoClanPanel, NoClanIntroPanel, LevelReqPanel,
                  ClansUnavailable, ClanLockedPanel, SettingsPanel, SettingIcon, MessageNotification, TabNotification);
    fields("Animate", &SocialPanelController::Animate);
    fields("AnimateMainPanel", &SocialPanelController::AnimateMainPanel);
    fields("MessagesButtonPressed", &SocialPanelController::MessagesButtonPressed);
    fields("MapButtonPressed", &SocialPanelController::MapButtonPressed);
    fields("InviteFriendsPressed", &SocialPanelController::InviteFriendsPressed);
    fields("EventsPressed", &SocialPanelController::EventsPressed);
    fields("ChatPressed", &SocialPanelController::ChatPressed);
    fields("ClanPressed", &SocialPanelController::ClanPressed);
    fields("SettingsPressed", &SocialPanelController::SettingsPressed);
}

// ---------------------------------------------------------------------- Its life

void SocialPanelController::OnEnabled() {
    ServiceManager::ClanService().MyClanUpdatedEvent.Register(this, &SocialPanelController::OnClanUpdate);
    ServiceManager::SocialService().SocialConnectionUpdatedEvent.Register(this,
                                                                          &SocialPanelController::OnSocialConnection);
    GlobalEvent->ClansDisabled.Register(this, &SocialPanelController::onClansDisabled);
    if (auto* event = ServiceManager::Mail().MailUpdatedEvent())
        event->Register(this, &SocialPanelController::OnMailUpdated);
    // Mail may have come or gone while nothing was registered, so the badges are counted anew
    // here.
    OnMailUpdated();
}
void SocialPanelController::OnDisabled() {
    ServiceManager::ClanService().MyClanUpdatedEvent.UnRegister(this, &SocialPanelController::OnClanUpdate);
    ServiceManager::SocialService().SocialConnectionUpdatedEvent.UnRegister(this,
                                                                            &SocialPanelController::OnSocialConnection);
    GlobalEvent->ClansDisabled.UnRegister(this, &SocialPanelController::onClansDisabled);
    if (auto* event = ServiceManager::Mail().MailUpdatedEvent())
        event->UnRegister(this, &SocialPanelController::OnMailUpdated);
}
void SocialPanelController::OnDestroyed() {
    // The tween that a close starts ends 0.55 seconds later, so the panel may be destroyed while
    // it still runs.
    if (GemIdleFX) engine::CancelTweens(GemIdleFX);
}

void SocialPanelController::OnStart() {
    _currentTab = None;
    CheckSocialObjects();
    // Below the level for social features the column is sent out of view at the start.
    // Animate(true) brings it in once the level is reached.
    if (!HasButtons()) Animate(false);
}

// Clans are on the server, if there is one and it hasn't switched them off.
static bool HasClans() {
    auto& client = ServiceManager::QuboClient();
    auto* clans = client.ClanAccess();
    return client.HasServer() && clans && clans->IsEnabled() && GameManager->CanJoinClan();
}

// Offers a button only where there is something behind it. It is called again whenever the clan or
// the player's level may have changed. ShowTabs has to come last, as it reads which buttons are
// active.
void SocialPanelController::CheckSocialObjects() {
    constexpr float withoutClans = 70;
    bool hasClans = HasClans();
    CGUtil::SetActive(ClanButton, hasClans);
    CGUtil::SetActive(ChatButton, hasClans && ServiceManager::ClanService().MyClan());
    CGUtil::SetActive(MessageButton, bool(MessagesPanel));
    CGUtil::SetActive(MapButton, bool(MapPanel));
    // Without a network there is nobody to ask.
    bool hasNetwork = !ServiceManager::SocialLogin().SocialIdPrefix().empty();
    CGUtil::SetActive(InviteButton, InvitePanel && hasNetwork);
    CGUtil::SetActive(EventsButton, bool(EventPanel));
    if (SocialPanel) SocialPanel->SetSize({SocialPanel->Size().x, withoutClans});
    ShowTabs();
}
void SocialPanelController::ShowTabs() {
    if (!Tabs || !SocialPanel) return;
    // A tab belongs to the button of the same name below SocialPanel. If there is no such button,
    // or it is switched off, the tab is hidden. Renaming one of the two therefore makes the tab
    // vanish.
    for (auto& tab : CGUtil::GetChildren(Tabs)) {
        auto button = SocialPanel->Object().Child(tab->Name());
        tab->SetActive(button && button->Active());
    }
}

void SocialPanelController::OnMailUpdated() {
    auto& mail = ServiceManager::Mail();
    auto isLocked = [](auto& letter) { return letter->IsLocked() && letter->Sender(); };
    // Locked letters from a sender don't count, but locked ones without a sender do. Of 5 letters
    // with 2 locked ones from senders, the badges show 3.
    int count = mail.Count() - int(std::ranges::count_if(mail.Mailbox(), isLocked));
    for (auto& badge : {MessageNotification, TabNotification})
        if (badge) badge->SetNotificationCount(count);
}
void SocialPanelController::OnSocialConnection() {
    if (!ServiceManager::SocialService().IsSocialConnected()) OnMailUpdated();
}
// The buttons are set first, since the chat button depends on having a clan. Then the open page
// follows: losing the clan leads from Clan or Chat to the no-clan page, and gaining one leads from
// there to the clan's chat. Other tabs stay as they are.
void SocialPanelController::OnClanUpdate() {
    CheckSocialObjects();
    bool hasClan = bool(ServiceManager::ClanService().MyClan());
    if ((_currentTab == Clan || _currentTab == Chat) && !hasClan) ShowNoClanPanel();
    if (_currentTab == NoClan && hasClan) {
        ShowClanPanel();
        ShowChat();
    }
}
void SocialPanelController::onClansDisabled() {
    AnimateMainPanel(false);
    CheckSocialObjects();
    auto tutorials = TutorialManager::instance();
    if (tutorials && TutorialManager::IsPlayingTutorial()) tutorials->EndCurrentTutorial(false, false);
}

// ---------------------------------------------------------------------- In and out

bool SocialPanelController::HasButtons() {
    return PlayerState::MaxLevelCompleted() >= GameConfig::instance().LevelToShowSocial;
}

// Moves the column in or out. An open panel is closed first on the way out, and the animator's
// Hidden flag then decides whether the column comes back after it.
void SocialPanelController::Animate(bool inToView) {
    if (!PanelAnimator) return;
    if (inToView) {
        // Who has won a level may join a clan now, or take what was locked.
        CheckSocialObjects();
        OnMailUpdated();
    }
    // Asking for the column isn't enough: below the level it stays hidden, even on Animate(true).
    bool isWanted = inToView && HasButtons();
    // Must be read before the flag is overwritten. It keeps the hiding animation from playing
    // again for a column that is already out of view.
    bool wasHidden = PanelAnimator->GetBool("Hidden");
    // Once an open panel has gone, the column follows.
    PanelAnimator->SetBool("Hidden", !isWanted);
    if (!inToView && _currentTab != None) return AnimateMainPanel(false);
    // While a page is open or the panel is still leaving, playing a column animation here would
    // cut into the panel's own, so only the flag is set.
    if (_currentTab != None || PanelAnimator->State() == GameConst::Menu_SocialPanelHide) return;
    if (isWanted || !wasHidden)
        PanelAnimator->Play(isWanted ? GameConst::Menu_SocialMapShow : GameConst::Menu_SocialMapHide, 0, 0);
}

// Opening expects that Toggle has already set _currentTab. Closing goes by _currentTab, so a
// second close in a row does nothing: no sound, no state change, no report.
void SocialPanelController::AnimateMainPanel(bool inToView) {
    if (!PanelAnimator) return;
    if (inToView) {
        // One that is on its way out comes back.
        bool isLeaving = IsCallWaiting(&SocialPanelController::TabChanged);
        // Without this, a page opened 0.2 seconds after a close would be switched off 0.3 seconds
        // later. Whether the call is waiting has to be asked before, as afterwards the answer
        // would be no.
        CancelCalls(&SocialPanelController::TabChanged);
        // If the panel is in view and staying, only the page has changed, and neither sound nor
        // animation is due.
        if (!MainPanel || (MainPanel->ActiveInTree() && !isLeaving)) return;
        SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
        if (GemIdleFX) {
            // A close may have left a delayed tween that would let the gem grow again in front of
            // the open panel.
            engine::CancelTweens(GemIdleFX);
            GemIdleFX->SetLocalScale(0);
        }
        PanelAnimator->SetBool("ClanShowing", false);
        PanelAnimator->Play(GameConst::Menu_SocialPanelShow);
        GameManager->SetState(GameState::SOCIALPANEL);
        CGUtil::SetActive(TopLevelBackButton, false);
        return;
    }
    if (_currentTab == None) return;
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    PanelAnimator->SetBool("SettingsShowing", false);
    PanelAnimator->Play(GameConst::Menu_SocialPanelHide);
    // From now on it takes no presses: what a second finger opened in this frame would stay in front of the world.
    PanelAnimator->Advance(0);
    _currentTab = None;
    // The pages stay on while the panel slides out; otherwise it would leave empty.
    CallIn(0.5f, &SocialPanelController::TabChanged);
    CGUtil::SetActive(TopLevelBackButton, true);
    // The gem starts to grow after 0.25 seconds and has its full size after 0.55, shortly after
    // the pages are switched off.
    if (GemIdleFX) engine::Scale(GemIdleFX, 1, 0.3f).Delay(0.25f).With(Ease::OutQuad);
    // Something else may have closed it on its own way.
    if (GameManager->State() == GameState::SOCIALPANEL) GameManager->SetState(GameState::WORLD);
    TellClick("close");
}

// Its name and the bird only arrive as the panel opens.
static void SkipArrivals(const SceneObject& page) {
    for (auto& part : page.FindAllBelow<engine::Animator>()) part->Play("Rest");
}
void SocialPanelController::ShowPage() {
    if (!Page || Page->Active()) return;
    Page->SetActive(true);
    SkipArrivals(*Page);
}

// Switches off pages and icons but leaves _currentTab alone. Toggle calls it directly before it
// shows the next page, and a close calls it late. A new tab's page and icon must be listed here,
// or they would stay on under the next one.
void SocialPanelController::TabChanged() {
    for (auto* part :
         {&MessagesPanel, &MessageIcon, &MapPanel, &InvitePanel, &InviteIcon, &EventPanel, &EventIcon, &ClanPanel,
          &ClanIcon, &NoClanPanel, &ClanLockedPanel, &SettingsPanel, &SettingIcon, &ChatPanel, &ChatIcon})
        CGUtil::SetActive(*part, false);
}

// An empty text hides the title, as for the clan and the chat, and leaves the old words in the
// label. Without a Title object, the label's own object is shown or hidden.
void SocialPanelController::UpdateTitle(const std::string& text) {
    if (TitleText && !text.empty()) FixedText(TitleText, text);
    CGUtil::SetActive(Title ? Title : Ref<SceneObject>(TitleText ? &TitleText->Object() : nullptr), !text.empty());
}

// ---------------------------------------------------------------------- Tabs

// Its buttons are still seen for a moment when the player is on the way into a level, or into Looks.
static bool TakesPresses() {
    if (WorldButtons::IsLooksOpen()) return false;
    return GameManager->HUDState() == HUDState::ALL || GameManager->HUDState() == HUDState::TOP;
}

// The common path of the tabs. Pressing the open tab closes the panel, so a caller that wants a
// page to stay open must check _currentTab first.
void SocialPanelController::Toggle(const Tab& tab) {
    if (_currentTab == tab.tab) return AnimateMainPanel(false);
    TabChanged();
    if (!tab.content) return;
    // The exchange stores the new tab and yields the old one. A panel that is just leaving counts
    // as closed, since its tab is already None, so its page may arrive with animation.
    bool wasOpen = std::exchange(_currentTab, tab.tab) != None;
    UpdateTitle(tab.title);
    CGUtil::SetActive(tab.icon, true);
    tab.content->SetActive(true);
    // The clan's page and the sheet of all others change places. Between them the screen would flash up.
    for (auto& page : {Title, tab.content}) {
        if (!wasOpen || !page) continue;
        if (auto canvas = page->Find<engine::Canvas>()) canvas->ShowAtOnce();
        SkipArrivals(*page);
    }
    // This comes last, with the page already in place as the panel slides in. If the panel is open
    // already, the call changes nothing.
    AnimateMainPanel(true);
}

void SocialPanelController::MessagesButtonPressed() {
    if (!TakesPresses()) return;
    // Must come before Toggle, which changes _currentTab. A press that closes the letters isn't
    // reported as a click on them.
    if (_currentTab != Messages && MessagesPanel) TellClick("MessagesButton");
    Toggle({Messages, MessagesPanel, Localizer::Key("social_panel_messages"), MessageIcon});
}
void SocialPanelController::MapButtonPressed() {
    if (TakesPresses()) Toggle({Map, MapPanel, Localizer::Key("social_panel_map"), {}});
}
void SocialPanelController::InviteFriendsPressed() {
    if (TakesPresses()) Toggle({Invite, InvitePanel, Localizer::Key("social_invite"), InviteIcon});
}
void SocialPanelController::EventsPressed() {
    if (TakesPresses()) Toggle({Events, EventPanel, Localizer::Key("social_panel_events"), EventIcon});
}
void SocialPanelController::ChatPressed() {
    if (!TakesPresses()) return;
    Toggle({Chat, ChatPanel, "", ChatIcon});
    // Toggle may just have closed the chat, and then the tab is None and there is no page to turn.
    if (_currentTab == Chat) ShowChat();
}
// The clan's page may have shown its members last. It is still hidden while the panel opens.
void SocialPanelController::ShowChat() {
    auto page = ChatPanel ? ChatPanel->FindBelow<ClanMenuController>(Self::Include, Hidden::Include) : nullptr;
    if (page) page->ChatPressed();
}

void SocialPanelController::ClanPressed() {
    if (!TakesPresses()) return;
    // A second press closes this page too, because ShowNoClanPanel ends in Toggle.
    if (!ServiceManager::ClanService().MyClan()) return ShowNoClanPanel();
    // The close has to be handled here, as ShowClanPanel does nothing while the clan's tab is
    // open.
    if (_currentTab == Clan) return AnimateMainPanel(false);
    ShowClanPanel();
    TeachChat();
}
// Unlike a press on the clan button, this leaves the clan's page open if it is there already, and
// it turns to the chat.
void SocialPanelController::OpenClan() {
    // The answer that a clan is founded may come late, when the player is in a level.
    if (!TakesPresses()) return;
    ShowClanPanel();
    ShowChat();
    TeachChat();
}
void SocialPanelController::ShowClanPanel() {
    FindClanController::Close();
    // The check keeps Toggle from closing a page that is meant to be shown.
    if (_currentTab != Clan) Toggle({Clan, ClanPanel, "", ClanIcon});
}

// Plans the chat tutorial for a player who may join clans and hasn't completed it, unless another
// tutorial is playing.
void SocialPanelController::TeachChat() {
    constexpr float untilThePanelIsThere = 0.5f;
    if (!GameManager->CanJoinClan() || PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_ChatTutorial_1) ||
        !WorldButtons::instance() || TutorialManager::IsPlayingTutorial())
        return;
    // An earlier call is replaced. With presses at 0 and 0.2 seconds, the tutorial is tried once,
    // at 0.7.
    CancelCalls(&SocialPanelController::PlayChatTutorial);
    CallIn(untilThePanelIsThere, &SocialPanelController::PlayChatTutorial);
}
void SocialPanelController::PlayChatTutorial() {
    auto hud = WorldButtons::instance();
    auto tutorials = TutorialManager::instance();
    // Who has closed it meanwhile may be on the way into another screen, which would lie below the dark. Who has turned
    // to the letters learns it the next time.
    bool isThere = GameManager->State() == GameState::SOCIALPANEL && (_currentTab == Clan || _currentTab == Chat);
    if (!hud || !tutorials || !isThere) return;
    // Set before the tutorial starts, so that it has the HUD's manipulator from its first step.
    tutorials->MyForegroundManipulator = hud->Object().FindBelow<ForegroundManipulator>();
    tutorials->PlayTutorial(GameConst::TUTORIAL_ChatTutorial_1, false, false);
}

void SocialPanelController::ShowNoClanPanel() {
    auto tutorials = TutorialManager::instance();
    // The tab is asked before Toggle changes it, so a tutorial moves on when the page opens and
    // not when a second press closes it.
    if (_currentTab != NoClan && tutorials && TutorialManager::IsPlayingTutorial())
        tutorials->ContinueClanTutorial(0.3f);
    // Set anew at each call, as the player may have won levels since. At exactly LevelToJoinClans
    // the notice about the level is already gone.
    CGUtil::SetActive(LevelReqPanel, PlayerState::MaxLevelCompleted() < GameConfig::instance().LevelToJoinClans);
    CGUtil::SetActive(ClansUnavailable, false);
    CGUtil::SetActive(NoClanIntroPanel, GameManager->CanJoinClan());
    Toggle({NoClan, NoClanPanel, Localizer::Key("social_panel_no_clan"), ClanIcon});
}

void SocialPanelController::SettingsPressed() {
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    // Settings open as a menu of their own and not through Toggle, so _currentTab doesn't change
    // and a second press doesn't close them here.
    MenuManager->PushMenuState(GameConst::Menu_SettingsMenu, GameStateGroup::WORLD);
}
