/*
 * Runs the chosen tests one by one as a small state machine that the frame loop steps in its input
 * phase. LoadNextScene asks for a scene, StartTest puts the test into it once it has come, Judge
 * looks for a verdict in each frame, and GoOn moves to the next test or quits. Meanwhile Hear
 * counts logged errors against the present test.
 */
#include "engine/testing/test_run.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/platform/app.h"
#include "engine/platform/files.h"
#include "engine/render/screen.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"
#include <filesystem>
#include <unistd.h>

namespace engine {

void IntegrationTest::Pass() {
    if (!HasVerdict()) _verdict = Verdict::Passed;
}
void IntegrationTest::Fail(std::string reason) {
    if (HasVerdict()) return;
    _verdict = Verdict::Failed;
    _reason = std::move(reason);
}

static const FrameStep step(Phase::Input, 0, [] {
    if (Testing.Made()) Testing->Step();
});

TestRun::~TestRun() {
    std::error_code ignored;
    if (!_folder.empty()) std::filesystem::remove_all(_folder, ignored);
}

// ---------------------------------------------------------------------- The run

bool TestRun::Begin(const std::vector<std::string>& names, std::string_view seed) {
    _seed = seed.empty() ? "1" : seed;
    // A seed that is no number is tried as a state. This only checks it: SeedChance sets it again
    // before each test.
    if (!ToInteger(_seed) && !Random->SetState(_seed)) {
        Log->Error("There is no seed " + _seed);
        return false;
    }
    _tests.clear();
    _at = 0;
    for (auto& name : names) {
        auto before = _tests.size();
        for (auto* type : Type::All())
            if ((name == "all" || name == type->Name()) && type->Is(typeid(IntegrationTest))) _tests.push_back(type);
        if (_tests.size() > before) continue;
        Log->Error("There is no test " + name);
        return false;
    }
    if (_folder.empty()) _folder = Files->Temporary() + "/tests-" + std::to_string(getpid());
    Files->SetFolders(Files->Content(), _folder + "/kept", _folder + "/temporary");
    // Registered before the first scene is loaded, so that errors from loading are heard too.
    Log->Listeners.Register(this, &TestRun::Hear);
    LoadNextScene();
    return true;
}

void TestRun::RunFrames(float seconds) {
    // Where nothing can be seen, nobody has to wait.
    constexpr int most = 500;
    // The limit gives control back to the caller even if a test without a picture takes long.
    for (int i = 0; IsWatched && !_hasPicture && !Done() && i < most; i++) {
        Screen->SetShown(false);
        engine::RunFrames(1, seconds);
    }
    // At a time scale of 2.5 this makes 3 frames, each with a third of the time. A scale of 0
    // still gives one frame.
    int frames = std::max(1, int(std::ceil(Time->TimeScale())));
    for (int left = frames; left > 0; left--) {
        Screen->SetShown(left == 1);
        engine::RunFrames(1, seconds / float(frames));
    }
}

// Handles one stage per call, so a test that was just started is judged in the next frame at the
// earliest. A scene has come when its number differs from the one noted before loading.
void TestRun::Step() {
    if (Done()) return;
    constexpr double inView = 2;
    if (_stage == Stage::Runs)
        Judge();
    else if (_stage == Stage::StaysInView && Time->GameTime() >= _ended + inView)
        GoOn();
    else if (_stage == Stage::LoadsScene && SceneNumber() != _sceneBefore)
        StartTest();
}

void TestRun::LoadNextScene() {
    _stage = Stage::LoadsScene;
    // What goes wrong while its scene is made counts for the test.
    _errors = 0;
    _firstError.clear();
    _failure.clear();
    _sceneBefore = SceneNumber();
    std::unique_ptr<IntegrationTest> specimen(_tests[_at]->MakeAs<IntegrationTest>());
    _hasPicture = specimen->Scene() != IntegrationTest::SceneWithoutPicture;
    if (LoadScene(specimen->Scene())) return;
    // The test can't run without it, and nor can those after it.
    _failed++;
    // GoOn adds one, which puts _at past the end. Of 5 tests, _at becomes 4 and then 5, so the run
    // is over.
    _at = _tests.size() - 1;
    GoOn();
}

void TestRun::SeedChance() const {
    for (auto* source : {&*Random, &*Chance})
        if (auto number = ToInteger(_seed))
            source->Seed(std::uint64_t(*number));
        else
            source->SetState(_seed);
}

void TestRun::StartTest() {
    // Seeded after the scene was made, so that neither loading nor earlier tests affect the chance
    // this test gets.
    SeedChance();
    _started = Time->GameTime();
    _stage = Stage::Runs;
    auto object = SceneObject::Make(std::string(_tests[_at]->Name()));
    object->Add(*_tests[_at]);
    _test = object->Find<IntegrationTest>();
}

// ---------------------------------------------------------------------- Verdicts

void TestRun::Hear(const LogLine& line) {
    if (line.kind != LogKind::Error && line.kind != LogKind::Exception) return;
    if (!_errors++) _firstError = line.text;
    // Only an exception ends the test, through Judge. A plain error lets it run on but spoils its
    // result.
    if (line.kind == LogKind::Exception && _failure.empty()) _failure = line.text;
}

void TestRun::Judge() {
    std::string line(_tests[_at]->Name());
    if (_test) {
        // What was thrown has ended a step of the test, and it can't go on.
        if (!_failure.empty()) _test->Fail(_failure);
        double limit = _test->TimeLimit();
        if (!_test->HasVerdict() && Time->GameTime() - _started < limit) return;
        // Changes nothing if there is a verdict already, so this line is reached safely by
        // finished tests too.
        _test->Fail("there was no verdict after " + std::to_string(int(limit)) + " s");
        _cases += _test->Cases();
        line += _test->Passed() ? " passed" : " failed: " + _test->Reason();
    } else {
        line += " failed: it was destroyed before its verdict";
    }
    if (_errors) line += "; errors: " + std::to_string(_errors) + ", the first: " + _firstError;
    // A test that passed but logged errors counts as failed. Its line goes out as a warning, a
    // kind that Hear ignores.
    bool isGood = _test && _test->Passed() && !_errors;
    _failed += !isGood;
    if (isGood)
        Log->Info(line);
    else
        Log->Warning(line);
    _stage = Stage::StaysInView;
    _ended = Time->GameTime();
    if (!IsWatched || !_hasPicture) GoOn();
}

void TestRun::GoOn() {
    if (++_at < _tests.size()) return LoadNextScene();
    Log->Info(std::to_string(_tests.size()) + " tests with " + std::to_string(_cases) +
              " cases: " + (_failed ? std::to_string(_failed) + " failed" : "all passed"));
    // What the last test shows stays for a picture.
    App->Quit(_failed ? 1 : 0);
}
}
