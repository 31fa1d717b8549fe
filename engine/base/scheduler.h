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

    // The values are degrees, and each goes the shorter way to its end.
    bool angles = false;
};

// Handle of a running tween or delayed call. Its settings hold until its first pass; on a finished one everything does
// nothing.
class Tween {
public:
    Tween() = default;

    // Adds to a delay that is already set.
    Tween& Delay(float seconds);

    // The tween keeps a copy of the curve.
    Tween& With(Ease ease);
    Tween& With(const Curve& curve);

    // Runs so many times, each from the start; -1 repeats for ever.
    Tween& Repeat(int times);

    // Runs so many legs there and back: 2 is once there and back, -1 goes on for ever, 0 counts as 1.
    Tween& PingPong(int legs);

    // Called at the end of every leg or repetition.
    Tween& OnLeg(OwnerRef owner, Callback<void()> call);

    // Called once, after the last step.
    Tween& Then(OwnerRef owner, Callback<void()> call);

    bool Alive() const;

    // Ends the tween without its completion call. Values stay as they are.
    void Cancel();

    void SkipDelay();

    // A positive number that is never reused, or -1 for a handle to nothing.
    std::int64_t Id() const { return _id; }

private:
    friend class Scheduler;
    Tween(std::int32_t index, std::int64_t id) : _index(index), _run(GlobalBase::Run()), _id(id) {}

    std::int32_t _index = -1;
    std::uint32_t _run = 0;
    std::int64_t _id = -1;
};

// Keeps and runs all tweens and delayed calls.
class Scheduler {
public:
    Scheduler();
    ~Scheduler();

    Tween After(OwnerRef owner, float seconds, Callback<void()> call);
    Tween Every(OwnerRef owner, float first, float period, Callback<void()> call);

    // A timer: a call that neither CancelAll nor IsBusy sees. Only its own handle stops it, or the end of its owner.
    // With a period below 0 it comes once.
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

    // All tweens and delayed calls of an owner. Those of an object include those of its components, not of its
    // children.
    void CancelAll(OwnerRef owner);
    bool IsBusy(OwnerRef owner) const;

    void CancelAll();

    // Makes room for so many at once, so that none allocates. There is room for 5000 from the start. It never shrinks.
    void Reserve(int calls);

    // How many there are now.
    std::size_t Live() const;

    // For the frame loop: runs everything that is due.
    void Pass();

    // The game ticks of the next call, start or end. -1 when nothing waits.
    std::int64_t NextDue() const;

    // For programs without a scene: lets time leap to the next due call and runs a pass. False when nothing waits.
    bool JumpToNext();

    // For a reset: ends everything, timers too.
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

    // Ends all that belongs to an owner that is gone.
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
