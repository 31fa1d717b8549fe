// Entries of the chat that ask for something, or boast.
#include "app/store/redeemable_item.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/render/text/label.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/layout.h"
#include "services/service_manager.h"
#include "services/social/chat_service.h"
#include "services/social/clan_gifting_service.h"
#include "services/social/clan_service.h"
#include "social/chat/clan_chat_controller.h"
#include "social/friends/clan_info.h"
#include "social/friends/name_field_detection.h"
#include "social/friends/other_players.h"
#include "ui/long_list.h"

static const Register<ClanGiftRequestView> giftRequest("ClanGiftRequestView");
static const Register<ClanJoinRequestView> joinRequest("ClanJoinRequestView");
static const Register<ClanScoreBoastView> scoreBoast("ClanScoreBoastView");

// Whoever has closed the chat meanwhile, and may be in a level, wouldn't know what it is about. The entry itself may just
// be out of sight.
static void TellFailure(const SceneObject& entry) {
    if (entry.Parent()->ActiveInTree()) ClanInfo::ShowError();
}

// ---------------------------------------------------------------------- Gifts

void ClanGiftRequestView::Describe(Fields& fields) {
    ClanChatMessageView::Describe(fields);
    ENGINE_FIELDS(RequestIcon, DonateButton, Words, RequestedColor, FulfilledColor);
    fields("DonateItemPressed", &ClanGiftRequestView::DonateItemPressed);
}
void ClanGiftRequestView::OnEnabled() {
    ClanChatMessageView::OnEnabled();
    ServiceManager::ClanGiftingService().OnGiftUpdateEvent.Register(this, &ClanGiftRequestView::ShowWhatIsLeft);
    // No event reaches the entry while it is disabled, so what can still be given is read anew
    // here.
    ShowWhatIsLeft();
}
void ClanGiftRequestView::OnDisabled() {
    ClanChatMessageView::OnDisabled();
    ServiceManager::ClanGiftingService().OnGiftUpdateEvent.UnRegister(this, &ClanGiftRequestView::ShowWhatIsLeft);
}

void ClanGiftRequestView::InitWithModel(const ClanChatMessageModel& model, Ref<ClanChatController> controller) {
    bool isOwn = OtherPlayers::IsLocal(model.SenderPlayerID);
    if (!isOwn && BackerImage) BackerImage->SetTint(RequestedColor);
    ShowButton(!isOwn);
    InitFromChatModel(model, std::move(controller));
    // Both calls read MyChatModel, so they stand after the one that hands over the model.
    ShowRequestIcon();
    ShowWhatIsLeft();
}

void ClanGiftRequestView::ShowRequestIcon() {
    if (!RequestIcon) return;
    auto gift = MyChatModel ? MyChatModel->Gift : nullptr;
    if (gift) RequestIcon->SetPicture(gift->GetRewardSprite());
    RequestIcon->SetEnabled(gift != nullptr);
}

// Gives the button's room to the words when it is gone. If the button reaches from -120 to -10 in
// x, the words end at -120 beside it and at -10 without it. The offsets are taken over as they
// are, so both rects must be anchored alike on the right.
void ClanGiftRequestView::ShowButton(bool isShown) {
    CGUtil::SetActive(DonateButton, isShown);
    auto button = DonateButton ? DonateButton->Object().Find<engine::UIRect>() : nullptr;
    if (!button || !Words) return;
    float end = isShown ? button->OffsetMin().x : button->OffsetMax().x;
    Words->SetOffsetMax({end, Words->OffsetMax().y});
}

// Each player can give so many of a kind a day.
void ClanGiftRequestView::ShowWhatIsLeft() {
    if (!DonateButton || !MyChatModel || !MyChatModel->Gift) return;
    // The data is an id and a count: ROCKET:1 gives ROCKET, and without a colon find returns npos,
    // so the whole text is the id. The day's limit is kept by id, whatever the count. At zero the
    // button stays in sight but can't be pressed.
    auto id = MyChatModel->Data.substr(0, MyChatModel->Data.find(':'));
    DonateButton->SetInteractable(ServiceManager::ClanGiftingService().RemainingGifts(id) > 0);
}

void ClanGiftRequestView::DonateItemPressed() {
    if (!MyChatModel) return;
    // A second press would give another one.
    CGUtil::SetActive(DonateButton, false);
    LongList::Hold(Object());
    auto answer = CGUtil::SafeAction(this, [this](bool isSent) {
        // Somebody else's gift may have come in while this one was on its way. Then _isGiven is
        // set, the button stays away and no error is told, since the wish is fulfilled.
        bool isOpen = !isSent && !_isGiven;
        CGUtil::SetActive(DonateButton, isOpen);
        if (isOpen) TellFailure(Object());
    });
    // This may answer before it returns, as it does without a network, so the button is hidden
    // before the call. Hidden after it, the button that the failure has just brought back would be
    // gone again.
    ServiceManager::ClanGiftingService().FulfillRequest(MyChatModel->RequestID, MyChatModel->Data, answer);
}

// The new text replaces the wish in the model, and does so before GiftGiven, which refreshes the
// labels.
void ClanGiftRequestView::Donated(const std::string& playerId, const std::string& playerName) {
    if (MyChatModel)
        MyChatModel->Message = OtherPlayers::IsLocal(playerId) ? Localizer::Key("clan_chat_given_by_you")
                                                               : Localizer::Key("clan_chat_given", {playerName});
    GiftGiven();
}

void ClanGiftRequestView::GiftGiven() {
    _isGiven = true;
    ShowButton(false);
    UpdateMessageLabels();
    if (!BackerImage) return;
    BackerImage->SetTint(FulfilledColor);
    BackerImage->FillCenter = false;
}

// ---------------------------------------------------------------------- Who wants to join

void ClanJoinRequestView::Describe(Fields& fields) {
    ClanChatMessageView::Describe(fields);
    ENGINE_FIELDS(ButtonObjects);
    fields("HeightWithButtons", _heightWithButtons);
    fields("HeightWithout", _heightWithout);
    fields("InfoButtonPressed", &ClanJoinRequestView::InfoButtonPressed);
    fields("AcceptButtonPressed", &ClanJoinRequestView::AcceptButtonPressed);
    fields("DeclineButtonPressed", &ClanJoinRequestView::DeclineButtonPressed);
}

void ClanJoinRequestView::InitWithModel(const std::string& playerId, const std::string& inviterId,
                                        std::int64_t timestamp, Ref<ClanChatController> controller) {
    PlayerId = playerId;
    // An empty inviter means that the player has asked to join; otherwise a member has proposed
    // him. The accept and decline buttons choose their service call by this.
    _proposed = !inviterId.empty();
    NameFieldDetection::Show(MessageLabel, _proposed
                                               ? Localizer::Key("clan_chat_proposed", {OtherPlayers::NameOf(inviterId)})
                                               : Localizer::Key("clan_chat_wants_to_join"));
    NameFieldDetection::Show(NameLabel, OtherPlayers::NameOf(playerId));
    OtherPlayers::ShowPortrait(ProfilePic, playerId);
    Appear(timestamp, std::move(controller));
    auto member = ServiceManager::ClanService().MyClanPlayer();
    // There are no buttons without the right to manage players, nor while the player's own
    // membership isn't known. The height follows the same choice.
    bool decides = member && member->CanManagePlayers();
    CGUtil::SetActive(ButtonObjects, decides);
    SetHeight(decides ? _heightWithButtons : _heightWithout);
}

void ClanJoinRequestView::InfoButtonPressed() {
    if (auto info = ClanInfo::instance()) info->ShowPlayerInfo(PlayerId);
}

// Until the server answers, its buttons are off.
void ClanJoinRequestView::SetWaiting(bool waits) {
    if (!ButtonObjects) return;
    // Takes each button below ButtonObjects, not just the one pressed, so no second choice can be
    // made while the first is under way.
    for (auto& button : ButtonObjects->FindAllBelow<engine::Button>()) button->SetInteractable(!waits);
}

void ClanJoinRequestView::AcceptButtonPressed() {
    LongList::Hold(Object());
    SetWaiting(true);
    auto& clans = ServiceManager::ClanService();
    auto answer = CGUtil::SafeAction(this, [this](const ClanPlayerResult& result) { AcceptCallback(result); });
    // Somebody who was proposed hasn't asked for anything himself, so he is invited; one who has
    // asked is accepted. Both answers end in AcceptCallback.
    if (_proposed)
        clans.InvitePlayer(PlayerId, answer);
    else
        clans.AcceptPlayer(PlayerId, answer);
}
// A proposal is taken back through the chat service, with no answer to wait for, so the buttons
// stay on. A request goes to the clan service and keeps them off until DeclineCallback.
void ClanJoinRequestView::DeclineButtonPressed() {
    LongList::Hold(Object());
    // The line that this writes comes back, and changes the entry.
    if (_proposed) return ServiceManager::ChatService().Uninvite(PlayerId);
    SetWaiting(true);
    ServiceManager::ClanService().DeclinePlayer(
        PlayerId, CGUtil::SafeAction(this, [this](const ClanPlayerResult& result) { DeclineCallback(result); }));
}
void ClanJoinRequestView::AcceptCallback(const ClanPlayerResult& result) { result.error ? Failed() : Accepted(); }
void ClanJoinRequestView::DeclineCallback(const ClanPlayerResult& result) { result.error ? Failed() : Declined(); }

// Who answers after somebody else fails.
void ClanJoinRequestView::Failed() {
    // Comes before the question below, so the buttons are freed whether or not an error is told.
    // If the entry was settled meanwhile, RemoveButtons has turned ButtonObjects off, and the
    // failure goes untold.
    SetWaiting(false);
    if (ButtonObjects && ButtonObjects->Active()) TellFailure(Object());
}
void ClanJoinRequestView::Accepted() { Answer("clan_chat_accepted"); }
void ClanJoinRequestView::Declined() { Answer("clan_chat_declined"); }
void ClanJoinRequestView::Answer(const char* term) {
    RemoveButtons();
    NameFieldDetection::Show(MessageLabel, Localizer::Key(term));
}
void ClanJoinRequestView::RemoveButtons() {
    CGUtil::SetActive(ButtonObjects, false);
    SetHeight(_heightWithout);
}

// ---------------------------------------------------------------------- Scores

void ClanScoreBoastView::Describe(Fields& fields) {
    ClanChatMessageView::Describe(fields);
    ENGINE_FIELDS(BoastLabel);
}
void ClanScoreBoastView::InitWithModel(const ClanChatMessageModel& model, Ref<ClanChatController> controller) {
    Appear(model.TimestampUTC, std::move(controller));
    NameFieldDetection::Show(BoastLabel, model.Message);
    OtherPlayers::ShowPortrait(ProfilePic, model.SenderPlayerID);
    // Read only after the label has its text, since the layout's height depends on it. Without a
    // layout the entry keeps its height.
    if (MessageLayout) SetHeight(MessageLayout->Height);
}
