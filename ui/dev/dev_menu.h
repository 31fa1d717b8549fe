#pragma once
#include "core/engine.h"

// Shows something to developers above the board. Two taps into the upper left corner of the screen go through its
// stages.
class DevMenu : public Component {
public:
    static constexpr int DEBUG_FPSONLY = 0, DEBUG_FPSANDBOARD = 1, DEBUG_BOTHOFF = 2;
    static inline constinit Global<int> DebugStage;

    // Shown in a level only, in the stage DEBUG_FPSANDBOARD.
    Ref<SceneObject> BoardMenu;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnUpdate() override;
};
