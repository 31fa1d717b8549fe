/*
 * Shows an obstacle that covers several cells, along with the bubble that may be around it. The
 * model's events drive the bubble: one makes the object and fits it to the cells, the other moves
 * it from BubbleObj to _hitBubble, where it waits to burst. Hits come through Break, which reads
 * the model at once and shows the result after the delay. A view that is despawned gives up both
 * bubbles.
 */
#include "board/view/obstacles/large_obstacle_view.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/large_obstacles.h"
#include "board/view/tile_view.h"

LargeObstacleModel* LargeObstacleView::LargeObstacle() const { return ModelAs<LargeObstacleModel>(); }

void LargeObstacleView::InitFromBlockModel(BlockModel& model) {
    if (!dynamic_cast<LargeObstacleModel*>(&model)) return;
    LayeredBlockView::InitFromBlockModel(model);
    // A bubble that the model has from the start may have come before this view listened, so it is
    // made here. bubbleAdded does nothing if one is there already.
    if (LargeObstacle()->HasBubble()) bubbleAdded();
}

void LargeObstacleView::RegisterForEvents() {
    LayeredBlockView::RegisterForEvents();
    auto* obstacle = LargeObstacle();
    if (!obstacle) return;
    Hear(obstacle->AddBubbleEvent, &LargeObstacleView::bubbleAdded);
    Hear(obstacle->PopBubbleEvent, &LargeObstacleView::bubblePopped);
}

void LargeObstacleView::OnDespawned() {
    for (auto* bubble : {&BubbleObj, &_hitBubble}) engine::Destroy(std::exchange(*bubble, nullptr));
    LayeredBlockView::OnDespawned();
}

void LargeObstacleView::Break(float delay) {
    auto* obstacle = LargeObstacle();
    // Read now, not when the timer fires, as the model may have been hit again by then.
    int left = obstacle ? obstacle->Breaks : 0;
    _pendingBreaks++;
    engine::After(&Object(), delay, [this, left] {
        _pendingBreaks--;
        // Hits that leave 2 and then 1 may be seen the other way round. The second then sets the
        // layer to 1, and the first finds 2 >= 1 and shows nothing.
        if (left >= _currentLayer) return;
        _currentLayer = left;
        ShowHit(left);
    });
}

void LargeObstacleView::LeaveCell() {
    if (_myTileView && _model) _myTileView->Release(_model->TileLayer, *this);
}

// ---------------------------------------------------------------------- The bubble

// Around all its cells, a little above their middle.
void LargeObstacleView::PlaceBubble() {
    auto& cells = LargeObstacle()->Locations;
    if (cells.empty()) return;
    // For the cells (3,2) to (4,3) and the anchor (3,2) the middle is (3.5,2.5) - (3,2) =
    // (0.5,0.5), which puts the bubble at (0,0.1). Two by two cells give the scale 1, three by two
    // give 1.5 by 1.
    Vector2Int low = cells.front(), high = low;
    for (auto cell : cells) {
        low = {std::min(low.x, cell.x), std::min(low.y, cell.y)};
        high = {std::max(high.x, cell.x), std::max(high.y, cell.y)};
    }
    Vector3 middle = (Vector3(low) + Vector3(high)) * 0.5f - Vector3(_model->BoardPos);
    BubbleObj->SetLocalPosition(middle - Vector3(0.5f, 0.4f, 0));
    // Its picture is made for two by two.
    Vector3 size(float(high.x - low.x + 1) / 2, float(high.y - low.y + 1) / 2, 1);
    BubbleObj->SetLocalScale(0);
    engine::Scale(BubbleObj, size, 0.3f).With(Ease::OutBack);
}

void LargeObstacleView::bubbleAdded() {
    auto* manager = GameResourceManager::instance();
    if (!manager || BubbleObj) return;
    BubbleObj = manager->InstantiateGameObject("hippobubble");
    if (!BubbleObj) return;
    BubbleObj->SetParent(&Object(), Keep::LocalValues);
    PlaceBubble();
}

void LargeObstacleView::bubblePopped(float delay) {
    // BubbleObj is emptied at once, so a new bubble can be added while this one still waits for
    // its delay.
    auto bubble = std::exchange(BubbleObj, nullptr);
    if (!bubble) return;
    // Only one hit bubble is kept. If an earlier one is still waiting, it goes now.
    engine::Destroy(std::exchange(_hitBubble, bubble));
    engine::After(bubble, delay, [bubble] {
        engine::Scale(bubble, bubble->LocalScale() * 1.15f, 0.08f).Then(bubble, [bubble] { engine::Destroy(bubble); });
    });
}
