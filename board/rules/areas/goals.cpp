/*
 * Keeps the goal trackers of the level and answers what the goals still need. The list of trackers
 * is one shared object that spawners also point to, so it is extended in place and not replaced.
 * CountGoals writes what it finds into the trackers, while the other counts work out their answer
 * afresh from the board. The reports at the end turn trackers and board into numbers for each
 * goal, one percentage, and a map of cells with the hits they still take.
 */
#include "board/rules/areas/goals.h"
#include "board/level/goal_tracker_model.h"
#include "board/level/spawner_model.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "gs/data/data.h"
#include <unordered_set>

void Goals::InitGoalTracker() {
    if (!MyGoalTrackers) MyGoalTrackers = std::make_shared<Trackers>();
}
void Goals::SetGoalTrackers(std::span<const std::shared_ptr<GoalTrackerModel>> trackers) {
    InitGoalTracker();
    // Trackers are added to those already there. Passing the same ones again would list them
    // twice.
    MyGoalTrackers->insert(MyGoalTrackers->end(), trackers.begin(), trackers.end());
}
void Goals::UpdateGoalTrackers(std::span<const std::shared_ptr<GoalTrackerModel>> trackers) {
    SetGoalTrackers(trackers);
    // A spawner made before the list existed does not point to it yet. SetGoalTrackers alone does
    // not reach the spawners.
    for (auto& spawner : Board.Spawners.GetActiveSpawners()) spawner->GoalTrackers = MyGoalTrackers;
}

namespace {
bool Counts(const Goal& goal, const BlockModel& block) {
    // A goal without a color accepts pieces of every color.
    return goal.BlockType == block.Type() && (goal.Color == block.Color || goal.Color == BlockColors::NONE);
}
int HitsOf(const BlockModel& block) {
    // The hits that a block still takes: a layered one with three breaks left gives 3, one without
    // layers gives 1.
    return block.IsLayered() ? static_cast<const LayeredBlockModel&>(block).Breaks : 1;
}
}

void Goals::CountGoals() {
    if (!MyGoalTrackers) return;
    // The counts below are added up, so they have to start from zero each time.
    GoalsOnBoard = 0;
    for (auto& tracker : *MyGoalTrackers) tracker->OnBoard = 0;
    Board.ForAllActiveTiles([this](TileModel& tile) {
        auto* piece = tile.SwappableBlock();
        if (!piece) return;
        int n = piece->CountAsOne() ? 1 : HitsOf(*piece);
        // There is no stop at the first match. A red piece that fits both a red goal and one
        // without a color adds to both trackers, and twice to GoalsOnBoard.
        for (auto& tracker : *MyGoalTrackers)
            if (Counts(tracker->MyGoal, *piece)) {
                GoalsOnBoard += n;
                tracker->OnBoard += n;
            }
    });
}

// ---------------------------------------------------------------------- What lies on the board

int Goals::CountTypeOnBoard(std::string_view typeName, int xMin, int xMax, int yMin, int yMax) const {
    // The manager answers for the whole board here; the range is not applied.
    if (typeName == "hippo") return Board.HippoModeMgr ? Board.HippoModeMgr->GetGoalCount() : 0;
    // A block made only for comparison: it tells which layer, type and color to look for. The two
    // names left out are asked of the tile itself.
    auto prototype = typeName == "gold_showing" || typeName == "flower_showing" ? nullptr : NewBlock(typeName);
    std::unordered_set<const BlockModel*> counted;
    int count = 0;
    // The upper limits are exclusive.
    for (int y = yMin; y < yMax; y++)
        for (int x = xMin; x < xMax; x++) {
            auto* tile = Board.GetActiveTile(x, y);
            if (!tile) continue;
            if (typeName == "gold_showing") {
                count += tile->HasGold();
            } else if (typeName == "flower_showing") {
                count += tile->HasFlower();
            } else if (typeName == "grass") {
                // Only cells that are still to be covered count.
                count += tile->CanHaveGrass() && !tile->HasGrassLayer();
            } else if (auto* block = prototype ? tile->GetBlockFromLayer(prototype->TileLayer) : nullptr;
                       block && block->Type() == prototype->Type() && counted.insert(block).second) {
                // With a color in the name each fitting block counts as 1. Without one, a layered
                // block counts its remaining breaks unless it is marked to count as one. The set
                // above keeps a block that several cells share from being counted again.
                if (prototype->Color != BlockColors::NONE)
                    count += block->Color == prototype->Color;
                else
                    count +=
                        block->IsLayered() && !block->CountAsOne() ? static_cast<LayeredBlockModel*>(block)->Breaks : 1;
            }
        }
    return count;
}

int Goals::NumSwappableTypeOnBoard(BlockTypes type) const {
    int count = 0;
    Board.ForAllActiveTiles(
        [&](TileModel& tile) { count += tile.SwappableBlock() && tile.SwappableBlock()->Type() == type; });
    return count;
}
int Goals::NumHippoOnBoard() const {
    return int(
        std::count_if(Board.LargeObstacles.OnBoard.begin(), Board.LargeObstacles.OnBoard.end(), [this](auto& obstacle) {
            // Only the obstacle's own X and Y are tested. One that merely reaches into the active
            // range with another cell does not count.
            return obstacle->Type() == BlockTypes::HIPPO && Board.IsActiveRange(obstacle->X(), obstacle->Y());
        }));
}
bool Goals::IsDropMechanicLevel() const {
    bool found = false;
    Board.ForAllTiles([&](TileModel& tile) {
        // Rows below the active area are left out, but those above its top are searched as well.
        auto* piece = tile.Y() >= Board.ActiveMinY ? tile.SwappableBlock() : nullptr;
        found |= piece && piece->Type() == BlockTypes::DROP;
    });
    return found;
}
bool Goals::HasGrassAsGoal() const {
    return MyGoalTrackers && std::any_of(MyGoalTrackers->begin(), MyGoalTrackers->end(),
                                         [](auto& tracker) { return tracker->GoalType() == BlockTypes::GRASS; });
}
// ---------------------------------------------------------------------- What is left

gs::data::Dictionary Goals::GetRoundEndGoalData() const {
    auto data = gs::data::Data::Obj();
    int number = 0;
    if (MyGoalTrackers)
        for (auto& tracker : *MyGoalTrackers) {
            auto& goal = tracker->MyGoal;
            // A share from 0 to 1, despite the key it is stored under: 5 of 20 left gives 0.25. A
            // goal of 0 would divide by zero and is reported as nothing left.
            float left = goal.Value ? float(tracker->GoalsRemaining()) / float(goal.Value) : 0;
            data.Set("Goal" + std::to_string(++number),
                     gs::data::Data::Obj("type", std::string(engine::NameOf(goal.BlockType)), "color",
                                         std::string(engine::NameOf(goal.Color)), "amount", goal.Value, "remaining",
                                         tracker->GoalsRemaining(), "percentRemaining", left));
        }
    return data;
}

float Goals::GetPercentGoalRemaining() const {
    int total = 0, left = 0;
    if (MyGoalTrackers)
        for (auto& tracker : *MyGoalTrackers) {
            total += tracker->MyGoal.Value;
            left += tracker->GoalsRemaining();
        }
    // Of a path each cell counts.
    if (auto& path = Board.Walkers.CompanionPath; !path.empty()) {
        // The first cell of a path is where the walk starts, so a path of 6 cells has 5 steps.
        // With 3 of them left, and 5 left of a goal of 20, the result is 8 of 25, or 32 percent.
        total += int(path.size()) - 1;
        left += Board.Walkers.PathStepsRemaining();
    }
    // Runs from 0 to 100, unlike the share in GetRoundEndGoalData. Without goals and path it is 0.
    return total < 1 ? 0 : float(left) / float(total) * 100;
}

engine::OrderedMap<std::vector<std::string>> Goals::CreateHeatMap() const {
    using enum BlockTypes;
    engine::OrderedMap<std::vector<std::pair<Vector2Int, int>>> hits;
    auto find = [&](std::string_view key, Vector2Int cell) {
        // Looking up a key also creates its empty list. Such keys do not reach the result, since
        // the texts are made cell by cell.
        auto& cells = hits[key];
        return std::find_if(cells.begin(), cells.end(), [&](auto& entry) { return entry.first == cell; });
    };
    auto add = [&](std::string_view key, Vector2Int cell, int count) {
        auto entry = find(key, cell);
        if (entry == hits[key].end())
            hits[key].push_back({cell, count});
        else
            entry->second += count;
    };
    if (!MyGoalTrackers) return {};
    Board.ForAllActiveTiles([&](TileModel& tile) {
        for (int layer = 0; layer < TileModel::LAYERS; layer++)
            for (auto& tracker : *MyGoalTrackers) {
                auto* block = tile.GetBlockFromLayer(layer);
                // An empty layer is empty for each tracker, so the search moves on to the next
                // layer.
                if (!block) break;
                if (tracker->GoalType() == FLOWER) {
                    auto* rock = tile.GetRockBlock();
                    // A flower is asked of the tile and not of the layer, so this is reached once
                    // for each filled layer. The search keeps it to one entry. Under a rock it
                    // takes the rock's hits.
                    if (tile.HasFlower() && find("FLOWER", tile.BoardPos) == hits["FLOWER"].end())
                        add("FLOWER", tile.BoardPos, rock ? HitsOf(*rock) : 1);
                } else if (Counts(tracker->MyGoal, *block) && block->IsStationary()) {
                    // A large obstacle shows up in several cells. If one of the cells it covers is
                    // already noted under its type, it is skipped, so it appears once, at the cell
                    // visited first. For a small block the list is empty and nothing is skipped.
                    auto area = block->IsLarge() ? LargeObstacleModel::GetLocationsForPos(LARGE_AMULET, block->BoardPos,
                                                                                          Direction::DOWN)
                                                 : Cells();
                    bool counted = std::any_of(area.begin(), area.end(), [&](auto cell) {
                        return find(block->TypeString(), cell) != hits[block->TypeString()].end();
                    });
                    if (!counted) add(block->TypeString(), tile.BoardPos, HitsOf(*block));
                }
            }
    });
    // Grass is a goal of cells still to be covered, which hold no block to find above. Each one
    // counts as a single hit.
    if (HasGrassAsGoal())
        Board.ForAllActiveTiles([&](TileModel& tile) {
            if (!tile.HasGrassLayer() && tile.CanHaveGrass()) add("grass", tile.BoardPos, 1);
        });
    engine::OrderedMap<std::vector<std::string>> texts;
    // The cell 3, 4 with two hits left becomes "3,4,L2".
    for (auto& [key, cells] : hits)
        for (auto& [cell, count] : cells)
            texts[key].push_back(std::to_string(cell.x) + "," + std::to_string(cell.y) + ",L" + std::to_string(count));
    return texts;
}
