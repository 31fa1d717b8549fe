#pragma once
#include "ui/steps/menu_steps.h"

struct RewardsToShow;

// After a level, and when the world is quiet: pays all stages that the player has reached in events, and shows in one
// screen what they bring. Without any it ends at once. An event that the player doesn't know yet introduces itself first.
class ActionProgressionEventRewards : public FSMBase {
public:
    void OnEnter() override;
    void OnResume() override { OnEnter(); }

    // Pays them, and adds what they bring to what is shown anyway.
    static void PayInto(RewardsToShow& shown);
};

// A streak that has reached a new stage, or was lost: where the player stands now.
class ActionWinStreakEventRewards : public ActionMenu {
public:
    ActionWinStreakEventRewards();
    void OnEnter() override;

private:
    bool IsWanted() override;
};

// Events that had to wait for a clock that can be trusted begin now, from the second level on.
class ActionPostGameEventActiveCheck : public FSMBase {
public:
    void OnEnter() override;
};
