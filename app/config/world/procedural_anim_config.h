#pragma once
#include "core/records/config.h"
#include "engine/base/curve.h"

namespace engine {
class Controller;
}

// How objects of the world move by themselves. Curves run over a share of the time, from 0 to 1.
class ProceduralAnimConfig : public CorvaneConfig {
public:
    static engine::Ref<ProceduralAnimConfig> instance();
    void Describe(engine::Fields& fields) override;

    // The height and the size of an object that the player exchanges for another form.
    engine::Curve ChoiceSwitchBounceCurve, ChoiceSwitchScaleCurve;
    float ChoiceSwitchBounceTime = 0.5f, ChoiceSwitchBounceHeight = 0.25f;

    std::shared_ptr<engine::Controller> AnimFallController;

    // Of what only decorates.
    engine::Curve AmbientWiggleCurve;
};
