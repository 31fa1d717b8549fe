#pragma once
#include "app/player/mail.h"
#include "core/engine.h"
#include "services/social/mail_service.h"
#include <set>

enum class RequestLogType : int;
struct SocialPostResponse;
struct SocialRequest;

// The player's mail. It lies on this device from the moment it was fetched, and the server then deletes its own. What the
// player takes is given in the frame in which its letter goes, so a kill neither loses nor doubles a gift.
class MailService : public Component, public IMailService {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    void UpdateMail(const Answer& callback) override;
    std::vector<std::shared_ptr<Mail>> Mailbox() const override;
    int Count() const override;
    void AcceptMail(const std::vector<std::string>& mailIds) override;
    void DeclineRequest(const std::string& mailId) override;
    std::optional<SocialFriend> GetSenderFromMail(const Mail& mail) const override;
    void SendGift(const std::vector<SocialFriend>& friends, const std::shared_ptr<RedeemableItem>& gift,
                  const Answer& callback) override;
    void RequestGift(const std::vector<SocialFriend>& friends, const std::shared_ptr<RedeemableItem>& gift,
                     const Answer& callback) override;
    void InviteFriends(const std::vector<SocialFriend>& friends, const Answer& callback) override;
    OzmEvent<>* MailUpdatedEvent() override { return &_updated; }

private:
    using Letter = std::shared_ptr<Mail>;

    // Reads it anew before others hear of a change.
    void refreshMail();
    static std::vector<Letter> Read();
    void AskForNames();

    // What the server and the social network have answered.
    void TakeInbox(std::vector<Mail>& mails);
    void TakeRequests(ResponseCode code, const std::vector<SocialRequest>& requests, const Answer& callback);

    // Only one letter of a kind from each sender waits at a time, but for those of the makers.
    bool IsDuplicate(const Mail& mail) const;
    void Store(const Mail& mail);
    void DeleteOnServer();
    void DeleteRequests(const std::vector<SocialRequest>& requests);

    static void RedeemGiftIfAny(Mail& mail);
    void Grant(const std::vector<Letter>& wishes);
    static void Remove(Mail& mail);

    void LogRequests(const std::vector<SocialFriend>& friends, RequestLogType type);

    OzmEvent<> _updated;

    // Rows hold these, so each stays the same until it goes.
    mutable std::vector<Letter> _mail;

    // Wishes whose gifts are on their way.
    std::set<std::string> _granting;

    // Of the social network: taken, but perhaps not yet deleted there.
    std::set<std::string> _requestsPendingDelete;
};
