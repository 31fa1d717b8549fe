#pragma once
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "engine/scene/tweens.h"

// The engine's everyday types by their bare names, as the game writes them. Its functions keep their engine::, since
// many classes have a Move or Start of their own.
using engine::Color, engine::Component, engine::Ease, engine::Fields, engine::Global, engine::Hidden, engine::Keep,
    engine::NobodyTag, engine::Nobody, engine::Ref, engine::Register, engine::Routine, engine::SceneObject,
    engine::Self, engine::Template, engine::Tween, engine::Vector2, engine::Vector3;
