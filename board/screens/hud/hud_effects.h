#pragma once
#include "board/powers/effects/effect_names.h"
#include "core/engine.h"

class EffectController;

// Shows an effect at an element of the interface, over it. None where there are no effects.
Ref<EffectController> ShowHudEffect(EffectId effect, SceneObject& element);
