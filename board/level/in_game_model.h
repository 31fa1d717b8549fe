#pragma once
#include "board/level/coaching.h"
#include "board/level/goal_tracker_model.h"
#include "board/level/level_definition.h"
#include "board/level/moves_model.h"
#include "board/level/resource_tracker_model.h"
#include "board/level/score_model.h"
#include "board/rules/board_model.h"
#include "core/engine.h"

// Counts the steps on a level whose path has no end.
class InfinitePathTracker {
public:
    int StepsTaken = 0, BoardsCleared = 0;
    BoardEvent<int> StepTakenEvent;
    void IncrementSteps() { StepTakenEvent.Invoke(++StepsTaken); }
};

// The level in play. It listens to its board, and decides after each settled turn: won, on to the next area, out of
// moves, or the next move.
//     auto session = std::make_shared<InGameModel>();
//     session->InitFromBoardModel(level->BoardModel, level);
//     level->BoardModel->StartBoard();
class InGameModel : public engine::Owner {
public:
    // How long it takes until the view shows the next area.
    static constexpr float SHIFT_BOARD_TIME = 2;

    // The last goal is met, maybe in the middle of a turn. It comes once. The feast begins with GoalCompletedEvent, when
    // the board has come to rest.
    BoardEvent<> WonEvent;

    BoardEvent<> GoalCompletedEvent, InfinitePathGoalCompletedEvent;
    CallbackEvent<> GoalsChangedEvent, GoToFocalPointEvent, ForceCoachingEvent;

    // Ends a race as lost. The rules don't raise it: a rival at its flag counts as the end of the moves (MovesModel).
    CallbackEvent<> RivalFinishedEvent;

    // The area that is played.
    std::shared_ptr<BoardFocalPointModel> MyFocalPoint;
    int TotalFocalPoints = 0;
    std::shared_ptr<BoardModel> MyBoardModel;
    std::shared_ptr<ScoreModel> MyScoreModel;
    std::shared_ptr<MovesModel> MyMovesModel;
    std::shared_ptr<LevelDefinition> MyLevelDefinition;

    // The goals of the whole level, and those of the area.
    std::vector<std::shared_ptr<GoalTrackerModel>> GoalTrackers, FocalPointGoalTrackers;

    // For levels that collect resources.
    std::vector<std::shared_ptr<ResourceTrackerModel>> ResourceTrackers;
    std::unique_ptr<InfinitePathTracker> MyInfinitePathTracker;

    // What shows it to the player. There is none when the makers' tools play a level.
    Ref<Component> View;

    ~InGameModel() { UnregisterForEvents(); }
    void InitFromBoardModel(std::shared_ptr<BoardModel> board, std::shared_ptr<LevelDefinition> level);

    // Goes on with the next board of a path without end.
    void InitFromNewBoard(std::shared_ptr<BoardModel> board);
    void UnregisterForEvents();
    void InitNextFocalPoint(bool first = false);
    void OnBalanceDone();

    // One of its goals has come on.
    void OnGoalProgress(int, float);

    void HandleGoalsMet();

    // The moves and special pieces for which a win pays.
    void CountWhatIsLeft() const;

    // Whether the last goal of the last area is met.
    bool IsWon() const;
    bool AreAllGoalsComplete() const;
    bool AreFocalGoalsComplete() const;
    bool IsLargeBoard() const { return TotalFocalPoints > 1; }
    bool IsInfinitePath() const { return MyLevelDefinition && MyLevelDefinition->InfinitePath; }

    // Shows the player a match until the next valid swap.
    void StartForceCoaching();
    void StopForceCoaching();

private:
    void TakeBoard(std::shared_ptr<BoardModel> board);
    void SetupBoard();
    void SetupGoalTrackers();
    void RegisterForEvents();
    void TakeOverHippoManagers();

    // The animals that the level names for the whole board. There are none on most.
    std::shared_ptr<HippoModeManager> _animalsOfAllAreas;
    void swapColorBalanceForCollectionEvent();
    void ReplaceAnyBlocksByFocalPoint();
    void AddStartingBahBahs();
    void handleInfinitePathFinish();

    void TellWhenWon();
    bool _hasToldOfWin = false;

    void OnAddMoves(int moves) { MyMovesModel->AddBonusMoves(moves, 1); }
    void OnStunRival(int, int, int, int) { MyMovesModel->AddBonusMoves(1, 0); }
    void OnInvalidSwap(int, int, int, int) { _numInvalidSwaps++; }
    void OnValidSwap(int, int, int, int);
    void OnBoardStateChanged(BoardModel::BoardState state);
    void SetupCoachingConditions();
    void CheckCoachingConditions();

    // Which area comes next.
    int _currentFocalPoint = 0;

    // How many there were since the last valid one.
    int _numInvalidSwaps = 0;

    // The conditions that this level has.
    std::vector<std::unique_ptr<CoachingCondition>> _coachingConditions;
    bool _isForceCoaching = false;
};
