#pragma once
#include "core/engine.h"
#include "core/events/event.h"

class HardModeAssets;
namespace engine {
class Animator;
class Button;
class Label;
}

// Asks what comes next after a won level, and says what waits in the world.
class NextLevelPost : public Component {
public:
    ENGINE_INNER_ENUM(ProceedOption, NextLevel, ReturnForReward, ReturnForTask, Combo)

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

    // The same line for each difficulty, and a picture for each option. The notice says that something waits.
    Ref<engine::Label> ContinueText, HardContinueText, SuperHardContinueText;
    Ref<SceneObject> PlayMoreLevelsImage, RewardAvailableImage, TaskAvailableImage, ComboImage, TaskNotice;

private:
    void Show(ProceedOption option);
    void Answer(std::string_view click, OzmEvent<>& event);
    bool _isAnswered = false;
};
