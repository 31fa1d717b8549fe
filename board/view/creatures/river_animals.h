#pragma once
#include "board/view/creatures/sorted_model.h"
#include "effects/effect_names.h"

namespace engine {
class Animator;
class Picture;
}

// A hippo, a crocodile or a snake, as it lies in the water. It is turned like a solid model that is seen from above; its
// figure undoes that.
class HippoCreature : public SortedModel {
public:
    ENGINE_INNER_ENUM(CreatureAnimations, Eat, Reveal, Shake, Submerge, SubmergeIdle)

    void Describe(Fields& fields) override;
    void OnCreated() override;

    // Where the frogs sit on it, from its own place.
    std::vector<Vector3> GetFrogDestinationPositions() const;

    // Answers how many seconds it takes.
    float PlayAnimation(CreatureAnimations animation);

    std::vector<Ref<SceneObject>> FrogLocators;
    Ref<engine::Animator> MyAnimator;
};

// One of the frogs that ride on these animals. In tutorials and dialogues it hops by itself.
class HippoFrogCreature : public SortedModel {
public:
    ENGINE_INNER_ENUM(BirdAnimations, Reveal, FlyIdle, Land, Startle, JumpIntoWater, Win, Ftue)

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    // Does nothing while it is hidden.
    void PlayAnimation(BirdAnimations animation);
    void SetJumpDirection(bool isRight);

    // Onto an animal, to a place in the space of its parent.
    void FlyToHippo(Vector3 destination);

    // To the counter of the goals, where it is gone. Answers after how many seconds.
    float FlyAway(Vector3 destination, float landingSeconds);
    void Startle();
    void FtueHop(Vector3 position);
    void playVictorySequence(Vector3 destination, float landingSeconds, float jumpZ);

    // How it looks after a loss, and otherwise.
    void SetSadTexture() { Wear(SadFrogTexture); }
    void SetSadMat() { SetSadTexture(); }
    void SetNormalMat() { Wear(FrogTexture); }

    // How much it grows with a hop.
    float LandingScale = 4;

    // The height at which it splashes.
    float WaterLevelY = 0;

    // It goes by itself after its victory.
    bool WillAutoDestroy = false;

    Ref<SceneObject> splashEffectLocator;
    Ref<engine::Animator> MyAnimator;
    std::shared_ptr<engine::Picture> FrogTexture, SadFrogTexture;

private:
    void OnMovesPurchased();
    void OnHitWater();
    void OnExitWater();
    void Splash(EffectId effect) const;
    void Wear(const std::shared_ptr<engine::Picture>& picture);
    bool _hasJumpedoffHippo = false;
};
