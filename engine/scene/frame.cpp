/*
 * Runs the frames. Steps link themselves into a list when they are constructed, and the loop sorts
 * them by phase and order and calls each through Guard. While a frame runs or a hook is being
 * called, a further frame or a reset is refused, and ShutDown puts off burying the objects. The
 * functions for tests all come down to RunFrame.
 */
#include "engine/scene/frame.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/work.h"
#include "engine/scene/world.h"
#include <algorithm>

namespace engine {

// This is set before any constructor runs, so steps of other files can register in whatever order
// they are constructed.
const FrameStep* FrameStep::first = nullptr;
FrameStep::FrameStep(Phase phase, int order, void (*run)()) : phase(phase), order(order), run(run), next(first) {
    first = this;
}

namespace {

const FrameStep fixedUpdates(Phase::FixedSteps, 100, [] { Scene->RunFixedUpdates(); });
const FrameStep starts(Phase::Start, 100, [] { Scene->RunStarts(); });
const FrameStep updates(Phase::Update, 100, [] { Scene->RunUpdates(); });
const FrameStep tweens(Phase::Scheduler, 100, [] { Schedule->Pass(); });
const FrameStep answers(Phase::Routines, 100, [] {
    StepRoutines();
    StepPosted();
});
const FrameStep lateUpdates(Phase::LateUpdate, 100, [] { Scene->RunLateUpdates(); });
const FrameStep frameEnd(Phase::FrameEnd, 100, [] { StepRoutinesAtFrameEnd(); });
const FrameStep destruction(Phase::Destroy, 100, [] {
    Scene->TakeDoomed();
    Scene->Bury();
});

// Runs the steps of each phase.
struct Loop {
    // All steps, in the order in which they run.
    std::vector<const FrameStep*> steps;

    Phase phase = Phase::Input;
    bool running = false;

    // The game time of all frames so far, and how much of it the fixed steps have covered, in microseconds.
    double elapsed = 0;
    std::int64_t fixedUntil = 0;

    Loop() {
        for (const FrameStep* step = FrameStep::first; step; step = step->next) steps.push_back(step);
        // The list has the newest step first. Reversed, it is in order of construction, which the
        // stable sort keeps among steps of equal phase and order.
        std::reverse(steps.begin(), steps.end());
        std::stable_sort(steps.begin(), steps.end(), [](const FrameStep* a, const FrameStep* b) {
            return a->phase != b->phase ? a->phase < b->phase : a->order < b->order;
        });
    }

    void Run(Phase now) {
        phase = now;
        for (const FrameStep* step : steps)
            if (step->phase == now && !ShuttingDown()) Guard("a step of the frame", step->run);
    }

    void RunFixedSteps() {
        elapsed += Time->FrameTime();
        // The sum is converted, not each frame's time, so rounding errors don't add up.
        std::int64_t until = Clock::ToTicks(elapsed);
        while (!ShuttingDown()) {
            // At least 1, or a step of zero would never reach the end. With steps of 20000 and
            // 50000 elapsed, two steps run and the remaining 10000 count towards later frames.
            std::int64_t step = std::max<std::int64_t>(1, Clock::ToTicks(Time->FixedStep()));
            if (fixedUntil + step > until) break;
            fixedUntil += step;
            Run(Phase::FixedSteps);
        }
    }
};
Global<Loop> TheLoop;

// This outlives the global state, which must not make objects while it goes.
bool shuttingDown = false;

// Whether some hook is being called, so that memory may be in use.
bool Busy() { return TheLoop->running || Scene->calling; }
}

void RunFrame(float realSeconds) {
    if (ShuttingDown()) return;
    if (Busy()) return Log->Error("A frame cannot run inside a callback");
    TheLoop->running = true;
    Time->BeginFrame(realSeconds);
    for (int phase = 0; phase <= int(Phase::SceneChange); phase++) {
        if (Phase(phase) == Phase::FixedSteps)
            TheLoop->RunFixedSteps();
        else
            TheLoop->Run(Phase(phase));
    }
    TheLoop->phase = Phase::Input;
    TheLoop->running = false;
    // When a step shut the engine down, ShutDown could not bury the objects because the frame was
    // still running.
    if (ShuttingDown()) Scene->Bury();
}

Phase CurrentPhase() { return TheLoop->phase; }
bool ShuttingDown() { return shuttingDown; }

void TellComponents(void (*tell)(Component& component), const char* hook) { Scene->Tell(tell, hook); }

void ShutDown(void (*tell)(), void (*afterHooks)()) {
    if (shuttingDown) return;
    // Set before the notices, so that hooks already see it and a second call from one of them
    // returns at once.
    shuttingDown = true;
    if (tell) Guard("a quit notice", tell);
    Scene->TakeAll();
    if (afterHooks) Guard("a notice after the last hook", afterHooks);
    if (!Busy()) Scene->Bury();
}

void ResetEngine() {
    if (Busy()) return Log->Error("The engine cannot be reset inside a callback");
    // After an earlier ShutDown this returns at once, and the reset goes on with the globals.
    ShutDown(nullptr);
    GlobalBase::ResetAll();
    shuttingDown = false;
}

void RunFrames(int count, float seconds) {
    for (int i = 0; i < count; i++) {
        FinishWorkers();
        RunFrame(seconds);
    }
}

void RunSeconds(float seconds) {
    std::int64_t until = Time->GameTicks() + Clock::ToTicks(seconds);
    // The limit counts frames of 1/60 s, so the wait ends even if game time stands still. It is 60
    // for 3 seconds and 100 for 10.
    RunUntil([until] { return Time->GameTicks() >= until; }, std::max(60.f, seconds * 10));
}

bool RunUntil(const std::function<bool()>& condition, float limitSeconds) {
    for (double passed = 0; !condition(); passed += 1.0 / 60) {
        if (passed >= limitSeconds || ShuttingDown()) return false;
        RunFrames(1);
    }
    return true;
}
}
