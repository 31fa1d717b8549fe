/*
 * Gives a mask's material the numbers that place its picture: texture scale and offset once in
 * Init, then the camera's shift and roll whenever these change. The material has to be assigned
 * before Init, which returns early without one. OnLateUpdate compares the camera with the last
 * pose it handled and measures the shift from where the camera stood at Init.
 */
#include "board/view/frame/board_mask_uv_controller.h"
#include "core/util/board_cameras.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"

static const Register<BoardMaskUVController> registered("BoardMaskUVController");

void BoardMaskUVController::Init(Vector3 backgroundMin, Vector3 backgroundMax) {
    _backgroundMin = backgroundMin;
    _backgroundMax = backgroundMax;
    if (auto* camera = BoardCameras::Board()) {
        _startPosition = _lastPosition = camera->Object().Position();
        _lastAngle = camera->Object().Angles().z;
    }
    if (!material) return;
    SetOffsetAndCenter({});
    SetRotationMatrix(_lastAngle);
    Vector3 size = _backgroundMax - _backgroundMin;
    // A background without width or height gets scale 1 instead of a division by zero.
    Vector2 scale(size.x != 0 ? 1 / size.x : 1, size.y != 0 ? 1 / size.y : 1);
    // In x * scale + offset the background runs from 0 to 1. From x = -4 to 4 the scale is 0.125
    // and the offset 0.5, so x = 4 gives 1.
    material->SetTextureScale("_MainTex", scale);
    material->SetTextureOffset("_MainTex", {-scale.x * _backgroundMin.x, -scale.y * _backgroundMin.y});
}

void BoardMaskUVController::OnLateUpdate() {
    auto* camera = BoardCameras::Board();
    if (!camera || !material) return;
    Vector3 position = camera->Object().Position();
    float angle = camera->Object().Angles().z;
    if (position == _lastPosition && angle == _lastAngle) return;
    SetOffsetAndCenter(_startPosition - position);
    SetRotationMatrix(angle);
    _lastPosition = position;
    _lastAngle = angle;
}

void BoardMaskUVController::SetOffsetAndCenter(Vector3 offset) {
    Vector3 center = (_backgroundMin + _backgroundMax) * 0.5f;
    if (material) material->SetVector("_PosOffsetCenter", {offset.x, offset.y, center.x, center.y});
}

void BoardMaskUVController::SetRotationMatrix(float angle) {
    constexpr float toRadians = 0.017453292f;
    float sine = std::sin(angle * toRadians), cosine = std::cos(angle * toRadians);
    // Two rows of a turn against the clock: 90 degrees gives about {0, -1, 1, 0}.
    if (material) material->SetVector("_RotationMatrix", {cosine, -sine, sine, cosine});
}
