#pragma once
#include "app/game/level_flow.h"

class CurrentLevel;

// What comes before a level (level_entry.cpp), and what follows it (after_level.cpp).
class LevelFlow : public ILevelFlow {
public:
    bool CanEnterBoardMode() const override;
    void LoadBoardLevel(std::shared_ptr<ILevelSelection> level) override;
    void ShutdownBoard(bool keepLoaded) override;

    // Destroys the board that has been shut down, once nothing loads any more.
    static void CheckCleanup();

    void RecordWin(int score, int movesLeft) override;
    void OnGameFinished(RoundResultType result, int score, int movesLeft, int pathStepsRemaining, bool showPost,
                        const std::vector<std::shared_ptr<ResourceTrackerModel>>& trackers) override;
    bool OnQuit() override;

private:
    // How a level has ended, and what follows from it.
    struct Round {
        RoundResultType result;
        int score, movesLeft, pathStepsRemaining;
        bool showPost;
        bool IsWon() const { return result == RoundResultType::win; }
    };
    static void FinishInfinitePath();
    void RecordResult(const Round& round);
    static void Report(const Round& round, const CurrentLevel& level, int attempts);
    static void FinishOutOfLevels(const Round& round, const CurrentLevel& level);
    static void FinishGoldGuise(const Round& round, const CurrentLevel& level);
    static void FinishMainLevel(const Round& round, const CurrentLevel& level);

    static void ExitBoardState(bool allowPrompt, bool won);
    static void ExitInfinitePathBoardState();
    static void ExitOutOfLevels();
    static void ExitGoldGuiseEvent();
    static MovesModel::FinishType getFinishType(bool won);
};
