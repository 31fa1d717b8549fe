#pragma once
#include "core/engine.h"

// Destroys its object some seconds after that was made: for effects that nobody else ends.
class SelfDestruct : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(delay); }
    void OnCreated() override { CallIn(delay, &SelfDestruct::Destroy); }
    float delay = 5;

private:
    void Destroy() { engine::Destroy(&Object()); }
};
