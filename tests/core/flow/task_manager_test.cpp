/*
 * Runs a routine that writes a plus for each update it is given and a dot when it ends. The tests
 * switch focus, pause and quit on the manager and read what the routine wrote over a number of
 * frames.
 */
#include "core/flow/task_manager.h"
#include "tests/engine/scene/probe.h"

namespace {

class TaskManagerTest : public SceneTest {
protected:
    TaskManagerTest() { engine::Time->SetStepped(true); }
    engine::Ref<TaskManager> manager = Make("Common")->Add<TaskManager>();
    engine::Owner owner;
    std::string steps;
    void Begin() {
        engine::Start(owner, [this]() -> engine::Routine {
            for (;;) {
                co_await TaskManager::OnFrameUpdate();
                // Asked after each wait, so a routine begun after the quit writes its dot and no
                // plus.
                if (TaskManager::ApplicationQuit()) break;
                steps += '+';
            }
            steps += '.';
        });
    }
    std::string After(int frames) {
        engine::RunFrames(frames);
        return std::exchange(steps, {});
    }
};

TEST_F(TaskManagerTest, StepsStandStillWhileTheAppIsAway) {
    Begin();
    EXPECT_EQ(After(10).find_first_not_of('+'), std::string::npos);
    EXPECT_GE(After(10).size(), 4u);
    manager->OnFocus(false);
    EXPECT_EQ(After(10), "");
    manager->OnFocus(true);
    manager->OnPaused(true);
    EXPECT_EQ(After(10), "");
    manager->OnPaused(false);
    EXPECT_NE(After(3), "");
    manager->OnPaused(true);
    After(3);
    // The quit gets through although the app is still paused; otherwise the routine would never
    // end.
    manager->OnQuit();
    EXPECT_EQ(After(3), ".");
    Begin();
    EXPECT_EQ(After(3), ".");
}

TEST_F(TaskManagerTest, AFrameLastsAtLeastAMillisecond) {
    // 0.0004 seconds are 0.4 milliseconds and are raised to 1; 16.7 are cut to 16, not rounded.
    for (auto [seconds, milliseconds] : {std::pair(0.0004f, 1), {0.0167f, 16}}) {
        engine::Time->SetFrameTime(seconds, seconds);
        EXPECT_EQ(TaskManager::FrameTimeInMilliseconds(), milliseconds);
    }
}
}
