#pragma once
#include "engine/scene/component.h"

// Keeps an object's place, turn or size as it was when this component started, whatever animations, parents and scripts
// do to it.
class LockProperties : public engine::Component {
public:
    void Describe(engine::Fields& fields) override;
    void OnStart() override;
    void OnLateUpdate() override;

    // Place and turn are those in the parent, not in the world. The size always is.
    bool IsLocal = false;

    bool Position = false, Rotation = false, Scale = false;

private:
    engine::Vector3 _lockPosition, _lockScale;
    engine::Quaternion _lockRotation;
};

// A note on an object for those who edit the scene.
class Description : public engine::Component {
public:
    void Describe(engine::Fields& fields) override;
    std::string Text;
};
