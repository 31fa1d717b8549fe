#pragma once
#include "app/game/game_manager.h"
#include "core/engine.h"

namespace engine {
class Animator;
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
