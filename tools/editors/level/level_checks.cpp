#include "tools/editors/level/level_checks.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/popsicles.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"

static std::string Text(Vector2Int cell) { return "(" + std::to_string(cell.x) + ", " + std::to_string(cell.y) + ")"; }

static bool Fail(const std::string& text, std::string* why) {
    Log::Error("LevelEditorController", text);
    if (why) *why += "- " + text + " \n";
    return true;
}

std::string LevelChecks::SaveReport(LevelDefinition& level) {
    auto& board = *level.BoardModel;
    board.Conveyors.CheckFocalSeparatedConveyors();
    board.Spawners.SpawnersOnBoard.clear();
    board.Spawners.UpdateDefaultSpawners();
    level.UpdateCustomSpawners();
    std::string report;
    if (!board.Popsicles.ArePopsiclesCovered()) report += "- Remember to cover all the popsicles with ice! \n";
    if (level.Goals.size() > Goal::MAX_GOALS)
        report += "- You have defined more than " + std::to_string(Goal::MAX_GOALS) + " goals \n";
    if (board.Spawners.IsWeirdSpawner()) report += "- Check for weird spawners \n";
    return report;
}

bool LevelChecks::findInvalidLevelData(const LevelDefinition& level, std::string* why) {
    auto& board = *level.BoardModel;
    bool isWrong = level.Moves < 1 && Fail("A level needs at least one move, not " + std::to_string(level.Moves), why);
    isWrong |= checkInvalidPaths(board.Walkers.CompanionPath, why);
    isWrong |= checkInvalidPaths(board.Walkers.RivalPath, why);
    return isWrong | board.Spawners.IsWeirdSpawner();
}

bool LevelChecks::checkInvalidPaths(const Path& path, std::string* why) {
    if (path.size() == 1)
        return Fail("Path is 1 tile long at " + Text(path[0]) + ". It must be at least two tiles", why);
    for (std::size_t i = 1; i < path.size(); i++)
        if ((path[i] - path[i - 1]).SqrMagnitude() != 1)
            return Fail("Invalid path connection found between " + Text(path[i - 1]) + " and " + Text(path[i]), why);
    return false;
}
