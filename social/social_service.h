#pragma once

// The player's friends, and the player as friends see them.
class ISocialService {
public:
    virtual ~ISocialService() = default;
};
