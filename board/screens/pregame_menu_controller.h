#pragma once
#include "core/engine.h"
#include "core/events/event.h"

class CurrentLevel;
namespace engine {
class Animator;
class Label;
}

// The screen before a level: which one it is, and the button that plays it.
class PregameMenuController : public Component {
public:
    void Describe(Fields& fields) override;

    // On the screen after a lost level, play begins the board anew.
    void Init(std::shared_ptr<CurrentLevel> level, bool canClose, bool isRetry);

    void PlayButtonPressed();
    void CloseMenu();

    OzmEvent<> PlayPressedEvent;

    Ref<engine::Animator> MainAnim;
    Ref<engine::Label> LevelLabel, GametypeDesc;

private:
    std::shared_ptr<CurrentLevel> _level;
    bool _isRetryMenu = false, _isPlayPressed = false;
};
