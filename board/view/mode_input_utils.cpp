/*
 * Tests a mouse release against the scene: the screen point goes through a camera into the world,
 * and the colliders there are compared with the object.
 */
#include "board/view/mode_input_utils.h"
#include "core/util/board_cameras.h"
#include "engine/input/input.h"
#include "engine/input/picks.h"
#include "engine/render/camera.h"
#include "engine/ui/pointer.h"

bool ModeInputUtils::IsTouchUp(Ref<SceneObject> object) {
    auto* camera = BoardCameras::Board();
    // The main camera stands in; with neither, the answer is false.
    if (!camera) camera = engine::Camera::Main().Get();
    if (!camera || !engine::Input->WasReleased(engine::Key::Mouse0) || engine::Pointer->IsOverInterface()) return false;
    Vector2 mouse = engine::Input->MousePosition();
    Vector3 place = camera->ScreenToWorld({mouse.x, mouse.y, 0});
    auto hits = engine::CollidersAt({place.x, place.y});
    return std::ranges::any_of(hits, [&](auto& hit) { return &hit->Object() == object.Get(); });
}
