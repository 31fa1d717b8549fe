#pragma once
#include "ui/base_menu_controller.h"

// The settings that the world's HUD opens.
class SettingsMenuController : public BaseMenuController {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;

    // Gives the world back to the player.
    void OnClosePressed();

private:
    bool _isClosing = false;
};
