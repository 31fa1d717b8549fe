#pragma once
#include "core/engine.h"

namespace engine {
class Camera;
}

// Photographs an animal for its icon, off the screen.
class AnimalIconCamera : public Component {
public:
    Ref<engine::Camera> Camera;
    void Describe(Fields& fields) override;
};
