#include "core/engine.h"
#include "services/input_controller.h"

namespace {

// Moves a camera a little as the player tilts the device, so that what is near moves before what is far.
class CameraParallax : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Strength); }
    void OnUpdate() override {
        Vector2 lean = InputController::Now->FacingDelta * Strength;
        Object().SetLocalPosition({lean.x, lean.y, lean.y});
    }
    float Strength = 0.75f;
};
const Register<CameraParallax> registered("CameraParallax");
}
