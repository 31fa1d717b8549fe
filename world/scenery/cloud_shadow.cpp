#include "core/engine.h"
#include "engine/render/material.h"

namespace {

// The shadow of a cloud lies over the land and all that stands there. It goes where its object goes.
class CloudShadow : public Component {
public:
    // Half its width and depth.
    Vector2 Size{8, 5};

    void Describe(Fields& fields) override { ENGINE_FIELDS(Size); }
    void OnLateUpdate() override {
        Vector3 place = Object().Position();
        engine::GlobalValues->SetVector("_CloudShadow", {place.x, place.z, 1 / Size.x, 1 / Size.y});
    }
    void OnDestroyed() override { engine::GlobalValues->SetVector("_CloudShadow", {}); }
};
const Register<CloudShadow> registered("CloudShadow");

}
