#pragma once

// The tickets that let players into events.
class ITicketManager {
public:
    virtual ~ITicketManager() = default;

    // From now on new ones come as time goes by.
    virtual void Init() {}
};
