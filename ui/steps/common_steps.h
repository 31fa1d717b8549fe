#pragma once
#include "app/game/game_manager.h"
#include "core/flow/fsm.h"
#include <functional>

// The steps that most flows need, in the order in which they are chained:
//     Chain<ActionSetHUDState>(HUDState::NONE);
//     Chain<ActionDelay>(0.5f);
//     Chain<ActionFunction>(&NotifyWorldStateChanged);
//     GameManager->ActionFSM->PushChain();
template <class Step, class... Args> void Chain(Args&&... args) {
    if (auto& machine = GameManager->ActionFSM) machine->Chain(std::make_shared<Step>(std::forward<Args>(args)...));
}

// Nothing is under way in the world, and no menu is open.
bool IsWorldQuiet();

// Does something as soon as the world is quiet. The player may be in a level, or the game may begin anew before.
void WhenWorldIsQuiet(std::function<void()> action);

// The player has done something in a level or in the world: what shows it looks again, and what will be needed soon is
// downloaded ahead.
void NotifyWorldStateChanged();

// A step that is passed over once the player has skipped the story or cutscene.
class ActionSkippable : public FSMBase {
public:
    void OnWillEnter() override;

    // The player skips: didEnter tells whether the step runs, or would have been next.
    virtual void OnSkipped(bool didEnter) { (void)didEnter; }
};

// A step of a talk between animals.
class ActionConversation : public ActionSkippable {};

class ActionDelay : public ActionSkippable {
public:
    explicit ActionDelay(float seconds) : _delay(std::max(seconds, 0.f)) {}
    void OnUpdate() override;
    void OnSkipped(bool didEnter) override;

private:
    float _time = 0, _delay;
};

class ActionFunction : public FSMBase {
public:
    explicit ActionFunction(std::function<void()> function) : _function(std::move(function)) {}
    void OnEnter() override;

private:
    std::function<void()> _function;
};

// Changes nothing on the title screen. With ALL the player has the world back, and hears what has come up meanwhile: at
// once, or after a pending idle event.
class ActionSetHUDState : public FSMBase {
public:
    explicit ActionSetHUDState(HUDState newState) : _state(newState) {}
    void OnEnter() override;

private:
    HUDState _state;
};

class ActionSetGameState : public FSMBase {
public:
    explicit ActionSetGameState(GameState state) : _state(state) {}
    void OnEnter() override;

private:
    GameState _state;
};

// Coins and leaves at the top of the screen.
class ActionShowResourcesHUD : public FSMBase {
public:
    explicit ActionShowResourcesHUD(bool show) : _show(show) {}
    void OnEnter() override;

private:
    bool _show;
};
