#pragma once
#include "core/flow/fsm.h"

// How the world comes to the screen, in the order in which StateWorld chains the steps. All but the first accept that
// there is no world.

// Loads the scene of a world and starts the world in it. Where it can't be had, the player may try again.
class ActionLoadWorld : public FSMBase {
public:
    explicit ActionLoadWorld(int worldIndexToLoad = -1) : _worldIndexToLoad(worldIndexToLoad) {}
    void OnEnter() override;
    void OnUpdate() override;

    // Begins while the title is still shown.
    static void Preload(int worldIndex);

private:
    void StartWorld();
    void AskToTryAgain();
    int _worldIndexToLoad;
};

// Waits until nothing loads any more and the world is there as far as it is seen.
class ActionWaitLoading : public FSMBase {
public:
    void OnUpdate() override;
};

// Removes the title and what covers it. What it held goes in the next frame.
class ActionExitTitle : public FSMBase {
public:
    void OnEnter() override;
    void OnUpdate() override;
};

// Two frames after the last load all things have their places, and the fog can lie around them.
class ActionUpdateFog : public FSMBase {
public:
    void OnUpdate() override;

private:
    int _frameCount = 1;
};

// Lifts the fog and opens the bars around the world, which stay hidden until somebody shows them.
class ActionWorldInit : public FSMBase {
public:
    void OnEnter() override;
};

class ActionShutdownWorld : public FSMBase {
public:
    void OnEnter() override;
};
