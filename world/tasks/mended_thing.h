#pragma once
#include "core/engine.h"

// Something that has been mended. As soon as it is shown, it hops, and the land around it comes into bloom.
class MendedThing : public Component {
public:
    // Of the land, in units and seconds.
    float Radius = 5, Duration = 1.8f;

    bool Hops = true;

    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;
};
