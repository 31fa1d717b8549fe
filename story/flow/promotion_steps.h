#pragma once
#include "core/flow/fsm.h"

// Moments at which the server may have a promotion. Each step ends when it has been dismissed, and at once without one.

class PromotionStep : public FSMBase {
protected:
    // Answers whether there is one.
    bool Ask(const char* trigger);
};

// The player has come back to the game.
class ActionGameLaunch : public PromotionStep {
public:
    void OnEnter() override { Ask("game_launch"); }
};

// The world is the player's again.
class ActionMapReady : public PromotionStep {
public:
    void OnEnter() override;
};

// Nobody has to look at these offers: the game goes on after a moment.
class ShortPromotionStep : public PromotionStep {
public:
    static constexpr float TIMEOUT = 2;
    void OnUpdate() override;

private:
    float _time = 0;
};

// Follows ActionMapReady.
class ActionMapSale : public ShortPromotionStep {
public:
    void OnEnter() override { Ask("map_sale"); }
};

// The player has closed the notice that there are no more levels.
class ActionEndOfContentCheck : public ShortPromotionStep {
public:
    void OnEnter() override { Ask("end_of_content"); }
};

// The player comes back from a lost level.
class ActionBackToMap : public PromotionStep {
public:
    void OnEnter() override { Ask("back_to_map"); }
};
