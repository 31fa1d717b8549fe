#pragma once
#include "engine/base/scheduler.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"

// Tweens of what is drawn. Each belongs to what it changes.

namespace engine {

// Fades a sprite, an image or a text.
Tween Fade(Ref<Renderer> renderer, float alpha, float seconds);

// Fades all that an object draws, with what lies below it.
Tween Fade(Ref<SceneObject> object, float alpha, float seconds);

// Changes the whole tint, alpha included.
Tween Recolor(Ref<Renderer> renderer, Color tint, float seconds);

Tween Zoom(Ref<Camera> camera, float fieldOfView, float seconds);
}
