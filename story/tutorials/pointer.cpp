/*
 * Moves the pointer's image in one of two endless loops. Hover bobs at one place, either a fixed
 * position or an object that it follows, and Glide runs from one place to another, fades out,
 * waits and begins again. Each loop restarts itself from the end of its last tween or delay, so it
 * goes on until CancelAnimations breaks the chain.
 */
#include "story/tutorials/pointer.h"
#include "board/view/board_scene.h"
#include "engine/ui/tweens.h"

static const Register<Pointer> registered("Pointer");

void Pointer::Describe(Fields& fields) { ENGINE_FIELDS(HoverDistance, HoverDuration, FadeDuration, DelayDuration); }

void Pointer::OnCreated() { _image = Object().Find<engine::Image>(); }

float Pointer::Alpha() const { return _image ? _image->Alpha() : 0; }
void Pointer::SetAlpha(float alpha) {
    if (_image) _image->SetAlpha(alpha);
}

static Vector3 PlaceOf(Vector2Int cell) {
    // Half a cell lower than the cell's own coordinate: (3, 4) is looked up as (3, 3.5).
    return BoardScene::TileCoordToScreenCoord(float(cell.x), float(cell.y) - 0.5f, true);
}

// ---------------------------------------------------------------------- At one place

void Pointer::Follow(Ref<SceneObject> object, float rotation) {
    _transformToFollow = std::move(object);
    _rotation = rotation;
    Hover();
}
void Pointer::AnimateTo(Vector2Int cell) { AnimateTo(PlaceOf(cell)); }
void Pointer::AnimateTo(Vector3 position) {
    Object().SetPosition(position);
    Hover();
}

void Pointer::Hover() {
    if (_transformToFollow) {
        // Read once a round, so a target that moves is caught up with when the next bob begins.
        Object().SetPosition(_transformToFollow->Position());
        Object().SetLocalAngles({0, 0, _rotation});
    }
    // Taken after the jump to the target. The way back ends exactly here, so the bobbing doesn't
    // drift.
    float home = Object().LocalPosition().y;
    engine::MoveLocalY(&Object(), home - HoverDistance, HoverDuration).With(Ease::InOutSine).Then(this, [this, home] {
        engine::MoveLocalY(&Object(), home, HoverDuration).With(Ease::InOutSine).Then(this, [this] { Hover(); });
    });
}

// ---------------------------------------------------------------------- From one to another

void Pointer::AnimateBetween(Vector2Int from, Vector2Int to) { AnimateBetween(PlaceOf(from), PlaceOf(to)); }
void Pointer::AnimateBetween(Vector3 from, Vector3 to) {
    _moveBetweenStartPosition = from;
    // Holds the way, not the end: from (100, 200) to (150, 200) it is (50, 0), and Glide adds it
    // to the start again.
    _moveBetweenEndPosition = to - from;
    Glide();
}

void Pointer::Glide() {
    Object().SetPosition(_moveBetweenStartPosition);
    if (_image) engine::Fade(_image, 1, FadeDuration);
    engine::Move(&Object(), _moveBetweenStartPosition + _moveBetweenEndPosition, HoverDuration)
        .With(Ease::InOutSine)
        .Then(this, [this] {
            // Without an image there is nothing to fade out, and the wait begins right after the
            // move.
            auto wait = [this] { _delayedCall = After(DelayDuration, [this] { Glide(); }); };
            if (!_image) return wait();
            engine::Fade(_image, 0, FadeDuration).With(Ease::InOutSine).Then(this, wait);
        });
}

void Pointer::CancelAnimations() {
    _rotation = 0;
    // Left set, it would make Hover jump back to the old target after a later AnimateTo.
    _transformToFollow = nullptr;
    engine::CancelTweens(&Object());
    engine::CancelTweens(_image);
    _delayedCall.Cancel();
    // A cancelled fade may leave the image half visible, and Hover doesn't fade it in.
    SetAlpha(1);
}
