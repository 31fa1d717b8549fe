#pragma once
#include "core/engine.h"
#include <functional>

namespace engine {
class Button;
class CanvasGroup;
class Image;
class Label;
class Layout;
class Picture;
}

ENGINE_ENUM(AnimalPokeState, Tutorial, Cooldown, Fail, Success)

// What the animal answers to a poke.
struct BoardAnimalSpeechBubbleConfig {
    AnimalPokeState state = AnimalPokeState::Tutorial;

    // Where a reward flies to, in the world.
    Vector3 endAnimationPosition;

    std::shared_ptr<engine::Picture> rewardIcon;
    int rewardAmount = 0;

    // Something floats over its head, where the bubble would hide it: it comes below its face.
    bool isBelowFace = false;

    // Called once, when the line has faded or the reward has arrived.
    std::function<void()> onCollect;
};

// The bubble of speech over the animal beside the board. A line fades by itself; a reward waits for its button.
class BoardAnimalSpeechBubbleController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    void OnDestroyed() override { LandReward(); }

    void InitSpeechBubble() { _usualPlace = Object().LocalPosition(); }
    void SetupSpeechBubble(const BoardAnimalSpeechBubbleConfig& config);

    // The button: the reward flies, once.
    void AnimatePokeReward();
    void AnimatePokeReward(const Ref<SceneObject>& object, float duration, Vector3 start, Vector3 end, float arcHeight,
                           bool spins, float delay);
    void OnInteractionComplete();

    // A reward that still flies when the level is left has arrived.
    void LandReward();

    Ref<SceneObject> exclamationMark, tip;
    Ref<engine::Label> descriptionText, receivedAmount;
    Ref<engine::Button> collectButton;
    Ref<engine::Image> rewardIcon;
    Ref<engine::CanvasGroup> canvasGroup;
    Ref<engine::Layout> layoutGroup;
    float fadeOutAnimDuration = 2, collectAnimDuration = 1, collectAnimDelay = 0.2f;

private:
    Routine Fade();
    std::function<void()> onCollect;
    Vector3 endRewardPos, defaultRewardPos, _usualPlace;
    bool _isFlying = false;
};

// The companion that walks over a board stamps: a clip of its figure calls this.
class BoardCompanionAnimationEvent : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStompDust();
    Ref<SceneObject> StompDustLocator;
};
