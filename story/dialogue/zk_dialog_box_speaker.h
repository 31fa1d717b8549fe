#pragma once
#include "animals/dressed_face.h"

namespace engine {
class CanvasGroup;
class Image;
class Label;
class UIRect;
}
class WorldAnimalAnimations;
struct AnimalData;
struct ZkDialogText;

// A place for a portrait in the dialogue box. Who speaks is large and bright, who listens is dimmed, all others wait beside
// the screen. The animal in the world does what its portrait feels, unseen: it fades until the talk is over, so that nobody
// is there twice. In a close view the portrait goes instead. Places at the right are mirrored.
class ZkDialogBoxSpeaker : public Component {
public:
    void InitWithAnimalData(const AnimalData& data, bool leftAligned);

    // A place without an animal.
    void HideIfInActive();

    bool Active() const { return _animalData; }
    bool IsLeftAligned() const { return _leftAligned; }
    std::string GetAnimal() const;

    void AnimateIn(float delay);
    void AnimateOut();
    void Emphasize(const ZkDialogText& line);
    void DeEmphasize(bool animateOut);
    void React(DialogueAnimType mood);
    void HideName() { FadeName(0, 0); }

    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Both show the portrait, so that one face can fade into the next.
    Ref<engine::Image> Icon, Icon2;

    Ref<engine::Label> Name;
    Ref<engine::CanvasGroup> NameTagCanvasGroup;
    Ref<engine::Image> BubbleTail;

    // The size of who speaks.
    float ScaleUpAmount = 1.1f;

private:
    static constexpr float REACT_DELAY = 0.5f, ANIMATE_IN_TIME = 0.35f, ANIMATE_OUT_TIME = 0.25f,
                           FADE_STATE_TIME = 0.15f, INTRO_DELAY = 0.25f;
    // How bright who listens is. Darker, white fur would be coal.
    static constexpr float LISTENER = 0.8f;

    void loadIcons();

    // The animal wears what it wears in the world, or in the cutscene that plays.
    void PutOnClothes();
    bool setEmotionState(DialogueAnimType mood);
    void switchIcon(float delay);
    void SwapIcons(const Ref<engine::Image>& front, const Ref<engine::Image>& pending);
    void Tint(float from, float to, float seconds);
    void FadeName(float alpha, float seconds);
    void ScaleTo(float size, float seconds);
    void playWorldAnimation();
    void FadeGuest(float alpha);

    const AnimalData* _animalData = nullptr;
    bool _emphasized = false, _leftAligned = false, _isOffscreen = false;
    Vector2 _anchorPosition;
    float _offscreenOffset = 0;
    int _oldSiblingIndex = 0;
    Ref<engine::UIRect> _rect;
    DialogueAnimType _currentState = DialogueAnimType::DEFAULT;
    Ref<WorldAnimalAnimations> _worldAnimal;
    Ref<DressedFace> _face;
    Tween _scaling;

    // Icon2 is in front.
    bool _iconSwitch = false;
};
