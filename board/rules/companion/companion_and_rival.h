#pragma once
#include "board/model/mechanic.h"
#include "board/rules/board_events.h"

class BoardFocalPointModel;

// The companion, a tortoise, walks along its path by one cell for each shoe that breaks. On some levels it has a rival,
// a hare, which runs along a path of its own by the moves that the player makes. Both set out when the board has come
// to rest. What stands in their way costs them a step, and takes a hit.
class CompanionAndRival : public Mechanic {
public:
    using Mechanic::Mechanic;
    using Path = BoardEvents::Path;
    using CompanionMode = BoardEvents::CompanionMode;

    CompanionMode MyCompanionMode = CompanionMode::NONE;

    // Through the whole level, and the parts of them on the area that is played.
    Path CompanionPath;
    Path RivalPath;
    Path CurrentPathForFocalPoint;
    Path CurrentRivalPathForFocalPoint;

    // How far each has got on the part that is played.
    int CompanionIndex = 0;
    int RivalIndex = 0;

    // Whether they walk on this area, and have reached the end of their path.
    bool CompanionModeActive = false;
    bool RivalModeActive = false;
    bool CompanionExitReached = false;
    bool RivalExitReached = false;

    // The companion has reached the end of the level.
    bool CompanionGoalComplete = false;

    // The hare gets moves of its own when the player buys more.
    bool IsInExtraMovesMode = false;
    int ExtraMoveCount = 0;
    bool IsRivalFreezeJumpEnabled = true;

    // An area begins: both stand at the start of their paths.
    void SetupCompanionModeForActiveArea(bool lastFocal);

    // ------------------------------------------------------------------ Steps that are earned
    // "0120": the hare's steps after the first, second, third and fourth move, and so on from the start.
    void SetRivalMovePattern(std::string_view pattern);
    void NotifyRivalOfSwap();
    void BreakShoe();

    // The hare stays where it is after one of the next moves.
    void StunRival(const BlockModel& piece);
    void StunRivalFor(int turns);
    void SetRivalExtraMoves(int moves);

    // ------------------------------------------------------------------ Walking
    bool CompanionCanWalk() const;
    bool RivalCanWalk() const;

    // By one cell at a time, until both have used up their steps. Then the board goes on.
    void StartSteppingCompanionAndRival();

    // A companion that stayed where it was during this turn falls into the pit under it.
    void CheckPitfalls();
    void FinishRival();
    void TurnEnded() override;

    // ------------------------------------------------------------------ Questions
    int GetSwapsUntilRivalMove() const;

    // Together with those for which it is stunned.
    int GetSwapsUntilRivalRuns() const;
    int RivalStuns() const { return _rivalStuns; }
    int RivalTurnsFromGoal() const;
    int GetRivalTilesFromGoal() const;
    int CompanionStepsFromGoal() const;

    // How many the companion had when it set out.
    int TotalCompanionSteps() const { return _totalSteps; }
    int PathStepsRemaining() const;
    Vector2Int GetCompanionLocation() const;
    Vector2Int GetCompanionTrophyLocation() const;
    Vector2Int GetRivalLocation() const;
    Vector2Int GetRivalTrophyLocation() const;
    bool IsRivalFacingVertical() const;
    Path GetPathForFocalPoint(const BoardFocalPointModel& area) const;
    Path GetRivalPathForFocalPoint(const BoardFocalPointModel& area) const;

    void PlayCompanionAnimation(std::string animName);
    void PlayRivalAnimation(std::string animName);

    // ------------------------------------------------------------------ For the editor
    void AddTileCompanionToPath(TileModel& tile);
    void AddTileRivalToPath(TileModel& tile);
    void RemoveTileFromCompanionPath(TileModel& tile);
    void RemoveTileFromRivalPath(TileModel& tile);

private:
    void InitCompanionMode(bool lastFocal);
    void StepCompanionAndRival();

    // These answer whether there is a step left.
    bool StepCompanion();
    bool StepRival();
    void HitObstacle(TileModel& next);
    void TellSwapsUntilRivalMove();

    // How many each may still take.
    int _stepsLeft = 0;
    int _rivalStepsLeft = 0;
    int _totalSteps = 0;
    int _rivalStuns = 0;
    int _swapsMade = 0;
    std::vector<int> _rivalStepPattern;

    // In this turn.
    bool _companionMoved = false;
    bool _stuckInPitfall = false;
};
