#pragma once
#include "engine/scene/component.h"

// Paces routines that go on for the whole run, such as the animals' chat. Each step waits about a frame, and on while
// the app is paused or not in front:
//     for (;;) {
//         co_await TaskManager::OnFrameUpdate();
//         if (TaskManager::ApplicationQuit()) co_return;
// One such component stands on an object that lives for the whole run.
class TaskManager : public engine::Component {
public:
    // The app is about to end. This never changes back.
    static bool ApplicationQuit();

    // The app is paused or not in front. The last notice counts.
    static bool ApplicationPause();

    // The length of the last frame, at least 1.
    static int FrameTimeInMilliseconds();

    static engine::Wait DefaultDelay();
    static engine::Routine OnFrameUpdate();

    void OnPaused(bool paused) override;
    void OnFocus(bool focused) override;
    void OnQuit() override;
};
