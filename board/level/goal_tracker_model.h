#pragma once
#include "board/level/goal.h"
#include "board/model/block_model.h"

class InGameModel;

// Counts one goal of the level.
class GoalTrackerModel : public engine::Owner {
public:
    Goal MyGoal;

    // How many goal pieces lie on the board.
    int OnBoard = 0;

    // Tells 1 and the delay, however much the count grew.
    BoardEvent<int, float> ProgressChangedEvent;
    BoardEvent<TileModel*, BlockModel*, float> GoalCollectedEvent;

    explicit GoalTrackerModel(const Goal& goal, int progress = 0);

    // Listens to the board of the level.
    GoalTrackerModel(InGameModel& level, const Goal& goal, int progress);
    ~GoalTrackerModel();
    int Progress() const { return _progress; }
    void SetProgress(int value, float delay);
    BlockTypes GoalType() const { return MyGoal.BlockType; }
    bool IsComplete() const { return _progress >= MyGoal.Value; }

    // It is negative when there were more than wanted.
    int GoalsRemaining() const { return MyGoal.Value - _progress; }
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
