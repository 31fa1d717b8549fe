#pragma once
#include "core/engine.h"

namespace engine {
class Emitter;
}

// A row of lights that flash in turns: every other one, then those between. The emitter beside it says what a light looks
// like.
class LightBarEffect : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnUpdate() override;
    void Play();
    void Stop() { _isPlaying = false; }

    int lightCount = 0;

    // From the first light to the last.
    float length = 1;

    // Seconds between two flashes. At 0 there are none.
    float rate = 0;

private:
    std::int64_t Interval() const;
    Ref<engine::Emitter> _system;
    std::vector<Vector3> _positionArray1, _positionArray2;
    std::int64_t _currentInterval = 0;
    bool _isPlaying = false;
};
