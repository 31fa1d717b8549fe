#pragma once
#include "core/engine.h"
#include "engine/ui/ui_rect.h"

// The mark that a text can be tapped away. It bobs as long as it is shown.
class BlinkObject : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(IntervalSeconds); }
    void StartBlink();
    void StopBlink();

    // Down, and up again.
    float IntervalSeconds = 0.5f;

private:
    // While it blinks. Its place counts from its anchor, since what it lies on may still open.
    Ref<engine::UIRect> _rect;
    Vector2 _home;
};
