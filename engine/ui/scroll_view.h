#pragma once
#include "engine/base/handlers.h"
#include "engine/base/scheduler.h"
#include "engine/scene/binding.h"
#include "engine/ui/pointer.h"
#include "engine/ui/ui_rect.h"

namespace engine {

// Shows a part of something larger, which a finger or the mouse wheel moves.
class ScrollView : public Component, public PointerListener {
public:
    void Describe(Fields& fields) override;
    Ref<UIRect> Content;

    // The content's parent.
    Ref<UIRect> View() const;

    // Shows which part of the height is seen. It is anchored to that part inside its parent, which is only there while
    // some of the content is out of view.
    Ref<UIRect> Bar;

    bool Horizontal = false, Vertical = true, Inertia = true, Elastic = true;

    // The share of the speed that is left after a second.
    float Deceleration = 0.135f;

    // Units for a step of the mouse wheel.
    float ScrollSpeed = 40;

    // In shares: 1 is the top or the right end, 0 the bottom or the left. What fits into the view is at 1 and 0, and
    // stays where its pivot wants it.
    Vector2 Position() const;

    // Moves the content at once. Rows that came or went a line ago count already.
    void SetPosition(Vector2 position);
    void SetPositionSilently(Vector2 position);
    void SetVerticalPosition(float position) { SetPosition({Position().x, position}); }
    void SetHorizontalPosition(float position) { SetPosition({position, Position().y}); }

    // In units a second.
    Vector2 Velocity;

    // Called with the vertical position, or with the horizontal one where it only moves that way.
    std::vector<Binding> Change;

    // Raised whenever the position changes.
    Handlers<Vector2> Changed;

    Handlers<> DragBegan, DragEnded;
    bool TakesDrags() const override { return true; }
    DragWay DragsAlong() const override {
        if (Horizontal == Vertical) return DragWay::Any;
        return Vertical ? DragWay::Upright : DragWay::Sideways;
    }

    // It takes presses while it glides, so that a touch only stops it.
    bool TakesPresses() const override;

    void OnDragPossible(const PointerEvent&) override;
    void OnDragBegin(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;
    void OnDragEnd(const PointerEvent&) override;
    bool TakesScroll() const override { return true; }
    void OnScroll(const PointerEvent&, float) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateUpdate() override;

    // Called once the content has its size.
    void ShowBar();

private:
    // How the content lies in the view, along one axis.
    struct Axis {
        float view = 0, size = 0;

        // From the view's lower or left end to the content's.
        float low = 0;

        // The range in which that may rest.
        float least = 0, most = 0;

        // How far a place lies outside of that range; negative below it.
        float Past(float at) const {
            if (at > most) return at - most;
            return at < least ? at - least : 0;
        }
    };

    Axis Along(bool vertical) const;
    bool Moves(bool vertical) const { return vertical ? Vertical : Horizontal; }
    void Move(Vector2 way);
    void Place(Vector2 position);
    void Tell();
    void Glide(bool vertical, float seconds);
    std::optional<Vector2> FingerAt(const PointerEvent& event) const;

    bool _dragging = false;

    // The finger that began the drag. Others don't pull.
    int _dragger = 0;

    Vector2 _reported;

    // Where the finger was, and where the content would be if nothing held it back.
    Vector2 _finger, _pulled;

    // Where the content was in the last frame.
    Vector2 _last;
};

Tween Scroll(Ref<ScrollView> view, Vector2 position, float seconds);
Tween Scroll(Ref<ScrollView> view, float verticalPosition, float seconds);
}
