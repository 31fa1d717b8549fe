#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
class Toggle;
}

// The pause of a level: sound and music, and the ways back into the level and out of it.
class SettingsInGameController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void SetMusic(bool on);
    void SetSound(bool on);
    void OnClosePressed();
    void QuitPressed();

    Ref<engine::Animator> AnimController;
    Ref<engine::Toggle> Music, Sound;

private:
    void Close();
};
