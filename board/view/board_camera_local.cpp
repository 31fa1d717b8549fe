/*
 * Keeps the place and rotation that the pivot has at its start, so that it can return there after
 * a clip or tween has moved it.
 */
#include "board/view/board_camera_local.h"
#include "engine/animation/clip_player.h"

static const Register<BoardCameraLocal> registered("BoardCameraLocal");

void BoardCameraLocal::Describe(Fields& fields) { ENGINE_FIELDS(CrocRoarburstBoardPivot); }

void BoardCameraLocal::OnStart() {
    _originalPosition = Object().Position();
    _originalRotation = Object().Rotation();
    _isKnown = true;
}

void BoardCameraLocal::reset() {
    // Comes first, or a running tween would move the pivot away again.
    engine::CancelTweens(&Object());
    // Before the start there is no place to return to.
    if (!_isKnown) return;
    Object().SetPosition(_originalPosition);
    Object().SetRotation(_originalRotation);
}

void BoardCameraLocal::PlayAnimation(std::string_view animationName) {
    auto player = Object().Find<engine::ClipPlayer>();
    if (player && player->Has(animationName)) player->Play(animationName);
}
