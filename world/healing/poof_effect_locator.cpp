/*
 * Puts a cloud of smoke at the place of its object, at once or after a delay.
 */
#include "world/healing/poof_effect_locator.h"
#include "world/map_effect.h"

static const Register<PoofEffectLocator> registered("PoofEffectLocator");

void PoofEffectLocator::Describe(Fields& fields) {
    ENGINE_FIELDS(Delay, Type, UseSpecial, SpecialPoofEffect);
    fields("Poof", &PoofEffectLocator::Poof);
}

void PoofEffectLocator::Poof() {
    if (Delay <= 0) return Create();
    // The effect is chosen when the wait is over, so a Type that changes in between still counts.
    After(Delay, [this] { Create(); });
}

const EffectData& PoofEffectLocator::Chosen() const {
    if (UseSpecial) return SpecialPoofEffect;
    switch (Type) {
    case PoofEffectType::Small: return EffectCatalogue::Get(EffectId::SmallSparklyPuffEffect);
    case PoofEffectType::SmallFlat: return EffectCatalogue::Get(EffectId::SmallFlatSparklyPuffEffect);
    case PoofEffectType::LargeFlat: return EffectCatalogue::Get(EffectId::LargeFlatSparklyPuffEffect);
    case PoofEffectType::Long: return EffectCatalogue::Get(EffectId::LongSparklyPuffEffect);
    // Large comes here too, as it has no case of its own.
    default: return EffectCatalogue::Get(EffectId::LargeSparklyPuffEffect);
    }
}

// The object is also given as the parent. An empty effect makes no cloud.
void PoofEffectLocator::Create() { CreateMapEffect(Chosen(), Object().Position(), &Object()); }
