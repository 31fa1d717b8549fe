#pragma once
#include "engine/base/registry.h"
#include "engine/base/routine.h"
#include "engine/base/scheduler.h"
#include "engine/scene/object.h"

namespace engine {

// What gives a scene object its behaviour. A subclass is registered by name, describes its fields and overrides the hooks it needs.
class Component : public Owner {
public:
    using IsComponent = Component;
    Component() = default;
    Component(const Component&) = delete;
    virtual ~Component() = default;

    SceneObject& Object() const { return *_object; }
    bool Enabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    bool ActiveAndEnabled() const;

    // Hooks, called by the engine in this order. They do nothing here.
    virtual void Describe(Fields&) {}
    virtual void OnCreated() {} // once, inside the call that makes it; its whole tree is built
    virtual void OnEnabled() {}
    virtual void OnStart() {} // once, before its first update, never inside the creating call
    virtual void OnFixedUpdate() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    // What the system reports.
    virtual void OnPaused(bool) {}
    virtual void OnFocus(bool) {}
    virtual void OnQuit() {}

protected:
    // Tweens, delayed calls and routines that belong to this component.
    Tween After(float seconds, Callback<void()> call) { return engine::After(this, seconds, std::move(call)); }
    Tween Every(float first, float period, Callback<void()> call) { return engine::Every(this, first, period, std::move(call)); }
    template <class F, class... Args> RoutineHandle Start(F function, Args&&... args) {
        if (!Object().ActiveInTree()) return RoutineHandle();
        if constexpr (std::is_member_function_pointer_v<F>)
            return engine::Start(this, function, static_cast<typename MemberOf<F>::Class*>(this), std::forward<Args>(args)...);
        else
            return engine::Start(this, std::move(function), std::forward<Args>(args)...);
    }
    void StopRoutines() { engine::StopRoutines(this); }

    // Timed calls of a member function. Several may wait; cancelling tweens leaves them alone.
    template <class T> void CallIn(float seconds, void (T::*function)()) { AddTimedCall(Member(function), seconds, -1); }
    template <class T> void CallEvery(float first, float period, void (T::*function)()) { AddTimedCall(Member(function), first, period); }
    template <class T> void CancelCalls(void (T::*function)()) { CancelTimedCalls(Member(function)); }
    template <class T> bool IsCallWaiting(void (T::*function)()) const { return HasTimedCall(Member(function)); }
    void CancelCalls();

private:
    friend struct World;
    friend class SceneObject;
    using Function = void (Component::*)();
    template <class F> struct MemberOf;
    template <class C, class R, class... A> struct MemberOf<R (C::*)(A...)> { using Class = C; };
    template <class C, class R, class... A> struct MemberOf<R (C::*)(A...) const> { using Class = C; };
    template <class T> static Function Member(void (T::*function)()) { return static_cast<Function>(function); }
    void AddTimedCall(Function function, float seconds, float period);
    void CancelTimedCalls(Function function);
    bool HasTimedCall(Function function) const;

    SceneObject* _object = nullptr;
    const Type* _type = nullptr;
    bool _enabled = true;
};
}
