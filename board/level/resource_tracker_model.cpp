/*
 * Adds a fixed amount to the progress for each broken piece of the tracked colour, then tells its
 * listeners.
 */
#include "board/level/resource_tracker_model.h"
#include "board/level/in_game_model.h"

ResourceTrackerModel::ResourceTrackerModel(InGameModel& level, BlockPtr tracked, std::string name, int progress)
    : MyBlockModel(std::move(tracked)), Progress(progress), Name(std::move(name)), _board(*level.MyBoardModel) {
    _board->BlockBreakEvent.Register(this, &ResourceTrackerModel::OnBlockBreak);
}
ResourceTrackerModel::~ResourceTrackerModel() {
    // The board may be gone before its tracker.
    if (_board) _board->BlockBreakEvent.UnRegister(this, &ResourceTrackerModel::OnBlockBreak);
}

void ResourceTrackerModel::OnBlockBreak(TileModel* tile, BlockModel* block, bool, float delay) {
    // Only the colour is compared, so the type of the piece doesn't matter.
    if (!block || !MyBlockModel || block->Color != MyBlockModel->Color) return;
    Progress += ResourceValue;
    ResourceCollectedEvent.Invoke(tile, block, delay);
}
