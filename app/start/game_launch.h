#pragma once
#include "engine/scene/component.h"

// Stands in the first scene and brings in what lives for the whole run, unless it is there already: the game comes back
// to this scene.
class GameLaunch : public engine::Component {
public:
    void OnUpdate() override;
};
