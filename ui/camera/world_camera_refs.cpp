#include "ui/camera/world_camera_refs.h"

static const Register<WorldCameraRefs> registered("WorldCameraRefs");

void WorldCameraRefs::Describe(Fields& fields) {
    fields("WorldCameraObject", WorldCameraObject);
    fields("WorldCamera", WorldCamera);
    fields("UICameraObject", UICameraObject);
    fields("UICamera", UICamera);
    fields("ControllableCamera", ControllableCamera);
    fields("PreviousPosLocator", PreviousPosLocator);
    fields("WorldBounds", WorldBounds);
    fields("TiltCamera", TiltCamera);
}
