#pragma once
#include "story/dialogue/zk_dialog_box.h"
#include "ui/steps/common_steps.h"

class AnimalChatController;

// A conversation in the dialogue box is a row of steps:
//     ActionStartConversation({"Lion", "None", "Zebra"}), ActionAddConversation("hello", false, "Lion"), ...,
//     ActionEndConversation()
// Each of them ends by itself when the box is gone.

class ActionStartConversation : public ActionConversation {
public:
    // In the order of the box's places. "None" leaves one empty.
    explicit ActionStartConversation(std::vector<std::string> animals) : _animals(std::move(animals)) {}
    void OnEnter() override;

private:
    std::vector<std::string> _animals;
};

// A line, until the player goes on.
class ActionAddConversation : public ActionConversation {
public:
    // The speaker counts where the line names none.
    ActionAddConversation(std::string_view locKey, bool zoomOnSpeaker, const std::string& speaker);
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;
    void OnSkipped(bool didEnter) override;

private:
    Ref<ZkDialogBox> _dialogBox;
    ZkDialogText _dialogText;
};

// The listener shows what it thinks of a line.
class ActionReactConversation : public FSMBase {
public:
    explicit ActionReactConversation(std::string_view locKey) : _dfLoc(locKey) {}
    void OnEnter() override;

private:
    DialogFromLocalization _dfLoc;
};

class ActionEndConversation : public ActionConversation {
public:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;
    void OnSkipped(bool didEnter) override;

private:
    void OnMenuPopped(const std::string& name);
};

// Back from a close view of who speaks.
class ActionZoomOut : public FSMBase {
public:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    Ref<ZkDialogBox> _dialogBox;
};

// A bubble over the animal that says a line. Animals that are on their way somewhere say nothing.
class ActionAnimalChat : public ActionSkippable {
public:
    // With `exit` the step doesn't wait for the bubble's end.
    ActionAnimalChat(std::string_view locKey, bool right, bool exit, bool autoOrient)
        : _right(right), _exit(exit), _autoOrient(autoOrient), _dFromLoc(locKey) {}
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;
    void OnSkipped(bool didEnter) override;

private:
    // None where nobody can say it.
    Ref<SceneObject> FindSpeaker();
    bool _right, _exit, _autoOrient;
    Ref<AnimalChatController> _chatController;
    DialogFromLocalization _dFromLoc;
};
