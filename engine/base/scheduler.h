#pragma once
#include "engine/base/callback.h"
#include "engine/base/curve.h"
#include "engine/base/global.h"
#include "engine/base/math.h"
#include "engine/base/owner.h"
#include <cstdint>

// Tweens and delayed calls on game time. Nothing here ever runs inside the call that schedules it.

namespace engine {

// How a tween reads and writes what it moves: one to four floats of a target.
struct Property {
    int count;
    void (*read)(void* target, float* values);
    void (*write)(void* target, const float* values);
    // in degrees: each goes the shorter way to its end value
    bool angles = false;
};

// Handle of a running tween or delayed call. Its settings hold until its first pass; on a finished one everything does
// nothing.
class Tween {
public:
    Tween() = default;
    // added to a delay that is already set
    Tween& Delay(float seconds);
    Tween& With(Ease ease);
    // the tween keeps the curve
    Tween& With(const Curve& curve);
    // each time from the start; -1: for ever
    Tween& Repeat(int times);
    // 2: once there and back; 0 counts as 1; -1: for ever
    Tween& PingPong(int legs);
    Tween& OnLeg(OwnerRef owner, Callback<void()> call);
    // after the last step, once
    Tween& Then(OwnerRef owner, Callback<void()> call);

    bool Alive() const;
    // no completion; values stay as they are
    void Cancel();
    void SkipDelay();
    // exchanges the end value while it runs
    void MoveTarget(float to) { MoveTarget(&to, 1); }
    void MoveTarget(Vector2 to) { MoveTarget(&to.x, 2); }
    void MoveTarget(Vector3 to) { MoveTarget(&to.x, 3); }
    void MoveTarget(Color to) { MoveTarget(&to.r, 4); }
    void MoveTarget(const float* to, int count);
    // positive, never reused; -1 names none
    std::int64_t Id() const { return _id; }

private:
    friend class Scheduler;
    Tween(std::int32_t index, std::int64_t id) : _index(index), _run(GlobalBase::Run()), _id(id) {}
    std::int32_t _index = -1;
    std::uint32_t _run = 0;
    std::int64_t _id = -1;
};

class Scheduler {
public:
    Scheduler();
    ~Scheduler();

    Tween After(OwnerRef owner, float seconds, Callback<void()> call);
    Tween Every(OwnerRef owner, float first, float period, Callback<void()> call);

    // A timer: a call that neither CancelAll nor IsBusy sees. Only its own handle stops it, or the end of its owner. A
    // period below 0: once.
    Tween Timer(OwnerRef owner, float first, float period, Callback<void()> call);

    // A tween of a plain value: of a float, a vector or a colour. `from` may be a function that answers the start value
    // when the delay has passed.
    Tween Value(OwnerRef owner, float from, float to, float seconds, Callback<void(float)> step);
    Tween Value(OwnerRef owner, Vector2 from, Vector2 to, float seconds, Callback<void(Vector2)> step);
    Tween Value(OwnerRef owner, Vector3 from, Vector3 to, float seconds, Callback<void(Vector3)> step);
    Tween Value(OwnerRef owner, Color from, Color to, float seconds, Callback<void(Color)> step);
    Tween Value(OwnerRef owner, Callback<float()> from, float to, float seconds, Callback<void(float)> step);
    Tween Value(OwnerRef owner, Callback<Vector2()> from, Vector2 to, float seconds, Callback<void(Vector2)> step);
    Tween Value(OwnerRef owner, Callback<Vector3()> from, Vector3 to, float seconds, Callback<void(Vector3)> step);
    Tween Value(OwnerRef owner, Callback<Color()> from, Color to, float seconds, Callback<void(Color)> step);

    // A tween of a property: starts from what the property holds when the delay has passed. The target must live as
    // long as the owner.
    Tween Move(OwnerRef owner, const Property& property, void* target, const float* to, float seconds);

    void Cancel(std::int64_t id);
    // those of an object include those of its components, not of its children
    void CancelAll(OwnerRef owner);
    void CancelAll();
    bool IsBusy(OwnerRef owner) const;
    // room for so many at once without allocating; 5000 from the start; never shrinks
    void Reserve(int calls);
    std::size_t Live() const;

    // for the frame loop
    void Pass();
    // game ticks of the next call, start or end; -1: nothing waits
    std::int64_t NextDue() const;
    // without a scene: time leaps to the next due call and a pass runs; false: nothing waits
    bool JumpToNext();
    // for a reset: timers go too
    void Clear();

private:
    friend class Tween;
    friend struct LifeTable;
    struct State;
    struct Entry;
    Entry* Find(const Tween& tween) const;
    Tween Made(std::int32_t index) const;
    template <class V, class S>
    Tween AddValue(OwnerRef owner, const V& from, const V& to, float seconds, Callback<S>& step);
    template <class V, class S>
    Tween AddValue(OwnerRef owner, Callback<V()>& from, const V& to, float seconds, Callback<S>& step);
    std::int32_t AddTween(OwnerRef owner, const float* to, int count, float seconds);
    // its owner is gone
    void End(struct LifeSlot& slot);
    State* _state;
};
inline constinit Global<Scheduler> Schedule;

// The everyday forms.
inline Tween After(OwnerRef owner, float seconds, Callback<void()> call) {
    return Schedule->After(owner, seconds, std::move(call));
}
inline Tween Every(OwnerRef owner, float first, float period, Callback<void()> call) {
    return Schedule->Every(owner, first, period, std::move(call));
}
inline void CancelTweens(OwnerRef owner) { Schedule->CancelAll(owner); }
}
