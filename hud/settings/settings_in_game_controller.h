#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
}

// The pause of a level, with the ways back into the level and out of it.
class SettingsInGameController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnClosePressed();
    void QuitPressed();

    Ref<engine::Animator> AnimController;

private:
    void Close();
};
