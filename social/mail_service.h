#pragma once
#include "core/event.h"

// The player's mail: gifts, messages and rewards that wait to be taken.
class IMailService {
public:
    virtual ~IMailService() = default;
    virtual OzmEvent<>* MailUpdatedEvent() { return nullptr; } // there is other mail than before
};
