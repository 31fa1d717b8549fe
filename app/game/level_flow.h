#pragma once
#include "app/game/post_game_info.h"
#include <memory>
#include <vector>

class ILevelSelection;
class ResourceTrackerModel;

// How the game goes into a level and out of it:
//     ServiceManager::LevelFlow().LoadBoardLevel(level);
// What comes before and after a level is nearly all of the game, so this is written above it (app/flow/level_flow.h).
class ILevelFlow {
public:
    virtual ~ILevelFlow() = default;

    virtual bool CanEnterBoardMode() const { return false; }
    virtual void LoadBoardLevel(std::shared_ptr<ILevelSelection>) {}

    // With keepLoaded, the root and its camera stay for what follows the level.
    virtual void ShutdownBoard(bool /*keepLoaded*/) {}

    // The last goal is met. All that the player gets for it is recorded now, once, and shown when the feast is over.
    virtual void RecordWin(int /*score*/, int /*movesLeft*/) {}

    // Leads on to the menu or the world that follows.
    virtual void OnGameFinished(RoundResultType, int /*score*/, int /*movesLeft*/, int /*pathStepsRemaining*/,
                                bool /*showPost*/, const std::vector<std::shared_ptr<ResourceTrackerModel>>& = {}) {}

    // The player gives up. False without a level.
    virtual bool OnQuit() { return false; }
};
