#pragma once
#include <utility>

namespace engine {

struct GlobalBase {
    GlobalBase* next = nullptr;
    void (*destroy)(GlobalBase*) = nullptr;
    static GlobalBase* made; // newest first
    static void ResetAll();  // in reverse order of making; what is made meanwhile goes too
};

// The one home of class-wide state: made on first use, gone at a reset, made anew at the next use.
//     inline constinit Global<Clock> Time;      Time->Frame()
template <class T> class Global : GlobalBase {
public:
    constexpr Global() = default;
    Global(const Global&) = delete;
    Global& operator=(const Global&) = delete;
    T* operator->() { return _value ? _value : Make(); }
    T& operator*() { return *operator->(); }
    bool Made() const { return _value; }

private:
    [[gnu::noinline]] T* Make() {
        T* value = new T();
        if (_value) return delete value, _value; // its constructor asked for itself
        _value = value;
        destroy = [](GlobalBase* base) { delete std::exchange(static_cast<Global*>(base)->_value, nullptr); };
        next = made;
        made = this;
        return value;
    }
    T* _value = nullptr;
};
}
