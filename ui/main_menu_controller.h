#pragma once
#include "core/engine.h"

// The title menu: the way into the game.
class MainMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;

    // A second press does nothing.
    void PlayPressed();

private:
    bool _isPressed = false;
};
