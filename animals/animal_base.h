#pragma once
#include "core/engine.h"
#include "engine/animation/animator.h"

struct AnimalData;

// Stands at the top of every animal.
class AnimalBase : public Component {
public:
    // Binds the figure to one of the animals of the configuration.
    virtual void Init(const AnimalData* data) { _data = data; }
    const AnimalData* Data() const { return _data; }

    // The first animator below it, and the child that carries it.
    Ref<engine::Animator> Anim();
    Ref<SceneObject> Root();

    // The bone from which its powers fly.
    Ref<SceneObject> Spine();

    // Fades to an animation, unless its animator has none of that name.
    void PlayAnim(std::string_view animation, float fadeSeconds = 0.1f);

    // Only its outline is left, for those that the player doesn't have yet.
    void AssignSilhouetteMaterial();

private:
    Ref<engine::Animator> _anim;
    Ref<SceneObject> _spine;
    const AnimalData* _data = nullptr;
};
