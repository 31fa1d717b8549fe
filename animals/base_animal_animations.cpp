#include "animals/base_animal_animations.h"

Ref<AnimalBase> BaseAnimalAnimations::Animal() {
    if (!_animal) _animal = Object().FindAbove<AnimalBase>(Self::Include, Hidden::Include);
    return _animal;
}

bool BaseAnimalAnimations::PlayAnim(std::string_view animation, float fadeSeconds, bool randomize) {
    auto animator = Animal() ? Animal()->Anim() : nullptr;
    if (!animator || !Object().ActiveInTree() || !animator->HasState(animation)) return false;
    if (!randomize) {
        animator->CrossFadeSeconds(animation, fadeSeconds);
        return true;
    }
    float length = animator->StateLength();
    animator->CrossFade(animation, length > 0 ? fadeSeconds / length : 0, 0, engine::Chance->Share());
    return true;
}

void BaseAnimalAnimations::SetBool(std::string_view parameter, bool value) {
    if (auto animator = Animal() ? Animal()->Anim() : nullptr) animator->SetBool(parameter, value);
}
bool BaseAnimalAnimations::GetBool(std::string_view parameter) {
    auto animator = Animal() ? Animal()->Anim() : nullptr;
    return animator && animator->GetBool(parameter);
}
