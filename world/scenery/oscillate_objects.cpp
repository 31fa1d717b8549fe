/*
 * Moves the listed objects around their starting local positions on a sine wave.
 */
#include "world/scenery/oscillate_objects.h"
#include "engine/base/clock.h"

static const Register<OscillateObjects> registered("OscillateObjects");

void OscillateObjects::Describe(Fields& fields) {
    ENGINE_FIELDS(ObjectTransforms, Amplitude, Speed, X, Y, Z, CascadeDelay);
}

void OscillateObjects::OnStart() {
    _moveVector = {float(X), float(Y), float(Z)};
    // A missing object gets a zero start, so both lists keep the same indices.
    for (auto& object : ObjectTransforms) _objStartPositions.push_back(object ? object->LocalPosition() : Vector3());
}

void OscillateObjects::OnUpdate() {
    double wave = engine::Time->GameTime() * double(Speed) * 2 * double(engine::Pi);
    float delay = 0;
    for (std::size_t i = 0; i < _objStartPositions.size(); i++) {
        if (!ObjectTransforms[i]) continue;
        float offset = Amplitude * float(std::sin(wave + double(delay)));
        ObjectTransforms[i]->SetLocalPosition(_objStartPositions[i] + _moveVector * offset);
        // Missing objects skip this step, so the wave has no gap where one is absent.
        delay += CascadeDelay;
    }
}
