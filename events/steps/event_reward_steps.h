#pragma once
#include "ui/steps/menu_steps.h"

class ProgressionEvent;

// After a level, and when the world is quiet: the next stage that the player has reached in an event, with what it pays.
// Without one it ends at once.

class ActionStageRewards : public FSMBase {
protected:
    // The chest is for the last stage only, unless every stage has one.
    void Pay(engine::Ref<ProgressionEvent> event, std::string_view subtitle, bool alwaysChest);
};

class ActionProgressionEventRewards : public ActionStageRewards {
public:
    void OnEnter() override;
};
class ActionLostLoreEventRewards : public ActionStageRewards {
public:
    void OnEnter() override;
};
class ActionFirstWinEventRewards : public ActionStageRewards {
public:
    void OnEnter() override;
};

// The next chest that the player has won the keys for, after all main levels.
class ActionOutOfLevelsEventRewards : public FSMBase {
public:
    void OnEnter() override;
};

// A streak that has reached a new stage, or was lost: where the player stands now.
class ActionWinStreakEventRewards : public ActionMenu {
public:
    ActionWinStreakEventRewards();
    void OnEnter() override;

private:
    bool IsWanted() override;
};

// Events that had to wait for a clock that can be trusted begin now, after the first level.
class ActionPostGameEventActiveCheck : public FSMBase {
public:
    void OnEnter() override;
};
