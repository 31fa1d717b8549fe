// What the info popup of clans holds: a clan, a member, and the clan's settings.
#include "animals/animal_icon.h"
#include "app/config/game_config.h"
#include "app/player/player_tutorials.h"
#include "core/constants/menus.h"
#include "core/constants/tutorials.h"
#include "core/text/localizer.h"
#include "core/util/clan_utils.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "engine/ui/tweens.h"
#include "services/device_manager.h"
#include "services/service_manager.h"
#include "services/social/chat_service.h"
#include "services/social/clan_service.h"
#include "services/social/player_display_data_tracker.h"
#include "social/clans/clan_badges.h"
#include "social/clans/clan_info_controller.h"
#include "social/clans/clan_texts.h"
#include "social/friends/clan_leaderboard_element.h"
#include "social/friends/name_field_detection.h"
#include "social/friends/other_players.h"
#include "social/pack_joined_menu.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/enum_dropdown.h"
#include "ui/menu_manager.h"
#include "ui/picture_updaters.h"
#include "ui/world_buttons.h"

static const Register<ClanInfoPack> pack("ClanInfoPack");
static const Register<ClanInfoPlayer> player("ClanInfoPlayer");
static const Register<ClanSettingsController> settings("ClanSettingsController");

using Buttons = WarningController::ButtonCategories;

// May be null, which the callers test before they read a rank or a right.
static std::shared_ptr<ClanPlayerModel> OwnMember() { return ServiceManager::ClanService().MyClanPlayer(); }

// If the image is missing or no picture loads for the badge, nothing is changed and an earlier
// badge stays visible.
static void ShowBadge(const Ref<engine::Image>& image, const std::string& badge) {
    if (auto picture = image ? ClanUtils::LoadBadge(badge) : nullptr) image->SetPicture(picture);
}

// ---------------------------------------------------------------------- A clan

void ClanInfoPack::Describe(Fields& fields) {
    ENGINE_FIELDS(ClanNameLabel, MottoLabel, ClanLocationLabel, MemberAmountLabel, AverageLevelLabel, VisibilityLabel,
                  ClanBadgeIcon, LBScrollView, RowTemplate, InClanView, OutClanView, AskedLabel, ClanSettingsButton,
                  FollowsOwnClan);
    fields("RowHeight", _lbEntrySize);
    fields("RowSpacing", _lbEntrySpacing);
    fields("LeaveButtonPressed", &ClanInfoPack::LeaveButtonPressed);
    fields("SettingsButtonPressed", &ClanInfoPack::SettingsButtonPressed);
    fields("RequestJoinPressed", &ClanInfoPack::RequestJoinPressed);
}

void ClanInfoPack::OnEnabled() {
    if (!FollowsOwnClan) return;
    ServiceManager::ClanService().MyClanUpdatedEvent.Register(this, &ClanInfoPack::ShowOwnClan);
    // The event tells of later changes, so the present clan has to be shown once by hand. A pack
    // without FollowsOwnClan waits for somebody to call InitInfo, as ClanInfoController does.
    ShowOwnClan();
}
void ClanInfoPack::OnDisabled() {
    if (FollowsOwnClan) ServiceManager::ClanService().MyClanUpdatedEvent.UnRegister(this, &ClanInfoPack::ShowOwnClan);
}
// Without a clan the model is null, and UpdateInfo then leaves the labels and rows as they are.
void ClanInfoPack::ShowOwnClan() { InitInfo(ServiceManager::ClanService().MyClan(), true); }

void ClanInfoPack::InitInfo(std::shared_ptr<ClanModel> clan, bool isOwn) {
    // Set before UpdateInfo, since LoadDetails chooses the views by it. A direct UpdateInfo keeps
    // the last value.
    _inThisClan = isOwn;
    UpdateInfo(std::move(clan));
}
void ClanInfoPack::UpdateInfo(std::shared_ptr<ClanModel> clan) {
    _clanModel = std::move(clan);
    if (!_clanModel) return;
    LoadDetails();
    ListMembers();
    // Who has just come is being asked for.
    auto isUnknown = [](auto& member) { return OtherPlayers::NameOf(member.first).empty(); };
    if (std::ranges::any_of(_clanModel->ClanPlayers, isUnknown))
        ServiceManager::PlayerDisplayDataTracker().Fetch(CGUtil::SafeAction(this, [this, shown = _clanModel] {
            // Another clan, or a newer model of the same one, may have come while the names were
            // being fetched, and its own UpdateInfo has dealt with it. Only the rows are built
            // again, as the labels don't show members' names.
            if (_clanModel == shown) ListMembers();
        }));
}

void ClanInfoPack::LoadDetails() {
    NameFieldDetection::Show(ClanNameLabel, _clanModel->ClanName);
    NameFieldDetection::Show(MottoLabel, _clanModel->Motto);
    ShowBadge(ClanBadgeIcon, _clanModel->Badge);
    CGUtil::SetText(MemberAmountLabel,
                    Localizer::Key("clan_members", {std::to_string(_clanModel->ClanPlayers.size()),
                                                    std::to_string(GameConfig::instance().ClanMaxMembers)}));
    CGUtil::SetText(AverageLevelLabel, std::to_string(engine::RoundToEven(_clanModel->AverageLevel)));
    CGUtil::SetText(VisibilityLabel, ClanJoinPermissionExtension::GetLocalizedString(_clanModel->JoinPermissions));
    CGUtil::SetText(ClanLocationLabel, ClanRegionExtension::GetLocalizedString(_clanModel->Region));
    if (_inThisClan) CGUtil::SetActive(ClanSettingsButton, OwnMember() && OwnMember()->CanManageClan());
    CGUtil::SetActive(InClanView, _inThisClan);
    // The ranks of a match lead to other clans, too.
    bool canJoin = !_inThisClan && !ServiceManager::ClanService().MyClan();
    // Each condition builds on the one before. A player without a clan who looks at a protected
    // one sees OutClanView until HasAsked is true and AskedLabel takes its place. A player who is
    // in some other clan gets neither of them, nor InClanView.
    bool hasToAsk = canJoin && _clanModel->JoinPermissions == ClanJoinPermission::Protected;
    bool hasAsked = hasToAsk && ServiceManager::ClanService().HasAsked(*_clanModel);
    CGUtil::SetActive(OutClanView, canJoin && !hasAsked);
    CGUtil::SetText(AskedLabel, Localizer::Key("clan_asked", {ClanTexts::Name(_clanModel->ClanName)}));
    CGUtil::SetActive(AskedLabel, hasAsked);
    if (hasToAsk) ExplainRequests();
}

// LoadDetails runs again with updates, so the lesson is marked as completed as soon as it starts;
// otherwise it would start anew. Without a tutorial manager nothing is marked, and it can still
// come later.
void ClanInfoPack::ExplainRequests() {
    auto tutorials = TutorialManager::instance();
    if (!tutorials || PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_PackTutorialPrivate)) return;
    tutorials->PlayTutorial(GameConst::TUTORIAL_PackTutorialPrivate, false, true);
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_PackTutorialPrivate, true, true);
}

void ClanInfoPack::ListMembers() {
    if (!LBScrollView) return;
    for (auto& row : CGUtil::GetChildren(&LBScrollView->Object())) engine::Destroy(row);
    if (!RowTemplate) return;
    std::vector<std::shared_ptr<ClanPlayerModel>> members;
    for (auto& [id, member] : _clanModel->ClanPlayers) members.push_back(member);
    // The highest level comes first. Members of equal level keep the order in which ClanPlayers
    // lists them.
    std::ranges::stable_sort(members, std::greater(), &ClanPlayerModel::MaxLevel);
    int place = 0;
    for (auto& member : members) {
        auto row = engine::Instantiate(RowTemplate, &LBScrollView->Object());
        CGUtil::ResetTransformLocal(row);
        if (auto element = row->Find<ClanLeaderboardElement>()) element->InitPlayerElement(++place, member);
    }
    auto rows = float(members.size());
    // Each row takes its height and its spacing, and one unit more lies between neighbours: with
    // 45 and 5, three rows need 135 + 2 + 15 = 152. No rows give -1, which is why the size is held
    // at 0 or above. Counting in float keeps that -1 from wrapping around.
    float height = _lbEntrySize * rows + (rows - 1) + _lbEntrySpacing * rows;
    LBScrollView->SetSize({LBScrollView->Size().x, std::max(0.f, height)});
}

// A clan always has one.
static bool IsOnlyLeader() {
    auto own = OwnMember();
    auto clan = ServiceManager::ClanService().MyClan();
    if (!own || own->Rank != ClanRank::Leader) return false;
    // The player's own entry is left out, so one more leader anywhere in the clan makes this
    // false.
    return std::ranges::none_of(clan->ClanPlayers, [&](auto& member) {
        return member.first != own->UniqueID && member.second->Rank == ClanRank::Leader;
    });
}

void ClanInfoPack::LeaveButtonPressed() {
    if (!_clanModel) return;
    // Whoever is alone has nobody to hand the clan over to.
    bool isMissed = IsOnlyLeader() && ServiceManager::ClanService().MyClan()->ClanPlayers.size() > 1;
    // The only leader of a clan of five is told to stay. Alone in his clan he passes, as does a
    // leader who has another beside him.
    if (isMissed) return MenuManager->ShowWarning(Localizer::Key("warning"), Localizer::Key("clan_leader_stays"));
    // The popup closes before the question comes. Leave is static, so the answer doesn't need this
    // pack to be there still.
    if (auto info = ClanInfoController::instance()) info->CloseInfo(false);
    MenuManager->ShowWarning(Localizer::Key("warning"), Localizer::Key("clan_leave_desc"), Buttons::ConfirmCancel,
                             &ClanInfoPack::Leave);
}
void ClanInfoPack::Leave() {
    ServiceManager::ClanService().Leave([](const ClanPlayerResult& result) {
        if (result.error) return ClanInfoController::ShowError();
        if (ClanInfoController::instance()) ServiceManager::ChatService().History.clear();
    });
}

void ClanInfoPack::SettingsButtonPressed() {
    auto info = ClanInfoController::instance();
    // The right is tested again, because the player's rank may have changed since LoadDetails
    // showed the button.
    if (info && _clanModel && OwnMember() && OwnMember()->CanManageClan()) info->OpenClanSettings();
}

void ClanInfoPack::SetJoining(bool isJoining) {
    _isJoining = isJoining;
    // Hidden ones are searched too, since OutClanView may be off when the answer arrives. If no
    // button is found, _isJoining alone still stops a second request.
    auto button = OutClanView ? OutClanView->FindBelow<engine::Button>(Self::Include, Hidden::Include) : nullptr;
    if (button) button->SetInteractable(!isJoining);
}

void ClanInfoPack::RequestJoinPressed() {
    if (!_clanModel) return;
    if (!DeviceManager::IsDeviceConnectedToNetwork()) return ClanInfo::ShowError();
    if (_isJoining) return;
    SetJoining(true);
    // Kept from the moment of the press, because this pack may show another clan when the answer
    // comes. The clan and the game's state are captured for the same reason.
    bool asks = _clanModel->JoinPermissions == ClanJoinPermission::Protected;
    ServiceManager::ClanService().Join(*_clanModel, [self = Ref(this), asks, clan = _clanModel,
                                                     state = GameManager->State()](const ClanPlayerResult& result) {
        // The pack may be gone by now. If it is there, its button comes back on whether joining
        // worked or failed.
        if (self) self->SetJoining(false);
        auto info = ClanInfoController::instance();
        if (!info) return;
        if (result.error) {
            // A second press of the button fails, since the first one has worked.
            if (info->MyClanModel == clan) ClanInfoController::ShowError();
            return;
        }
        // Somebody there has to let the player in first.
        if (asks) {
            info->CloseInfo(false);
            return MenuManager->ShowWarning(Localizer::Key("nice_job"),
                                            Localizer::Key("clan_asked", {ClanTexts::Name(clan->ClanName)}));
        }
        // The list of clans would flash up below it before the clan's own page has come.
        constexpr float untilItsPageComes = 0.2f;
        // CloseInfo returns at once if the player has closed the clan himself in the meantime.
        engine::After(info, untilItsPageComes, [info] { info->CloseInfo(false); });
        // The player may be on the way into another screen, or be taught. Nobody could close it below those.
        if (GameManager->State() != state || TutorialManager::IsPlayingTutorial()) return;
        auto menu = MenuManager->PushMenu(GameConst::Menu_PackJoinedPopup, true);
        if (auto joined = menu ? menu->Find<PackJoinedMenuController>() : nullptr) joined->Init(clan->ClanName);
    });
}

// ---------------------------------------------------------------------- A member

void ClanInfoPlayer::Describe(Fields& fields) {
    ENGINE_FIELDS(PlayerNameLabel, PlayerClanLabel, PlayerBadgeIcon, PlayerPicture, PlayerAnimal, PlayerLocationLabel,
                  CurrentLevelLabel, LastOnlineLabel, PlayerClanRankLabel, LeaderOptionsPanel, KickButton, ReportButton,
                  ChangeRolePanel, ChangeRoleDropdown);
    fields("ChangeRolePressed", &ClanInfoPlayer::ChangeRolePressed);
    fields("ChangeRoleSubmitted", &ClanInfoPlayer::ChangeRoleSubmitted);
    fields("ChangeRoleCancelled", &ClanInfoPlayer::ChangeRoleCancelled);
}

void ClanInfoPlayer::InitInfo(std::shared_ptr<ClanPlayerModel> player, std::shared_ptr<ClanModel> clan) {
    _clanModel = std::move(clan);
    // Forgetting the former player makes UpdateInfo close the rank choice, even if the new one has
    // the same rank.
    _playerModel = nullptr;
    UpdateInfo(std::move(player));
}
// The rank decides whether an open choice survives: after a change from Member to Admin the
// offered list no longer fits, and the panel closes. A null player clears the model and leaves the
// texts.
void ClanInfoPlayer::UpdateInfo(std::shared_ptr<ClanPlayerModel> player) {
    // Something changes in a clan all the time. Who is choosing a new rank isn't disturbed by that.
    if (!_playerModel || !player || player->Rank != _playerModel->Rank) CGUtil::SetActive(ChangeRolePanel, false);
    _playerModel = std::move(player);
    if (_playerModel) LoadDetails();
}

void ClanInfoPlayer::LoadDetails() {
    auto& id = _playerModel->UniqueID;
    _playerName = OtherPlayers::NameOf(id);
    NameFieldDetection::Show(PlayerNameLabel, _playerName);
    NameFieldDetection::Show(PlayerClanLabel, _clanModel ? _clanModel->ClanName : "");
    bool hasRank = _clanModel && _playerModel->Rank;
    CGUtil::SetText(PlayerClanRankLabel, hasRank ? ClanRankExtension::GetLocalizedString(*_playerModel->Rank) : "");
    CGUtil::SetActive(PlayerBadgeIcon, bool(_clanModel));
    if (_clanModel) ShowBadge(PlayerBadgeIcon, _clanModel->Badge);
    CGUtil::SetText(PlayerLocationLabel, _playerModel->Location);
    CGUtil::SetText(CurrentLevelLabel, std::to_string(_playerModel->MaxLevel));
    OtherPlayers::ShowPortrait(PlayerPicture, id);
    auto* known = ServiceManager::PlayerDisplayDataTracker().PlayerOf(id);
    CGUtil::SetActive(PlayerAnimal, known);
    if (known && PlayerAnimal) {
        PlayerAnimal->Init(*known, false, false);
        if (PlayerAnimal->IsAnimalLoading()) Start(&ClanInfoPlayer::FadeAnimalIn);
    }
    auto own = OwnMember();
    for (auto& button : {KickButton, ReportButton}) CGUtil::SetActive(button, !OtherPlayers::IsLocal(id));
    // The test for an empty ID matters: two players without a clan would otherwise count as being
    // in the same one.
    bool isOfClan = own && !_playerModel->ClanID.empty() && own->ClanID == _playerModel->ClanID;
    // The server refuses what concerns somebody of the same rank.
    bool canChange = OtherPlayers::IsLocal(id) ? !IsOnlyLeader() : own && own->Rank < _playerModel->Rank;
    // A smaller value is a higher rank. A Leader can change a Member, but of two Admins neither
    // can change the other. For the player himself the panel opens too, unless he is the only
    // leader. All of this also needs CanManagePlayers.
    CGUtil::SetActive(LeaderOptionsPanel, isOfClan && own->CanManagePlayers() && canChange);
}

// Its portrait is still being taken.
Routine ClanInfoPlayer::FadeAnimalIn() {
    auto portrait = PlayerAnimal->AnimalImage;
    portrait->SetAlpha(0);
    co_await engine::Until([this] { return !PlayerAnimal->IsAnimalLoading(); });
    engine::Fade(portrait, 1, 0.15f);
}

void ClanInfoPlayer::ChangeRolePressed() {
    if (!ChangeRoleDropdown || !_playerModel) return;
    // The texts and _changeRoleIndexer are filled together, so an index in the list finds its rank
    // here. ChangeRole relies on that.
    _changeRoleIndexer.clear();
    std::vector<std::string> texts;
    int nextAbove = 0;
    auto own = OwnMember();
    for (auto rank : {ClanRank::Leader, ClanRank::Master, ClanRank::Admin, ClanRank::Member, ClanRank::Recruit}) {
        // Nobody makes others greater than himself.
        if (!own || !own->Rank || rank < *own->Rank || rank == _playerModel->Rank) continue;
        // The last rank above the member's own wins, which is the nearest. A Leader choosing for a
        // Member is offered Leader, Master, Admin and Recruit; nextAbove goes 0, 1, 2, and so
        // Admin is chosen beforehand. When a Leader chooses for himself nothing lies above, and
        // index 0 is Master.
        if (rank < _playerModel->Rank) nextAbove = int(texts.size());
        texts.push_back(ClanRankExtension::GetLocalizedString(rank));
        _changeRoleIndexer.push_back(rank);
    }
    ChangeRoleDropdown->SetOptions(texts);
    ChangeRoleDropdown->SetSilently(nextAbove);
    CGUtil::SetActive(ChangeRolePanel, true);
}

void ClanInfoPlayer::ChangeRoleSubmitted() {
    if (!ChangeRoleDropdown || ChangeRoleDropdown->Options.empty()) return;
    auto rank = ChangeRoleDropdown->Options[std::size_t(ChangeRoleDropdown->Index())];
    bool isOwn = _playerModel && OtherPlayers::IsLocal(_playerModel->UniqueID);
    auto question = isOwn ? Localizer::Key("clan_role_desc_you", {ClanTexts::Name(rank)})
                          : Localizer::Key("clan_role_desc", {ClanTexts::Name(_playerName), ClanTexts::Name(rank)});
    // The rank panel stays open behind the question, and ChangeRole reads the list again when it
    // is confirmed.
    MenuManager->ShowWarning(Localizer::Key("warning"), question, Buttons::ConfirmCancel,
                             CGUtil::SafeAction(this, [this] { ChangeRole(); }));
}
void ClanInfoPlayer::ChangeRoleCancelled() { CGUtil::SetActive(ChangeRolePanel, false); }

void ClanInfoPlayer::ChangeRole() {
    CGUtil::SetActive(ChangeRolePanel, false);
    auto index = std::size_t(ChangeRoleDropdown ? ChangeRoleDropdown->Index() : 0);
    // The player may have been cleared while the question was open. An index below zero turns into
    // a huge number in the cast and fails the same test as one past the end.
    if (!_playerModel || index >= _changeRoleIndexer.size()) return;
    auto rank = _changeRoleIndexer[index];
    // Put into words now, because _playerName may belong to somebody else when the answer comes.
    auto told = OtherPlayers::IsLocal(_playerModel->UniqueID)
                    ? Localizer::Key("clan_role_changed_you")
                    : Localizer::Key("clan_role_changed", {ClanTexts::Name(_playerName)});
    auto answer = CGUtil::SafeAction(this, [this, rank, told](const ClanPlayerResult& result) {
        if (result.error) return ClanInfoController::ShowError();
        CGUtil::SetText(PlayerClanRankLabel, ClanRankExtension::GetLocalizedString(rank));
        MenuManager->ShowWarning(Localizer::Key("nice_job"), told);
    });
    auto& clans = ServiceManager::ClanService();
    // Having no rank counts as Recruit, the lowest. From Member to Admin is a promotion, from
    // Admin to Recruit a demotion.
    bool isPromotion = rank < _playerModel->Rank.value_or(ClanRank::Recruit);
    if (isPromotion)
        clans.PromotePlayer(_playerModel->UniqueID, rank, answer);
    else
        clans.DemotePlayer(_playerModel->UniqueID, rank, answer);
}

// ---------------------------------------------------------------------- The clan's settings

void ClanSettingsController::Describe(Fields& fields) {
    ENGINE_FIELDS(NewClanIcon, IconChangeField, ChangeTypeField, MottoChangeField, SubmitButton);
    fields("SubmitPressed", &ClanSettingsController::SubmitPressed);
    fields("UpdateBadge", &ClanSettingsController::UpdateBadge);
}
void ClanSettingsController::OnCreated() {
    // OnEnabled and Entered turn the permission into a list index and back, so the entries have to
    // stand in the order of the enum's values, starting at 0.
    EnumDropdown::PopulateDropdown<ClanJoinPermission>(ChangeTypeField,
                                                       &ClanJoinPermissionExtension::GetLocalizedString);
    ClanBadges::Populate(IconChangeField);
}

// They begin with what the clan is like now.
void ClanSettingsController::OnEnabled() {
    auto info = ClanInfoController::instance();
    auto clan = info ? info->MyClanModel : nullptr;
    if (!clan) return;
    ClanBadges::Choose(IconChangeField, clan->Badge);
    if (MottoChangeField) MottoChangeField->SetSilently(clan->Motto);
    if (ChangeTypeField) ChangeTypeField->SetSilently(int(clan->JoinPermissions));
    // Read back from the fields and not taken from the clan, so that a value which a field can't
    // show exactly doesn't count as the player's change. It has to come after the fields are set.
    _before = Entered();
    UpdateBadge();
}

ClanModel ClanSettingsController::Entered() const {
    // A field that is missing leaves its default value here and in _before, so Submit sees no
    // change in it.
    ClanModel entered;
    if (MottoChangeField) entered.Motto = MottoChangeField->Text();
    if (IconChangeField) entered.Badge = ClanBadges::Chosen(IconChangeField);
    if (ChangeTypeField) entered.JoinPermissions = ClanJoinPermission(ChangeTypeField->Index());
    return entered;
}

void ClanSettingsController::UpdateBadge() { ClanBadges::Show(IconChangeField, NewClanIcon); }

void ClanSettingsController::SubmitPressed() {
    if (!ClanInfoController::instance()) return;
    // The controller is looked up when the player cancels, since the popup may be gone by then.
    auto cancel = [] {
        if (auto info = ClanInfoController::instance()) info->CloseClanSettings();
    };
    MenuManager->ShowWarning(Localizer::Key("warning"), Localizer::Key("clan_settings_desc"), Buttons::ConfirmCancel,
                             CGUtil::SafeAction(this, [this] { Submit(); }), cancel);
}

// Merges three states: the clan as it is now, the fields, and the fields as they were at first. If
// the player picks badge B while somebody else sets a new motto, the copy carries B and that new
// motto; sending all the fields would put the old motto back.
void ClanSettingsController::Submit() {
    auto info = ClanInfoController::instance();
    if (!info || !info->MyClanModel) return;
    // What is refused isn't shown: the clan itself changes once the server says so.
    ClanModel changed = *info->MyClanModel, entered = Entered();
    // The rest may have been changed by somebody else meanwhile.
    if (entered.Motto != _before.Motto) changed.Motto = entered.Motto;
    if (entered.Badge != _before.Badge) changed.Badge = entered.Badge;
    if (entered.JoinPermissions != _before.JoinPermissions) changed.JoinPermissions = entered.JoinPermissions;
    ServiceManager::ClanService().Change(changed, [](const ClanUpdateResult& result) {
        auto info = ClanInfoController::instance();
        if (!info) return;
        // After a failure the settings stay open, with what was entered.
        if (result.error) return ClanInfoController::ShowError();
        // The clan's page would show the old badge for a moment.
        constexpr float untilItHasChanged = 0.05f;
        engine::After(info, untilItHasChanged, [info] { info->CloseClanSettings(); });
    });
}
