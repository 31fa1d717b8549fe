#pragma once
#include "board/view/layered_block_view.h"

// What lies around the piece of a cell. That has its own view, which is left as it is.
class ContainerView : public LayeredBlockView {
public:
    class ContainerModel* MyContainer() const;
    void Break(float delay) override;

    // It swells and shakes before it goes.
    void DestroyBlock() override;
};

class IceCageView : public ContainerView {};
class GatewayView : public ContainerView {};
class MovingContainerView : public ContainerView {};

// Snow, which joins with that on neighbouring cells. The pictures of its heaps begin with a thickness of 1.
class SpreadingObstacleView : public ContainerView {
public:
    void Describe(Fields& fields) override;
    class SpreadingObstacleModel* MySpreadingObstacle() const;
    void InitFromBlockModel(BlockModel& model) override;
    void Break(float delay) override;
    void DestroyBlock() override;
    void SetSpriteForBreaks(bool) override { SetSpreadingObstacleSprite(); }
    void SetSpreadingObstacleSprite();

    // The snow around it follows what the board holds here now.
    void UpdateSurroundingTiles();

    // Until it has grown, the snow around it keeps its edge.
    void GrowAfter(float delay, float seconds) override;

    // By JoinedSides, from 0 to 15.
    std::vector<std::shared_ptr<engine::Picture>> _directionalSpritesFromAtlas, _cornerSpritesFromAtlas;
    Ref<engine::Sprite> _cornerLayer, _topLayer;

protected:
    void RegisterForEvents() override;
    void destroySFX() override;

private:
    void BuildUpLayer(float delay);
    SpreadingObstacleView* SnowAt(TileModel* tile) const;
};
