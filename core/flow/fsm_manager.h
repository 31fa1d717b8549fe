#pragma once
#include "core/flow/fsm.h"
#include "engine/scene/component.h"

// Makes the state machines of the game and ticks them, in the order in which they were made. One that nobody else holds
// goes when it is empty. There is one manager, for the whole run.
class FSMManager : public engine::Component {
public:
    // Makes a machine, with a state that is entered at once. Null without a manager.
    static std::shared_ptr<FSM> CreateFSM(FSM::State first = nullptr);

    void OnCreated() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

    // Shuts all machines down.
    void OnDestroyed() override;

private:
    void Tick(void (FSM::*tick)());
    std::vector<std::shared_ptr<FSM>> _FSMList;
};
