#pragma once
#include "engine/scene/component.h"

// Stands in the scene "GameMain" and brings in the start-up, unless there is one.
class GameLaunch : public engine::Component {
public:
    void OnUpdate() override;
};
