/*
 * Serves the letters stored on the device and settles them when they are accepted or declined.
 * Read turns the stored records into shared Mail objects, which _mail keeps for later lookups.
 * AcceptMail gives out gifts through RedeemGiftIfAny, removes what was redeemed and then tells
 * each letter's listeners.
 */
#include "social/inbox/device_mail_service.h"
#include "app/player/device/device_mail.h"
#include "app/player/player_change.h"
#include "app/player/player_names.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "services/social/player_display_data_tracker.h"

static const DefaultService<IMailService, DeviceMailService> registered;

DeviceMailService::DeviceMailService() { _updated.Register(this, &DeviceMailService::refreshMail); }

std::vector<std::shared_ptr<Mail>> DeviceMailService::Read() {
    std::vector<std::shared_ptr<Mail>> all;
    for (auto& stored : DeviceState::GetAllMail()) all.push_back(std::make_shared<Mail>(Mail::FromObject(stored)));
    // Stable, so that letters of one category keep their stored order.
    std::ranges::stable_sort(all, {}, [](auto& mail) { return mail->Category; });
    return all;
}
// Whoever asks before the game services have started asks again.
std::vector<std::shared_ptr<Mail>> DeviceMailService::Mailbox() const {
    // An empty list is read again on each call. Callers get a copy of the list, but the letters in
    // it are shared.
    if (_mail.empty()) _mail = Read();
    return _mail;
}

int DeviceMailService::Count() const {
    return int(std::ranges::count_if(Mailbox(), [](auto& mail) { return !mail->IsRedeemed && mail->Sender(); }));
}

std::optional<SocialFriend> DeviceMailService::GetSenderFromMail(const Mail& mail) const {
    auto& client = ServiceManager::QuboClient();
    if (client.IsAdmin(mail.FromId)) return client.Admin();
    // What the game itself has put there comes from the player.
    if (mail.FromId.empty() || mail.FromId == client.ClientId())
        return SocialFriend{.Id = client.ClientId(), .Name = PlayerState::GetPlayerName(), .IsInApp = true};
    auto& players = ServiceManager::PlayerDisplayDataTracker();
    auto name = players.GetDisplayName(mail.FromId);
    if (name.empty()) return {};
    return SocialFriend{mail.FromId, name, "", true, players.GetProfilePictureLoader(mail.FromId)};
}

// Whether the letter ends up as redeemed decides if AcceptMail removes it. Chained requests and
// suggestions are settled without paying out, even with a gift. A gift that can't be redeemed uses
// up a letter from the admin but leaves a friend's in place.
void DeviceMailService::RedeemGiftIfAny(Mail& mail) {
    if (mail.IsRedeemed) return;
    bool isWish = mail.Category == MailCategory::ChainedRequest || mail.Category == MailCategory::ChainedSuggestion;
    if (!mail.Gift || isWish) {
        mail.IsRedeemed = true;
        return;
    }
    bool isFromMakers = ServiceManager::QuboClient().IsAdmin(mail.FromId);
    if (!mail.Gift->CanRedeem())
        mail.IsRedeemed = isFromMakers;
    else if (isFromMakers)
        mail.IsRedeemed = PlayerState::AddAdminMailGift(mail.Gift, mail.FromId, !mail.IsFree);
    else
        mail.IsRedeemed = PlayerState::AddFriendMailGift(mail.Gift, mail.FromId);
}

void DeviceMailService::AcceptMail(const std::vector<std::string>& mailIds) {
    std::vector<std::shared_ptr<Mail>> accepted;
    // Ids without a letter are passed over, and a repeated id accepts its letter once, since the
    // loop runs over the letters. The copied pointers keep them alive after their removal.
    for (auto& mail : _mail)
        if (std::ranges::find(mailIds, mail->MailId) != mailIds.end()) accepted.push_back(mail);
    {
        // Whoever hears of a gift finds its letter gone.
        PlayerChange change;
        for (auto& mail : accepted) {
            RedeemGiftIfAny(*mail);
            if (mail->IsRedeemed) DeviceState::RemoveMail(mail->MailId);
        }
    }
    for (auto& mail : accepted) mail->AcceptCompletedEvent.Invoke(ResponseCode::Ok);
}

void DeviceMailService::DeclineRequest(const std::string& mailId) {
    auto found = std::ranges::find(_mail, mailId, &Mail::MailId);
    if (found == _mail.end()) return;
    // A pointer of its own keeps the letter alive for the event, should the removal change _mail.
    auto mail = *found;
    mail->IsRedeemed = true;
    DeviceState::RemoveMail(mailId);
    mail->AcceptCompletedEvent.Invoke(ResponseCode::Ok);
}
