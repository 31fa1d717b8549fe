#pragma once
#include "core/events/event.h"
#include <memory>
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

    // Tells that there is other mail than before.
    virtual OzmEvent<>* MailUpdatedEvent() { return nullptr; }
};
