#pragma once
#include "core/engine.h"

namespace engine {
class Material;
}

// Keeps the picture of a mask over the board where the background has it, while the board's camera moves and rolls.
class BoardMaskUVController : public Component {
public:
    // The corners of the background, in the world.
    void Init(Vector3 backgroundMin, Vector3 backgroundMax);
    void OnLateUpdate() override;
    void SetOffsetAndCenter(Vector3 offset);

    // In degrees.
    void SetRotationMatrix(float angle);

    std::shared_ptr<engine::Material> material;

private:
    Vector3 _startPosition, _lastPosition, _backgroundMin, _backgroundMax;
    float _lastAngle = 0;
};
