#pragma once
#include "core/constants/piece_kinds.h"
#include "core/events/event.h"
#include "story/tutorials/demonstration/ftue_anim_clip.h"

namespace engine {
class Image;
class Picture;
class Renderer;
class Sprite;
}

// A piece on a demonstration board. It goes through its clips once whenever the board plays; the board then sets it back,
// so that each round shows the same.
class FTUEAnimation : public Component {
public:
    // A blink goes from the piece's own brightness to this and back.
    static constexpr float MAX_BRIGHTNESS = 2, MIN_BRIGHTNESS = 1;

    void Describe(Fields& fields) override;
    void OnStart() override;

    // It isn't there at the beginning. One of its clips brings it.
    bool HideOnStart = false;

    std::vector<FTUEAnimClip> AnimCollection;

    // That of the board unless the piece has its own.
    float MoveTime = 0;

    // It has been through all of its clips.
    OzmEvent<> AnimationFinishedEvent;

    void Animate() { Start(&FTUEAnimation::PlayClips); }
    void ResetToInitState();

    // Whoever fades it in again sees its own colour.
    void Hide();

    void Fade(float alpha, float duration, Ease ease);
    void FillAmount(float fill, float duration, Ease ease);
    void BlinkAnimation(float duration, int blinks, float delay);
    void BlinkOnce(float duration);
    void BreakMe(float delay);
    void ShowChildren(bool active);

    // Something that appears where the piece is now, and goes when the board is set back. None without a template.
    Ref<SceneObject> Place(const std::shared_ptr<Template>& from, const Ref<SceneObject>& parent);

    // The board that it stands on, or none.
    Ref<SceneObject> Board() const;

    // What draws it: the one or the other, or neither.
    const Ref<engine::Image>& MyImage() const { return _myImg; }
    const Ref<engine::Sprite>& MySprite() const { return _mySprite; }

    BlockColors MyColor() const { return _myColor; }

    // By the name of a picture.
    static BlockColors GetColor(const std::shared_ptr<engine::Picture>& picture);

private:
    engine::Routine PlayClips();
    void SetBrightness(float brightness);

    // How the piece was made.
    struct {
        Vector3 position, scale{1, 1, 1};
        engine::Quaternion rotation;
        Color color{1, 1, 1, 1};
        float fill = 1;
        std::vector<std::pair<Ref<SceneObject>, bool>> children;
    } _start;

    Ref<engine::Renderer> Drawn() const;

    Ref<engine::Image> _myImg;
    Ref<engine::Sprite> _mySprite;
    BlockColors _myColor = BlockColors::NONE;
    std::vector<Ref<SceneObject>> _placed;
    std::size_t _currentAnim = 0;
};
