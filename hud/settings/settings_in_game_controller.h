#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
class Toggle;
class UIRect;
}

// The pause of a level: a few settings, and the ways back into the level and out of it.
class SettingsInGameController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnMusicPressed(bool on);
    void OnSFXPressed(bool on);
    void OnVibPressed(bool on);
    void OnHintsPressed(bool on);
    void OnClosePressed();
    void QuitPressed();

    Ref<engine::Animator> AnimController;
    Ref<engine::UIRect> MainPanel;

private:
    void Close();
    Ref<engine::Toggle> _soundToggle, _musicToggle, _vibToggle, _hintToggle;
};
