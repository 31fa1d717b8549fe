#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include "ui/camera_effects.h"
#include "world/world_animal_hiding.h"

class CutsceneObject;
class DialogueBehaviour;
enum class GameState : int;
namespace engine {
class Camera;
class TimelinePlayer;
}

// A cutscene: a template with a timeline, cameras, and places for the things and animals that act in it
// (story/cutscenes/cutscene_object.h). It begins when all of them are there, and stands still while somebody talks. While
// one is in the scene, the steps of stories are not skipped one by one; the cutscene is skipped as a whole.
//     "TimelinePlayer": {"Timeline": "Cutscenes/Morning"}, "CutsceneManager": {"FirstCamera": "Shot/Camera"}
class CutsceneManager : public Component {
public:
    ENGINE_INNER_ENUM(TimelineState, STOPPED, PLAYING, PAUSED)

    // The one that is there, or none.
    static Ref<CutsceneManager> instance();
    static bool IsActive() { return bool(instance()); }

    // It flies from the view of the world into its place; the object above it is what moves.
    Ref<engine::Camera> FirstCamera;
    float FirstCamDuration = 3;

    bool KillFogEffectsOnStart = false;

    // Never has the button that skips it.
    bool Unskippable = false;

    TimelineState State() const { return _state; }
    Ref<engine::TimelinePlayer> Director() const { return _director; }

    // The object whose loader brings what acts here.
    Ref<SceneObject> LoaderObj;

    // The first of its cameras that is on, or none.
    Ref<engine::Camera> GetActiveCamera() const;

    // ---------------------------------------------------------------- Talks: story/cutscenes/cutscene_talk.cpp
    // A clip with a talk has begun. The cutscene goes on from its end as soon as the player does.
    void SetEndDialogueTime(double endTime, DialogueBehaviour& dialogue);

    bool CanPauseForDialogue() const { return _state == TimelineState::PLAYING && !_skipped; }

    // The clip has ended, and the talk hasn't.
    void PauseForDialogue();

    // Its last moment comes next, behind the game's name. Only the first call counts.
    void SkipCutscene();

    // A light of its own, from "Prefabs/" and that name. None for an unknown one. It is switched off at first.
    Ref<SceneObject> GetsCustomLightRig(const std::string& name);

    // The timeline has come to its end.
    OzmEvent<> CompletedEvent;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

private:
    void PrepareCameras();
    void EnableCameras(bool enable);
    void SpawnObjects();
    void handleObjectLoaded();
    void playIfReady();
    void FlyIn();

    // Those of the world have no part in it. They are seen to go.
    void SendAnimalsAway();
    void OfferSkipButton();
    void ShowCamera();
    void Complete();
    void HandOverObjects();

    // Closes what it has opened. The story goes on in the same moment, and what that opens is not the cutscene's.
    void Leave();
    bool _hasLeft = false;
    void CloseMenus();

    void menuPopped(const std::string& name);
    void resume();
    void StopListening();

    // A talk that nobody can answer any more doesn't hold it up.
    void GoOnWithoutPlayer();

    Ref<engine::TimelinePlayer> _director;
    std::vector<Ref<engine::Camera>> _cutSceneCameras;
    std::vector<Ref<CutsceneObject>> _cutsceneObjects;
    int _numToLoad = 0, _numLoaded = 0;
    bool _played = false;
    TimelineState _state = TimelineState::STOPPED;

    // The talk that has begun last, and where the timeline goes on after it.
    Ref<DialogueBehaviour> _dialogueAsset;
    double _resumePauseTime = 0;

    std::vector<std::pair<std::string, Ref<SceneObject>>> _customLightRigs;
    Ref<SceneObject> _skipButtonObj;
    bool _skipped = false;

    // How much of it was seen, from 0 to 1.
    double _completionPercentage = 0;

    // What it has changed and gives back.
    WorldHiding _world;
    WorldAnimalHiding _animals;
    GameState _previousState{};
};
