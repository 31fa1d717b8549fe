#pragma once
#include "app/game/level_flow.h"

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
    static void ExitBoardState(bool allowPrompt, bool won);
    static void ExitInfinitePathBoardState();
    static void ExitOutOfLevels();
    static void ExitGoldGuiseEvent();
    static MovesModel::FinishType getFinishType(bool won);
};
