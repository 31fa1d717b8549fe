#pragma once
#include "board/view/layered_block_view.h"

class BoardView;

// Moss, which joins with that on neighbouring cells. The pictures of its heaps begin with a thickness of 1.
class RockView : public LayeredBlockView {
public:
    void Describe(Fields& fields) override;
    void SetSpriteForBreaks(bool animate) override { SetSpriteForGoop(animate); }
    void SetSpriteForGoop(bool animate);
    void DestroyBlock() override;
    void ShowTopLayer(bool show);
    void UpdateSurroundingTiles();

    // Whether a cell still shows moss, though its board may have taken it already.
    static bool tileIsGoop(const TileModel* tile, const BoardView* board);

    // By JoinedSides, from 0 to 15.
    std::vector<std::shared_ptr<engine::Picture>> _directionalSpritesFromAtlas;

    // In the order of JoinedSides: up left, up right, down right, down left.
    std::vector<Ref<engine::Sprite>> _cornerSpritesRenderers;

    Ref<engine::Sprite> _topLayer;

protected:
    void breakLayer() override { destroySFX(); }
    void destroySFX() override;
};
