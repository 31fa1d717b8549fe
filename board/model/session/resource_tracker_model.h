#pragma once
#include "board/model/blocks/block_model.h"
#include "core/callback_event.h"

class InGameModel;

// Counts what the pieces of one colour bring in.
class ResourceTrackerModel : public engine::Owner {
public:
    BlockPtr MyBlockModel; // of that colour
    int Progress = 0;
    std::string Name;
    int ResourceValue = 10; // of each piece
    CallbackEvent<TileModel*, BlockModel*, float> ResourceCollectedEvent;

    ResourceTrackerModel(InGameModel& level, BlockPtr tracked, std::string name, int progress); // listens to the board of the level
    ~ResourceTrackerModel();

private:
    void OnBlockBreak(TileModel* tile, BlockModel* block, bool ignoreEffect, float delay);
    engine::Ref<BoardModel> _board;
};
