#pragma once
#include "board/model/block_model.h"
#include "core/engine.h"

namespace engine {
class Picture;
}

// Shows a block on the board. Its template bears the name of the block that it shows.
class BlockView : public Component {
public:
    // the first is the block's own
    std::vector<std::shared_ptr<engine::Picture>> SpritesFromAtlas;
    void Describe(Fields& fields) override;

    // until it is given one, a copy of the prototype
    const BlockPtr& Model();
    void SetModel(BlockPtr block) { _model = std::move(block); }

private:
    BlockPtr _model;
};
