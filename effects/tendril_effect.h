#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
class MeshView;
}

// A ribbon of light that grows from a piece to a target, waits and draws back. Its middle follows a chain of objects
// below the animation root, the first of which stands at the piece; as written it is 10 units long.
class TendrilEffect : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnLateUpdate() override;

    // With a duration of -1 it stays until it is drawn back. The delay counts for nothing.
    void StartTendrilAnimation(float length, float duration, float delay);

    // Draws it back after a delay, and destroys it when that is done.
    void RetractTendril(float delay, float animationDuration);

    // Where the picture begins on the ribbon, how often it repeats, and how many of its lengths it runs in 20 seconds.
    void SetVOffset(float offset) { VOffset = offset; }
    void SetVTiling(float tiling) { VTile = tiling; }
    void SetVScrollSpeed(float speed) { _scrollSpeed = speed; }

    Ref<SceneObject> AnimationRoot;

    // The width along the ribbon, from 0 to 1.
    engine::Curve WidthAlongTendril;

    float TaperScale = 1;
    Color StartColor;

    // Colours through which it goes while it lives, if it has a duration.
    std::vector<Color> ColorOverLifetime;

    float VOffset = 0, VTile = 1;

private:
    Color ColorNow() const;
    std::vector<Ref<SceneObject>> _locators;
    Ref<engine::Animator> _animator;
    Ref<engine::MeshView> _view;
    float _scale = 0, _scrollSpeed = 0;

    // From 0 to 1. Below 0 it has no end.
    float _life = -1;

    bool _isPlaying = false;
};
