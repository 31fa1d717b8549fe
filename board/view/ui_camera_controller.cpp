/*
 * Keeps a camera's Size in step with the screen: OnCreated finds the camera, registers Fit for
 * later size changes and runs it once for the present size. Fit starts from the configured Size
 * each time, so repeated calls don't add up. The board's variant adds four masks that can be
 * switched off together.
 */
#include "board/view/ui_camera_controller.h"
#include "board/view/board_background.h"
#include "board/view/board_scene.h"
#include "core/util/objects.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "services/device_manager.h"

static const Register<UICameraController> registered("UICameraController");
static const Register<BoardCameraController> board("BoardCameraController");

void UICameraController::OnCreated() {
    _camera = Object().Find<engine::Camera>();
    engine::Screen->SizeChanged.Register(this, &UICameraController::Fit);
    Fit();
}

void UICameraController::Fit() {
    constexpr float square = 1.26f, tablet = 4 / 3.f;
    if (!_camera) return;
    _camera->Size = DeviceManager::IsSquareScreenRatio() ? Size * square : Size;
    // A window can be narrower than any device.
    float shape = float(engine::Screen->Width()) / float(engine::Screen->Height());
    // Below 4:3 the height grows so that the visible width stays what 4:3 shows. With Size 5 and a
    // shape of 1, 5 becomes 6.67, or 6.3 becomes 8.4 if the square factor applied too.
    if (shape < tablet) _camera->Size *= tablet / shape;
    if (auto* background = BoardScene::BoardBackground()) background->ScaleToView();
}

void BoardCameraController::Describe(Fields& fields) {
    UICameraController::Describe(fields);
    ENGINE_FIELDS(LeftMask, RightMask, UpMask, DownMask);
}
void BoardCameraController::HideMasks() {
    for (auto& mask : {LeftMask, RightMask, UpMask, DownMask}) CGUtil::SetActive(mask, false);
}
