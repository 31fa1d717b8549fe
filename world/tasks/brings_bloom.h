#pragma once
#include "core/engine.h"

// The land around its object comes into bloom as soon as the object is shown. For things that have been mended.
class BringsBloom : public Component {
public:
    // In units and seconds.
    float Radius = 5, Duration = 1.8f;

    void Describe(Fields& fields) override;
    void OnEnabled() override;
};
