#pragma once
#include "core/engine.h"

// A reward that lies open bobs up and down around its place, for good. With different offsets, from 0 to 1, several of
// them don't move as one.
void Bob(const Ref<SceneObject>& reward, float offset);
