/*
 * Keeps a stack of states whose last element is the top, and hands control over inside the calls
 * that push and pop. Covering suspends the active top, popping runs its exit hook and then resumes
 * or enters the one below, and Update drives only an active top. Hooks may call back into the
 * machine at any of these points, so the methods set their flags before a hook and look at the
 * stack again after it. Popped states wait in _gone until the next Update, which lets their
 * running code finish.
 */
#include "core/flow/fsm.h"
#include "core/log/log.h"
#include "engine/base/clock.h"
#include "engine/base/registry.h"
#include <algorithm>
#include <stdexcept>

std::string_view FSMBase::ClassName(const std::type_info& state) {
    auto name = engine::ClassName(state);
    if (name.empty()) throw std::logic_error(std::string("a state class is not registered by name: ") + state.name());
    return name;
}

bool FSMBase::IsActiveState() const { return _myFSM && _myFSM->GetState().get() == this; }

void FSMBase::Enter(FSM& machine) {
    _myFSM = machine;
    _isActive = true;
    _isSuspended = false;
    OnWillEnter();
    // It may have been told to exit while it waited.
    if (!_exiting)
        OnEnter();
    else if (!_hasExited)
        ExitState();
}

void FSMBase::Suspend() {
    _isActive = false;
    _isSuspended = true;
    OnSuspend();
}

// The flags change first because ExitState only pops an active state. An exit that was asked for
// while the state was covered is carried out here, in place of OnResume.
void FSMBase::Resume() {
    _isActive = true;
    _isSuspended = false;
    if (_exiting)
        ExitState();
    else
        OnResume();
}

void FSMBase::ExitState() {
    if (!_isActive) {
        _exiting = true;
        return;
    }
    // A popped state stays active by its flag, so _hasExited is what stops a second call from
    // popping the state beneath.
    if (_hasExited || !_myFSM) return;
    _exiting = true;
    _hasExited = true;
    if (!IsActiveState()) {
        auto top = _myFSM->GetState();
        Log::Error(this, gs::data::Format("We are popping state {0} from another state {1}",
                                          top ? top->ClassName() : "", ClassName()));
    }
    _myFSM->PopState();
}

void FSMBase::Invoke(engine::Callback<void()> callback, float seconds) {
    // The due time is on the state's own clock: at 2.0 with 0.5 seconds it is 2.5, however long
    // the state is covered in between.
    _timedCB = std::move(callback);
    _timedCBTime = _time + seconds;
}

void FSMBase::StepTime() {
    using engine::Clock;
    _time += engine::Time->FrameTime();
    if (!_timedCB || Clock::ToTicks(_time) < Clock::ToTicks(_timedCBTime)) return;
    // Taken out first, so that the callback can set the next one.
    auto callback = std::move(_timedCB);
    callback();
}

bool FSM::Takes(const State& state) {
    // Throws for a class without a name, before anything has changed.
    if (state) state->ClassName();
    return state != nullptr;
}

void FSM::PushState(State state, bool enter) {
    if (!Takes(state)) return;
    FSMBase* pushed = Cover(std::move(state));
    if (pushed && enter) pushed->Enter(*this);
}

FSMBase* FSM::Cover(State state) {
    // This happens more than once when its hook pushes another state.
    while (!IsEmpty() && _myStack.back()->IsActive()) _myStack.back()->Suspend();
    // Asked after the loop, since a suspend hook may have shut the machine down. The returned
    // pointer outlasts growth of the vector, because the state itself doesn't move.
    return _shutDown ? nullptr : _myStack.emplace_back(std::move(state)).get();
}

void FSM::PushNext(State state) {
    if (!Takes(state)) return;
    if (IsEmpty()) return PushState(std::move(state));
    // With X, stack A, B (top) becomes A, X, B. X is neither active nor suspended, which is how
    // PopState knows to enter it rather than resume it.
    _myStack.insert(_myStack.end() - 1, std::move(state));
}

void FSM::PushLast(State state) {
    if (!Takes(state)) return;
    if (IsEmpty()) return PushState(std::move(state));
    _myStack.insert(_myStack.begin(), std::move(state));
}

void FSM::Chain(State state) {
    if (Takes(state)) _myChain.push_back(std::move(state));
}

void FSM::PushChain(bool enter) {
    // What hooks chain meanwhile is pushed, too, since nobody else might do it.
    while (!_myChain.empty()) {
        // Taken from the back, so a chain of A, B, C is pushed as C, B, A and A ends on top. It
        // leaves the chain before Cover, whose hooks may change the chain.
        State next = std::move(_myChain.back());
        _myChain.pop_back();
        FSMBase* pushed = Cover(std::move(next));
        // Asked only now, since the hook of the covered state may have emptied the chain.
        if (pushed && enter && _myChain.empty()) pushed->Enter(*this);
    }
}

void FSM::PushChainNext() {
    if (_shutDown) return;
    if (IsEmpty()) return PushChain();
    // Reversed, as the top comes last: chain A, B over stack X, T gives X, B, A, T, so A follows
    // T.
    _myStack.insert(_myStack.end() - 1, _myChain.rbegin(), _myChain.rend());
    _myChain.clear();
}

void FSM::PushChainLast() {
    if (_shutDown) return;
    if (IsEmpty()) return PushChain();
    _myStack.insert(_myStack.begin(), _myChain.rbegin(), _myChain.rend());
    _myChain.clear();
}

// The state is off the stack but still owned when its exit hook runs. The reference stays good if
// the hook pops more and _gone grows.
FSMBase& FSM::TakeTop() {
    _gone.push_back(std::move(_myStack.back()));
    _myStack.pop_back();
    return *_gone.back();
}

void FSM::PopState(bool enterNext) {
    if (IsEmpty()) return;
    TakeTop().OnExit();
    if (!enterNext || IsEmpty()) return;
    FSMBase& next = *_myStack.back();
    // The next state is active already when the exit hook pushed or popped.
    if (next.IsSuspended())
        next.Resume();
    else if (!next.IsActive())
        next.Enter(*this);
}

// Compares with the virtual Name, so a state that overrides it is found under that name and not
// its class name.
void FSM::PopState(std::string_view name) {
    if (!IsEmpty() && _myStack.back()->Name() == name) PopState();
}

void FSM::PopAny(const std::vector<std::string>& names) {
    if (!IsEmpty() && std::find(names.begin(), names.end(), _myStack.back()->Name()) != names.end()) PopState();
}

// Nothing is resumed or entered on the way, yet covered and waiting states get OnExit too. What an
// exit hook pushes is popped by the same loop.
void FSM::PopAll() {
    while (!IsEmpty()) TakeTop().OnExit();
}

void FSM::PopOthers(State keep) {
    if (IsEmpty()) return;
    if (!keep) keep = GetState();
    // The kept state is taken off as well, but without OnExit, and goes back once the others are
    // gone.
    while (!IsEmpty())
        if (FSMBase& state = TakeTop(); &state != keep.get()) state.OnExit();
    if (!_shutDown) _myStack.push_back(std::move(keep));
}

void FSM::Shutdown() {
    PopAll();
    _shutDown = true;
}

int FSM::Count(const std::vector<State>& states, std::string_view name) {
    return int(std::count_if(states.begin(), states.end(), [&](auto& state) { return state->Name() == name; }));
}

std::vector<std::string> FSM::ListStackStates() const {
    std::vector<std::string> names;
    for (auto state = _myStack.rbegin(); state != _myStack.rend(); ++state) names.push_back((*state)->Name());
    return names;
}

void FSM::Update() {
    // The member is emptied before the states are destroyed, so a destructor that pops from this
    // machine doesn't touch the list being cleared.
    if (!_gone.empty()) std::exchange(_gone, {});
    if (IsEmpty()) return;
    FSMBase& top = *_myStack.back();
    if (!top.IsActive() || top.IsExiting()) return;
    top.StepTime();
    top.OnUpdate();
}

void FSM::LateUpdate() {
    // Walks a copy, since hooks may change the stack. A state popped on the way stays valid
    // through _gone.
    _lateStates.clear();
    for (auto state = _myStack.rbegin(); state != _myStack.rend(); ++state) _lateStates.push_back(state->get());
    for (auto* state : _lateStates)
        if (!state->IsExiting()) state->OnAlwaysUpdate();
}
