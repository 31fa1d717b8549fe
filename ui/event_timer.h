#pragma once
#include "core/engine.h"

namespace engine {
class Label;
}

// Shows how long something still lasts, and looks again once a second. A kind of it says what, in onTick. Without a
// label of its own it writes on its object's.
class EventTimer : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    Ref<engine::Label> TimerLabel;

protected:
    virtual void onTick() {}
    virtual void setTimerLabel(double seconds);
};

// What is left of a live event. The clock around it hides while there are more than 99 days, and after the end, while
// what was won still waits. Both may be missing.
void ShowTimeLeft(const Ref<engine::Label>& label, const Ref<SceneObject>& clock, std::int64_t seconds);
