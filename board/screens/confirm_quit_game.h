#pragma once
#include "board/screens/out_of_moves/event_losses.h"

namespace engine {
class Animator;
class Label;
}

// The player wants to leave the level. The menu shows what would be lost, and asks first. The first choice counts.
class ConfirmQuitGame : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    void QuitPressed();
    void ContinuePressed();

    Ref<engine::Label> Description;
    Ref<class OOMItems> OOMItems;
    Ref<engine::Animator> MainAnim;

private:
    void Leave();
    EventLosses _losses;
    Ref<class BoardAnimalAnimations> _boardAnimal;
    bool _pressedButton = false;
};
