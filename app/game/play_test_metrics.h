#pragma once
#include "engine/base/handlers.h"
#include <memory>

class BlockModel;
class InGameModel;

// What is recorded of levels that their makers try out. It does nothing until the level editor puts its own in place.
class IPlayTestMetrics {
public:
    virtual ~IPlayTestMetrics() = default;
    static IPlayTestMetrics& Get();
    static void Set(std::shared_ptr<IPlayTestMetrics> metrics);

    // The level is set up, and its view is made.
    virtual void LevelEntered(int number, int revision) { (void)number, (void)revision; }

    // One of the player's own. Those of tutorials don't count.
    virtual void BoosterUsed() {}
    virtual void BoardShuffled() {}
    virtual void MovesPurchased(int moves) { (void)moves; }

    // Before the feast for the moves that are left.
    virtual void MovesAreOver(int movesLeft) { (void)movesLeft; }
    virtual void LevelCompleted(InGameModel& level, bool won) { (void)level, (void)won; }

    // A block broke in a level that is tried out, by what its maker's move has set going and not by the move itself.
    static engine::Handlers<const BlockModel&>& BrokenInCascade();
};
