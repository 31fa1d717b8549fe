#pragma once
#include "engine/base/registry.h"
#include "engine/base/routine.h"
#include "engine/base/scheduler.h"
#include "engine/scene/object.h"
#include <typeinfo>

namespace engine {

// What gives a scene object its behaviour. A subclass is registered by name, describes its fields and overrides the
// hooks it needs.
class Component : public Owner {
public:
    using IsComponent = Component;
    Component() = default;
    Component(const Component&) = delete;
    virtual ~Component();

    SceneObject& Object() const { return *_object; }
    const Type& GetType() const { return *_type; }
    bool Enabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    bool ActiveAndEnabled() const { return _enabled && _object->ActiveInTree(); }

    // Whether it, its object or something above that was destroyed this frame.
    bool Doomed() const { return _state & Gone; }

    // Hooks, called by the engine in this order. They do nothing here.

    // Names the fields and operations that data can use.
    virtual void Describe(Fields&) {}

    // Comes once, inside the call that makes the component. Its whole tree is built by then.
    virtual void OnCreated() {}

    virtual void OnEnabled() {}

    // Comes once, before the first update, and never inside the call that makes the component.
    virtual void OnStart() {}

    virtual void OnFixedUpdate() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}

    // What the system reports.
    virtual void OnPaused(bool) {}
    virtual void OnFocus(bool) {}
    virtual void OnLowMemory() {}

    // An exception that nobody caught. The program ends right after it.
    virtual void OnFailure(std::exception_ptr) {}

    // The last chance to write files.
    virtual void OnQuit() {}

protected:
    // Tweens, delayed calls and routines that belong to this component.
    Tween After(float seconds, Callback<void()> call) { return engine::After(this, seconds, std::move(call)); }
    Tween Every(float first, float period, Callback<void()> call) {
        return engine::Every(this, first, period, std::move(call));
    }
    template <class F, class... Args> RoutineHandle Start(F function, Args&&... args) {
        if constexpr (std::is_member_function_pointer_v<F>)
            return engine::Start(this, function, static_cast<typename MemberOf<F>::Class*>(this),
                                 std::forward<Args>(args)...);
        else
            return engine::Start(this, std::move(function), std::forward<Args>(args)...);
    }

    void StopRoutines() { engine::StopRoutines(this); }

    // Timed calls of a member function. Several may wait; cancelling tweens leaves them alone.
    template <class T> void CallIn(float seconds, void (T::*function)()) {
        AddTimedCall(Member(function), seconds, -1);
    }
    template <class T> void CallEvery(float first, float period, void (T::*function)()) {
        AddTimedCall(Member(function), first, std::max(period, 0.f));
    }
    template <class T> void CancelCalls(void (T::*function)()) { CancelTimedCalls(Member(function)); }
    template <class T> bool IsCallWaiting(void (T::*function)()) const { return HasTimedCall(Member(function)); }
    void CancelCalls();

private:
    friend struct World;
    friend struct ComponentList;
    friend struct Search;
    friend class SceneObject;

    using Function = void (Component::*)();
    template <class F> struct MemberOf;
    template <class C, class R, class... A> struct MemberOf<R (C::*)(A...)> { using Class = C; };
    template <class C, class R, class... A> struct MemberOf<R (C::*)(A...) const> { using Class = C; };
    template <class T> static Function Member(void (T::*function)()) { return static_cast<Function>(function); }
    void AddTimedCall(Function function, float seconds, float period);
    void CancelTimedCalls(Function function);
    bool HasTimedCall(Function function) const;

    enum State : std::uint8_t {
        // Its created hook has run.
        Created = 1,
        // Its tree is being switched on. Its enable hook comes after all created hooks.
        Waking = 2,
        // It is between its enable and disable hooks.
        On = 4,
        Started = 8,
        // It waits for its start hook.
        Queued = 16,
        DoomedItself = 32,
        // It, its object or something above that is doomed.
        Gone = 64,
        // Its disable and destroy hooks run or have run.
        Closed = 128
    };
    struct TimedCall;

    SceneObject* _object = nullptr;
    const Type* _type = nullptr;
    bool _enabled = true;
    std::uint8_t _state = 0;

    // The number of the walk during which it was switched on.
    std::uint32_t _onSince = 0;

    // Its number in the order of creation.
    std::uint32_t _order = 0;

    // Its place in each ComponentList, by ComponentList::Which.
    std::uint32_t _places[4] = {};

    std::vector<TimedCall>* _timedCalls = nullptr;
};

// How components are searched for by class. Casting is remembered for every pair of classes, so a search costs no more
// than a look at each component.
struct Search {
    enum Where { Here, Children, Below, Above, Anywhere };
    struct Found {
        void* target = nullptr;
        Life life;
    };

    Where where;
    Self self;
    Hidden hidden;
    const std::type_info& wanted;

    // The component as the wanted class, or null.
    void* (*cast)(Component& component);

    Found First(const SceneObject* from) const;
    std::vector<Found> All(const SceneObject* from) const;

    template <class T> static void* Cast(Component& component) { return dynamic_cast<T*>(&component); }
    template <class T> static Ref<T> First(const SceneObject* from, Where where, Self self, Hidden hidden) {
        Found found = Search{where, self, hidden, typeid(T), &Cast<T>}.First(from);
        return Ref<T>(static_cast<T*>(found.target), found.life);
    }
    template <class T> static std::vector<Ref<T>> All(const SceneObject* from, Where where, Self self, Hidden hidden) {
        std::vector<Ref<T>> all;
        for (Found& found : Search{where, self, hidden, typeid(T), &Cast<T>}.All(from))
            all.emplace_back(static_cast<T*>(found.target), found.life);
        return all;
    }

private:
    // Collects all that is found, or only the first when `all` is null.
    struct Result {
        std::vector<Found>* all = nullptr;
        Found first;
    };
    void* Cached(Component& component) const;

    // These answer true once there is no need to look on.
    bool Look(const SceneObject& object, Result& result) const;
    bool LookBelow(const SceneObject& object, Result& result) const;

    void LookAnywhere(Result& result) const;
    void Run(const SceneObject* from, Result& result) const;
};

template <class T> Ref<T> SceneObject::Add() {
    Ref<Component> made = AddNamed(typeid(T));
    return Ref<T>(static_cast<T*>(made.Raw()), made.GetLife());
}
template <class T> Ref<T> SceneObject::Find() const {
    return Search::First<T>(this, Search::Here, Self::Include, Hidden::Include);
}
template <class T> std::vector<Ref<T>> SceneObject::FindAll() const {
    return Search::All<T>(this, Search::Here, Self::Include, Hidden::Include);
}
template <class T> Ref<T> SceneObject::FindInChildren(Hidden hidden) const {
    return Search::First<T>(this, Search::Children, Self::Skip, hidden);
}
template <class T> Ref<T> SceneObject::FindBelow(Self self, Hidden hidden) const {
    return Search::First<T>(this, Search::Below, self, hidden);
}
template <class T> std::vector<Ref<T>> SceneObject::FindAllBelow(Self self, Hidden hidden) const {
    return Search::All<T>(this, Search::Below, self, hidden);
}
template <class T> Ref<T> SceneObject::FindAbove(Self self, Hidden hidden) const {
    return Search::First<T>(this, Search::Above, self, hidden);
}
template <class T> Ref<T> FindComponent(Hidden hidden) {
    return Search::First<T>(nullptr, Search::Anywhere, Self::Include, hidden);
}
template <class T> std::vector<Ref<T>> FindComponents(Hidden hidden) {
    return Search::All<T>(nullptr, Search::Anywhere, Self::Include, hidden);
}
}
