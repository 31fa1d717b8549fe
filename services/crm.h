#pragma once

// Promotions that the server picks for a player.
class ICrm {
public:
    virtual ~ICrm() = default;
};
