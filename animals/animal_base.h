#pragma once
#include "core/engine.h"
#include "engine/animation/animator.h"

// Stands at the top of every animal.
class AnimalBase : public Component {
public:
    // The first animator below it.
    Ref<engine::Animator> Anim();

    // Fades to an animation, unless its animator has none of that name.
    void PlayAnim(std::string_view animation, float fadeSeconds = 0.1f);

private:
    Ref<engine::Animator> _anim;
};
