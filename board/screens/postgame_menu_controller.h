#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
class Label;
}

// The screen after a won level: what it has brought.
class PostgameMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void ContinuePressed();

    Ref<engine::Animator> MainAnim;
    Ref<engine::Label> Leaves, Score;
};
