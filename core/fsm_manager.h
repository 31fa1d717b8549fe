#pragma once
#include "core/fsm.h"
#include "engine/scene/component.h"

// Makes the state machines of the game and ticks them, in the order in which they were made. There is one, for the whole run.
class FSMManager : public engine::Component {
public:
    static std::shared_ptr<FSM> CreateFSM(FSM::State first = nullptr); // with a state that is entered at once; null without a manager

    void OnCreated() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroyed() override; // shuts all machines down

private:
    void Tick(void (FSM::*tick)());
    std::vector<std::shared_ptr<FSM>> _FSMList;
};
