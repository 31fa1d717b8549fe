#include "core/flow/fsm_manager.h"
#include "core/log/log.h"
#include "engine/base/log.h"

// It runs after input and before all others.
static const engine::Register<FSMManager> registered("FSMManager", -10);
static constinit engine::Global<engine::Ref<FSMManager>> instance;

std::shared_ptr<FSM> FSMManager::CreateFSM(FSM::State first) {
    if (!*instance) return nullptr;
    auto machine = std::make_shared<FSM>();
    machine->PushState(std::move(first));
    if (auto* manager = instance->Get()) manager->_FSMList.push_back(machine);
    return machine;
}

void FSMManager::OnCreated() {
    if (!*instance) {
        *instance = this;
        return;
    }
    Log::Error(this, "Duplicate FSM Manager.");
    Object().SetActive(false);
}

// Machines that are made meanwhile wait for the next frame, and one that fails stops no other.
void FSMManager::Tick(void (FSM::*tick)()) {
    for (std::size_t i = 0, count = _FSMList.size(); i < count; i++)
        engine::Guard("a state machine", [&] { ((*_FSMList[i]).*tick)(); });
}
void FSMManager::OnUpdate() {
    // Nobody can push onto these any more.
    std::erase_if(_FSMList, [](auto& machine) { return machine.use_count() == 1 && machine->IsEmpty(); });
    Tick(&FSM::Update);
}
void FSMManager::OnLateUpdate() { Tick(&FSM::LateUpdate); }

void FSMManager::OnDestroyed() {
    Tick(&FSM::Shutdown);
    _FSMList.clear();
}
