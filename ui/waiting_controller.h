#pragma once
#include "core/engine.h"

// Covers the screen while something takes its time. After a while it shows the way out.
class WaitingController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    float UserBlockSeconds = 5;

    // What is shown before and after that time.
    Ref<SceneObject> BlockedLayout, UnblockedLayout;
};
