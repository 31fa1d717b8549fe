/*
 * Looks through a level for what would spoil it and words the findings for its maker. SaveReport
 * gathers hints, but first changes the level by making its spawners anew. findInvalidLevelData
 * changes nothing in the level and answers true for too few moves or a broken path. Hints about
 * goals are worked out for the whole board, or area by area where the level has focal points.
 */
#include "tools/editors/level/level_checks.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/popsicles.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "tools/editors/panels/goal_edits.h"
#include "tools/editors/panels/piece_tip.h"

static std::string Text(Vector2Int cell) { return "(" + std::to_string(cell.x) + ", " + std::to_string(cell.y) + ")"; }

// Two cells become "(2, 3), (4, 5)"; no cells give an empty text.
static std::string Text(const std::vector<Vector2Int>& cells) {
    std::string text;
    for (auto cell : cells) text += (text.empty() ? "" : ", ") + Text(cell);
    return text;
}

// Answers true so that a check can return it directly as "is wrong". The text is added to why, not
// put in its place, so several findings stand there together.
static bool Fail(const std::string& text, std::string* why) {
    Log::Error("LevelEditorController", text);
    if (why) *why += "- " + text + " \n";
    return true;
}

static bool AsksForSomething(const std::vector<Goal>& goals) {
    // A goal with the value 0 asks for nothing, so a list of such goals counts as no goal at all.
    return std::ranges::any_of(goals, [](auto& goal) { return goal.Value > 0; });
}

// Where a companion walks, the end of the way is what the player wants.
static std::string MissingGoals(const LevelDefinition& level) {
    if (!level.BoardModel->Walkers.CompanionPath.empty()) return "";
    if (!level.FocalPoints || level.FocalPoints->empty())
        return AsksForSomething(level.Goals) ? "" : "- The level has no goal: it is won before its first move \n";
    std::string report;
    for (std::size_t i = 0; i < level.FocalPoints->size(); i++)
        if (!AsksForSomething((*level.FocalPoints)[i]->Goals))
            report += "- Area " + std::to_string(i + 1) + " has no goal: it is won before its first move \n";
    return report;
}

// Some things lie on the board from the start, and never come later. Animals emerge only where they have a place.
static std::string GoalsOutOfReach(const LevelDefinition& level) {
    using enum BlockTypes;
    constexpr BlockTypes given[] = {WAFFLE, POPSICLE, GOLD,         FLOWER,       METAL_ROCK,
                                    BOX,    STATUE,   FRUIT_BASKET, LARGE_AMULET, HIPPO};
    std::string report;
    auto check = [&](const std::vector<Goal>& goals, const std::string& place, const auto& countOf) {
        for (auto& goal : goals) {
            if (std::ranges::find(given, goal.BlockType) == std::end(given)) continue;
            auto name = GoalEdits::NameOf(goal);
            // A goal for 5 where 3 lie on the board is reported as "has only 3"; a goal for
            // exactly 3 passes.
            if (int count = countOf(name); goal.Value > count)
                report += "- A goal asks for " + std::to_string(goal.Value) + ", but " + place + " has only " +
                          std::to_string(count) + ": " + PieceTip::WordsFor(name) + " \n";
        }
    };
    if (!level.FocalPoints || level.FocalPoints->empty()) {
        // For animals the hits they take are counted, and for all else the pieces on the board.
        check(level.Goals, "the board", [&](auto& name) {
            return name == "hippo" ? GoalEdits::HitsOfAnimals(level) : GoalEdits::CountOnBoard(level, name);
        });
    } else {
        for (std::size_t i = 0; i < level.FocalPoints->size(); i++) {
            auto& area = *(*level.FocalPoints)[i];
            // Each area counts what lies within its own active bounds. For hippos the answer is
            // the largest int, which no goal exceeds, so an area never reports them.
            check(area.Goals, "area " + std::to_string(i + 1), [&](auto& name) {
                // They can come over from the area before.
                if (name == "hippo") return INT32_MAX;
                return level.BoardModel->Goals.CountTypeOnBoard(name, area.ActiveMinX(), area.ActiveMaxX(),
                                                                area.ActiveMinY(), area.ActiveMaxY());
            });
        }
    }
    return report;
}

// Blankets count what breaks. Toys, eggs and flowers are collected and grass grows; what began in any colour has got one
// by then, but for special pieces.
static std::string BlanketsThatStay(const BoardModel& board) {
    std::string report;
    for (std::size_t i = 0; i < board.Blankets.OnBoard.size(); i++) {
        auto& goal = board.Blankets.OnBoard[i]->Goal;
        // A blanket without a goal has nothing to be checked and is passed over.
        if (!goal) continue;
        bool hasColors =
            BlockModel::CanHaveColor(goal->BlockType) || BlockModel::DoesBlockHaveAnyVariants(goal->BlockType);
        // Special pieces are left out here because they can stay without a colour. For a piece
        // that can have one, a goal to break it in the colour NONE is reported, while the same
        // goal with a colour named passes. Grass is reported either way.
        bool isAnyColor = goal->Color == BlockColors::NONE && hasColors && !BlockModel::IsPowerUpType(goal->BlockType);
        if (goal->GoalType == Goal::GoalTypes::Break && goal->BlockType != BlockTypes::GRASS && !isAnyColor) continue;
        report += "- Blanket " + std::to_string(i + 1) +
                  " never lifts, since it can't count this: " + PieceTip::WordsFor(GoalEdits::NameOf(*goal)) + " \n";
    }
    return report;
}

std::string LevelChecks::SaveReport(LevelDefinition& level) {
    auto& board = *level.BoardModel;
    board.Conveyors.CheckFocalSeparatedConveyors();
    // The list is emptied first, then filled with the default spawners and then with the level's
    // own. All this comes before WeirdSpawners is asked below, so that the report speaks of the
    // spawners as they are saved.
    board.Spawners.SpawnersOnBoard.clear();
    board.Spawners.UpdateDefaultSpawners();
    level.UpdateCustomSpawners();
    std::string report;
    if (!board.Popsicles.ArePopsiclesCovered()) report += "- Remember to cover all the popsicles with ice! \n";
    // Nothing else sets them free, not even a rock.
    bool isAnyBare = false;
    // One egg without snow is enough: |= keeps the finding while the other tiles are visited.
    board.ForAllTiles([&](const TileModel& tile) { isAnyBare |= tile.HasGold() && !tile.HasSpreadable(); });
    if (isAnyBare) report += "- Remember to cover all the eggs with snow! \n";
    if (level.Goals.size() > Goal::MAX_GOALS)
        report += "- You have defined more than " + std::to_string(Goal::MAX_GOALS) + " goals \n";
    if (auto weird = board.Spawners.WeirdSpawners(); !weird.empty())
        report += "- Nothing falls into these cells, since they have spawners: " + Text(weird) + " \n";
    return report + MissingGoals(level) + GoalsOutOfReach(level) + BlanketsThatStay(board);
}

bool LevelChecks::findInvalidLevelData(const LevelDefinition& level, std::string* why) {
    auto& board = *level.BoardModel;
    // Fail runs only if there are too few moves, since && stops before it otherwise.
    bool isWrong = level.Moves < 1 && Fail("A level needs at least one move, not " + std::to_string(level.Moves), why);
    // Unlike ||, |= still calls the check when something is wrong already, so one pass reports the
    // moves and both paths.
    isWrong |= checkInvalidPaths(board.Walkers.CompanionPath, why);
    isWrong |= checkInvalidPaths(board.Walkers.RivalPath, why);
    return isWrong;
}

// An empty path is fine: then nobody walks there. The check ends at the first fault, so a path
// adds at most one line to why.
bool LevelChecks::checkInvalidPaths(const Path& path, std::string* why) {
    if (path.size() == 1)
        return Fail("Path is 1 tile long at " + Text(path[0]) + ". It must be at least two tiles", why);
    for (std::size_t i = 1; i < path.size(); i++)
        if ((path[i] - path[i - 1]).SqrMagnitude() != 1)
            return Fail("Invalid path connection found between " + Text(path[i - 1]) + " and " + Text(path[i]), why);
    return false;
}
