#include "animals/animal_base.h"

static const Register<AnimalBase> registered("AnimalBase");

Ref<engine::Animator> AnimalBase::Anim() {
    if (!_anim) _anim = Object().FindBelow<engine::Animator>(Self::Include, Hidden::Include);
    return _anim;
}
Ref<SceneObject> AnimalBase::Root() {
    for (auto& child : Object().Children())
        if (child->Find<engine::Animator>()) return child;
    return {};
}
void AnimalBase::PlayAnim(std::string_view animation, float fadeSeconds) {
    if (auto animator = Anim(); animator && animator->HasState(animation))
        animator->CrossFadeSeconds(animation, fadeSeconds);
}
