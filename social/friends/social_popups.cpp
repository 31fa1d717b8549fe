/*
 * Drives the invitation panel and popup, the request to see friends, the login benefits and the
 * thanks after a login. Invitations and the permission share one path: a press pushes the waiting
 * menu and calls a service, and a completion method chooses the way out by the result. Both
 * invitation controllers take their friends from a SelectableFriendList and switch the send button
 * by FriendSelectionUpdated. Event handlers are taken off again when their component is disabled
 * or destroyed.
 */
#include "social/friends/social_popups.h"
#include "app/config/game_config.h"
#include "app/player/device/device_requests.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/ui_rect.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/social/mail_service.h"
#include "services/social/social_login_reward_cost.h"
#include "services/social/social_service.h"
#include "services/sound_manager.h"
#include "social/friends/selectable_friend_list.h"
#include "ui/camera_manager.h"
#include "ui/menu_base.h"
#include "ui/menu_manager.h"
#include "ui/physical_back_button.h"
#include "ui/text_fixer.h"

static const Register<SocialFriendInviteController> invite("SocialFriendInviteController");
static const Register<InviteFriendsController> inviteFriends("InviteFriendsController");
static const Register<SocialPermissionPopup> permission("SocialPermissionPopup");
static const Register<SocialBenefitsController> benefits("SocialBenefitsController");
static const Register<SocialLoginThanksController> thanks("SocialLoginThanksController");

// ---------------------------------------------------------------------- Invitations

void SocialFriendInviteController::Describe(Fields& fields) {
    BaseMenuController::Describe(fields);
    ENGINE_FIELDS(SignedInPanel, SignedOutPanel, FriendList, FriendsPanel, NobodyPanel, SendButton);
    fields("SendButtonPressed", &SocialFriendInviteController::SendButtonPressed);
}

void SocialFriendInviteController::OnEnabled() {
    GlobalEvent->FriendSelectionUpdated.Register(this, &SocialFriendInviteController::OnFriendSelectionUpdated);
    // The selection handler has to be registered by now, because filling the list broadcasts the
    // selection, and that sets the send button.
    RefreshLayout();
    ServiceManager::SocialService().SocialConnectionUpdatedEvent.Register(
        this, &SocialFriendInviteController::OnSocialConnectionUpdated);
}
void SocialFriendInviteController::OnDisabled() {
    GlobalEvent->FriendSelectionUpdated.UnRegister(this, &SocialFriendInviteController::OnFriendSelectionUpdated);
    ServiceManager::SocialService().SocialConnectionUpdatedEvent.UnRegister(
        this, &SocialFriendInviteController::OnSocialConnectionUpdated);
}

void SocialFriendInviteController::RefreshLayout() {
    // Init adds to what the list holds, so it must be empty first. Without a connection, the
    // return below then leaves no friends of an earlier one behind.
    ClearFriends();
    bool isConnected = ServiceManager::SocialService().IsSocialConnected();
    CGUtil::SetActive(SignedInPanel, isConnected);
    CGUtil::SetActive(SignedOutPanel, !isConnected);
    if (!isConnected || !FriendList) return;
    auto friends = ServiceManager::SocialService().GetRequestableAppFriends(RequestLogType::Invite);
    FriendList->Init({friends.begin(), friends.end()});
    CGUtil::SetActive(FriendsPanel, friends.Count() > 0);
    CGUtil::SetActive(NobodyPanel, friends.Count() == 0);
}
void SocialFriendInviteController::ClearFriends() {
    if (FriendList) FriendList->Clear();
    CGUtil::SetActive(FriendsPanel, false);
    CGUtil::SetActive(NobodyPanel, true);
}
void SocialFriendInviteController::OnFriendSelectionUpdated(bool hasSelection) {
    if (SendButton) SendButton->SetInteractable(hasSelection);
}

void SocialFriendInviteController::SendButtonPressed() {
    PushMenu(GameConst::Menu_WaitingMenu);
    if (!FriendList) return;
    ServiceManager::Mail().InviteFriends(
        FriendList->SelectedFriends(), CGUtil::SafeAction(this, [this](ResponseCode code) { OnSendCompleted(code); }));
}
void SocialFriendInviteController::OnSendCompleted(ResponseCode code) {
    MenuManager->HideWaitingMenu();
    // A cancelled request ends like a sent one here: the list is emptied and NobodyPanel shows.
    // With other codes this method leaves the picks alone and passes the code on.
    if (code == ResponseCode::Ok || code == ResponseCode::Cancelled)
        ClearFriends();
    else
        PopAndMessageIfError(code);
}

void InviteFriendsController::Describe(Fields& fields) {
    BaseMenuController::Describe(fields);
    ENGINE_FIELDS(FriendList, SendButton);
    fields("OnSendPressed", &InviteFriendsController::OnSendPressed);
    fields("Close", &InviteFriendsController::ClosePressed);
}
void InviteFriendsController::OnStart() {
    BaseMenuController::OnStart();
    GlobalEvent->FriendSelectionUpdated.Register(this, &InviteFriendsController::UpdateSendButton);
    // The list may have broadcast before the handler was registered, so its picks are read once
    // here. Otherwise the button would not follow them until the next change.
    if (FriendList) UpdateSendButton(!FriendList->SelectedFriends().empty());
    ServiceManager::Analytics().AppItemShowed(GameConst::Menu_InviteFriendsPopup);
}
// The popup can go while an answer is still due, so the back key is given back here as well as in
// OnSendCompleted.
void InviteFriendsController::OnDisabled() {
    *PhysicalBackButton::IsOverridden = false;
    GlobalEvent->FriendSelectionUpdated.UnRegister(this, &InviteFriendsController::UpdateSendButton);
}
void InviteFriendsController::UpdateSendButton(bool hasSelection) {
    if (SendButton) SendButton->SetInteractable(hasSelection);
}

void InviteFriendsController::OnSendPressed() {
    if (!FriendList) return;
    auto friends = FriendList->SelectedFriends();
    if (friends.empty()) return showNoFriendSelectionWarning();
    *PhysicalBackButton::IsOverridden = true;
    // The override and the waiting menu come before the request, because OnSendCompleted undoes
    // both. An answer arriving within the call would otherwise leave them on.
    MenuManager->PushMenu(GameConst::Menu_WaitingMenu, true);
    ServiceManager::Mail().InviteFriends(
        friends, CGUtil::SafeAction(this, [this](ResponseCode code) { OnSendCompleted(code); }));
}
void InviteFriendsController::OnSendCompleted(ResponseCode code) {
    *PhysicalBackButton::IsOverridden = false;
    MenuManager->HideWaitingMenu();
    // A cancel leaves the popup open with its picks, so the player can send again. Success and
    // failure both close it, and just a failure goes on to the message.
    if (code == ResponseCode::Cancelled) return;
    ClosePopup();
    if (code != ResponseCode::Ok) PopAndMessageIfError(code);
}
void InviteFriendsController::ClosePressed() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    ClosePopup();
}
void InviteFriendsController::ClosePopup() { Object().Find<MenuBase>()->Close(); }

// ---------------------------------------------------------------------- The permission

void SocialPermissionPopup::Describe(Fields& fields) {
    BaseMenuController::Describe(fields);
    fields("ShowFriendsPressed", &SocialPermissionPopup::ShowFriendsPressed);
    fields("ClosePressed", &SocialPermissionPopup::ClosePressed);
}

void SocialPermissionPopup::OnEnabled() { SoundManager::PlaySFX(SFXNames::POPUP_OPEN); }
void SocialPermissionPopup::OnDestroyed() {
    BaseMenuController::OnDestroyed();
    // Covers a popup that goes after the permission was granted but before the friends have come.
    ServiceManager::SocialService().AppFriendsUpdatedEvent.UnRegister(this, &SocialPermissionPopup::OnFriendsUpdated);
}

void SocialPermissionPopup::ShowFriendsPressed() {
    auto& service = ServiceManager::SocialService();
    // The test for the waiting menu keeps a second press from starting another request while one
    // is under way.
    if (!service.IsSocialConnected() || MenuManager->GetMenu(GameConst::Menu_WaitingMenu)) return;
    MenuManager->PushMenu(GameConst::Menu_WaitingMenu, true);
    service.RequestPermissions(CGUtil::SafeAction(this, [this](bool granted) { OnPermissionsCompleted(granted); }));
}

void SocialPermissionPopup::OnPermissionsCompleted(bool granted) {
    constexpr float patience = 3;
    if (granted) {
        ServiceManager::SocialService().AppFriendsUpdatedEvent.Register(this, &SocialPermissionPopup::OnFriendsUpdated);
        // The popup now waits for OnFriendsUpdated. This call bounds the wait to 3, so that an
        // update that doesn't come can't leave the waiting menu up.
        return CallIn(patience, &SocialPermissionPopup::ClosePopup);
    }
    MenuManager->HideWaitingMenu();
    PopAndMessageIfError(ResponseCode::Failed);
    ClosePopup();
}
void SocialPermissionPopup::OnFriendsUpdated() {
    // Taken off first, so that later updates don't close the popup again.
    ServiceManager::SocialService().AppFriendsUpdatedEvent.UnRegister(this, &SocialPermissionPopup::OnFriendsUpdated);
    ClosePopup();
}

void SocialPermissionPopup::ClosePressed() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    ClosePopup();
    // Just the player's own press is reported. The other ways out call ClosePopup directly and add
    // neither this nor the sound.
    ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_SocialPermissionPopup, "close");
}
void SocialPermissionPopup::ClosePopup() {
    // After a granted permission the waiting menu is still up, and this is where it goes. After a
    // refusal it is hidden already.
    MenuManager->HideWaitingMenu();
    if (MainAnimator) MainAnimator->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.25f);
}

// ---------------------------------------------------------------------- The login

void SocialBenefitsController::Describe(Fields& fields) {
    BaseMenuController::Describe(fields);
    ENGINE_FIELDS(PortraitTitleText, PortraitDescriptionText, LandscapeTitleText, LandscapeDescriptionText);
    fields("ClosePressed", &SocialBenefitsController::ClosePressed);
}

void SocialBenefitsController::OnStart() {
    BaseMenuController::OnStart();
    RefreshLayout();
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
}

void SocialBenefitsController::RefreshLayout() {
    if (!PortraitTitleText || !PortraitDescriptionText || !LandscapeTitleText || !LandscapeDescriptionText) return;
    auto& config = GameConfig::instance();
    std::string title = Localizer::Key(config.BenefitsTitleKey);
    // The reward is put together first and handed over as one argument: a cost of "50" and the
    // word "Coins" make "50 Coins". Portrait and landscape labels get the same text.
    std::string description = Localizer::Key(
        config.BenefitDescriptionKey, {SocialLoginRewardCost::Cost() + " " + Localizer::Key("benefits_reward_coins")});
    for (auto& label : {PortraitTitleText, LandscapeTitleText}) FixedText(label, title);
    for (auto& label : {PortraitDescriptionText, LandscapeDescriptionText}) FixedText(label, description);
}
std::string SocialBenefitsController::MapSocialIncentiveToLocalizedText(const std::shared_ptr<RedeemableItem>& item) {
    return item ? item->GetLocalization() : "";
}

void SocialBenefitsController::OnLoginCompleted(const std::optional<LoginResult>& result) {
    // The base class handles the result before the popup closes. The close itself doesn't depend
    // on what the result holds, and sounds like a press.
    BaseMenuController::OnLoginCompleted(result);
    ClosePressed();
}
void SocialBenefitsController::ClosePressed() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    Object().Find<MenuBase>()->Close();
}

void SocialLoginThanksController::Describe(Fields& fields) {
    ENGINE_FIELDS(CameraCanvas);
    fields("CollectPressed", &SocialLoginThanksController::CollectPressed);
}
void SocialLoginThanksController::OnCreated() {
    // Without a canvas just the camera setup is left out; CollectPressed doesn't need one.
    if (!CameraCanvas) return;
    CameraCanvas->Viewer = CameraManager->GetUICamera();
    CameraCanvas->PlaneDistance = 10;
}
void SocialLoginThanksController::CollectPressed() {
    // The exchange returns the old value: the first press gets false and closes the menu, a second
    // gets true and does nothing. The flag isn't set back, so this component closes its menu once.
    if (!std::exchange(_isCollected, true)) Object().Find<MenuBase>()->Close();
}
