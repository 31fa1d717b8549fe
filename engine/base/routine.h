#pragma once
#include "engine/base/callback.h"
#include "engine/base/owner.h"
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>

// Routines: functions that wait. They are C++20 coroutines that belong to an owner and go on in phase 6 of a frame.
//     Routine Hud::Blink(int times) {
//         for (int i = 0; i < times; i++) {
//             Show(false);
//             co_await Seconds(0.2f);
//             Show(true);
//             co_await Seconds(0.2f);
//         }
//     }
//     Start(&Hud::Blink, 3);
//
// The compiler damages lambdas and braced records that are written inside a co_await expression and hold more than
// plain data (texts, lists, shared pointers). Name them on a line before:
//     auto loaded = [name] { return Resources->Has(name); };
//     co_await Until(loaded);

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

// Names a started routine. Copies are cheap; a routine that has ended or been stopped stays "ended" for ever.
class RoutineHandle {
public:
    RoutineHandle() = default;
    bool Ended() const;

    // Ends the routine. One that stops itself runs on to its next wait.
    void Stop();

private:
    friend struct RoutineTable;
    std::int32_t _index = -1;
    std::uint32_t _run = 0;
    std::int64_t _id = 0;
};

// What a routine can wait for. A wait never ends in the frame in which it began, but for the end of the frame.
// Plain data, since the compiler copies it as such; a condition is kept aside until the wait begins.
struct [[nodiscard]] Wait {
    enum Kind : std::uint8_t { ForFrames, ForGameTime, ForRealTime, ForCondition, ForFrameEnd } kind;

    // Frames, microseconds, or the number of the condition.
    std::int64_t amount = 0;
};

Wait NextFrame();
Wait Frames(int count);
Wait Seconds(float seconds);
Wait RealSeconds(float seconds);
Wait EndOfFrame();
Wait For(std::shared_ptr<const Pending> pending);
Wait For(RoutineHandle routine);
Wait UntilKept(Callback<bool()> condition);

// Until the condition holds. It is asked once a frame; what it throws is thrown by the wait.
template <class F> Wait Until(F&& condition) {
    static_assert(std::is_lvalue_reference_v<F> || std::is_trivially_copyable_v<std::remove_cvref_t<F>>,
                  "name this condition on a line before: its captures would be damaged (see above)");
    return UntilKept(std::forward<F>(condition));
}

// What a function that waits returns. `co_await` another one and it runs as if written there, at no extra frame.
class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    // What the compiler asks of a coroutine: it decides what happens at the start, at every co_await and at the end.
    struct promise_type {
        RoutineRecord* record = nullptr;
        Handle caller;
        std::exception_ptr failure;

        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        struct Final {
            bool await_ready() noexcept { return false; }
            void await_suspend(Handle handle) noexcept;
            void await_resume() noexcept {}
        };
        Final final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { failure = std::current_exception(); }

        // At `co_await` of a Wait.
        struct Waiting {
            RoutineRecord* record;
            Wait wait;
            bool await_ready() { return false; }
            void await_suspend(Handle handle);
            void await_resume();
        };
        Waiting await_transform(Wait wait) { return {record, wait}; }

        // At `co_await` of another routine.
        struct Calling {
            RoutineRecord* record;

            // The awaited routine, a temporary that lives until it has ended.
            Handle callee;
            bool await_ready() { return false; }
            void await_suspend(Handle caller);
            void await_resume();
        };
        Calling await_transform(Routine&& callee) { return {record, callee._handle}; }
    };

    Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, {})) {}
    Routine& operator=(Routine&&) = delete;
    ~Routine() {
        if (_handle) _handle.destroy();
    }

    // Hands the coroutine over to the caller, who destroys it.
    Handle Release() { return std::exchange(_handle, {}); }

private:
    explicit Routine(Handle handle) : _handle(handle) {}
    Handle _handle;
};

// For Start.
bool MayStart(const OwnerRef& owner);
RoutineHandle StartKept(OwnerRef owner, std::shared_ptr<void> kept, Callback<Routine()> make);

// Starts a routine and runs its first stretch at once. The function, its captures and its arguments are kept until it
// ends. Nothing starts for an owner that is gone or an inactive object.
template <class F, class... Args> RoutineHandle Start(OwnerRef owner, F&& function, Args&&... args) {
    if (!MayStart(owner)) return RoutineHandle();
    using Kept = std::tuple<std::decay_t<F>, std::decay_t<Args>...>;
    auto kept = std::make_shared<Kept>(std::forward<F>(function), std::forward<Args>(args)...);
    auto* raw = kept.get();
    return StartKept(owner, std::move(kept), [raw] {
        auto call = [](auto& f, auto&... a) -> Routine { return std::invoke(f, a...); };
        return std::apply(call, *raw);
    });
}
void StopRoutines(OwnerRef owner);

// For the frame loop, in phase 6 and in phase 11.
void StepRoutines();
void StepRoutinesAtFrameEnd();

// Ends the routines of an owner that is gone.
void EndRoutines(LifeSlot& slot);

// For a reset.
void ClearRoutines();

// What may come to a routine by reference: the owner whose member function it is, or the closure that Start keeps
// (whose type isn't complete yet).
template <class T>
concept RoutineSubject = !std::is_reference_v<T> || !requires {
    sizeof(std::remove_reference_t<T>);
}
|| std::is_base_of_v<Owner, std::remove_cvref_t<T>>;
}

// Arguments are taken by value: a reference would outlive what it refers to at the first wait.
template <class First, class... Rest> struct std::coroutine_traits<engine::Routine, First, Rest...> {
    static_assert(
        engine::RoutineSubject<First> && (!std::is_reference_v<Rest> && ...),
        "a routine takes its arguments by value, and the class whose member function it is derives from Owner");
    using promise_type = engine::Routine::promise_type;
};
