#pragma once
#include "core/engine.h"

// The mark that a text can be tapped away. It bobs as long as it is shown.
class BlinkObject : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(IntervalSeconds); }
    void StartBlink();
    void StopBlink();

    // Down, and up again.
    float IntervalSeconds = 0.5f;

private:
    bool _isMoving = false;
    Vector3 _home;
};
