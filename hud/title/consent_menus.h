#pragma once
#include "app/game/game_manager.h"
#include "core/engine.h"

namespace engine {
class Animator;
class Button;
class Toggle;
}

// Menus that stand between the player and the game.

// Asks for the consent to the privacy policy. There is no way to decline.
class ForcedPrivacyPolicyMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void AcceptPressed();
    void PrivacyPolicyPressed();
    void TermsOfUsePressed();

    Ref<engine::Animator> MainAnim;

private:
    GameState _oldState = GameState::LIMBO;
};

// Sends the player to the store for a newer app.
class ForcedUpdateMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void UpdatePressed();
};

// In Korea players agree to the terms of use, and then to the privacy policy. Each has its menu.
class TermsPrivacyKORController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override { OnChecked(); }
    void OnChecked();
    void ContinuePressed();

    // Otherwise it is about the privacy policy.
    bool IsTOS = true;

    // Only who agrees can go on.
    Ref<engine::Toggle> CheckMark;
    Ref<engine::Button> ContinueButton;
};
