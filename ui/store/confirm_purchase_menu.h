#pragma once
#include "core/engine.h"
#include <functional>

namespace engine {
class Animator;
}

// Asks whether the player means to buy. Each answer is told once.
class ConfirmPurchaseMenu : public Component {
public:
    using Callback = std::function<void()>;

    // Whoever accepts closes the menu itself, when it is done.
    void Init(Callback accept, Callback cancel = {});

    void OnAcceptPressed();
    void OnCancelPressed();
    void Close();

    void Describe(Fields& fields) override;

    Ref<engine::Animator> Anim;

private:
    Callback onAccept, onCancel;
};
