/*
 * Turns the names of pieces into goals and keeps the goals' numbers in step with the board.
 * GetGoalFromTypeStr puts a goal together from three lookups by name, and NameOf leads back from
 * its type and colour. CountOnBoard supplies the numbers, with a way of its own for the animals. A
 * Counts has to be made before an edit and its Update called after it, since it acts on the
 * difference between the two.
 */
#include "tools/editors/panels/goal_edits.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/hippo_mode.h"
#include "board/rules/areas/goals.h"
#include "board/rules/board_model.h"

namespace GoalEdits {

// Compares whole names: "popsicle" is collected, while "waffle_1" and whatever else isn't listed
// has to be broken.
Goal::GoalTypes GoalTypeFromTypeStr(std::string_view name) {
    constexpr std::string_view collected[] = {"popsicle", "gold_showing", "gold_hidden", "flower_showing"};
    return std::ranges::find(collected, name) != std::end(collected) ? Goal::GoalTypes::Collect
                                                                     : Goal::GoalTypes::Break;
}

// The block itself is asked first. The names of gold and flowers count just where no block comes
// of them, and an unknown name ends as MATCH.
BlockTypes BlockTypeFromTypeStr(std::string_view name) {
    if (!GameResourceManager::instance()) return BlockTypes::MATCH;
    if (auto block = NewBlock(name)) return block->Type();
    if (name == "gold_hidden" || name == "gold_showing") return BlockTypes::GOLD;
    return name == "flower_showing" ? BlockTypes::FLOWER : BlockTypes::MATCH;
}

BlockColors BlockColorFromTypeStr(std::string_view name) {
    auto block = NewBlock(name);
    return block ? block->Color : BlockColors::NONE;
}

Goal GetGoalFromTypeStr(std::string_view name, int count) {
    return {GoalTypeFromTypeStr(name), BlockColorFromTypeStr(name), BlockTypeFromTypeStr(name), count, 0};
}
std::string NameOf(const Goal& goal) { return BlockModel::TypeStrFromTypeColor(goal.BlockType, goal.Color); }

// Looks for parts of names, so the exclusions must come first: "red_wildbox" contains "box" and
// would otherwise be counted like "box_3".
bool IsAutoUpdateGoalType(std::string_view name) {
    // These come during play.
    for (auto later : {"wildbox", "mystery_box"})
        if (name.find(later) != name.npos) return false;
    for (auto part : {"popsicle", "waffle", "gold_showing", "flower_showing", "metal_rock", "colored_pie",
                      "mini_amulet", "large_amulet", "cage", "fruit_basket", "box", "statue"})
        if (name.find(part) != name.npos) return true;
    return name == "grass";
}

int CountOnBoard(const LevelDefinition& level, std::string_view name) {
    auto& board = *level.BoardModel;
    // A copy, because kinds are erased from it for the count while the level has to keep them.
    if (name == "hippo" && board.HippoModeMgr) {
        // As soon as one kind has a place, those without one never emerge. Nor do those of which none may be there.
        auto animals = *board.HippoModeMgr;
        bool isAllowed = animals.MaxOnBoard > 0;
        if (!animals.GetAllSpawnLocations().empty())
            std::erase_if(animals.AnimalManagers, [isAllowed](auto& kind) {
                // With one kind that has a place and one that has none, the first alone is
                // counted. If no kind has a place, this is skipped and all of them count.
                return !isAllowed || kind.MaxOnBoard < 1 || kind.AnimalSpawns.empty();
            });
        return animals.GetGoalCount();
    }
    return board.Goals.CountTypeOnBoard(name, 0, board.TileWidth, 0, board.TileHeight);
}

// Counts what is on the board at the moment of the call, so the piece has to be placed before. A
// goal of the same type and colour is left alone, whatever number it asks for.
void SwitchGoal(LevelDefinition& level, std::string_view name) {
    if (name == "companion") return;
    auto goal = GetGoalFromTypeStr(name, CountOnBoard(level, name));
    auto isSame = [&](const Goal& other) { return other.BlockType == goal.BlockType && other.Color == goal.Color; };
    if (std::ranges::any_of(level.Goals, isSame)) return;
    if (level.Goals.size() < Goal::MAX_GOALS) return level.Goals.push_back(goal);
    Log::Error("SetGoalsPanel", "You can't have more than 4 goals");
    level.Goals.back() = goal;
}

void AskForAnimals(LevelDefinition& level, int hits) {
    if (level.FocalPoints && !level.FocalPoints->empty()) return;
    for (auto& goal : level.Goals)
        if (goal.BlockType == BlockTypes::HIPPO) goal.Value = hits;
}

// Without a place nobody could emerge, and the level couldn't be won.
int HitsOfAnimals(const LevelDefinition& level) {
    auto& manager = level.BoardModel->HippoModeMgr;
    bool hasPlaces = manager && !manager->GetAllSpawnLocations().empty();
    return hasPlaces ? CountOnBoard(level, "hippo") : 0;
}

// Remembers goals by name, not by place, so they are found again if the list shifts. Goals that
// IsAutoUpdateGoalType turns down aren't remembered, and their numbers stay as entered.
Counts::Counts(const LevelDefinition& level) : _hits(HitsOfAnimals(level)) {
    for (auto& goal : level.Goals)
        if (auto name = NameOf(goal); IsAutoUpdateGoalType(name)) _before.emplace_back(name, CountOnBoard(level, name));
}
// A goal set by hand to 2 with three waffles on the board stays at 2 until their number changes; a
// fourth waffle then makes it 4. Goals of another name get "before" as their count and so are
// passed over.
void Counts::Update(LevelDefinition& level) const {
    if (int hits = HitsOfAnimals(level); hits != _hits) AskForAnimals(level, hits);
    for (auto& [name, before] : _before)
        for (auto& goal : level.Goals)
            if (int count = NameOf(goal) == name ? CountOnBoard(level, name) : before; count != before)
                goal.Value = count;
}
}
