#pragma once
#include "ui/steps/menu_steps.h"

// What may follow when a level is over and the player is back in the world. Each looks by itself whether its time has
// come, and else ends at once.

// Other players see how far this one has come.
class ActionUpdatePlayer : public FSMBase {
public:
    void OnEnter() override;
};

// Asks for the right to show notices while the game is away.
class ActionNoteOptinCheckMenu : public ActionMenu {
public:
    ActionNoteOptinCheckMenu();
    void OnEnter() override;
};

// From the second level on: where the tasks of the story are, once one can be paid. It ends when the player has found
// them; until then each way into the world leads here.
class ActionTaskButtonFTUE : public FSMBase {
public:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    void menuPushed(const std::string& name);
};

// After the first level, or whenever it is forced: how levels, leaves and the world belong together.
class ActionIntroGameLoop : public ActionMenu {
public:
    explicit ActionIntroGameLoop(bool force);
    void OnEnter() override;

protected:
    ActionIntroGameLoop(const char* menu, bool force);

private:
    bool _play, _force;
};

// At the same moments: what live events are.
class ActionIntroEventLoop : public ActionIntroGameLoop {
public:
    explicit ActionIntroEventLoop(bool force);
};

// Asks for a review in the store, once in a run of the game.
class ActionRateApp : public FSMBase {
public:
    void OnEnter() override;
    void OnExit() override;

private:
    void menuPopped(const std::string& name);
};
