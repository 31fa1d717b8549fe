/*
 * Runs the engine's test runner from inside a test and compares its log and exit code with what
 * they should be. Small scripted tests, registered by name, give one verdict, two, none, an error
 * or an exception, and a component logs an error as soon as it is created. Run writes the scene
 * first, starts the app headless with the given names and seed, and puts the exit code behind the
 * log: 1 for a run that failed, 2 for a name or seed that doesn't exist.
 */
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/platform/app.h"
#include "engine/testing/test_run.h"
#include "tests/engine/scene/content_folder.h"

using namespace engine;

namespace {

// Acts once.
struct Script : IntegrationTest {
    using Act = void (*)(Script& test);
    explicit Script(Act act) : act(act) {}
    void OnUpdate() override {
        // The verdict is the guard: after Pass or Fail, later updates skip the act. NeverEnds
        // gives none, so its empty act is called on each update until the run ends.
        if (!HasVerdict()) act(*this);
    }
    Act act;
};
struct Passes : Script {
    Passes()
        : Script([](Script& test) {
              test.Pass();
              test.Fail("it changed its mind");
          }) {}
};
struct FailsFirst : Script {
    FailsFirst()
        : Script([](Script& test) {
              test.Fail("the bridge is out");
              test.Pass();
          }) {}
};
struct NeverEnds : Script {
    NeverEnds() : Script([](Script&) {}) {}
};
struct LogsAnError : Script {
    LogsAnError()
        : Script([](Script& test) {
              Log->Error("a plank is missing");
              test.Pass();
          }) {}
};
struct Throws : Script {
    Throws() : Script([](Script&) { throw std::runtime_error("there is no bridge"); }) {}
};
struct Draws : Script {
    // The drawn number goes into the failure text, so that it gets into the log, where two draws
    // can be compared.
    Draws() : Script([](Script& test) { test.Fail(std::to_string(Random->Range(0, 1000000))); }) {}
};
struct Creaks : Component {
    void OnCreated() override { Log->Error("the bridge creaks"); }
};
const Register<Passes> passes("Passes");
const Register<FailsFirst> failsFirst("FailsFirst");
const Register<NeverEnds> neverEnds("NeverEnds");
const Register<LogsAnError> logsAnError("LogsAnError");
const Register<Throws> throws("Throws");
const Register<Draws> draws("Draws");
const Register<Creaks> creaks("Creaks");

class TestRunTest : public ContentFolderTest {
protected:
    // Answers what was logged, with the exit code at its end.
    std::string Run(std::vector<std::string> tests, std::string seed = {}, const std::string& scene = "[]") {
        Write("Scenes/Tests.scene", scene);
        int exitCode = App->Run({.Headless = true, .Tests = std::move(tests), .Seed = std::move(seed)});
        return Logged() + std::to_string(exitCode);
    }
};

TEST_F(TestRunTest, TheFirstVerdictHolds) {
    EXPECT_EQ(Run({"Passes", "FailsFirst"}),
              "Passes passed\nFailsFirst failed: the bridge is out\n2 tests with 2 cases: 1 failed\n1");
}

TEST_F(TestRunTest, EachFaultIsNamedAndCounts) {
    EXPECT_EQ(Run({"NeverEnds"}),
              "NeverEnds failed: there was no verdict after 10 s\n1 tests with 1 cases: 1 failed\n1");
}
TEST_F(TestRunTest, ARunThatIsCutShortHasFailed) {
    Write("Scenes/Tests.scene", "[]");
    // Goes past Run, which has no parameter for a limit of frames. Five frames are over before the
    // 10 s after which NeverEnds fails for want of a verdict.
    EXPECT_EQ(App->Run({.Headless = true, .Frames = 5, .Tests = {"NeverEnds"}}), 1);
}
TEST_F(TestRunTest, AnErrorCountsWhateverTheVerdict) {
    EXPECT_EQ(Run({"LogsAnError"}), "a plank is missing\nLogsAnError passed; errors: 1, the first: a plank is "
                                    "missing\n1 tests with 1 cases: 1 failed\n1");
}
TEST_F(TestRunTest, AnErrorOfItsSceneCountsToo) {
    EXPECT_EQ(Run({"Passes"}, {}, R"([{"name": "Bridge", "Creaks": {}}])"),
              "the bridge creaks\nPasses passed; errors: 1, the first: the bridge creaks\n1 tests with 1 cases: 1 "
              "failed\n1");
}
TEST_F(TestRunTest, AFailureEndsTheTest) {
    auto log = Run({"Throws"});
    EXPECT_NE(log.find("Throws failed: "), log.npos) << log;
    EXPECT_NE(log.find("there is no bridge"), log.npos) << log;
    // Game time below 2 s shows that the exception itself ended the test, not the limit of 10 s.
    EXPECT_LT(Time->GameTime(), 2);
}
TEST_F(TestRunTest, AnUnknownNameRunsNothing) { EXPECT_EQ(Run({"Passes", "Pases"}), "There is no test Pases\n2"); }

TEST_F(TestRunTest, EachTestHasTheSameChance) {
    auto log = Run({"Draws", "Draws"});
    auto lines = Split(log, '\n');
    // Both lines hold the number that was drawn, so they are equal when the second test starts
    // from the same random state as the first.
    EXPECT_EQ(lines[0], lines[1]);
}
TEST_F(TestRunTest, ASeedIsANumberOrAState) { EXPECT_EQ(Run({"Draws"}, "nothing"), "There is no seed nothing\n2"); }
}
