#pragma once
#include "board/model/blocks/block_model.h"
#include "core/engine.h"

namespace engine {
class Picture;
}

// Shows a block on the board. Its template bears the name of the block that it shows.
class BlockView : public Component {
public:
    std::vector<std::shared_ptr<engine::Picture>> SpritesFromAtlas; // the first is the block's own
    void Describe(Fields& fields) override;

    const BlockPtr& Model(); // until it is given one, a copy of the prototype
    void SetModel(BlockPtr block) { _model = std::move(block); }

private:
    BlockPtr _model;
};
