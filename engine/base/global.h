#pragma once
#include <atomic>
#include <cstdint>
#include <utility>

namespace engine {

// What all Globals share: the list of those that exist, and the reset that destroys them.
struct GlobalBase {
    GlobalBase* next = nullptr;
    void (*destroy)(GlobalBase*) = nullptr;

    // Back to the first state: ends all timers, routines and posted calls, then destroys what was made, the newest
    // first. What is made anew meanwhile goes too.
    static void ResetAll();

    // How often that has happened. Handles remember it, so that those of an earlier run stay none.
    static std::uint32_t Run();

protected:
    // Puts the value in its place. Answers false when somebody else was faster.
    bool Publish(void* value, std::atomic<void*>& place, void (*destroyer)(GlobalBase*));
};

// The one home of class-wide state: made on first use, gone at a reset, made anew at the next use.
//     inline constinit Global<Clock> Time;      Time->Frame()
template <class T> class Global : public GlobalBase {
public:
    constexpr Global() = default;
    Global(const Global&) = delete;
    Global& operator=(const Global&) = delete;
    T* operator->() {
        void* value = _value.load(std::memory_order_acquire);
        return value ? static_cast<T*>(value) : Make();
    }
    T& operator*() { return *operator->(); }
    bool Made() const { return _value.load(std::memory_order_acquire); }

private:
    [[gnu::noinline]] T* Make() {
        T* value = new T();
        auto destroyer = [](GlobalBase* base) {
            delete static_cast<T*>(static_cast<Global*>(base)->_value.exchange(nullptr));
        };
        // Its own constructor may have asked for it, or another thread was faster.
        if (!Publish(value, _value, destroyer)) delete value;
        return static_cast<T*>(_value.load(std::memory_order_acquire));
    }
    std::atomic<void*> _value = nullptr;
};
}
