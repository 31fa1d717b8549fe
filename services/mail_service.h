#pragma once
#include "core/events/event.h"

// The player's mail: gifts, messages and rewards that wait to be taken.
class IMailService {
public:
    virtual ~IMailService() = default;

    // Tells that there is other mail than before.
    virtual OzmEvent<>* MailUpdatedEvent() { return nullptr; }
};
