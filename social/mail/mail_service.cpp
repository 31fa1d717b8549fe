/*
 * Collects letters from the game server and requests from the social network, stores them on the
 * device, and lets the player take, grant, decline or send gifts. What comes in passes Check and
 * Store, is committed, and only then is deleted where it came from. _mail mirrors the stored
 * letters and is read anew by refreshMail whenever _updated fires; answers are looked up in it by
 * letter id. A gift is paid out on the device at once, while a wish goes through Grant and keeps
 * its letter until the sending has worked.
 */
#include "social/mail/mail_service.h"
#include "app/config/game_config.h"
#include "app/player/device/device_mail.h"
#include "app/player/device/device_requests.h"
#include "app/player/player_change.h"
#include "app/player/player_flags.h"
#include "app/player/player_names.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/audit_logger.h"
#include "app/store/player_rewards.h"
#include "app/store/reward_kinds.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/time.h"
#include "engine/render/text/one_row.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/analytics.h"
#include "services/device_manager.h"
#include "services/qubo_client.h"
#include "services/server_ops.h"
#include "services/service_factory.h"
#include "services/social/player_display_data_tracker.h"
#include "services/social/social_login.h"
#include "services/social/social_service.h"
#include "world/story_items.h"
#include <map>

static const Register<MailService> registered("MailService");
static const DefaultService<IMailService, MailService> usual("MailService");

// In the player's state: the ids of letters that were taken from the server, which may still have them. They are written
// together with the letters, and none of them is taken again.
static constexpr auto TAKEN_MAIL = "mailTaken";

void MailService::OnCreated() {
    _updated.Register(this, &MailService::refreshMail);
    // Must come before AskForNames, which takes the senders' ids from _mail.
    refreshMail();
    AskForNames();
}
void MailService::OnDestroyed() { _updated.UnRegister(this, &MailService::refreshMail); }

void MailService::AskForNames() {
    auto& players = ServiceManager::PlayerDisplayDataTracker();
    for (auto& mail : _mail) players.RegisterId(mail->FromId);
    // The event is fired when the names are there, because they decide which letters have a sender
    // to show and, without a social network, which ones count. The service may be gone by then,
    // hence the Ref.
    players.Fetch([self = Ref(this)] {
        if (self) self->_updated.Invoke();
    });
}

// ---------------------------------------------------------------------- The mailbox

std::vector<MailService::Letter> MailService::Read() {
    std::vector<Letter> all;
    for (auto& stored : DeviceState::GetAllMail()) all.push_back(std::make_shared<Mail>(Mail::FromObject(stored)));
    return all;
}

// Compares the written form, so a difference in whatever is written makes it another letter.
static bool IsSame(const Mail& a, const Mail& b) {
    using gs::data::JSON;
    return JSON::Stringify(a.ToObject(true)) == JSON::Stringify(b.ToObject(true));
}
void MailService::refreshMail() {
    // An old object is kept only if its id and content are unchanged and it is not redeemed. In
    // all other cases the newly read one takes its place, and the old one lives on only with those
    // who still hold it.
    auto before = std::exchange(_mail, Read());
    // Whoever waits for the answer to a letter holds this very one.
    for (auto& mail : _mail)
        for (auto& known : before)
            if (known->MailId == mail->MailId && !known->IsRedeemed && IsSame(*known, *mail)) mail = known;
}

// Whoever asks before the game services have started asks again.
std::vector<MailService::Letter> MailService::Mailbox() const {
    if (_mail.empty()) _mail = Read();
    // A copy of the list, so hiding and sorting leave _mail as it is. The letters themselves are
    // shared with the caller.
    auto shown = _mail;
    if (!ServiceManager::SocialService().IsSocialConnected())
        std::erase_if(shown, [](auto& mail) { return mail->IsSocialOnly; });
    // The order is that of the enum's values. Being stable, the sort keeps letters of one category
    // in their stored order.
    std::ranges::stable_sort(shown, {}, [](auto& mail) { return mail->Category; });
    return shown;
}

int MailService::Count() const {
    if (ServiceManager::SocialService().IsSocialConnected()) return DeviceState::GetMailCount();
    // Without the network only letters that can be shown are counted: Mailbox has left out the
    // social ones, and those without a known sender get no row.
    return int(std::ranges::count_if(Mailbox(), [](auto& mail) { return !mail->IsRedeemed && mail->Sender(); }));
}

std::optional<SocialFriend> MailService::GetSenderFromMail(const Mail& mail) const {
    auto& client = ServiceManager::QuboClient();
    // The order decides: the makers first, then the player, then friends of the social network,
    // and last whoever the tracker has a name for.
    if (client.IsAdmin(mail.FromId)) return client.Admin();
    // What the game itself has put there comes from the player, who may have no id yet.
    if (mail.FromId.empty() || mail.FromId == client.ClientId()) {
        SocialFriend player;
        player.Id = client.ClientId();
        player.Name = PlayerState::GetPlayerName();
        player.IsInApp = true;
        return player;
    }
    for (auto& contact : ServiceManager::SocialService().AppFriends())
        if (contact.MySocialFriend->Id == mail.FromId) return contact.MySocialFriend;
    auto& players = ServiceManager::PlayerDisplayDataTracker();
    auto name = players.GetDisplayName(mail.FromId);
    // No name means no sender, not an error. The letter waits until a later fetch brings the name.
    if (name.empty()) return {};
    return SocialFriend(mail.FromId, name, "", true, players.GetProfilePictureLoader(mail.FromId));
}

// ---------------------------------------------------------------------- What comes

void MailService::UpdateMail(const Answer& callback) {
    auto& client = ServiceManager::QuboClient();
    if (client.HasServer())
        client.AsyncOp(std::make_shared<RetrieveInboxMessagesOp>(false), this,
                       [this](ResponseCode code, std::vector<Mail> mails) {
                           if (code != ResponseCode::Ok) return;
                           // What only a later version knows, the server keeps until the player has that.
                           std::erase_if(mails, [](auto& mail) { return mail.IsTooNew && mail.IsAdminMail(); });
                           // TakeInbox asks for names itself, so the check below is needed only
                           // when nothing has come.
                           if (!mails.empty()) return TakeInbox(mails);
                           // There was no network when the game began.
                           if (std::ranges::any_of(_mail, [](auto& mail) { return !mail->Sender(); })) AskForNames();
                       });
    if (!ServiceManager::SocialService().IsSocialConnected()) return;
    ServiceManager::SocialLogin().UpdateRequests(
        this, [this, callback](ResponseCode code, const std::vector<SocialRequest>& requests) {
            TakeRequests(code, requests, callback);
        });
}

// Neither the id nor the kind of gift is compared. While one gift from a friend still lies here, a
// second one of the same category counts as a duplicate, even if it holds something else.
bool MailService::IsDuplicate(const Mail& mail) const {
    return std::ranges::any_of(_mail, [&](auto& known) {
        return known->FromId == mail.FromId && known->Category == mail.Category && known->HasGift() == mail.HasGift();
    });
}

void MailService::Store(const Mail& mail) {
    // Letters from the makers skip this check, so several of them can lie here side by side.
    if (!mail.IsAdminMail() && IsDuplicate(mail)) {
        if (auto sender = mail.Sender()) Log::Debug(this, "Found duplicate message from {0}", sender->Name);
        return;
    }
    if (!mail.MailId.empty()) Log::Debug(this, "Device mail added: {0}", mail.MailId);
    DeviceState::AddMail(mail.MailId, mail);
}

// Leaves in a letter what may come with it. Anybody can write one, but only the makers tell the story.
static void Check(Mail& mail, bool isFromMakers) {
    auto* gift = mail.Gift.get();
    // A cast of a null gift gives null, so a letter without one does not count as moving the
    // story.
    bool movesStory = dynamic_cast<const TaskItem*>(gift) || dynamic_cast<const TaskChoiceItem*>(gift);
    // A story item from anyone else is taken out, and the letter goes on without a gift. All other
    // gifts pass through WithinMail, those of the makers too.
    mail.Gift = movesStory && !isFromMakers ? nullptr : PlayerState::WithinMail(mail.Gift);
    // As much as a line of the chat.
    constexpr int longest = 200;
    // The makers' text keeps its full length and its lines.
    if (!isFromMakers) mail.Message = engine::InOneRow(mail.Message, longest);
}

void MailService::TakeInbox(std::vector<Mail>& mails) {
    // Store looks for duplicates in _mail, so that has to be up to date first.
    refreshMail();
    for (auto& mail : mails) {
        auto taken = StateKey(TAKEN_MAIL, mail.MailId);
        // A letter without an id could be neither marked nor deleted. A mark that is already there
        // means the letter was stored earlier but its deletion has not been confirmed. If "m1" is
        // stored and its deletion fails, the next fetch brings "m1" again: it is skipped here, and
        // only the deletion is tried anew.
        if (mail.MailId.empty() || PlayerState::HasValue(taken)) continue;
        Check(mail, mail.IsAdminMail());
        Store(mail);
        // Set even when Store has dropped the letter as a duplicate, so that it goes from the
        // server as well.
        PlayerState::SetValue(taken, true);
    }
    // Only what lies on the disk may go from the server. With a full one the next fetch tries again.
    if (ServiceManager::QuboClient().Commit()) DeleteOnServer();
    refreshMail();
    AskForNames();
}

void MailService::DeleteOnServer() {
    std::vector<std::string> ids;
    // Takes all marks and not just those of this fetch, so ids whose deletion failed before are
    // sent again.
    if (auto taken = PlayerState::GetValue(TAKEN_MAIL).AsDictionary())
        for (auto [id, value] : taken) ids.emplace_back(id);
    ServiceManager::QuboClient().AsyncOp(std::make_shared<DeleteMessagesOp>(ids), this,
                                         [ids](ResponseCode code, EmptyGSResponse) {
                                             if (code != ResponseCode::Ok) return;
                                             // A mark may go only once the server no longer has
                                             // the letter; without it, the next fetch would store
                                             // the letter a second time. Only the ids that were
                                             // sent are cleared, so marks set in the meantime
                                             // stay.
                                             for (auto& id : ids) PlayerState::Remove(StateKey(TAKEN_MAIL, id));
                                         });
}

void MailService::TakeRequests(ResponseCode code, const std::vector<SocialRequest>& requests, const Answer& callback) {
    // The connection is tested again, because it may have ended since UpdateMail asked for the
    // requests.
    if (code != ResponseCode::Ok || !ServiceManager::SocialService().IsSocialConnected()) {
        if (callback) callback(code);
        return;
    }
    std::set<std::string> senders;
    for (auto& request : requests) {
        // The order of the two inserts matters. With r1 and r2 from one sender and r3 from
        // another, r1 and r3 become letters. r2 is noted as pending but stopped by the second
        // test, and is deleted with the others. A request that was pending already stops at the
        // first test and is not stored again.
        if (_requestsPendingDelete.insert(request.RequestId).second && senders.insert(request.SenderId).second) {
            Mail mail;
            mail.MailId = request.RequestId;
            mail.Gift = request.Gift;
            mail.Category = request.Type;
            mail.FromId = request.SenderId;
            mail.Message = request.Message;
            // Mailbox hides these letters while the player is not connected.
            mail.IsSocialOnly = true;
            // No request counts as coming from the makers, so its text is shortened and a story
            // item is taken out.
            Check(mail, false);
            Store(mail);
        }
    }
    // As with the server's letters, nothing is deleted before it is committed here. The whole list
    // is passed on, so a request whose deletion failed earlier gets another try.
    if (!requests.empty() && ServiceManager::QuboClient().Commit()) DeleteRequests(requests);
    if (callback) callback(code);
    _updated.Invoke();
}

// An id leaves the pending set only when its deletion has worked. After a failure it stays there,
// and the same request is not stored again when the next answer still lists it.
void MailService::DeleteRequests(const std::vector<SocialRequest>& requests) {
    for (auto& request : requests)
        ServiceManager::SocialLogin().DeleteRequest(
            request.RequestId, this, [this, id = request.RequestId](ResponseCode deletion) {
                if (deletion == ResponseCode::Ok)
                    _requestsPendingDelete.erase(id);
                else
                    Log::Warning(this, "Request wasn't deleted from Facebook!: " + id);
            });
}

// ---------------------------------------------------------------------- What the player takes

void MailService::RedeemGiftIfAny(Mail& mail) {
    if (mail.IsRedeemed) return;
    // Payment is noted by letter id. If a paid letter is still here or comes back, it is only
    // marked as redeemed and nothing is given twice.
    if (!mail.HasGift() || DeviceState::HasPaid(mail.MailId)) {
        mail.IsRedeemed = true;
        return;
    }
    // IsRedeemed stays false, so AcceptMail leaves the letter in place until the level is reached.
    if (mail.IsLocked()) return;
    // What the player has for good goes with its letter.
    if (!mail.Gift->UnlockLevel() && !mail.Gift->CanRedeem())
        mail.IsRedeemed = true;
    else if (mail.IsAdminMail())
        mail.IsRedeemed = PlayerState::AddAdminMailGift(mail.Gift, mail.FromId, !mail.IsFree);
    else
        mail.IsRedeemed = PlayerState::AddFriendMailGift(mail.Gift, mail.FromId);
    // Noted only if the gift was really settled. When the player's state refuses it, IsRedeemed is
    // false and the letter stays for another try.
    if (mail.IsRedeemed) DeviceState::NotePaid(mail);
}

// The object is marked besides being taken from the store, because rows and the panel still hold
// it and draw it as answered. It also stays in _mail until the next refresh, where the mark keeps
// it from being accepted again.
void MailService::Remove(Mail& mail) {
    mail.IsRedeemed = true;
    DeviceState::RemoveMail(mail.MailId);
}

void MailService::AcceptMail(const std::vector<std::string>& mailIds) {
    // Own lists instead of positions in _mail: the events fired below may lead to a refresh that
    // replaces _mail.
    std::vector<Letter> gifts, wishes;
    for (auto& mail : _mail) {
        // The loop runs over the letters and not over the ids, so an id given twice counts once
        // and an unknown one is passed over.
        if (std::ranges::find(mailIds, mail->MailId) == mailIds.end()) continue;
        (mail->IsWish() ? wishes : gifts).push_back(mail);
    }
    {
        // Whoever hears of a gift finds its letter gone.
        PlayerChange change;
        for (auto& mail : gifts) {
            RedeemGiftIfAny(*mail);
            if (mail->IsRedeemed) Remove(*mail);
        }
    }
    auto& social = ServiceManager::SocialService();
    for (auto& mail : gifts) {
        // Ok goes out for each of these letters, even one that is still locked. A listener has to
        // look at IsRedeemed to learn whether it was taken, as the row does when it redraws.
        mail->AcceptCompletedEvent.Invoke(ResponseCode::Ok);
        // Such a gift asks for one back.
        auto sender = mail->Category == MailCategory::ChainedGift && mail->IsRedeemed && social.IsSocialConnected()
                          ? mail->Sender()
                          : std::nullopt;
        // Nobody waits for this sending, so the callback is empty. A friend to whom a gift went
        // too recently gets none.
        if (sender && !social.IsFriendOnRequestTimeout(*sender, RequestLogType::SendGift))
            SendGift({*sender}, mail->Gift, {});
    }
    // Whoever wishes for the same gets it in one call. Of many at once the servers would refuse some.
    std::map<std::pair<std::string, std::string>, std::vector<Letter>> alike;
    // The id stays in _granting until Grant has its answer, so a second press in the meantime
    // sends nothing. The message is part of the key because Grant sends only the first letter's
    // message for the whole group: two wishes for the same gift with different texts make two
    // calls.
    for (auto& mail : wishes)
        if (!mail->IsRedeemed && _granting.insert(mail->MailId).second)
            alike[{mail->Gift->ToString(), mail->Message}].push_back(mail);
    for (auto& [what, letters] : alike) Grant(letters);
}

// The letters go only when the gifts have.
void MailService::Grant(const std::vector<Letter>& wishes) {
    // Holds its own copy of the letters, since the answer can come after the groups in AcceptMail
    // are gone.
    auto finish = [this, wishes](ResponseCode code) {
        // The whole group is settled before the first event is fired. A listener that counts
        // letters or accepts again then finds none of them half done. After a failure the letters
        // are still there and can be granted again.
        for (auto& wish : wishes) {
            _granting.erase(wish->MailId);
            if (code == ResponseCode::Ok) Remove(*wish);
        }
        for (auto& wish : wishes) wish->AcceptCompletedEvent.Invoke(code);
    };
    // Even this case goes through finish, or the ids would stay in _granting and the wishes could
    // not be answered any more.
    if (!DeviceManager::IsDeviceConnectedToNetwork()) return finish(ResponseCode::NoConnection);
    auto& gift = wishes[0]->Gift;
    std::vector<SocialFriend> friends;
    std::vector<std::string> ids;
    for (auto& wish : wishes) {
        if (auto sender = wish->Sender()) friends.push_back(*sender);
        ids.push_back(wish->FromId);
    }
    // The social network is used only if every sender is known. With three wishes and two known
    // senders, 2 is not 3, and the whole group goes through the game's server, which needs only
    // the ids.
    if (friends.size() == ids.size() && ServiceManager::SocialService().IsSocialConnected())
        return SendGift(friends, gift, [self = Ref(this), finish](ResponseCode code) {
            if (self) finish(code);
        });
    // Sent as a plain Gift, so for the receiver it is something to take and not another wish.
    auto send = std::make_shared<SendMessageToFriendsOp>(
        ids, MailCategory::Gift, wishes[0]->Message, gs::data::Data::Obj("type", gift->Type(), "num", gift->Amount()));
    ServiceManager::QuboClient().AsyncOp(send, this, [finish](ResponseCode code, EmptyGSResponse) { finish(code); });
}

void MailService::DeclineRequest(const std::string& mailId) {
    auto found = std::ranges::find(_mail, mailId, &Mail::MailId);
    // A wish whose gift is already on its way can no longer be declined.
    if (found == _mail.end() || _granting.contains(mailId)) return;
    // Copied out of the list, because a listener of the event below may renew _mail, and the
    // iterator would then point nowhere.
    auto mail = *found;
    Remove(*mail);
    mail->AcceptCompletedEvent.Invoke(ResponseCode::Ok);
}

// ---------------------------------------------------------------------- What goes to friends

static std::vector<std::string> IdsOf(const std::vector<SocialFriend>& friends) {
    std::vector<std::string> ids;
    for (auto& contact : friends) ids.push_back(contact.Id);
    return ids;
}

// An empty callback is allowed; AcceptMail passes one for gifts in return.
static void Tell(const IMailService::Answer& callback, ResponseCode code) {
    if (callback) callback(code);
}

// The player is named as in the social profile, or by the name in the game if there is no profile.
static std::string AboutGift(std::string_view term, const RedeemableItem& gift) {
    auto* profile = ServiceManager::SocialService().MyProfile();
    return Localizer::Key(
        term, {profile ? profile->Name : PlayerState::GetPlayerName(), gift.AmountInWords(), gift.NameInWords()});
}

void MailService::SendGift(const std::vector<SocialFriend>& friends, const std::shared_ptr<RedeemableItem>& gift,
                           const Answer& callback) {
    // A refusal is answered too, and at once. Grant relies on this: without an answer its wishes
    // would stay blocked in _granting.
    if (friends.empty() || !gift || !ServiceManager::SocialService().IsSocialConnected())
        return Tell(callback, ResponseCode::Failed);
    // The answer comes later, so the callback below holds copies of these ids, the friends, the
    // gift and the caller's callback, not references to them.
    auto ids = IdsOf(friends);
    ServiceManager::SocialLogin().SendGift(
        ids, gift->Type(), gift->Amount(), Localizer::Key("fb_send_gift_title", {gift->GetLocalization()}),
        AboutGift("inbox_send_gift_message", *gift), this, [=, this](const SocialPostResponse& response) {
            // Only a sending that worked is logged and starts the friends' waiting time. After a
            // failure the player can try again at once.
            if (response.Status == ResponseCode::Ok) {
                LogRequests(friends, RequestLogType::SendGift);
                ServiceManager::Analytics().SocialSendGift(ids, response.RequestId, gift->Type(), gift->Amount());
                ServiceManager::AuditLogger().AuditGiftSent(gift->Type(), ids);
                PlayerState::SetLastRequestId(response.RequestId);
            }
            Tell(callback, response.Status);
        });
}

void MailService::RequestGift(const std::vector<SocialFriend>& friends, const std::shared_ptr<RedeemableItem>& gift,
                              const Answer& callback) {
    if (friends.empty() || !gift || !ServiceManager::SocialService().IsSocialConnected())
        return Tell(callback, ResponseCode::Failed);
    ServiceManager::SocialLogin().RequestGift(
        IdsOf(friends), gift->Type(), gift->Amount(),
        Localizer::Key("fb_request_gift_title", {gift->GetLocalization()}),
        AboutGift("inbox_request_gift_message", *gift), this, [=, this](const SocialPostResponse& response) {
            if (response.Status == ResponseCode::Ok) {
                LogRequests(friends, RequestLogType::RequestGift);
                // The ids come from the answer here, while LogRequests above notes each friend who
                // was chosen.
                ServiceManager::Analytics().SocialAskGift(response.ToIds, gift->Type(), gift->Amount(),
                                                          response.RequestId);
                PlayerState::SetLastRequestId(response.RequestId);
            }
            Tell(callback, response.Status);
        });
}

void MailService::InviteFriends(const std::vector<SocialFriend>& friends, const Answer& callback) {
    auto& social = ServiceManager::SocialService();
    auto* profile = social.MyProfile();
    // The invitation names the player by the social profile and has no other name to fall back on,
    // so without a profile nothing is sent.
    if (!profile || !social.IsSocialConnected()) return Tell(callback, ResponseCode::Failed);
    ServiceManager::SocialLogin().InviteFriends(
        IdsOf(friends), Localizer::Key("fb_invite_title"), Localizer::Key("inbox_invite_message", {profile->Name}),
        this, [=, this](const SocialPostResponse& response) {
            if (response.Status == ResponseCode::Ok) {
                LogRequests(friends, RequestLogType::Invite);
                ServiceManager::Analytics().SocialInvite(response.ToIds, response.RequestId);
                PlayerState::SetLastRequestId(response.RequestId);
            }
            Tell(callback, response.Status);
        });
}

void MailService::LogRequests(const std::vector<SocialFriend>& friends, RequestLogType type) {
    // Taken once, so all friends of one sending get the same time.
    auto now = CGUtil::GetDateTimeFromSeconds(CGUtil::GetUTCSeconds());
    for (auto& contact : friends) {
        // The earlier time is kept for a friend who is still waiting, so another sending does not
        // make the wait longer.
        if (ServiceManager::SocialService().IsFriendOnRequestTimeout(contact, type))
            Log::Warning(this, "Friend was sent a gift before timer ended.");
        else
            DeviceState::SetSocialRecord(&contact, type, now);
    }
}
