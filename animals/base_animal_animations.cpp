/*
 * Passes each call on to the animator of the animal that this object belongs to. The animal is
 * searched at the first need and then kept, while its animator is asked for anew each time.
 * Playing goes through animCheck first, the parameters only need an animator.
 */
#include "animals/base_animal_animations.h"

// A derived class that overrides this has to call it, or its events stay registered.
void BaseAnimalAnimations::OnDestroyed() { unregisterForEvents(); }

Ref<AnimalBase> BaseAnimalAnimations::Animal() {
    // A miss isn't kept, so the next call searches again.
    if (!_animal) _animal = Object().FindAbove<AnimalBase>(Self::Include, Hidden::Include);
    return _animal;
}

bool BaseAnimalAnimations::animCheck(std::string_view animation) {
    return Anim() && Object().ActiveInTree() && Anim()->HasState(animation);
}

bool BaseAnimalAnimations::PlayAnim(std::string_view animation, float fadeSeconds, bool randomize) {
    if (!animCheck(animation)) return false;
    auto animator = Anim();
    if (!randomize) {
        animator->CrossFadeSeconds(animation, fadeSeconds);
        return true;
    }
    // CrossFade takes a share instead of seconds: 0.1 seconds of a length of 2 are 0.05. A length
    // of 0 gives 0, not a division by zero.
    float length = animator->StateLength();
    animator->CrossFade(animation, length > 0 ? fadeSeconds / length : 0, 0, engine::Chance->Share());
    return true;
}

void BaseAnimalAnimations::SetSpeed(float speed) {
    if (Anim()) Anim()->Speed = speed;
}

void BaseAnimalAnimations::SetBool(std::string_view parameter, bool value) {
    if (Anim()) Anim()->SetBool(parameter, value);
}
void BaseAnimalAnimations::SetInt(std::string_view parameter, int value) {
    if (Anim()) Anim()->SetInt(parameter, value);
}
void BaseAnimalAnimations::SetFloat(std::string_view parameter, float value) {
    if (Anim()) Anim()->SetFloat(parameter, value);
}
void BaseAnimalAnimations::SetTrigger(std::string_view parameter) {
    if (Anim()) Anim()->SetTrigger(parameter);
}
void BaseAnimalAnimations::ResetTrigger(std::string_view parameter) {
    if (Anim()) Anim()->ResetTrigger(parameter);
}
bool BaseAnimalAnimations::GetBool(std::string_view parameter) { return Anim() && Anim()->GetBool(parameter); }
int BaseAnimalAnimations::GetInt(std::string_view parameter) { return Anim() ? Anim()->GetInt(parameter) : 0; }
float BaseAnimalAnimations::GetFloat(std::string_view parameter) { return Anim() ? Anim()->GetFloat(parameter) : 0; }
