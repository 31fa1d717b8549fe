#pragma once
#include "engine/base/global.h"
#include <functional>

namespace engine {

class Component;

// The phases of a frame, in their order.
enum class Phase {
    Input,
    FixedSteps,
    Start,
    Update,
    Scheduler,
    Routines,
    Animation,
    LateUpdate,
    Layout,
    Draw,
    FrameEnd,
    Destroy,
    SceneChange
};

// A part of the engine that works in one phase of every frame. Declared once, at file scope, beside the part it runs:
//     static const FrameStep layout(Phase::Layout, 0, [] { LayOutCanvases(); });
// Steps of a phase run by their order number; what the phase itself does has the order 100. Those of FixedSteps run
// once for each fixed step that is due.
struct FrameStep {
    FrameStep(Phase phase, int order, void (*run)());
    Phase phase;
    int order;
    void (*run)();
    const FrameStep* next;
    static const FrameStep* first;
};

// Runs one frame of all thirteen phases. It does nothing once the engine is shutting down.
void RunFrame(float realSeconds);

// Between frames this is Input.
Phase CurrentPhase();

// True in a quit and in a reset: nothing can be instantiated or loaded.
bool ShuttingDown();

// Back to the first state: destroys all objects, then all timers, then the Global state. For tests and for a second
// start in the same process.
void ResetEngine();

// For the platform. What the system reports reaches every component whose created hook has run, hidden ones included.
void TellComponents(void (*tell)(Component& component), const char* hook);

// The end of the app: `tell` raises the quit notices, then all objects are destroyed as one tree: their hooks can still
// read and call each other. `afterHooks` comes when the last hook has run. Only a reset brings the engine back.
void ShutDown(void (*tell)(), void (*afterHooks)() = nullptr);

// For tests: frames of at most 1/60 s until the game time has passed, or until a condition holds. False: the limit came
// first. Work on other threads is finished before each frame, so that every run goes the same way.
void RunFrames(int count, float seconds = 1.f / 60);
void RunSeconds(float seconds);
bool RunUntil(const std::function<bool()>& condition, float limitSeconds = 60);
}
