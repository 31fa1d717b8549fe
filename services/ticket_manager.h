#pragma once

// The tickets that let players into events.
class ITicketManager {
public:
    virtual ~ITicketManager() = default;
};
