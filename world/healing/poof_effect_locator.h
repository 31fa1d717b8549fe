#pragma once
#include "core/engine.h"
#include "effects/effect_catalogue.h"

// A place where a cloud of smoke hides how one thing becomes another.
class PoofEffectLocator : public Component {
public:
    ENGINE_INNER_ENUM(PoofEffectType, Small, Large, SmallFlat, LargeFlat, Long)

    void Describe(Fields& fields) override;
    void Poof();

    // In seconds.
    float Delay = 0;

    PoofEffectType Type = PoofEffectType::Small;

    // Takes the place of the cloud.
    bool UseSpecial = false;
    EffectData SpecialPoofEffect;

private:
    const EffectData& Chosen() const;
    void Create();
};
