#pragma once
#include "engine/base/log.h"
#include "engine/testing/integration_test.h"

namespace engine {

// Runs integration tests one after the other, each in a new scene and with the same chance, and logs a line for each
// verdict. Then the program quits; its exit code is 1 if a test failed, or if an error was logged during one.
class TestRun : public Owner {
public:
    ~TestRun();

    // "all" stands for every test there is. The seed is a number or what RandomSource::State gave; without one it is
    // always the same. The player's files stay as they are: the run has folders of its own. False, with an error in the
    // log: there is no such test or no such seed.
    bool Begin(const std::vector<std::string>& names, std::string_view seed = {});

    // Whether all have their verdict.
    bool Done() const { return _at >= _tests.size(); }

    // Lets so much real time pass. Game time goes on by at most a sixtieth of a second a frame, whatever the time scale,
    // since that is what the game is tuned to: more speed means more frames. Only the last one is shown.
    void RunFrames(float seconds);

    // For the frame loop.
    void Step();

    // Somebody watches: what a test has shown stays for a moment.
    bool IsWatched = false;

private:
    void Hear(const LogLine& line);
    void LoadNextScene();
    void StartTest();
    void Judge();
    void GoOn();
    void SeedChance() const;

    std::vector<const Type*> _tests;

    // The one that is running, or waits for its scene.
    std::size_t _at = 0;
    enum class Stage { LoadsScene, Runs, StaysInView } _stage = Stage::LoadsScene;
    int _sceneBefore = 0;
    bool _hasPicture = false;
    Ref<IntegrationTest> _test;
    double _started = 0, _ended = 0;

    // Of the present test, and of all.
    int _errors = 0, _failed = 0, _cases = 0;
    std::string _firstError, _failure;

    std::string _seed, _folder;
};
inline constinit Global<TestRun> Testing;
}
