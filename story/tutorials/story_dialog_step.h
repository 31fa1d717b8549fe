#pragma once
#include "animals/animal_emotion_icons.h"
#include "core/flow/fsm.h"

// An animal says something beside the story, on a tutorial's panel: "StoryIntro" without another name. A new task can be
// announced with it.
class ActionStoryDialog : public FSMBase {
public:
    ActionStoryDialog(std::string animal, std::string locKey, std::string panel = {}, std::string newTask = {},
                      DialogueAnimType animType = DialogueAnimType::DEFAULT)
        : _animal(std::move(animal)), _locKey(std::move(locKey)), _panel(std::move(panel)),
          _newTask(std::move(newTask)), _animType(animType) {}
    void OnEnter() override;

    // Ends it when somebody else has taken the panel away.
    void OnUpdate() override;

private:
    void DialogClose(const std::string& next, bool isSkippable);
    std::string _animal, _locKey, _panel, _newTask;
    DialogueAnimType _animType;
    engine::Ref<engine::SceneObject> _menuObj;
};
