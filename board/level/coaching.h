#pragma once

class BoardModel;
class InGameModel;
class MovesModel;

// Helps players who go on trying swaps that match nothing. InGameModel asks its conditions whenever the board waits for
// a move.

// What a condition may look at.
struct CoachingConditionContext {
    const BoardModel& MyBoardModel;
    const MovesModel& MyMovesModel;
    int LevelNumber = 0;

    // Since the last valid one.
    int NumInvalidSwaps = 0;
};

class CoachingCondition {
public:
    virtual ~CoachingCondition() = default;
    virtual void ExecuteCoaching(InGameModel& level) = 0;
    virtual bool IsConditionMet(const CoachingConditionContext& context) const = 0;

    // By its number among the main levels. All others have the number 0.
    virtual bool IsCoachingLevel(int mainLevel) const = 0;
};

// Shows a possible match on the first levels.
class BasicMatchingCondition : public CoachingCondition {
public:
    void ExecuteCoaching(InGameModel& level) override;
    bool IsConditionMet(const CoachingConditionContext& context) const override;
    bool IsCoachingLevel(int mainLevel) const override;

protected:
    // How often it has helped in this level.
    int _numExecutions = 0;
};

// Teaches on one level how rockets are made. The first few times it is a tutorial.
class ButterflyMatchingCondition : public BasicMatchingCondition {
public:
    void ExecuteCoaching(InGameModel& level) override;
    bool IsCoachingLevel(int mainLevel) const override;
};
