/*
 * Decides when a player gets help with matching and gives it. The butterfly condition shares the
 * basic one's test of invalid swaps, and after its tutorials also its way of helping. Both count
 * in the same _numExecutions.
 */
#include "board/level/coaching.h"
#include "board/level/in_game_model.h"
#include "board/model/board_game.h"

bool BasicMatchingCondition::IsCoachingLevel(int mainLevel) const {
    return mainLevel > 0 && mainLevel <= IBoardGame::Get().Coaching().BasicMaxLevel;
}

bool BasicMatchingCondition::IsConditionMet(const CoachingConditionContext& context) const {
    // Strictly more: with a setting of 3, help comes only from the fourth invalid swap on.
    return context.NumInvalidSwaps > IBoardGame::Get().Coaching().InvalidSwapsBefore &&
           !context.MyBoardModel.IsInfinitePath;
}

void BasicMatchingCondition::ExecuteCoaching(InGameModel& level) {
    if (IBoardGame::Get().HasTutorials()) level.StartForceCoaching();
    _numExecutions++;
}

bool ButterflyMatchingCondition::IsCoachingLevel(int mainLevel) const {
    return mainLevel > 0 && mainLevel == IBoardGame::Get().Coaching().ButterflyLevel;
}

void ButterflyMatchingCondition::ExecuteCoaching(InGameModel& level) {
    auto& game = IBoardGame::Get();
    // With a setting of 2 the executions counted 0 and 1 go to the tutorial, and the third forces
    // the coaching. They count even when the game has no tutorials.
    if (_numExecutions >= game.Coaching().TutorialsBeforeForce) return BasicMatchingCondition::ExecuteCoaching(level);
    if (game.HasTutorials()) {
        game.EndCurrentTutorial();
        game.PlayTutorial("AutoMatchButterflySeq");
    }
    _numExecutions++;
}
