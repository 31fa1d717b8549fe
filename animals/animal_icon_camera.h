#pragma once
#include "core/engine.h"
#include "core/events/event.h"

namespace engine {
class Camera;
}

// Lets the camera beside it draw one frame into its target, and then switches it off. Whoever wants a picture gives the
// camera a target and enables it.
class CameraSingleFrame : public Component {
public:
    void OnCreated() override;

    // The picture is there. The camera has let go of it.
    OzmEvent<> PostRenderEvent;

private:
    void AfterDraw(engine::Camera& camera);
};

// Photographs an animal for its icon, off the screen.
class AnimalIconCamera : public Component {
public:
    Ref<engine::Camera> Camera;
    Ref<class CameraSingleFrame> CameraSingleFrame;
    void Describe(Fields& fields) override;
};
