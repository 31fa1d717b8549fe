#pragma once
#include "core/flow/fsm.h"
#include "engine/scene/component.h"

// Starts what the game needs before anything is shown: the game services, the configuration, the player's progress. Its
// log tells the steps.
class HeadlessStart : public engine::Component {
public:
    void OnStart() override;
    void OnUpdate() override;

private:
    std::shared_ptr<FSM> _steps;
};
