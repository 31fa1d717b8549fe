#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
class Collider;
class Emitter;
}

// A brush that stays near the animal, and always faces it.
class AnimalScrubbingBrush : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override { Unlock(); }
    void OnStart() override;
    void OnUpdate() override;

    // Locked, it doesn't follow the finger.
    void Lock() { _locked = true; }
    void Unlock() { _locked = false; }

    // What is seen of it, and the point that it faces: so far behind the place where it starts.
    Ref<SceneObject> BrushObject, BrushAnchor;
    float AnchorRadius = 1;

    // How far from there it may go.
    float ScrubbingRadius = 2.5f;

private:
    Vector3 _startingLocation;
    bool _locked = false;
};

// The shower. The player takes it by its head, and it moves sideways, over the animal.
class AnimalRinsingCloud : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnUpdate() override;

    // The animal is rinsed. No finger moves it any more.
    void SetComplete() { _isComplete = true; }

    void AnimateIn();
    void AnimateOut();

    // The player holds it, and the pixel where it is.
    bool TouchActive = false;
    Vector2 CurrentTouchPos;

    // What can be touched, and a hand that shows it.
    Ref<engine::Collider> CloudObject;
    Ref<SceneObject> HandFTUE;

    Ref<engine::Emitter> RainFX;
    Ref<engine::Animator> CloudAnim;

private:
    void Rain(bool rains);
    Vector3 _startingLocation;
    bool _isComplete = false, _rains = false;
};
