#pragma once
#include "board/level/level_definition.h"

// How the level editor takes the goals of a level: by the names of what they ask for, such as "waffle_1" or "red".
namespace GoalEdits {
Goal GetGoalFromTypeStr(std::string_view name, int count);
Goal::GoalTypes GoalTypeFromTypeStr(std::string_view name);
BlockTypes BlockTypeFromTypeStr(std::string_view name);
BlockColors BlockColorFromTypeStr(std::string_view name);
std::string NameOf(const Goal& goal);

// Whether all that the goal asks for lies on the board from the start, so that the editor counts it.
bool IsAutoUpdateGoalType(std::string_view name);
int CountOnBoard(const LevelDefinition& level, std::string_view name);

// How many hits the animals take that have a place to emerge.
int HitsOfAnimals(const LevelDefinition& level);

// The level asks for what was just placed. A fifth goal takes the place of the fourth.
void SwitchGoal(LevelDefinition& level, std::string_view name);

// The goal of the animals that emerge asks for so many hits. On a long level each area has its own.
void AskForAnimals(LevelDefinition& level, int hits);

// How much of each goal lies on the board, and how many hits the animals take that emerge. After an edit, goals of which
// there is more or less now ask for all of it.
class Counts {
public:
    explicit Counts(const LevelDefinition& level);
    void Update(LevelDefinition& level) const;

private:
    std::vector<std::pair<std::string, int>> _before;
    int _hits;
};
}
