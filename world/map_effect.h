#pragma once
#include "core/engine.h"
#include "effects/effect_catalogue.h"

class EffectController;

// An effect at a place of the world: the camera over the world sees it, always from the front. None for an entry without a
// template. It comes from no pool, since the board would get it back turned. With a parent it goes where that goes.
Ref<EffectController> CreateMapEffect(const EffectData& effect, Vector3 position, const Ref<SceneObject>& parent = {});
Ref<EffectController> CreateMapEffect(EffectId effect, Vector3 position);

// The same for a thing of that size, which the effect fits if it can.
Ref<EffectController> CreateMapEffect(const EffectData& effect, Vector3 position, Vector3 size);
