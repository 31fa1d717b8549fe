#pragma once
#include "board/level/level_definition.h"

// What is wrong with a level that was made.
namespace LevelChecks {
using Path = std::vector<Vector2Int>;

// Brings the level into the form in which it is saved, and answers a report for its maker.
std::string SaveReport(LevelDefinition& level);

// Whether it must not be saved. The log says why.
bool findInvalidLevelData(const LevelDefinition& level, std::string* why = nullptr);
bool checkInvalidPaths(const Path& path, std::string* why = nullptr);
}
