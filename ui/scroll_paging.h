#pragma once
#include "core/engine.h"
#include "core/events/event.h"

namespace engine {
class Image;
class ScrollView;
class UIRect;
}

// Turns the scroll view beside it into pages: a slow drag or a throw ends on the nearest one, dots show which it is, and
// buttons lead from one to the next. Pages that stand in the template show at once; whoever makes others calls Init then.
class ScrollPaging : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // Shows that page, counted from 1.
    void Init(int startElement);

    void MoveOneOver(bool positiveDirection);

    // Counted from 0.
    void MoveToItem(int pageIndex, bool playSound);

    // The page that shows when the panel stands there.
    int GetCurrentIndex(Vector3 panelPosition) const;

    // A drag or a move has begun, and where the panel will come to rest.
    OzmEvent<> ScrollStarted;
    OzmEvent<Vector3> ScrollEnded;

    // Its children are the pages. It is stretched over the view, and longer by all of them but one.
    Ref<engine::UIRect> ScrollPanel;

    Ref<SceneObject> DotGridPanel;
    std::shared_ptr<Template> ScrollDotPrefab;

    // Seconds that a move takes.
    float SnapDuration = 2;

    bool Animating = false;

private:
    void MeasurePages();
    void CreateDot();
    void UpdateCurrentDot(Vector3 panelPosition);
    void SnapToElement();
    Vector3 FindClosestElement(Vector3 start) const;
    void MovePanel(Vector3 to);
    void OnDragBegan();
    void OnDragEnded();
    void OnScrolled(Vector2);
    float Speed() const;
    void SetAlong(float position);

    Ref<engine::ScrollView> _scrollRect;
    std::vector<Vector3> _elementPositions;
    std::vector<Ref<engine::Image>> _dotList;
    bool _horizontal = true, _nowDragging = false;

    // Where the panel stands while the first page shows, and how far it is from one to the next.
    Vector3 _firstPage;
    float _elementSize = 0;

    int _startingElement = 1;
};
