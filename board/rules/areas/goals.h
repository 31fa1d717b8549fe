#pragma once
#include "board/model/mechanic.h"
#include "engine/base/ordered_map.h"
#include "gs/data/value.h"

// What the level wants of the player, and how much of it lies on the board. Only the part that is played counts, unless
// a name says otherwise.
class Goals : public Mechanic {
public:
    using Mechanic::Mechanic;
    using Trackers = std::vector<std::shared_ptr<GoalTrackerModel>>;

    // The spawners share them.
    std::shared_ptr<Trackers> MyGoalTrackers;
    int GoalsOnBoard = 0;
    void InitGoalTracker();
    void SetGoalTrackers(std::span<const std::shared_ptr<GoalTrackerModel>> trackers);

    // Adds them, and tells the spawners.
    void UpdateGoalTrackers(std::span<const std::shared_ptr<GoalTrackerModel>> trackers);

    // Adds the pieces that lie there now.
    void CountGoals();

    // Where these lay when the level was read.
    using Cells = std::vector<Vector2Int>;
    Cells StartingPopsiclePositions;
    Cells StartingGoldPositions;
    Cells StartingWafflePositions;
    Cells StartingMetalRockPositions;
    Cells StartingCagePositions;

    // By the name of a prototype, of "grass", "hippo" or "gold_showing".
    int CountTypeOnBoard(std::string_view typeName, int xMin, int xMax, int yMin, int yMax) const;
    int NumSwappableTypeOnBoard(BlockTypes type) const;
    int NumDropDownsOnBoard() const { return NumSwappableTypeOnBoard(BlockTypes::DROPDOWN); }
    int NumShoesOnBoard() const { return NumSwappableTypeOnBoard(BlockTypes::SHOE); }
    int NumHippoOnBoard() const;
    bool HasGrassAsGoal() const;

    // Whether there are pets in the area in play or above it, where they may come from.
    bool IsDropMechanicLevel() const;

    // For reports at the end of a round.
    gs::data::Dictionary GetRoundEndGoalData() const;
    engine::OrderedMap<std::vector<std::string>> CreateHeatMap() const;
    float GetPercentGoalRemaining() const;
};
