/*
 * Describes what can be tweened as properties, each with a count of floats, a function that reads
 * them and one that writes them. The functions at the end pass such a property to the scheduler
 * with its owner, the target, the goal and the seconds. An empty reference gives an empty tween.
 */
#include "engine/render/tweens.h"

namespace engine {

namespace {

// The cast isn't checked: the pointer has to come from a Renderer pointer, not from one to a
// derived class.
Renderer& RendererAt(void* target) { return *static_cast<Renderer*>(target); }
constexpr Property alphaOf{1, [](void* target, float* value) { *value = RendererAt(target).Alpha(); },
                           [](void* target, const float* value) { RendererAt(target).SetAlpha(*value); }};
constexpr Property tintOf{4,
                          [](void* target, float* values) {
                              Color tint = RendererAt(target).Tint();
                              values[0] = tint.r;
                              values[1] = tint.g;
                              values[2] = tint.b;
                              values[3] = tint.a;
                          },
                          [](void* target, const float* values) {
                              RendererAt(target).SetTint({values[0], values[1], values[2], values[3]});
                          }};
constexpr Property fieldOfView{
    1, [](void* target, float* value) { *value = static_cast<Camera*>(target)->FieldOfView; },
    [](void* target, const float* value) { static_cast<Camera*>(target)->FieldOfView = *value; }};

// The first renderer tells where a common fade begins.
constexpr Property alphaBelow{
    1,
    [](void* target, float* value) {
        // With no renderer below, the fade counts as starting from 1.
        auto first = static_cast<SceneObject*>(target)->FindBelow<Renderer>(Self::Include, Hidden::Include);
        *value = first ? first->Alpha() : 1;
    },
    [](void* target, const float* value) {
        // Searches anew at each write, so renderers added during the fade join in. All get the
        // same value: one at 0.5 beside a first one at 1 jumps to the common fade.
        for (auto& renderer : static_cast<SceneObject*>(target)->FindAllBelow<Renderer>(Self::Include, Hidden::Include))
            renderer->SetAlpha(*value);
    }};

}

Tween Fade(Ref<Renderer> renderer, float alpha, float seconds) {
    return renderer ? Schedule->Move(renderer, alphaOf, renderer.Get(), &alpha, seconds) : Tween();
}
Tween Fade(Ref<SceneObject> object, float alpha, float seconds) {
    return object ? Schedule->Move(object, alphaBelow, object.Get(), &alpha, seconds) : Tween();
}
Tween Recolor(Ref<Renderer> renderer, Color tint, float seconds) {
    // The goal is read as four floats from r on, so Color has to keep r, g, b and a side by side
    // in that order.
    return renderer ? Schedule->Move(renderer, tintOf, renderer.Get(), &tint.r, seconds) : Tween();
}
Tween Zoom(Ref<Camera> camera, float to, float seconds) {
    return camera ? Schedule->Move(camera, fieldOfView, camera.Get(), &to, seconds) : Tween();
}
}
