#pragma once
#include "ui/steps/menu_steps.h"

// What a level was worth in a race against others. Each ends at once when there is none.

// Counts up the points, before the win screen.
class ActionMeadowRaceBanner : public ActionMenu {
public:
    ActionMeadowRaceBanner();

private:
    bool IsWanted() override;
};

// The player has gained a place.
class ActionMeadowRacePostgame : public ActionMenu {
public:
    ActionMeadowRacePostgame();

private:
    bool IsWanted() override;
};
