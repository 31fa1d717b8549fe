#pragma once
#include "core/engine.h"
#include "core/events/event.h"

namespace engine {
class Camera;
}

// Lets the camera beside it draw one frame into its target, and then switches it off. Whoever wants a picture gives the
// camera a target and enables it. Should pictures still be missing in that frame, the next one counts.
class CameraSingleFrame : public Component {
public:
    void OnCreated() override;

    // The picture is there. The camera has let go of it.
    OzmEvent<> PostRenderEvent;

private:
    void BeforeDraw(engine::Camera& camera);
    void AfterDraw(engine::Camera& camera);

    // How many pictures had been missing anywhere before it drew, and how often it has drawn for this frame.
    std::uint32_t _missedBefore = 0;
    int _attempts = 0;
};

// Photographs an animal for its icon, off the screen.
class AnimalIconCamera : public Component {
public:
    Ref<engine::Camera> Camera;
    Ref<class CameraSingleFrame> CameraSingleFrame;
    void Describe(Fields& fields) override;

    // Looks at the head and chest of an animal that stands here, however large it is.
    void AimAt(SceneObject& animal);
};
