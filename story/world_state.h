#pragma once
#include "core/flow/fsm.h"

// The player is in the world. It stays at the bottom of WorldFSM while a level is played above it.
class StateWorld : public FSMBase {
public:
    void OnEnter() override;
    void OnResume() override;
    void OnUpdate() override;
    void OnAlwaysUpdate() override;
};
