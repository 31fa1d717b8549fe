#pragma once
#include "engine/base/callback.h"
#include "engine/base/owner.h"
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

class FSM;

// A step of a game flow: a state on a machine. Derive, override hooks, register the class by name, and push a new
// object for every run:
//     class ActionFadeOut : public FSMBase {
//         void OnEnter() override { Invoke([this] { ExitState(); }, 0.5f); }
//     };
//     static const Register<ActionFadeOut> registered("ActionFadeOut");
// Hooks may push, pop and exit as they like. A state that left its machine lives on until the next frame, so code after
// ExitState is safe.
class FSMBase : public engine::Owner {
public:
    virtual ~FSMBase() = default;
    std::string_view ClassName() const { return ClassName(typeid(*this)); }

    // The name under which the class was registered. Throws for a class that wasn't; no machine takes such a state.
    static std::string_view ClassName(const std::type_info& state);

    // It was entered and is on top.
    bool IsActive() const { return _isActive; }

    // It was entered, then covered by another.
    bool IsSuspended() const { return _isSuspended; }

    // It has asked to exit, and never runs again.
    bool IsExiting() const { return _exiting; }

    // Whether it is the top of the machine that entered it.
    bool IsActiveState() const;

    // Ends this state: the next one is resumed or entered inside this call. One that is covered, or still waits, leaves
    // when its turn comes.
    void ExitState();

    // One call on the state's own clock, which only runs while the state is on top. A later one replaces it.
    void Invoke(engine::Callback<void()> callback, float seconds);
    template <class T> void Invoke(void (T::*function)(), float seconds) {
        Invoke([this, function] { (static_cast<T*>(this)->*function)(); }, seconds);
    }
    void CancelInvoke() { _timedCB = nullptr; }

    virtual std::string Name() const { return std::string(ClassName()); }
    virtual void OnWillEnter() {}

    // Doesn't come when the state has asked to exit before.
    virtual void OnEnter() {}

    virtual void OnSuspend() {}
    virtual void OnResume() {}
    virtual void OnExit() {}

    // Runs each frame while the state is on top.
    virtual void OnUpdate() {}

    // Runs each frame after all updates, also while the state is covered or waits.
    virtual void OnAlwaysUpdate() {}

    // Somebody else wants the state to end when it can.
    virtual void RequestExit() {}

    // For the machine.
    void Enter(FSM& machine);
    void Suspend();
    void Resume();
    void StepTime();

protected:
    FSMBase() = default;

    // The machine that entered it.
    engine::Ref<FSM> _myFSM;

    bool _isActive = false, _isSuspended = false;

private:
    double _time = 0, _timedCBTime = 0;
    engine::Callback<void()> _timedCB;
    bool _exiting = false, _hasExited = false;
};

// A stack of states. The top one runs, those below are suspended or wait for their turn. Flows are chained, then pushed
// together:
//     machine->Chain(std::make_shared<ActionFadeOut>());
//     machine->Chain(std::make_shared<ActionPlayStory>(chapter));
//     machine->PushChain(); // fades, then plays the story, then resumes what ran before
// FSMManager makes machines and ticks them.
class FSM : public engine::Owner {
public:
    using State = std::shared_ptr<FSMBase>;
    FSM() = default;
    FSM(const FSM&) = delete;

    // Puts a state on top.
    void PushState(State state, bool enter = true);

    // The state runs after the top one, or at once on an empty machine.
    void PushNext(State state);

    // The state runs after all others.
    void PushLast(State state);

    // Only collects states. A push of the chain brings them onto the machine.
    void Chain(State state);

    void PushChain(bool enter = true);
    void PushChainNext();
    void PushChainLast();
    void ClearChain() { _myChain.clear(); }

    void PopState(bool enterNext = true);

    // Pops only when the top bears the name.
    void PopState(std::string_view name);

    void PopState(const char* name) { PopState(std::string_view(name)); }
    template <class T> void PopState() { PopState(FSMBase::ClassName(typeid(T))); }

    // Pops once, when the top bears one of the names.
    void PopAny(const std::vector<std::string>& names);

    void PopAll();

    // Without a state to keep, the top one stays.
    void PopOthers(State keep = nullptr);

    // Ends the machine for good: what is pushed later is dropped.
    void Shutdown();

    // The state on top, or null.
    State GetState() const { return _myStack.empty() ? nullptr : _myStack.back(); }

    bool IsEmpty() const { return _myStack.empty(); }
    bool ContainsStateInStack(std::string_view name) const { return NumStateInStack(name) > 0; }
    bool ContainsStateInChain(std::string_view name) const { return Count(_myChain, name) > 0; }
    int NumStateInStack(std::string_view name) const { return Count(_myStack, name); }

    // The top comes first.
    std::vector<std::string> ListStackStates() const;

    void Update();
    void LateUpdate();

private:
    static int Count(const std::vector<State>& states, std::string_view name);

    // False for none.
    static bool Takes(const State& state);

    // Suspends the top and puts a state on it, which isn't entered yet. Null once the machine has ended.
    FSMBase* Cover(State state);

    FSMBase& TakeTop();

    // The top comes last.
    std::vector<State> _myStack;

    // The collected states, in the order in which they will run.
    std::vector<State> _myChain;

    // Popped states, whose own functions may still be running.
    std::vector<State> _gone;

    // Room for the late walk, kept to spare allocations.
    std::vector<FSMBase*> _lateStates;

    bool _shutDown = false;
};
