#pragma once
#include "core/engine.h"
#include "core/events/event.h"

class HardModeAssets;
namespace engine {
class Animator;
class Button;
class Label;
}

// Asks what comes next after a won level.
class NextLevelPost : public Component {
public:
    void Describe(Fields& fields) override;
    void Init();
    void Close();

    // Only the first press counts.
    void NextLevelPressed();
    void BackToThornvalePressed();
    OzmEvent<> NextLevelEvent, BackToThornvaleEvent;

    Ref<engine::Animator> MainAnim;

    // The number of the next level.
    Ref<engine::Label> LevelNumber;

private:
    void Answer(std::string_view click, OzmEvent<>& event);
    bool _isAnswered = false;
};
