#pragma once

// Promotions that the server picks for a player.
class ICrm {
public:
    virtual ~ICrm() = default;

    // The badge that stands for the present promotion.
    virtual void HideBadge() {}

    // A finished level may be the moment for one.
    virtual void CheckWonLevelTrigger(int /*level*/) {}
    virtual void CheckLostLevelTrigger(int /*level*/) {}
};
