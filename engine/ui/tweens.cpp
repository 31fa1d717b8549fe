/*
 * Moves and fades elements of the interface over time by handing the scheduler a getter and a
 * setter that work on plain floats. FadeIn and FadeOut add what belongs around a fade: whether the
 * object is active and whether it takes input.
 */
#include "engine/ui/tweens.h"

namespace engine {

namespace {

constexpr Property positionOf{2,
                              [](void* target, float* values) {
                                  Vector2 position = static_cast<UIRect*>(target)->Position();
                                  values[0] = position.x;
                                  values[1] = position.y;
                              },
                              [](void* target, const float* values) {
                                  static_cast<UIRect*>(target)->SetPosition({values[0], values[1]});
                              }};
constexpr Property alphaOf{1, [](void* target, float* value) { *value = static_cast<CanvasGroup*>(target)->Alpha; },
                           [](void* target, const float* value) { static_cast<CanvasGroup*>(target)->Alpha = *value; }};

}

Tween MoveAnchored(Ref<UIRect> rect, Vector2 to, float seconds) {
    // The target is read as two floats from &to.x, so x and y must lie side by side in Vector2.
    return rect ? Schedule->Move(rect, positionOf, rect.Get(), &to.x, seconds) : Tween();
}
Tween Fade(Ref<CanvasGroup> group, float alpha, float seconds) {
    return group ? Schedule->Move(group, alphaOf, group.Get(), &alpha, seconds) : Tween();
}

void FadeIn(Ref<SceneObject> object, float seconds) {
    if (!object) return;
    auto group = object->Find<CanvasGroup>();
    // A fade-out still under way would pull against this one and switch the object off at its end.
    // The object must have a CanvasGroup.
    CancelTweens(group);
    // Made clear before it is switched on, so that it doesn't flash up at its old alpha.
    group->Alpha = 0;
    group->Interactable = true;
    object->SetActive(true);
    Fade(group, 1, seconds);
}
void FadeOut(Ref<SceneObject> object, float seconds) {
    if (!object) return;
    auto group = object->Find<CanvasGroup>();
    CancelTweens(group);
    // Input ends at once, while the object stays active until the fade is done.
    group->Interactable = false;
    Fade(group, 0, seconds).Then(object, [object] { object->SetActive(false); });
}

Routine UntilSeen(Ref<SceneObject> object) {
    auto canvas = object->FindAbove<Canvas>();
    // The wait comes before the question, so even without a canvas one end of frame passes.
    do co_await EndOfFrame();
    while (canvas && !canvas->Root()->Shows());
}
}
