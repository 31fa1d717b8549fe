#pragma once
#include "app/player/social_friend.h"
#include "core/events/event.h"
#include "services/response_code.h"
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct Mail;

// The player's mail: gifts, messages and rewards that wait to be taken.
class IMailService {
public:
    virtual ~IMailService() = default;

    // Asks the server for what is new.
    virtual void UpdateMail() {}

    // The newest first.
    virtual std::vector<std::shared_ptr<Mail>> Mailbox() const { return {}; }

    // How many wait, for a badge.
    virtual int Count() const { return 0; }

    // Takes what comes with these mails. Each tells how that went in its AcceptCompletedEvent.
    virtual void AcceptMail(const std::vector<std::string>& /*mailIds*/) {}

    // A wish that the player doesn't grant. It goes, and nothing is sent.
    virtual void DeclineRequest(const std::string& /*mailId*/) {}

    virtual std::optional<SocialFriend> GetSenderFromMail(const Mail& /*mail*/) const { return {}; }

    // Asks friends of the social network into the game.
    virtual void InviteFriends(const std::vector<SocialFriend>& /*friends*/,
                               const std::function<void(ResponseCode)>& callback) {
        callback(ResponseCode::Failed);
    }

    // Tells that there is other mail than before.
    virtual OzmEvent<>* MailUpdatedEvent() { return nullptr; }
};
