#pragma once
#include "ui/base_menu_controller.h"

namespace engine {
class Pending;
class UIRect;
}

// The title menu: the way into the game.
class MainMenuController : public BaseMenuController {
public:
    // A second press does nothing.
    void OnPlayPressed();

    // Signs in at the platform, for its achievements.
    void OnPlatformLogin();

    // The device's back key asks whether the player wants to leave.
    void OnBackPressed();

    // For developers: the list of all levels.
    void OnDevPressed();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnDisabled() override;

    // What invites to play. On square screens it moves up.
    Ref<engine::UIRect> BottomPlayText;

private:
    static constexpr int MAX_CRM_ATTEMPTS = 10;

    // In Korea players accept two papers first.
    void CheckKoreanConsent();

    // Asks for a promotion until there is one.
    void tryPlayScreenCRM();

    std::shared_ptr<engine::Pending> _leaves;
    int _crmAttempts = 0;
    bool _playPressed = false;
};
