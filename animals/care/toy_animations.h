#pragma once
#include "core/engine.h"
#include "effects/effect_controller.h"

namespace engine {
class Animator;
class ClipPlayer;
}

// Toys that stand beside the animal. Each plays its own part while the animal plays with it.

// The ball that it fetches.
class BallToyAnimations : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(BallMesh); }
    void OnStart() override;
    void OnDestroyed() override;
    void playAnimWithName(std::string_view animation, float fadeSeconds);
    Ref<SceneObject> BallMesh;

private:
    void OnAnimationStartEvent(const std::string& name);
    void OnAnimationEndedEvent(const std::string& name);
};

// A ring on a stick, from which bubbles come.
class BubbleToyAnimation : public Component {
public:
    void Describe(Fields& fields) override;

    // Once it plays, its clip begins anew only by force.
    void playAnim(float fadeSeconds, bool force);
    void playAnimWithName(std::string_view animation, float fadeSeconds, bool force);
    void CancelAnim();
    bool IsLocked() const { return _isLocked; }

    Ref<EffectController> ToyEffect;

    // Where the bubbles come from.
    Ref<SceneObject> EffectLoc, SecondaryEffectLoc;

private:
    bool _isLocked = false;
};

// Each skateboard is ridden once.
class SkateboardToyAnimation : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(ToyEffect); }
    void OnCreated() override;
    void OnDestroyed() override;
    void playAnim(float fadeSeconds);
    void playAnimWithName(std::string_view animation, float fadeSeconds);
    void CancelAnim();
    Ref<EffectController> ToyEffect;

private:
    void OnActivated();
    bool _activated = false;
};
