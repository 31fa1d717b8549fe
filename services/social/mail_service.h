#pragma once
#include "app/player/social_friend.h"
#include "core/events/event.h"
#include "services/response_code.h"
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class RedeemableItem;
struct Mail;

// The player's mail: gifts, messages and rewards that wait to be taken.
class IMailService {
public:
    using Answer = std::function<void(ResponseCode)>;

    virtual ~IMailService() = default;

    // Asks the server for what is new. The callback tells how the social network has answered; without one it never comes.
    virtual void UpdateMail(const Answer& /*callback*/ = {}) {}

    // By category, and within one in the order in which it came.
    virtual std::vector<std::shared_ptr<Mail>> Mailbox() const { return {}; }

    // How many wait, for a badge.
    virtual int Count() const { return 0; }

    // Takes what comes with these mails, and grants those that are a wish. Each tells how that went in its
    // AcceptCompletedEvent.
    virtual void AcceptMail(const std::vector<std::string>& /*mailIds*/) {}

    // A wish that the player doesn't grant. It goes, and nothing is sent.
    virtual void DeclineRequest(const std::string& /*mailId*/) {}

    virtual std::optional<SocialFriend> GetSenderFromMail(const Mail& /*mail*/) const { return {}; }

    // To friends of the social network: a gift, a wish for one, and a word about the game.
    virtual void SendGift(const std::vector<SocialFriend>& /*friends*/, const std::shared_ptr<RedeemableItem>& /*gift*/,
                          const Answer& callback) {
        callback(ResponseCode::Failed);
    }
    virtual void RequestGift(const std::vector<SocialFriend>& /*friends*/,
                             const std::shared_ptr<RedeemableItem>& /*gift*/, const Answer& callback) {
        callback(ResponseCode::Failed);
    }
    virtual void InviteFriends(const std::vector<SocialFriend>& /*friends*/, const Answer& callback) {
        callback(ResponseCode::Failed);
    }

    // Tells that there is other mail than before.
    virtual OzmEvent<>* MailUpdatedEvent() { return nullptr; }
};
