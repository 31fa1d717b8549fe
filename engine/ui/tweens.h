#pragma once
#include "engine/render/tweens.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

// Tweens of the interface. Each belongs to what it changes. An image fades and changes its colour like all that draws.

namespace engine {

// Moves its position from the anchors.
Tween MoveAnchored(Ref<UIRect> rect, Vector2 to, float seconds);

Tween Fade(Ref<CanvasGroup> group, float alpha, float seconds);

// Shows or hides an object that has a CanvasGroup. What goes can't be pressed any more.
void FadeIn(Ref<SceneObject> object, float seconds);
void FadeOut(Ref<SceneObject> object, float seconds);

// Until the canvas around the object shows. What moves while it still waits for its pictures is never seen.
Routine UntilSeen(Ref<SceneObject> object);
}
