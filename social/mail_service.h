#pragma once

// The player's mail: gifts, messages and rewards that wait to be taken.
class IMailService {
public:
    virtual ~IMailService() = default;
};
