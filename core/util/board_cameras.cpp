/*
 * Looks a camera up by the name of its object on each call, hidden objects included. Nothing is
 * kept, and a missing object or component gives null.
 */
#include "core/util/board_cameras.h"
#include "core/constants/object_names.h"
#include "engine/render/camera.h"

static engine::Camera* On(const char* objectName) {
    auto object = engine::FindObject(objectName, engine::Hidden::Include);
    return object ? object->Find<engine::Camera>().Get() : nullptr;
}

engine::Camera* BoardCameras::Board() { return On(GameConst::UO_BOARDCAMERA); }
engine::Camera* BoardCameras::Back() { return On(GameConst::UO_BACKBOARDCAMERA); }
engine::Camera* BoardCameras::UI() { return On(GameConst::UO_UICAMERA); }
