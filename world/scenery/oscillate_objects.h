#pragma once
#include "core/engine.h"

// Lets objects bob up and down one after another, as boats on a wave do.
class OscillateObjects : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;
    void StartOscillation() { SetEnabled(true); }
    void StopOscillation() { SetEnabled(false); }

    std::vector<Ref<SceneObject>> ObjectTransforms;

    // In units, and in waves a second.
    float Amplitude = 0.1f, Speed = 1;

    // The axes along which they move.
    bool X = false, Y = false, Z = true;

    // How far each is behind the one before it, in radians.
    float CascadeDelay = 0.1f;

private:
    std::vector<Vector3> _objStartPositions;
    Vector3 _moveVector;
};
