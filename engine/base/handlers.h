#pragma once
#include "engine/base/owner.h"
#include <cstdint>
#include <cstring>
#include <memory>
#include <type_traits>

// Lists of callbacks that know whom they belong to. Handlers<> serves the engine's own notices; the game's events build on HandlerList.

namespace engine {

[[gnu::cold]] void LogHandlerFailure();

// One registered callback: who is called, with which function. Both count for equality; a lambda equals only copies of its own handler.
struct Handler {
    static constexpr Life Always{0, 2}; // of free functions and of lambdas that belong to nobody

    Life life;
    void* target = nullptr;
    unsigned char member[16] = {};        // the member function or the free function
    void (*call)() = nullptr;             // the typed thunk that calls it
    std::shared_ptr<void> kept = nullptr; // a lambda with its captures

    bool Live() const { return life.Alive() || life == Always; }
    bool operator==(const Handler& other) const {
        return life == other.life && target == other.target && call == other.call && !std::memcmp(member, other.member, sizeof member);
    }
};

// An ordered list of handlers without their argument types. A walk goes over the list as it stood when the walk began.
// An empty one costs 8 bytes.
class HandlerList {
public:
    HandlerList() = default;
    HandlerList(const HandlerList&) {} // a copied object starts without listeners
    HandlerList& operator=(const HandlerList&) { return *this; }
    ~HandlerList() { Clear(); }

    bool Add(const Handler& handler); // false: an equal one is already there
    bool Remove(const Handler& handler);
    void Clear();
    void Clean(); // keeps the live ones
    int Count() const;

    struct Items;
    class Snapshot {
    public:
        explicit Snapshot(Items* items);
        Snapshot(const Snapshot&) = delete;
        ~Snapshot();
        const Handler* begin() const { return _first; }
        const Handler* end() const { return _last; }
        bool Removed(const Handler& handler) const; // since the walk began
        bool ListGone() const;                      // destroyed by one of its own handlers

    private:
        Items* _items;
        const Handler *_first = nullptr, *_last = nullptr;
    };
    Snapshot Walk() const { return Snapshot(_items); } // allocates nothing

private:
    Items& Own(); // a list that is being walked is copied before it changes
    Items* _items = nullptr;
};

// How a handler of given argument types is stored and called.
template <class... Args> struct HandlerOf {
    using Thunk = void (*)(void*, const unsigned char*, Args...);
    template <class T, class F>
    requires std::is_member_function_pointer_v<F>
    static Handler Make(T* target, F function) {
        static_assert(sizeof(F) <= sizeof(Handler::member));
        Thunk thunk = [](void* self, const unsigned char* bytes, Args... args) {
            F member;
            std::memcpy(&member, bytes, sizeof member);
            (static_cast<T*>(self)->*member)(args...);
        };
        Handler handler{target ? target->GetLife() : Life(), const_cast<std::remove_const_t<T>*>(target), {}, reinterpret_cast<void (*)()>(thunk)};
        std::memcpy(handler.member, &function, sizeof function);
        return handler;
    }
    static Handler Make(void (*function)(Args...)) {
        Thunk thunk = [](void*, const unsigned char* bytes, Args... args) {
            void (*free)(Args...);
            std::memcpy(&free, bytes, sizeof free);
            free(args...);
        };
        Handler handler{Handler::Always, nullptr, {}, reinterpret_cast<void (*)()>(thunk)};
        std::memcpy(handler.member, &function, sizeof function);
        return handler;
    }
    template <class F>
    requires std::is_invocable_v<F&, Args...>
    static Handler Make(OwnerRef owner, F lambda) {
        Thunk thunk = [](void* self, const unsigned char*, Args... args) { (*static_cast<F*>(self))(args...); };
        auto kept = std::make_shared<F>(std::move(lambda));
        return {owner.nobody ? Handler::Always : owner.life, kept.get(), {}, reinterpret_cast<void (*)()>(thunk), kept};
    }
    static void Call(const Handler& handler, Args... args) { reinterpret_cast<Thunk>(handler.call)(handler.target, handler.member, args...); }
};

// The engine's own notices (pause, log lines, camera hooks): dead listeners are dropped silently, a failing one is logged and the next is called.
template <class... Args> class Handlers : public HandlerList {
public:
    template <class T, class F>
    requires std::is_member_function_pointer_v<F>
    void Register(T* target, F function) { Add(HandlerOf<Args...>::Make(target, function)); }
    template <class T, class F> void UnRegister(T* target, F function) { Remove(HandlerOf<Args...>::Make(target, function)); }
    void Register(void (*function)(Args...)) { Add(HandlerOf<Args...>::Make(function)); }
    void UnRegister(void (*function)(Args...)) { Remove(HandlerOf<Args...>::Make(function)); }

    // A lambda. What this answers is its identity, for Remove.
    template <class F>
    requires std::is_invocable_v<F&, Args...> Handler Register(OwnerRef owner, F lambda) {
        Handler handler = HandlerOf<Args...>::Make(owner, std::move(lambda));
        Add(handler);
        return handler;
    }

    void Invoke(Args... args) {
        bool dead = false;
        Snapshot walk = Walk();
        for (auto& handler : walk) {
            if (!handler.Live()) dead = true;
            if (!handler.Live() || walk.Removed(handler)) continue;
            try {
                HandlerOf<Args...>::Call(handler, args...);
            } catch (...) {
                LogHandlerFailure();
            }
        }
        if (dead && !walk.ListGone()) Clean();
    }
};
}
