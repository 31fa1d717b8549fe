/*
 * Runs a menu of three tabs, and the rows of clans in its lists. Open shows one panel at a time;
 * Browse asks the clan service as soon as it opens, Search only when the player confirms the text.
 * Both lists share one path from Search to Fill, and a number for each list makes sure that only
 * the answer to its latest request is shown. Founding a clan runs from CreateClanPressed to
 * OnCreatedClan, with _isFounding holding back a second request meanwhile. That last step is
 * static, because the menu may be gone by then.
 */
#include "social/clans/find_clan_controller.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/player/player_tutorials.h"
#include "core/constants/menus.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/clan_utils.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/ui_rect.h"
#include "services/analytics.h"
#include "services/device_manager.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/clan_service.h"
#include "services/social/social_service.h"
#include "social/clans/clan_badges.h"
#include "social/clans/clan_texts.h"
#include "social/friends/clan_info.h"
#include "social/friends/name_field_detection.h"
#include "social/social_panel_controller.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/enum_dropdown.h"
#include "ui/long_list.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"

static const Register<FindClanController> registered("FindClanController");
static const Register<ClanListElement> element("ClanListElement");

Ref<FindClanController> FindClanController::instance() {
    auto tabs = PackTabs::instance();
    // Other menus can be PackTabs too. For those, and when no tabs are open, the cast gives null.
    return dynamic_cast<FindClanController*>(tabs.Get());
}

void FindClanController::Describe(Fields& fields) {
    ENGINE_FIELDS(CanvasObject, CloseButton, RowTemplate, BrowseToggle, CreateToggle, SearchToggle, BrowsePanel,
                  CreatePanel, SearchPanel, BrowseScrollView, SearchScrollView, NameText, MottoText, BadgeIcon,
                  BadgeSelection, TypeText, LocationText, CreateButton, SearchText, BrowseNotice, SearchNotice);
    fields("RowHeight", _lbEntrySize);
    fields("Spacing", _spacing);
    fields("BrowsePressed", &FindClanController::BrowsePressed);
    fields("CreatePressed", &FindClanController::CreatePressed);
    fields("SearchPressed", &FindClanController::SearchPressed);
    fields("SearchEnterPressed", &FindClanController::SearchEnterPressed);
    fields("CreateClanPressed", &FindClanController::CreateClanPressed);
    fields("UpdateBadge", &FindClanController::UpdateBadge);
    fields("ClanNameTextChange", &FindClanController::ClanNameTextChange);
    fields("OnClosedPressed", &FindClanController::OnClosedPressed);
}

// ---------------------------------------------------------------------- Its life

void FindClanController::OnCreated() {
    PackTabs::OnCreated();
    // CreateClanPressed casts the chosen index straight back to the enum, so the entries must
    // stand in the order of its values, counted from 0.
    EnumDropdown::PopulateDropdown<ClanJoinPermission>(TypeText, &ClanJoinPermissionExtension::GetLocalizedString);
    EnumDropdown::PopulateDropdown<ClanRegion>(LocationText, &ClanRegionExtension::GetLocalizedString);
    ClanBadges::Populate(BadgeSelection);
    UpdateBadge();
    // Gives the button its first state. With an empty field it starts switched off, not only after
    // the first letter was typed and deleted.
    ClanNameTextChange(NameText ? NameText->Text() : "");
}

static Ref<SocialPanelController> PanelBelow() {
    auto hud = WorldButtons::instance();
    // Hidden objects are searched too, since the panel may be hidden while this menu covers it.
    // Callers must expect null.
    return hud ? hud->Object().FindBelow<SocialPanelController>(Self::Include, Hidden::Include) : nullptr;
}

void FindClanController::OnEnabled() {
    if (auto panel = PanelBelow()) Object().Find<engine::Canvas>()->TakesPlaceOf = panel->Page;
    GlobalEvent->ClansDisabled.Register(this, &FindClanController::OnClansDisabled);
}
void FindClanController::OnDisabled() {
    // Close has often done this already. Here it also serves a menu that is disabled in another
    // way, which would otherwise leave the page hidden.
    if (auto panel = PanelBelow()) panel->ShowPage();
    GlobalEvent->ClansDisabled.UnRegister(this, &FindClanController::OnClansDisabled);
}
void FindClanController::OnDestroyed() {
    PackTabs::OnDestroyed();
    // Only OnStart registers this, and only during a tutorial. The flag keeps the two in step.
    if (_isTaught)
        ServiceManager::QuboClient().ConfigChangedEvent.UnRegister(this, &FindClanController::ShowCloseButton);
}

void FindClanController::OnStart() {
    // _currentTab is still None here, so Open doesn't take Browse for open already, and the first
    // search starts.
    Open(FindTabs::Browse);
    auto tutorials = TutorialManager::instance();
    if (!tutorials) return;
    auto parts = Object().FindBelow<ForegroundManipulator>();
    if (!TutorialManager::IsPlayingTutorial() &&
        !PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_PackTutorial_1)) {
        // Set before the tutorial starts, so that its first step already finds the parts of this
        // menu.
        tutorials->MyForegroundManipulator = parts;
        tutorials->PlayTutorial(GameConst::TUTORIAL_PackTutorial_1, false, true);
    }
    // Asked again, because the call above may have started a tutorial. One that was running before
    // gets here as well, and still needs the parts.
    if (!TutorialManager::IsPlayingTutorial()) return;
    tutorials->MyForegroundManipulator = parts;
    _isTaught = true;
    // The test's value can change while the menu is open, so the button follows each change of the
    // config. The call below sets it for the present value.
    ServiceManager::QuboClient().ConfigChangedEvent.Register(this, &FindClanController::ShowCloseButton);
    ShowCloseButton();
}

// Some players are led into a clan.
void FindClanController::ShowCloseButton() {
    // Both must hold. A player without a social connection keeps the way out, whatever the test
    // says.
    bool isForced =
        ServiceManager::SocialService().IsSocialConnected() && GameConfig::instance().AbTests->ClanTutorialForceJoin;
    CGUtil::SetActive(CloseButton, !isForced);
}

void FindClanController::ShowPanel(bool show) { CGUtil::SetActive(CanvasObject, show); }

void FindClanController::Close() {
    // It fades over the page that it has hidden.
    constexpr float fading = 0.15f;
    MenuManager->PopMenu(GameConst::Menu_NoClanMenu, fading);
    if (auto panel = PanelBelow()) panel->ShowPage();
}
// Only the player's own press is reported. Other ways to Close, such as OnClansDisabled, report
// nothing.
void FindClanController::OnClosedPressed() {
    Close();
    ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_NoClanMenu, "close");
}
void FindClanController::OnClansDisabled() { Close(); }

// ---------------------------------------------------------------------- Tabs

void FindClanController::BrowsePressed(bool isOn) {
    // A change of tabs switches one toggle off and another on. Only the one switched on may act.
    if (isOn) Open(FindTabs::Browse);
}
void FindClanController::CreatePressed(bool isOn) {
    if (isOn) Open(FindTabs::Create);
}
void FindClanController::SearchPressed(bool isOn) {
    if (isOn) Open(FindTabs::Search);
}

void FindClanController::Open(FindTabs tab) {
    // A second press on the open tab doesn't start another search.
    if (tab == _currentTab) return;
    // The order must be that of FindTabs, whose value is the index. None has no panel and must not
    // be asked for.
    const Ref<SceneObject>* panels[] = {&BrowsePanel, &CreatePanel, &SearchPanel};
    for (auto* panel : panels) CGUtil::SetActive(*panel, false);
    if (!*panels[int(tab)]) return;
    _currentTab = tab;
    (*panels[int(tab)])->SetActive(true);
    // Browse asks anew each time it is opened. The Search tab keeps what it found last.
    if (tab == FindTabs::Browse) Search(BrowseScrollView, std::nullopt, true);
}

// The tour goes from Browse to Search to Create and back to Browse, which is not the order of the
// enum. Leaving Create completes the tutorial.
void FindClanController::NextTab() {
    const Ref<engine::Toggle>* next = nullptr;
    switch (_currentTab) {
    case FindTabs::Browse: next = &SearchToggle; break;
    case FindTabs::Search: next = &CreateToggle; break;
    case FindTabs::Create:
        next = &BrowseToggle;
        PlayerState::TutorialCompleted(GameConst::TUTORIAL_PackTutorial_1, true, true);
        break;
    case FindTabs::None: return Open(FindTabs::Browse);
    }
    // Goes through the toggle instead of Open, so that the toggle changes as well; its handler
    // then opens the tab.
    if (*next) (*next)->Set(true);
}

// ---------------------------------------------------------------------- Lists

void FindClanController::SearchEnterPressed() {
    if (!SearchText || SearchText->Text().empty()) return;
    Search(SearchScrollView, SearchText->Text(), false);
}

void FindClanController::Search(const Ref<engine::UIRect>& list, const std::optional<std::string>& text, bool browse) {
    // The callbacks below keep this reference to a member, so they must not run once the menu is
    // gone.
    auto& last = list == SearchScrollView ? _lastSearch : _lastBrowse;
    // If search 1 is still under way when search 2 starts, the counter is 2, and the answer to 1
    // no longer matches and is dropped.
    auto number = ++last;
    // Most answers come sooner, and the words would only flash up. What is listed already may still be true.
    constexpr float patience = 0.3f;
    After(patience, [this, list, rows = LongList::On(list), browse, &last, number] {
        // Clans to browse stay listed while newer ones are fetched. Old hits of a text search go,
        // as they belong to other words.
        if (number != last || (browse && rows && rows->Count())) return;
        Clear(list);
        Explain(list, Localizer::Key("loading"));
    });
    ServiceManager::ClanService().Search(
        text, std::nullopt, browse,
        CGUtil::SafeAction(this, [this, list, &last, number](const ClanSearchResult& found) {
            if (number != last) return;
            // Makes the number stale for the timer too. After an answer within 0.3 seconds it
            // would otherwise clear the search list again and say that it is loading.
            last++;
            Fill(list, found);
        }));
}

void FindClanController::Explain(const Ref<engine::UIRect>& list, const std::string& text) {
    auto& notice = list == SearchScrollView ? SearchNotice : BrowseNotice;
    CGUtil::SetText(notice, text);
    // An empty text hides the notice.
    CGUtil::SetActive(notice, !text.empty());
}

void FindClanController::Clear(const Ref<engine::UIRect>& list) {
    if (!list) return;
    LongList::On(list)->Clear();
    list->SetSize({list->Size().x, 0});
}

void FindClanController::Fill(const Ref<engine::UIRect>& list, const ClanSearchResult& found) {
    // Comes before the check for an error, so that a failed search doesn't leave old rows beneath
    // its notice.
    Clear(list);
    if (found.error) return Explain(list, Localizer::Key("clan_list_failed"));
    Explain(list, "");
    if (!RowTemplate || !list) return;
    if (found.clans.empty())
        Explain(list, Localizer::Key(list == SearchScrollView ? "clan_list_not_found" : "clan_list_none_open"));
    auto rows = LongList::On(list);
    // Each row's callback holds its own pointer to the clan, for it may run when the answer is
    // long gone.
    for (auto& clan : found.clans)
        rows->Add(RowTemplate, [clan](SceneObject& row, int) {
            if (auto shown = row.Find<ClanListElement>()) shown->Init(clan);
        });
    auto count = float(found.clans.size());
    // With rows of 45 and a spacing of 2, three clans give 135 + 6 - 1 = 140. No clans would give
    // -1, hence the lower bound.
    list->SetSize({list->Size().x, std::max(0.f, _lbEntrySize * count + _spacing * count - 1)});
    if (auto view = list == SearchScrollView ? list->Object().FindAbove<engine::ScrollView>() : nullptr)
        view->SetVerticalPosition(1);
    rows->ShowRows();
}

void ClanListElement::Describe(Fields& fields) {
    ENGINE_FIELDS(NameLabel, AvgLevelLabel, MemberAmountLabel, ClanBadge);
    fields("ClanPressed", &ClanListElement::ClanPressed);
}
void ClanListElement::Init(std::shared_ptr<ClanModel> clan) {
    MyClanModel = std::move(clan);
    NameFieldDetection::Show(NameLabel, MyClanModel->ClanName);
    // If no picture is found for the badge, the row keeps the one it has.
    if (auto badge = ClanBadge ? ClanUtils::LoadBadge(MyClanModel->Badge) : nullptr) ClanBadge->SetPicture(badge);
    if (AvgLevelLabel)
        FixedText(AvgLevelLabel, Localizer::Key("clan_average_level") + ": " +
                                     std::to_string(engine::RoundToEven(MyClanModel->AverageLevel)));
    // The first number is the length of the player list that came with the clan.
    CGUtil::SetText(MemberAmountLabel, std::to_string(MyClanModel->ClanPlayers.size()) + " / " +
                                           std::to_string(GameConfig::instance().ClanMaxMembers));
}
void ClanListElement::ClanPressed() { ClanInfo::Open(MyClanModel, Object()); }

// ---------------------------------------------------------------------- A new clan

void FindClanController::UpdateBadge() { ClanBadges::Show(BadgeSelection, BadgeIcon); }
void FindClanController::ClanNameTextChange(const std::string& name) {
    // A name of blanks counts as none. While a clan is being founded the button stays off,
    // whatever is typed, so this must be called again whenever _isFounding changes.
    if (CreateButton) CreateButton->SetInteractable(!_isFounding && !engine::Trimmed(name).empty());
}

void FindClanController::CreateClanPressed() {
    if (!NameText || !BadgeIcon || !MottoText || !TypeText || !LocationText) return;
    std::string name(engine::Trimmed(NameText->Text()));
    if (name.empty()) return;
    // What was typed stays for the next try.
    if (!DeviceManager::IsDeviceConnectedToNetwork()) return ClanInfo::ShowError();
    // Sets the flag and tells whether it was set before, so a second press ends here. It comes
    // after the checks: a return after this line would leave the button off, as only the answer
    // resets the flag.
    if (std::exchange(_isFounding, true)) return;
    // The button shows that the server is at work.
    ClanNameTextChange(name);
    ClanModel clan(ClanModel::TEMP_ID, name);
    clan.Badge = ClanBadges::Chosen(BadgeSelection);
    clan.Motto = MottoText->Text();
    clan.JoinPermissions = ClanJoinPermission(TypeText->Index());
    clan.Region = ClanRegion(LocationText->Index());
    Log::Info(this, "Create clan with parameters: " + clan.ClanName + " " + clan.Motto + " " +
                        ClanJoinPermissionExtension::GetLocalizedString(clan.JoinPermissions) + " " +
                        ClanRegionExtension::GetLocalizedString(clan.Region));
    // The new clan's page may come first, and close this menu.
    auto answer = [self = Ref(this), name](const ClanUpdateResult& result) {
        // The flag must fall first, or the button would stay off. It is judged by the text that is
        // in the field now, which may differ from the name that was sent.
        if (self) {
            self->_isFounding = false;
            self->ClanNameTextChange(self->NameText->Text());
        }
        OnCreatedClan(name, result);
    };
    ServiceManager::ClanService().Create(clan, answer);
}

void FindClanController::OnCreatedClan(const std::string& name, const ClanUpdateResult& result) {
    if (result.error) {
        // NotConnected alone isn't enough: the service also answers so until the game services
        // have started. The player is told of a missing connection only if the device has none.
        bool isOffline = result.error == ClanError::NotConnected && !DeviceManager::IsDeviceConnectedToNetwork();
        return MenuManager->ShowWarning(Localizer::Key("warning"),
                                        Localizer::Key(isOffline ? "popup_no_connection_desc" : "clan_create_failed"));
    }
    auto showClan = [] {
        // Looked up when the message calls it and not before, as the panel may have changed while
        // the message was open.
        if (auto panel = PanelBelow()) panel->OpenClan();
    };
    MenuManager->ShowWarning(Localizer::Key("nice_job"), Localizer::Key("clan_created", {ClanTexts::Name(name)}),
                             WarningController::ButtonCategories::Okay, showClan);
}
