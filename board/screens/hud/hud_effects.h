#pragma once
#include "core/engine.h"
#include "effects/effect_names.h"

class EffectController;

// Shows an effect at an element of the interface, over it. None where there are no effects.
Ref<EffectController> ShowHudEffect(EffectId effect, SceneObject& element);
