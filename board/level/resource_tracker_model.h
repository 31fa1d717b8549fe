#pragma once
#include "board/model/block_model.h"
#include "core/events/callback_event.h"

class InGameModel;

// Counts what the pieces of one colour bring in.
class ResourceTrackerModel : public engine::Owner {
public:
    // Pieces of its colour bring the resource.
    BlockPtr MyBlockModel;
    int Progress = 0;
    std::string Name;

    // How much each piece brings.
    int ResourceValue = 10;
    CallbackEvent<TileModel*, BlockModel*, float> ResourceCollectedEvent;

    // Listens to the board of the level.
    ResourceTrackerModel(InGameModel& level, BlockPtr tracked, std::string name, int progress);
    ~ResourceTrackerModel();

private:
    void OnBlockBreak(TileModel* tile, BlockModel* block, bool ignoreEffect, float delay);
    engine::Ref<BoardModel> _board;
};
