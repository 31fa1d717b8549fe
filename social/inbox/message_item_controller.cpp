/*
 * Draws one row of the message list for its letter, and answers the letter when a button is
 * pressed. OptionOf turns gift, category and lock into one display option, and LoadDetails picks
 * panels, icon and text by it. Accepting and declining draw the row as finished at once and then
 * pass the answer on; the letter's AcceptCompletedEvent draws it again from what the letter really
 * says. A clan invitation also fetches its clan, and joining may first have to leave the present
 * one.
 */
#include "social/inbox/message_item_controller.h"
#include "app/config/animals/player_icon_config.h"
#include "app/player/mail.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/redeemable_item.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/ui_rect.h"
#include "services/device_manager.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "services/social/clan_service.h"
#include "services/social/mail_service.h"
#include "services/social/social_service.h"
#include "services/sound_manager.h"
#include "social/friends/clan_info.h"
#include "social/friends/other_players.h"
#include "social/social_panel_controller.h"
#include "ui/long_list.h"
#include "ui/menu_manager.h"
#include "ui/profile_picture.h"
#include "ui/text_fixer.h"

static const Register<MessageItemController> registered("MessageItemController");

void MessageItemController::Describe(Fields& fields) {
    ENGINE_FIELDS(DescriptionLabel, PlayerIcon, DismissedPanel, ClanInvitePanel, SendPanel, SendIcon, ReceivePanel,
                  ReceiveIcon, ReceiveCountLabel, ClaimPanel, LockedPanel, LockedText);
    fields("AcceptButtonPressed", &MessageItemController::AcceptButtonPressed);
    fields("SendButtonPressed", &MessageItemController::SendButtonPressed);
    fields("DeclineButtonPressed", &MessageItemController::DeclineButtonPressed);
    fields("JoinButtonPressed", &MessageItemController::JoinButtonPressed);
}

void MessageItemController::Init(std::shared_ptr<Mail> mail) {
    _mail = std::move(mail);
    // The letter is shared with the mail service and the panel and can outlive this row, so
    // OnDestroyed has to take the handler off again.
    _mail->AcceptCompletedEvent.Register(this, &MessageItemController::onAcceptCompleted);
    // Drawn at once, without waiting for the clan. Until the answer comes, an invitation shows the
    // text of the letter itself.
    LoadDetails();
    if (_mail->ClanId.empty()) return;
    // The server is asked only once, however often the row is scrolled past.
    LongList::Hold(Object());
    ServiceManager::ClanService().Fetch(_mail->ClanId, CGUtil::SafeAction(this, [this](const ClanSearchResult& found) {
                                            // An empty answer leaves _newClan null. The row then
                                            // keeps the letter's own text, and JoinButtonPressed
                                            // stops before it asks the server for anything.
                                            _newClan = found.clans.empty() ? nullptr : found.clans.front();
                                            LoadDetails();
                                        }));
}
void MessageItemController::OnDestroyed() {
    if (_mail) _mail->AcceptCompletedEvent.UnRegister(this, &MessageItemController::onAcceptCompleted);
}

// ---------------------------------------------------------------------- What it shows

MailDisplayOption MessageItemController::OptionOf(const Mail& mail) {
    // This test comes before the categories: a letter without a gift is only read, whatever its
    // category says. A clan invitation is the exception, as it can be answered without one.
    if (!mail.HasGift() && mail.Category != MailCategory::ClanInvite) return MailDisplayOption::Read;
    switch (mail.Category) {
    case MailCategory::ClanInvite: return MailDisplayOption::Join;
    case MailCategory::ChainedRequest:
    case MailCategory::ChainedSuggestion: return MailDisplayOption::Send;
    case MailCategory::Gift:
    case MailCategory::ChainedGift:
    case MailCategory::DailyQuestUnclaimed:
    // The lock matters only for what the player takes. A wish for a gift that is locked here still
    // shows as Send.
    case MailCategory::RankUpReward: return mail.IsLocked() ? MailDisplayOption::Locked : MailDisplayOption::Accept;
    default: break;
    }
    Log::Error("MessageItemController", "Mail category " + std::string(engine::NameOf(mail.Category)) + " not mapped.");
    return MailDisplayOption::Accept;
}

std::string MessageItemController::Sentence() const {
    auto sender = _mail->Sender();
    std::string name = sender ? sender->Name : "";
    auto aboutGift = [&](std::string_view term) {
        return Localizer::Key(term, {name, _mail->Gift->AmountInWords(), _mail->Gift->NameInWords()});
    };
    // The gift sentences follow the Gift pointer, so letters without a gift must leave here. Only
    // a clan invitation gets past this line without one, and its case does not touch the gift.
    if (GetButtonOption() == MailDisplayOption::Read) return _mail->Message.empty() ? name : _mail->Message;
    switch (_mail->Category) {
    case MailCategory::Gift:
        if (ServiceManager::QuboClient().IsAdmin(_mail->FromId)) return Localizer::Key("admin_gift");
        [[fallthrough]];
    case MailCategory::ChainedGift: return aboutGift("inbox_send_gift_message");
    case MailCategory::ChainedRequest: return aboutGift("inbox_request_gift_message");
    case MailCategory::ClanInvite:
        return _newClan ? Localizer::Key("inbox_clan_invite", {name, _newClan->ClanName}) : _mail->Message;
    case MailCategory::DailyQuestUnclaimed: return Localizer::Key("dailies_inbox");
    case MailCategory::RankUpReward: return Localizer::Key("rank_up_reward_mail");
    default: break;
    }
    Log::Debug(this,
               "Mail category {0} is not re-localized. This should only occur for suggestions and other local "
               "messages.",
               engine::NameOf(_mail->Category));
    return _mail->Message;
}

void MessageItemController::ShowSender() {
    auto sender = _mail->Sender();
    if (!sender || !PlayerIcon) return;
    auto& social = ServiceManager::SocialService();
    auto* own = social.MyProfile();
    // The player can be known by two ids, that of the social profile and that of the game's
    // client. MailService gives the client id to letters that the game itself has put there, so
    // both are compared.
    bool isPlayer = (own && own->Id == sender->Id) || sender->Id == ServiceManager::QuboClient().ClientId();
    if (!isPlayer) return OtherPlayers::ShowPortrait(PlayerIcon, *sender);
    auto* icon = InventoryManager::GetCurrentPlayerIcon();
    auto image = PlayerIcon->Object().Find<engine::Image>();
    if (icon && image) image->SetPicture(icon->Icon);
}

// Takes the truth from the letter. After a failed answer IsRedeemed is still false, and the
// buttons come back. _declined is remembered because the letter has no word for it here: without
// it, the redraw after a decline would show the text of a completed letter.
void MessageItemController::LoadDetails() { LoadDetails(_mail && _mail->IsRedeemed, _declined); }

// Draws from the two flags instead of the letter, so that a press can show its result before the
// letter has it. It may run many times on one row and in both directions, so whatever an earlier
// draw has turned on must be turned off again here.
void MessageItemController::LoadDetails(bool redeemed, bool declined) {
    constexpr float margin = 16, besideTheMark = 156;
    if (!_mail || !SendPanel || !ReceivePanel || !DescriptionLabel) return;
    ReceivePanel->SetActive(false);
    SendPanel->SetActive(false);
    CGUtil::SetActive(DismissedPanel, false);
    ShowSender();
    auto option = GetButtonOption();
    bool isLocked = option == MailDisplayOption::Locked, isGift = isLocked || option == MailDisplayOption::Accept;
    if (_mail->Gift && option == MailDisplayOption::Send && SendIcon)
        SendIcon->SetPicture(_mail->Gift->GetRewardSprite());
    if (_mail->Gift && isGift) {
        if (ReceiveIcon) ReceiveIcon->SetPicture(_mail->Gift->GetRewardSprite());
        CGUtil::SetText(ReceiveCountLabel, _mail->Gift->AmountToString());
    }
    auto place = DescriptionLabel->Object().Find<engine::UIRect>();
    // The right offset is negative inside the parent: a width of 156 is set as -156, which ends
    // the text 156 before the edge.
    auto leaveAtTheEnd = [&](float width) {
        if (place) place->SetOffsetMax({-width, place->OffsetMax().y});
    };
    // The answer may take back that it was sent.
    if (place && !_besideButtons) _besideButtons = -place->OffsetMax().x;
    // The template's own room is read on the first draw only. If its offset is -90, 90 is kept and
    // set again here on each later draw; reading it later would find the 156 or 16 that an earlier
    // draw has left.
    leaveAtTheEnd(_besideButtons.value_or(margin));
    // A finished row ends here. The send and receive panels were turned off above, so only the
    // clan panel still has to go.
    if (redeemed) {
        leaveAtTheEnd(besideTheMark);
        CGUtil::SetActive(DismissedPanel, true);
        CGUtil::SetActive(ClanInvitePanel, false);
        return FixedText(DescriptionLabel, declined ? Mail::DeclinedMessage() : _mail->CompletedMessage());
    }
    // Where nothing is to be pressed, the text has the whole row.
    if (option == MailDisplayOption::Read) leaveAtTheEnd(margin);
    FixedText(DescriptionLabel, Sentence());
    // A locked gift uses the receive panel too. ClaimPanel and LockedPanel then take turns in
    // showing whether it can be taken.
    ReceivePanel->SetActive(isGift);
    CGUtil::SetActive(ClaimPanel, !isLocked);
    CGUtil::SetActive(LockedPanel, isLocked);
    // The gift is asked for its level only when the letter is locked, since only then is it
    // certain that there is a gift. At level 0 the text is left as it was.
    if (int level = isLocked ? _mail->Gift->UnlockLevel() : 0; level > 0)
        FixedText(LockedText, Localizer::Key("level_title_v0", {std::to_string(level)}));
    SendPanel->SetActive(option == MailDisplayOption::Send);
    CGUtil::SetActive(ClanInvitePanel, option == MailDisplayOption::Join);
}

// ---------------------------------------------------------------------- Buttons

// It shows at once that it worked. The answer may put that right.
void MessageItemController::Accept() {
    LongList::Hold(Object());
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    LoadDetails(true, false);
    // Comes after the drawing, because the answer may arrive within this call. Its redraw must be
    // the last one, or a failure would stay hidden behind the finished look.
    _mail->Accept();
}
void MessageItemController::AcceptButtonPressed() { Accept(); }
void MessageItemController::SendButtonPressed() { Accept(); }

void MessageItemController::DeclineButtonPressed() {
    LongList::Hold(Object());
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    // Must be set before the service is called: MailService fires the letter's event within
    // DeclineRequest, and that redraw reads this flag.
    _declined = true;
    LoadDetails(true, true);
    // To accept a wish or a suggestion would be to send the gift.
    ServiceManager::Mail().DeclineRequest(_mail->MailId);
}

// ---------------------------------------------------------------------- Clans

static void WarnOfFailure() {
    MenuManager->ShowWarning(Localizer::Key("popup_error_title"), Localizer::Key("inbox_clan_switch_failure"));
}

// The letter is accepted even if the row has gone meanwhile, for the player is in the clan by now.
// Only the drawing and the switch to the clan page need the row.
static void HasJoined(const Ref<MessageItemController>& row, const Mail& mail) {
    if (row) row->LoadDetails(true, false);
    mail.Accept();
    auto panel = row ? row->Object().FindAbove<SocialPanelController>() : nullptr;
    if (panel) panel->ClanPressed();
}

// The news that the old clan is left may come before the answer or after it.
static engine::Routine JoinOnceFree(std::string old, std::function<void()> join) {
    // The reference stays good across the wait, because old is a parameter by value and lives in
    // the routine's own frame. Being free means only that the present clan is no longer the old
    // one.
    auto isFree = [&old] {
        auto present = ServiceManager::ClanService().MyClan();
        return !present || present->UniqueID != old;
    };
    co_await engine::Until(isFree);
    join();
}

// The row may go at any time. Whoever has left a clan by then still gets into the new one.
void MessageItemController::JoinButtonPressed() {
    if (!_mail) return;
    SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
    // Before the clan is known there is nothing to join, and while a request runs a further press
    // is dropped.
    if (!_newClan || _isJoining) return;
    if (!DeviceManager::IsDeviceConnectedToNetwork()) return ClanInfo::ShowError();
    LongList::Hold(Object());
    // Holds the letter and the clan themselves, but the row only as a Ref that is tested at each
    // use. The join can therefore finish after the row has been destroyed.
    auto join = [row = Ref(this), mail = _mail, clan = _newClan] {
        if (row) row->_isJoining = true;
        ServiceManager::ClanService().Join(*clan, [row, mail](const ClanPlayerResult& result) {
            if (row) row->_isJoining = false;
            result.error ? WarnOfFailure() : HasJoined(row, *mail);
        });
    };
    auto present = ServiceManager::ClanService().MyClan();
    if (!present) return join();
    // The player is already in the inviting clan, so the letter is finished without asking the
    // server.
    if (present->UniqueID == _newClan->UniqueID) return HasJoined(this, *_mail);
    auto leaveAndJoin = [row = Ref(this), old = present->UniqueID, join] {
        if (row) row->_isJoining = true;
        ServiceManager::ClanService().Leave([row, old, join](const ClanPlayerResult& result) {
            // After a successful leave this stays true through the wait for the news, so no second
            // press can slip in between. The answer to the join clears it; a failed leave clears
            // it here.
            if (row) row->_isJoining = !result.error;
            if (result.error) return WarnOfFailure();
            // Started for nobody in particular, so that the wait does not end with the row.
            // Otherwise the player could be left without any clan.
            engine::Start(engine::Nobody, JoinOnceFree, old, join);
        });
    };
    MenuManager->ShowWarning(
        Localizer::Key("warning"),
        Localizer::Key("inbox_clan_switch_warning", {WithoutTags(_newClan->ClanName), WithoutTags(present->ClanName)}),
        MenuStack::Buttons::ConfirmCancel, leaveAndJoin, &WarnOfFailure);
}
