#pragma once
#include "board/model/blocks/block_model.h"
#include "board/model/level/goal.h"

class InGameModel;

// Counts one goal of the level.
class GoalTrackerModel : public engine::Owner {
public:
    Goal MyGoal;
    int OnBoard = 0;                           // goal pieces on the board
    OzmEvent<int, float> ProgressChangedEvent; // 1 and the delay, however much it grew
    OzmEvent<TileModel*, BlockModel*, float> GoalCollectedEvent;

    explicit GoalTrackerModel(const Goal& goal, int progress = 0);
    GoalTrackerModel(InGameModel& level, const Goal& goal, int progress); // listens to the board of the level
    ~GoalTrackerModel();
    int Progress() const { return _progress; }
    void SetProgress(int value, float delay);
    BlockTypes GoalType() const { return MyGoal.BlockType; }
    bool IsComplete() const { return _progress >= MyGoal.Value; }
    int GoalsRemaining() const { return MyGoal.Value - _progress; } // negative: more than were wanted
    void CollectGoal(TileModel* tile, BlockModel* block, float delay);
    bool isGoal(const BlockModel& block) const;

private:
    void OnBlockBreak(TileModel* tile, BlockModel* block, bool ignoreEffect, float delay);
    void OnGrass(const engine::Ref<TileModel>& tile, const BlockPtr& block, float delay);
    void OnCollectPopsicle(const BlockPtr& popsicle);
    void OnCollectGold(BlockModel* block, float delay);
    void OnCollectFlower(BlockModel* block, float delay);
    int _progress = 0;
    engine::Ref<BoardModel> _board;
};
