/*
 * Holds the app's quit and pause flags, set by the engine's notices, and builds from them a wait
 * that routines use between steps.
 */
#include "core/flow/task_manager.h"
#include "engine/base/clock.h"

static const engine::Register<TaskManager> registered("TaskManager");

namespace {
struct AppState {
    bool quit = false, paused = false;
};
constinit engine::Global<AppState> app;
}

bool TaskManager::ApplicationQuit() { return app->quit; }
bool TaskManager::ApplicationPause() { return app->paused; }
void TaskManager::OnPaused(bool paused) { app->paused = paused; }
void TaskManager::OnFocus(bool focused) { app->paused = !focused; }
void TaskManager::OnQuit() { app->quit = true; }

int TaskManager::FrameTimeInMilliseconds() {
    // At least 1, so that a wait is never zero: 0.4 ms gives 1, and 16.7 gives 16.
    return std::max(engine::RoundToZero(engine::Time->UnscaledFrameTime() * 1000), 1);
}
engine::Wait TaskManager::DefaultDelay() { return engine::RealSeconds(float(FrameTimeInMilliseconds()) / 1000); }
engine::Routine TaskManager::OnFrameUpdate() {
    do {
        // Waits once even when nothing is paused; quitting ends the loop during a pause.
        co_await DefaultDelay();
    } while (ApplicationPause() && !ApplicationQuit());
}
