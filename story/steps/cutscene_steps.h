#pragma once
#include "core/engine.h"
#include "core/flow/fsm.h"
#include <array>

enum class TaskState : int;

// Steps for scenes that are played from a timeline, and for the player's choices that lead to one.

// Plays a cutscene (story/cutscene_manager.h), at a locator if there is one, and waits for its end.
class ActionCutscene : public FSMBase {
public:
    explicit ActionCutscene(std::string cutSceneName, std::string locator = {})
        : _cutSceneName(std::move(cutSceneName)), _locator(std::move(locator)) {}
    void OnEnter() override;
    void OnExit() override;

private:
    void OnLoaded(const Ref<SceneObject>& cutscene);
    std::string _cutSceneName;

    // The cutscene goes with it.
    Ref<SceneObject> _cutSceneLoader;

    std::string _locator;

    // A scene that stutters had better be late than jump.
    static constexpr float _maxDelta = 0.05f;
    float _prevMaxDelta = 0.13333334f;
};

// The cutscene of the form that the player has chosen for a place. Without a choice there is none.
class ActionChoiceCutscene : public FSMBase {
public:
    ActionChoiceCutscene(std::string choiceTask, std::array<std::string, 3> cutScenes)
        : _cutSceneNames(std::move(cutScenes)), _choiceTask(std::move(choiceTask)) {}
    void OnEnter() override;

private:
    std::array<std::string, 3> _cutSceneNames;
    std::string _choiceTask;
};

// The same for the fountain.
class ActionFountainRitual : public FSMBase {
public:
    void OnEnter() override;
};

// The music of the record that the player has chosen.
class ActionPlayRecord : public FSMBase {
public:
    void OnEnter() override;
};
