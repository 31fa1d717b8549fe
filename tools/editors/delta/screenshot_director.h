#pragma once
#include "core/engine.h"
#include "services/screenshot_director.h"

class BoardModel;

// Photographs levels for their makers: each is loaded onto the test board, and its picture is taken once it waits for the
// first move. It outlives the scenes of a run.
class ScreenshotDirector : public Component, public IScreenshotDirector {
public:
    static constexpr float SCREENSHOT_TIMEOUT_SECONDS = 10;

    void Describe(Fields& fields) override;
    void OnUpdate() override;

    // The pictures of the run before are gone then. Nothing happens without levels.
    void GenerateShots(std::vector<ScreenshotLevel> levels) override;
    void OpenScreenshotsFolder() override;
    void createScreenshotsFolder();
    bool IsRunning() const { return _isRunning; }

    static std::string getPath();

    // The path, or with a number before its ending the first that is free.
    static std::string getNextFileName(const std::string& path);

private:
    void loadNextLevel();
    void End();

    // Long boards are seen from further away, and for the picture without what lies over them.
    static void fitLongLevel(const BoardModel& board);
    static void UncoverLongLevel(const BoardModel& board);
    engine::Routine TakePicture();

    std::vector<ScreenshotLevel> _levels;
    std::size_t _currentLevel = 0;
    bool _isRunning = false;

    // The level has just been loaded, and its board hasn't been seen yet.
    bool _wasLoading = false;

    // The number of the scene that is left for the level's.
    int _sceneBefore = 0;
    double _loadStartTime = 0;

    // Whether the game explained nothing before the run either.
    bool _skippedTutorials = false;

    // Each picture begins with the same chance. This is the one that the game goes on with.
    std::string _chanceBefore;
};
