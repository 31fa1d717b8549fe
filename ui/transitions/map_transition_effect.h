#pragma once
#include "core/engine.h"

// A scroll that unrolls while it spins, as soon as it is there.
class MapTransitionEffect : public Component {
public:
    // What grows, and what turns inside of it.
    Ref<SceneObject> ScrollGroup, Scroll;

    float Duration = 1.5f, RotationRevolutions = 3;

    // How high and deep the group is at both ends. Its width stays.
    float ScaleStart = 0, ScaleEnd = 1;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;
};
