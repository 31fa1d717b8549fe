/*
 * Turns the board's break and collect events into the count of one goal. A tracker made for a
 * level registers at the events that fit its goal's type, while one made from a goal alone just
 * holds a count. Breaks, grass and flowers run through CollectGoal, which tests the block, keeps
 * OnBoard and raises the count; popsicles and gold add one directly. Each change of the count ends
 * in SetProgress, through which the level hears of it.
 */
#include "board/level/goal_tracker_model.h"
#include "board/level/in_game_model.h"
#include "board/model/board_game.h"
#include "board/obstacles/layered_blocks.h"
#include "core/events/global_event.h"

using enum BlockTypes;

GoalTrackerModel::GoalTrackerModel(const Goal& goal, int progress) : MyGoal(goal) { SetProgress(progress, 0); }

GoalTrackerModel::GoalTrackerModel(InGameModel& level, const Goal& goal, int progress)
    : GoalTrackerModel(goal, progress) {
    auto& board = *level.MyBoardModel;
    _board = board;
    // The delegated constructor has set the starting progress by now, so the level isn't told of
    // it as if it were new.
    ProgressChangedEvent.Register(&level, &InGameModel::OnGoalProgress);
    if (goal.GoalType == Goal::GoalTypes::Collect) {
        GlobalEvent->PopsicleCollected.Register(this, &GoalTrackerModel::OnCollectPopsicle);
        board.GoldCollectedEvent.Register(this, &GoalTrackerModel::OnCollectGold);
        board.FlowerCollectedEvent.Register(this, &GoalTrackerModel::OnCollectFlower);
    } else {
        board.BlockBreakEvent.Register(this, &GoalTrackerModel::OnBlockBreak);
        GlobalEvent->GrassGoalCompletedEvent.Register(this, &GoalTrackerModel::OnGrass);
    }
}
GoalTrackerModel::~GoalTrackerModel() {
    GlobalEvent->PopsicleCollected.UnRegister(this, &GoalTrackerModel::OnCollectPopsicle);
    GlobalEvent->GrassGoalCompletedEvent.UnRegister(this, &GoalTrackerModel::OnGrass);
    // The trackers of an area go before their board.
    if (!_board) return;
    _board->BlockBreakEvent.UnRegister(this, &GoalTrackerModel::OnBlockBreak);
    _board->GoldCollectedEvent.UnRegister(this, &GoalTrackerModel::OnCollectGold);
    _board->FlowerCollectedEvent.UnRegister(this, &GoalTrackerModel::OnCollectFlower);
}

void GoalTrackerModel::SetProgress(int value, float delay) {
    // The new count is stored before the event, so a listener that asks IsComplete gets the
    // present answer. The same value again raises nothing.
    if (std::exchange(_progress, value) != value) ProgressChangedEvent.Invoke(1, delay);
}

bool GoalTrackerModel::isGoal(const BlockModel& block) const {
    if (!block.CollectForGoal) return false;
    bool color = block.Color == MyGoal.Color;
    // A goal of HIPPO takes animals of other types and any colour. A goal of blue MATCH pieces
    // also takes a blue power-up, but not a red one.
    return (block.Type() == MyGoal.BlockType && (color || MyGoal.Color == BlockColors::NONE)) ||
           (MyGoal.BlockType == HIPPO && BlockModel::IsAnimalType(block.Type())) ||
           (MyGoal.BlockType == MATCH && color && BlockModel::IsPowerUpType(block.Type()));
}

// In a level of several areas only what the present one still wants.
static bool IsWantedNow(const BlockModel& block, const engine::Ref<BoardModel>& board) {
    auto* level = board ? board->Level.Get() : nullptr;
    auto wants = [&](auto& goal) { return !goal->IsComplete() && goal->isGoal(block); };
    return !level || level->FocalPointGoalTrackers.empty() || std::ranges::any_of(level->FocalPointGoalTrackers, wants);
}

void GoalTrackerModel::CollectGoal(TileModel* tile, BlockModel* block, float delay) {
    if (!block || IsComplete() || !isGoal(*block)) return;
    // A layered block with Breaks left stays on the board. OnBoard falls before the area is asked,
    // since the piece is gone whether or not it counts.
    bool last = !block->IsLayered() || static_cast<LayeredBlockModel*>(block)->Breaks == 0;
    if (last) OnBoard--;
    if (!IsWantedNow(*block, _board)) return;
    // The count may pass the goal: at 9 of 10 a block with a Count of 3 makes it 12, and
    // GoalsRemaining gives -2.
    SetProgress(_progress + (MyGoal.BlockType == HIPPO ? 1 : block->Count()), delay);
    GoalCollectedEvent.Invoke(tile, block, delay);
    // The level counts what its areas count.
    auto* level = _board ? _board->Level.Get() : nullptr;
    auto isThis = [this](auto& tracker) { return tracker.get() == this; };
    // A tracker of the area and one of the level can both take the same block, so only the level's
    // goes on to report it.
    if (level && std::ranges::any_of(level->FocalPointGoalTrackers, isThis)) return;
    if (MyGoal.BlockType == WAFFLE || MyGoal.BlockType == METAL_ROCK || MyGoal.BlockType == CAGE)
        IBoardReports::Get().GoalCollected(*block, block->BoardPos);
}

void GoalTrackerModel::OnBlockBreak(TileModel* tile, BlockModel* block, bool, float delay) {
    CollectGoal(tile, block, delay);
}
void GoalTrackerModel::OnGrass(const engine::Ref<TileModel>& tile, const BlockPtr& block, float delay) {
    CollectGoal(tile.Get(), block.get(), delay);
}
void GoalTrackerModel::OnCollectPopsicle(const BlockPtr&) {
    if (MyGoal.BlockType == POPSICLE) SetProgress(_progress + 1, 0);
}
void GoalTrackerModel::OnCollectGold(BlockModel*, float) {
    if (MyGoal.BlockType == GOLD) SetProgress(_progress + 1, 0);
}
void GoalTrackerModel::OnCollectFlower(BlockModel* block, float delay) {
    if (MyGoal.BlockType == FLOWER) CollectGoal(block->MyTileModel(), block, delay);
}
