#pragma once
#include "core/engine.h"
#include <cstdint>

namespace engine {
class Canvas;
class Label;
}

// How long something on the map still takes. When the time is up, another object takes the timer's place.
class TileTimerObject : public Component {
public:
    // The start is in ticks of the local clock, 10 million a second.
    void Init(std::int64_t timerStartTicks, int timerDurationSeconds);

    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    Ref<SceneObject> TimerObject, ConfirmObject;

private:
    void OnTick();
    void CheckWorldCamera();
    std::int64_t _timerStartTicks = 0;
    int _timerDurationSeconds = 0;
    Ref<engine::Canvas> confirmCanvas;
    Ref<engine::Label> _text;
};
