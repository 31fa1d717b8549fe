#pragma once
#include "engine/base/owner.h"
#include <cstdint>
#include <cstring>
#include <memory>
#include <type_traits>

// Lists of callbacks that know whom they belong to. Handlers<> serves the engine's own notices; the game's events build on HandlerList.

namespace engine {

[[gnu::cold]] void LogHandlerFailure();

// One registered callback: who is called, with which function. Both count for equality.
struct Handler {
    Life life;         // of the owner; none for a free function
    bool free = false; // a free function is always live
    void* target = nullptr;
    unsigned char member[16] = {}; // the member function, or the free function, or a lambda's token
    void (*call)() = nullptr;      // the typed thunk that calls it

    bool Live() const { return free || life.Alive(); }
    bool operator==(const Handler& other) const {
        return life == other.life && target == other.target && call == other.call && !std::memcmp(member, other.member, 16);
    }
};

// An ordered list of handlers without their argument types. A walk goes over the list as it stood when the walk began.
class HandlerList {
public:
    HandlerList() = default;
    HandlerList(const HandlerList&) {} // a copied object starts without listeners
    HandlerList& operator=(const HandlerList&) { return *this; }

    bool Add(const Handler& handler); // false: an equal one is already there
    bool Remove(const Handler& handler);
    void Clear();
    void Clean(); // keeps the live ones
    int Count() const;

    struct Items;
    struct Snapshot {
        std::shared_ptr<const Items> items;
        const Handler *first = nullptr, *last = nullptr;
        const Handler* begin() const { return first; }
        const Handler* end() const { return last; }
    };
    Snapshot Walk() const; // allocates nothing

private:
    void Own(); // a list that is being walked is copied before it changes
    std::shared_ptr<Items> _items;
};

// How a handler of given argument types is stored and called. Member functions may take fewer conversions, never other counts.
template <class... Args> struct HandlerOf {
    using Thunk = void (*)(void*, const unsigned char*, Args...);
    template <class T, class F> static Handler Make(T* target, F function) {
        static_assert(std::is_member_function_pointer_v<F> && sizeof(F) <= 16);
        Thunk thunk = [](void* self, const unsigned char* bytes, Args... args) {
            F member;
            std::memcpy(&member, bytes, sizeof member);
            (static_cast<T*>(self)->*member)(args...);
        };
        Handler handler{target->GetLife(), false, const_cast<std::remove_const_t<T>*>(target), {}, reinterpret_cast<void (*)()>(thunk)};
        std::memcpy(handler.member, &function, sizeof function);
        return handler;
    }
    static Handler Make(void (*function)(Args...)) {
        Thunk thunk = [](void*, const unsigned char* bytes, Args... args) {
            void (*free)(Args...);
            std::memcpy(&free, bytes, sizeof free);
            free(args...);
        };
        Handler handler{{}, true, nullptr, {}, reinterpret_cast<void (*)()>(thunk)};
        std::memcpy(handler.member, &function, sizeof function);
        return handler;
    }
    static void Call(const Handler& handler, Args... args) { reinterpret_cast<Thunk>(handler.call)(handler.target, handler.member, args...); }
};

// The engine's own notices (pause, log lines, camera hooks): dead listeners are dropped silently, a failing one is logged and the next is called.
template <class... Args> class Handlers : public HandlerList {
public:
    template <class T, class F> void Register(T* target, F function) { Add(HandlerOf<Args...>::Make(target, function)); }
    template <class T, class F> void UnRegister(T* target, F function) { Remove(HandlerOf<Args...>::Make(target, function)); }
    void Register(void (*function)(Args...)) { Add(HandlerOf<Args...>::Make(function)); }
    void UnRegister(void (*function)(Args...)) { Remove(HandlerOf<Args...>::Make(function)); }
    void Invoke(Args... args) {
        bool dead = false;
        for (auto walk = Walk(); auto& handler : walk) {
            if (!handler.Live()) {
                dead = true;
                continue;
            }
            try {
                HandlerOf<Args...>::Call(handler, args...);
            } catch (...) {
                LogHandlerFailure();
            }
        }
        if (dead) Clean();
    }
};
}
