#pragma once
#include "story/tutorials/demonstration/ftue_anim_clip.h"

struct EffectData;
namespace engine {
class Animator;
}

// Somebody who walks over a demonstration board: the rival, the companion or the player's own animal.
class FtueBoardCreature : public Component, public IFTUEAnimListener {
public:
    ENGINE_INNER_ENUM(CreatureType, Tortoise, Hare, Lion)
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnEnabled() override { PlayHappy(); }
    void OnClipStarted(const FTUEAnimClip& clip) override;

    CreatureType Creature = CreatureType::Tortoise;

private:
    void OnLoaded(const Ref<SceneObject>& creature);
    void PlayHappy();
    void Walk(const FTUEAnimClip& clip);

    // The rival sleeps, or stirs: so many moves are left until it runs.
    void ShowRival(const EffectData& kind, float duration, int movesLeft, std::string_view trigger);

    // Walkers have their own states. Animals of the player only rejoice.
    Ref<engine::Animator> _animator, _animation;
};

// A penguin's egg that lies on a piece until that breaks.
class FtueEgg : public Component, public IFTUEAnimListener {
public:
    void OnCreated() override;
    void OnClipStarted(const FTUEAnimClip& clip) override;

private:
    Ref<SceneObject> _eggObj;
};

// A bird that hides below four cells. Once it is found it flies out, and stays until its board begins anew.
class FtueParakeet : public Component, public IFTUEAnimListener {
public:
    void OnCreated() override;
    void OnClipStarted(const FTUEAnimClip& clip) override;
    bool IsRevealed() const { return _isRevealed; }

private:
    void HideBelowSquare();
    void FlyOut();
    Ref<engine::Animator> _animator;
    bool _isRevealed = false;
};

// A cloud that drifts about its place.
class FTUEObstacleBuilder : public Component, public IFTUEAnimListener {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnClipStarted(const FTUEAnimClip& clip) override;

    Ref<SceneObject> cloudObject, cloudLayerFront, cloudLayerMid, cloudLayerBack;

    // The radius of its circles, the seconds that one takes, and by how many each layer comes after the one before it.
    float cloudOscillateAmp = 0.1f, cloudOscillateFrequency = 1, cloudOffsetDelay = 0.1f;
};
