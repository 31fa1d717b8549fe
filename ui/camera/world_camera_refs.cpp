/*
 * Registers the component under its name and lists its fields, with no behaviour of its own.
 */
#include "ui/camera/world_camera_refs.h"

static const Register<WorldCameraRefs> registered("WorldCameraRefs");

void WorldCameraRefs::Describe(Fields& fields) {
    ENGINE_FIELDS(WorldCameraObject, WorldCamera, UICameraObject, UICamera, ControllableCamera, PreviousPosLocator,
                  WorldBounds, TiltCamera);
}
