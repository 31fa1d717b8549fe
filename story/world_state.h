#pragma once
#include "core/flow/fsm.h"
#include "engine/scene/added_scene.h"

// Gives new players what they begin with, once.
class ActionFirstRun : public FSMBase {
public:
    void OnEnter() override;
};

// The player is in the world. It stays at the bottom of WorldFSM while a level is played above it.
class StateWorld : public FSMBase {
public:
    void OnEnter() override;
    void OnResume() override;
    void OnUpdate() override;
    void OnAlwaysUpdate() override;
    void OnExit() override;

private:
    void LoadWorld();

    // What nobody sees isn't drawn.
    void SwitchCamera();
    std::shared_ptr<engine::AddedScene> _world;
};
