#pragma once
#include "board/view/layered_block_view.h"

class LargeObstacleModel;

// Base of what covers several cells and has one view, in the middle of the square whose lower left cell is its anchor.
// It also shows the bubble that takes a hit in its place.
class LargeObstacleView : public LayeredBlockView {
public:
    // Anything but a large obstacle leaves the view as it is.
    void InitFromBlockModel(BlockModel& model) override;
    void Break(float delay) override;
    void OnDespawned() override;

    LargeObstacleModel* LargeObstacle() const;

    Ref<SceneObject> BubbleObj;

protected:
    void RegisterForEvents() override;

    // A hit is seen, with so many left after it. Of two hits the later one may be seen first: then it shows both.
    virtual void ShowHit(int left) = 0;

    // When its model has gone from the cells already, others may stand there while it is still on its way out.
    void LeaveCell();

private:
    void PlaceBubble();
    void bubbleAdded();
    void bubblePopped(float delay);

    // It was hit, and bursts when that is seen.
    Ref<SceneObject> _hitBubble;
};
