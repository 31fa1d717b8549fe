#pragma once
#include "engine/base/scheduler.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"

// Tweens of what is drawn. Each belongs to what it changes.

namespace engine {

// a sprite, an image, a text
Tween Fade(Ref<Renderer> renderer, float alpha, float seconds);
// all that it draws, with what lies below it
Tween Fade(Ref<SceneObject> object, float alpha, float seconds);
// alpha included
Tween Recolor(Ref<Renderer> renderer, Color tint, float seconds);
Tween Zoom(Ref<Camera> camera, float fieldOfView, float seconds);
}
