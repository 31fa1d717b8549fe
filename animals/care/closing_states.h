#pragma once
#include "animals/care/interaction_state.h"

// The end of a visit: the animal waves, leaves close over the screen, and the world is behind them.
class ClosingInteractionState : public AnimalInteractInteractionState {
public:
    ClosingInteractionState();
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

    // Once it has waved. An empty name doesn't wait for that.
    void CloseView(const std::string& animName);

private:
    bool _isClosed = false;
};

// The end of a visit that can't take place, without a goodbye.
class QuickCloseInteractionState : public AnimalInteractInteractionState {
public:
    QuickCloseInteractionState() : AnimalInteractInteractionState(StateType::QuickClose) {}
    void OnEnter() override { QuickClose(); }
    void OnExit() override {}
    void QuickClose();
};
