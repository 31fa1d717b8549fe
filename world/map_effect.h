#pragma once
#include "core/engine.h"
#include "effects/effect_catalogue.h"

class EffectController;

// An effect at a place of the world: the camera over the world sees it, always from the front. None for an entry without a
// template. Such entries are not pooled, since the board would get them back turned. With a parent it goes where that goes.
Ref<EffectController> CreateMapEffect(const EffectData& effect, Vector3 position, const Ref<SceneObject>& parent = {});
Ref<EffectController> CreateMapEffect(EffectId effect, Vector3 position);
