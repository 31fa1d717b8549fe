/*
 * Runs whole frames and compares the text collected in the journal with the expected one. Steps
 * hangs one writer on each phase, and these stay silent unless the shared flag written is set,
 * which the fixture's constructor does. Tests that look only at hooks clear the flag first. The
 * rest covers fixed steps, game time, a reset, a shutdown and engine calls made from inside
 * callbacks.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tweens.h"
#include "tests/engine/scene/probe.h"

using namespace engine;

namespace {

// Indexed by the number of the current phase, so the names must stand in the order of the Phase
// enum.
const char* const phases[] = {"Input",      "FixedSteps", "Start", "Update",   "Scheduler", "Routines",   "Animation",
                              "LateUpdate", "Layout",     "Draw",  "FrameEnd", "Destroy",   "SceneChange"};

// Steps as other parts of the engine add them. They write only in the tests below.
struct Steps {
    bool written = false;
};
Global<Steps> steps;
// Compares the phase as well, so a step that runs in the wrong phase fails by itself, before the
// order is looked at.
void Step(const char* what) {
    if (!steps->written) return;
    EXPECT_STREQ(phases[int(CurrentPhase())], what);
    journal->Write(what);
}
// Listed from the last phase to the first, so the expected order can come only from the phases and
// not from this list.
const FrameStep writing[] = {{Phase::SceneChange, 0, [] { Step("SceneChange"); }},
                             {Phase::Destroy, 0, [] { Step("Destroy"); }},
                             {Phase::FrameEnd, 0, [] { Step("FrameEnd"); }},
                             {Phase::Draw, 0, [] { Step("Draw"); }},
                             {Phase::Layout, 0, [] { Step("Layout"); }},
                             {Phase::LateUpdate, 0, [] { Step("LateUpdate"); }},
                             {Phase::Animation, 0, [] { Step("Animation"); }},
                             {Phase::Routines, 0, [] { Step("Routines"); }},
                             {Phase::Scheduler, 0, [] { Step("Scheduler"); }},
                             {Phase::Update, 0, [] { Step("Update"); }},
                             {Phase::Start, 0, [] { Step("Start"); }},
                             {Phase::FixedSteps, 0, [] { Step("FixedSteps"); }},
                             {Phase::Input, 0, [] { Step("Input"); }}};

class Frames : public SceneTest {
protected:
    Frames() { steps->written = true; }
};

// Once under way it writes twice a frame: after NextFrame in the Routines phase, after EndOfFrame
// in the FrameEnd phase.
Routine Wait() {
    for (;;) {
        co_await NextFrame();
        journal->Write("routine");
        co_await EndOfFrame();
        journal->Write("routine at the end");
    }
}

TEST_F(Frames, AllThirteenPhasesInOrder) {
    Probed<BusyProbe>("old");
    Start(Nobody, &Wait);
    // Gets the start hook of old out of the way. The probe new is made after it, so its start
    // falls into the frame tested below, behind the fixed steps, and it has no fixed line there.
    Frame();
    Probed<BusyProbe>("new");
    After(Nobody, 0, [] { journal->Write("call"); });
    Destroy(Make("x")->Add<Probe>());
    EXPECT_EQ(Frame(0.02f), "Input, FixedSteps, old fixed, Start, new start, Update, old update, new update, "
                            "Scheduler, call, Routines, routine, Animation, "
                            "LateUpdate, old late, new late, Layout, Draw, FrameEnd, routine at the end, Destroy, x "
                            "disabled, x destroyed, SceneChange");
}

TEST_F(Frames, FixedStepsFollowTheGameTime) {
    steps->written = false;
    Probed<BusyProbe>("p");
    Frame();
    // Counts the steps of one frame, as the only probe writes "p fixed" once per step.
    auto fixed = [&](float seconds) {
        std::string text = Frame(seconds);
        int count = 0;
        for (std::size_t at = 0; (at = text.find("fixed", at)) != text.npos; at++) count++;
        return count;
    };
    // The first frame's millisecond counts too.
    EXPECT_EQ(fixed(0.019f), 1);
    EXPECT_EQ(fixed(0.01f), 0);
    // 0.01 s was left over, so 0.08 s hold four steps of 0.02 s.
    EXPECT_EQ(fixed(0.07f), 4);
    // A long frame is cut to 0.13333334 s.
    EXPECT_EQ(fixed(5), 6);
    int all = 0;
    for (int i = 0; i < 600; i++) all += fixed(1 / 60.f);
    // 600 frames are 10 s, and 10 / 0.02 = 500. The 0.0133 s left from the long frame do not fill
    // another step.
    EXPECT_EQ(all, 500);
    Time->SetTimeScale(0);
    EXPECT_EQ(fixed(0.1f), 0);
    Time->SetTimeScale(1);
    Time->SetFixedStep(0.05f);
    EXPECT_EQ(fixed(0.1f), 2);
}

TEST_F(Frames, TestsDriveThem) {
    steps->written = false;
    double start = Time->GameTime();
    RunSeconds(0.5f);
    EXPECT_NEAR(Time->GameTime() - start, 0.5, 0.001);
    bool done = false;
    After(Nobody, 0.2f, [&] { done = true; });
    EXPECT_TRUE(RunUntil([&] { return done; }));
    EXPECT_FALSE(RunUntil([] { return false; }, 0.1f));
    Time->SetTimeScale(0);
    // This comes back though no game time passes.
    RunSeconds(0.1f);
}

// The same script twice in one process.
std::string Play() {
    std::string log;
    steps->written = true;
    Log->SetOutput(false);
    Log->Listeners.Register(Nobody, [&log](const LogLine& line) { log += std::string(line.text) + "\n"; });
    auto write = [](const char* what, Ref<SceneObject> object) {
        // Id, place, frame and game time all go into the text, so two runs match only if a reset
        // winds each of them back.
        Log->Info(std::string(what) + " " + std::to_string(object->Id()) + " at " +
                  std::to_string(object->Position().x) + " in frame " + std::to_string(Time->Frame()) + " at " +
                  std::to_string(Time->GameTime()));
    };
    auto hero = SceneObject::Make("hero");
    hero->SetPersistent(true);
    // Checked inside ResetEngine below, when the hero is taken down and no new object may be made.
    journal->acts["hero destroyed"] = [&] { EXPECT_FALSE(SceneObject::Make("too late")); };
    hero->Add<BusyProbe>();
    write("made", hero);
    Move(hero, {1, 0, 0}, 0.5f).Then(hero, [=] { write("arrived", hero); });
    DestroyAfter(SceneObject::Make("brief", hero), 0.2f);
    RunSeconds(1);
    write("later", SceneObject::Make("later"));
    log += journal->Take();
    ResetEngine();
    EXPECT_FALSE(hero);
    EXPECT_TRUE(RootObjects().empty());
    return log;
}
TEST_F(Frames, AResetBringsTheFirstStateBack) {
    std::string first = Play(), second = Play();
    EXPECT_EQ(first, second);
    EXPECT_NE(first.find("made 1 at 0"), std::string::npos) << first;
    EXPECT_NE(first.find("arrived 1 at 1"), std::string::npos) << first;
}

TEST_F(Frames, QuitIsTheLastChanceToAct) {
    steps->written = false;
    Probed<BusyProbe>("p");
    auto hidden = Probed("h");
    hidden->Object().SetActive(false);
    Frame();
    journal->acts["p quit"] = [] {
        EXPECT_TRUE(ShuttingDown());
        EXPECT_FALSE(SceneObject::Make("menu") || LoadScene("Start"));
    };
    journal->acts["p disabled"] = [] { EXPECT_FALSE(SceneObject::Make("menu")); };
    // The cast holds because each component in this test is a Probe. The hidden h was created, so
    // it is told too, but it was disabled earlier and gets no second disabled line.
    ShutDown(
        [] { TellComponents([](Component& component) { static_cast<Probe&>(component).Write("quit"); }, "OnQuit"); });
    EXPECT_EQ(journal->Take(), "p quit, h quit, p disabled, p destroyed, h destroyed");
    EXPECT_EQ(Frame(), "");
}

TEST_F(Frames, NeitherFramesNorResetsRunInsideCallbacks) {
    steps->written = false;
    Log->SetOutput(false);
    auto probe = Probed<BusyProbe>("p");
    for (auto hook : {"p update", "q created"})
        journal->acts[hook] = [] {
            // If these calls took effect, p update would set itself off again and the reset would
            // take p away.
            RunFrame(1);
            ResetEngine();
        };
    EXPECT_EQ(Frame(), "p start, p update, p late");
    Probed("q");
    EXPECT_TRUE(probe);
}
}
