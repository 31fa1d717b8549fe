#pragma once
#include "engine/base/callback.h"
#include "engine/base/owner.h"
#include <coroutine>
#include <exception>
#include <memory>
#include <string>
#include <tuple>
#include <utility>

// Routines: functions that wait. They are C++20 coroutines that belong to an owner and go on in phase 6 of a frame.
//     Routine Hud::Blink(int times) { while (times--) { Show(false); co_await Seconds(0.2f); Show(true); co_await Seconds(0.2f); } }
//     Start(&Hud::Blink, 3);

namespace engine {

struct RoutineRecord;

// Something that is under way and can be asked for its state: a load, a request.
class Pending : public Owner {
public:
    virtual ~Pending() = default;
    virtual bool Done() const = 0;
    virtual bool Failed() const { return false; }
    virtual std::string Error() const { return {}; }
    virtual float Progress() const { return Done() ? 1.f : 0.f; }
};

// Names a started routine. Copies are cheap; a routine that has ended stays "ended" for ever.
class RoutineHandle {
public:
    bool Ended() const { return !_life.Alive(); }
    void Stop(); // from within, it runs on to its next wait
    explicit RoutineHandle(Life life = {}) : _life(life) {}

private:
    Life _life;
};

// What a routine can wait for. A wait never ends in the frame in which it began, but for the end of the frame.
struct Wait {
    enum Kind : std::uint8_t { Frames, GameSeconds, RealSeconds, Condition, FrameEnd, Done, Ended } kind;
    double amount = 0;
    Callback<bool()> condition;
    std::shared_ptr<const Pending> pending;
    RoutineHandle routine;
};
Wait NextFrame();
Wait Frames(int count);
Wait Seconds(float seconds);
Wait RealSeconds(float seconds);
Wait Until(Callback<bool()> condition);
Wait EndOfFrame();
Wait For(std::shared_ptr<const Pending> pending);
Wait For(RoutineHandle routine);

// What a function that waits returns. `co_await` another one and it runs as if written there, at no extra frame.
class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    struct promise_type {
        RoutineRecord* record = nullptr;
        std::coroutine_handle<> caller;
        std::exception_ptr failure;

        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        struct Final {
            bool await_ready() noexcept { return false; }
            std::coroutine_handle<> await_suspend(Handle handle) noexcept;
            void await_resume() noexcept {}
        };
        Final final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { failure = std::current_exception(); }

        struct Waiting {
            RoutineRecord* record;
            Wait wait;
            bool await_ready() { return false; }
            void await_suspend(std::coroutine_handle<> handle);
            void await_resume() {}
        };
        Waiting await_transform(Wait wait) { return {record, std::move(wait)}; }

        struct Calling {
            Handle callee; // of the awaited temporary, which lives until the wait is over
            RoutineRecord* record;
            bool await_ready() { return false; }
            std::coroutine_handle<> await_suspend(std::coroutine_handle<> caller);
            void await_resume();
        };
        Calling await_transform(Routine&& callee) { return {callee._handle, record}; }
    };

    Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, {})) {}
    Routine& operator=(Routine&&) = delete;
    ~Routine() {
        if (_handle) _handle.destroy();
    }
    Handle Get() const { return _handle; }
    Handle Release() { return std::exchange(_handle, {}); }

private:
    explicit Routine(Handle handle) : _handle(handle) {}
    Handle _handle;
};

RoutineHandle StartKept(OwnerRef owner, std::shared_ptr<void> kept, Callback<Routine()> make);

// Starts a routine and runs its first stretch at once. The function, its captures and its arguments are kept until it ends.
template <class F, class... Args> RoutineHandle Start(OwnerRef owner, F&& function, Args&&... args) {
    if (!owner.Alive()) return RoutineHandle();
    auto kept = std::make_shared<std::tuple<std::decay_t<F>, std::decay_t<Args>...>>(std::forward<F>(function), std::forward<Args>(args)...);
    auto* raw = kept.get();
    return StartKept(owner, std::move(kept), [raw] { return std::apply([](auto& f, auto&... a) -> Routine { return std::invoke(f, a...); }, *raw); });
}
void StopRoutines(OwnerRef owner);

void StepRoutines();           // for the frame loop, phase 6
void StepRoutinesAtFrameEnd(); // phase 11
}

// Arguments are taken by value: a reference would outlive what it refers to at the first wait.
// The first one may be the object or the closure whose function this is.
template <class First, class... Rest> struct std::coroutine_traits<engine::Routine, First, Rest...> {
    static_assert((!std::is_reference_v<Rest> && ...), "a routine takes its arguments by value");
    using promise_type = engine::Routine::promise_type;
};
