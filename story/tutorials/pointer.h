#pragma once
#include "core/engine.h"
#include "core/util/vector2_int.h"

namespace engine {
class Image;
}

// The hand of a tutorial. It bobs at a place, or glides from one to another again and again.
class Pointer : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;

    // Below the middle of a cell, so that its finger lies on the piece.
    void AnimateTo(Vector2Int cell);
    void AnimateTo(Vector3 position);
    void AnimateBetween(Vector2Int from, Vector2Int to);
    void AnimateBetween(Vector3 from, Vector3 to);

    // Stays on an object that may move, turned by so many degrees.
    void Follow(Ref<SceneObject> object, float rotation);

    void CancelAnimations();

    float Alpha() const;
    void SetAlpha(float alpha);

    // How far it bobs, and the seconds for one way, to fade and to wait.
    float HoverDistance = 14, HoverDuration = 0.5f, FadeDuration = 0.3f, DelayDuration = 0.5f;

private:
    void Hover();
    void Glide();

    Ref<engine::Image> _image;
    Vector3 _moveBetweenStartPosition, _moveBetweenEndPosition;
    Ref<SceneObject> _transformToFollow;
    Tween _delayedCall;
    float _rotation = 0;
};
