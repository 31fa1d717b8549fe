#pragma once
#include "engine/base/owner.h"
#include <cstdint>
#include <cstring>
#include <type_traits>
#include <utility>
#include <vector>

// Lists of callbacks that know whom they belong to. Handlers<> serves the engine's own notices; the game's events build
// on HandlerList.

namespace engine {

[[gnu::cold]] void LogHandlerFailure();

// A lambda with its captures, shared by the copies of its handler. They all live on the main thread.
class Closure {
public:
    Closure() = default;
    template <class F> static Closure Of(F function) {
        Closure closure;
        closure._body = new Body<F>(std::move(function));
        return closure;
    }
    Closure(const Closure& other);
    Closure(Closure&& other) noexcept : _body(std::exchange(other._body, nullptr)) {}
    Closure& operator=(Closure other) noexcept {
        std::swap(_body, other._body);
        return *this;
    }
    ~Closure();
    template <class F> static F& Function(void* body) {
        return static_cast<Body<F>*>(static_cast<Base*>(body))->function;
    }
    void* Get() const { return _body; }

private:
    struct Base {
        explicit Base(void (*destroy)(Base*)) : destroy(destroy) {}
        void (*destroy)(Base*);
        int users = 1;
    };
    template <class F> struct Body : Base {
        explicit Body(F&& function)
            : Base([](Base* self) { delete static_cast<Body*>(self); }), function(std::move(function)) {}
        F function;
    };
    Base* _body = nullptr;
};

// One registered callback: who is called, with which function. Both count for equality; a lambda equals only copies of
// its own handler.
struct Handler {
    // of free functions and of lambdas that belong to nobody
    static constexpr Life Always{0, 2};
    using AnyThunk = void (*)();

    Handler() = default;
    Handler(AnyThunk call, const Owner* target, const void* member, std::size_t size);
    // a free one
    Handler(AnyThunk call, const void* function, std::size_t size);
    Handler(AnyThunk call, const OwnerRef& owner, Closure lambda);

    Life life;
    void* target = nullptr;
    // the member function or the free function
    unsigned char member[16] = {};
    // the typed thunk that calls it
    AnyThunk call = nullptr;
    Closure lambda;

    bool Live() const { return life.Alive() || life == Always; }
    bool operator==(const Handler& other) const {
        return life == other.life && target == other.target && call == other.call &&
               !std::memcmp(member, other.member, sizeof member);
    }
};

// An ordered list of handlers without their argument types. A walk goes over the list as it stood when the walk began.
// An empty one costs 8 bytes.
class HandlerList {
public:
    HandlerList() = default;
    // a copied object starts without listeners
    HandlerList(const HandlerList&) {}
    HandlerList& operator=(const HandlerList&) { return *this; }
    ~HandlerList() { Drop(); }

    // false: an equal one is already there
    bool Add(const Handler& handler);
    // also when an equal one is
    void Append(const Handler& handler);
    bool Remove(const Handler& handler);
    void Clear();
    // keeps the live ones
    void Clean();
    int Count() const { return _items ? int(_items->handlers.size()) : 0; }

    // Where lists that come and go in large numbers get what they hold.
    struct Items;
    struct Supply {
        Items* (*take)();
        // emptied
        void (*giveBack)(Items* items);
    };
    // shared by the list and the walks that are under way
    struct Items {
        std::vector<Handler> handlers;
        int users = 1;
        // the list was dropped
        bool closed = false;
        // it took the place of others, which count as a user too
        bool follows = false;
        // the changed copy that took its place
        Items* next = nullptr;
        // null: made for this list alone
        const Supply* supply = nullptr;
    };

    class Snapshot {
    public:
        explicit Snapshot(Items* items);
        Snapshot(const Snapshot&) = delete;
        ~Snapshot();
        const Handler* begin() const { return _first; }
        const Handler* end() const { return _last; }
        // since the walk began
        bool Removed(const Handler& handler) const;
        // destroyed by one of its own handlers
        bool ListGone() const;

    private:
        Items* _items;
        const Handler *_first = nullptr, *_last = nullptr;
    };
    // allocates nothing
    Snapshot Walk() const { return Snapshot(_items); }

protected:
    // unless the list holds something already
    void Borrow(const Supply& supply);
    // gives back what it holds
    void Drop();

private:
    static void Release(Items* items);
    // a list that is being walked is copied before it changes
    Items& Own();
    Items* _items = nullptr;
};

template <class F, class... Args>
concept CalledWith = requires(F& function, Args... args) {
    function(args...);
};

// How a handler of given argument types is stored and called.
template <class... Args> struct HandlerOf {
    using Thunk = void (*)(void*, const unsigned char*, Args...);
    // A member function of any class of owners is also one of Owner. So a function is the same whether a class or its
    // base names it, and classes share thunks.
    template <class T, class C, class R, class... P> static Handler Make(T* target, R (C::*function)(P...)) {
        R (T::*own)(P...) = function;
        return OfMember(target, static_cast<R (Owner::*)(P...)>(own));
    }
    template <class T, class C, class R, class... P> static Handler Make(T* target, R (C::*function)(P...) const) {
        R (T::*own)(P...) const = function;
        return OfMember(target, static_cast<R (Owner::*)(P...) const>(own));
    }
    template <class R, class... P> static Handler Make(R (*function)(P...)) {
        if (!function) return {};
        Thunk thunk = [](void*, const unsigned char* bytes, Args... args) {
            R (*free)(P...);
            std::memcpy(&free, bytes, sizeof free);
            free(args...);
        };
        return {reinterpret_cast<Handler::AnyThunk>(thunk), &function, sizeof function};
    }
    template <class F>
    requires CalledWith<F, Args...>
    static Handler Make(const OwnerRef& owner, F lambda) {
        // an empty std::function
        if constexpr (std::is_constructible_v<F, std::nullptr_t>)
            if (!lambda) return {};
        Thunk thunk = [](void* self, const unsigned char*, Args... args) { Closure::Function<F>(self)(args...); };
        return {reinterpret_cast<Handler::AnyThunk>(thunk), owner, Closure::Of(std::move(lambda))};
    }
    static void Call(const Handler& handler, Args... args) {
        reinterpret_cast<Thunk>(handler.call)(handler.target, handler.member, args...);
    }

private:
    template <class M> static Handler OfMember(const Owner* target, M function) {
        Thunk thunk = [](void* self, const unsigned char* bytes, Args... args) {
            M member;
            std::memcpy(&member, bytes, sizeof member);
            (static_cast<Owner*>(self)->*member)(args...);
        };
        return {reinterpret_cast<Handler::AnyThunk>(thunk), target, &function, sizeof function};
    }
};

// A list to which callbacks of given argument types can be registered. One callback is in it once.
template <class... Args> class TypedHandlers : public HandlerList {
public:
    // A member function of an object that derives from Owner.
    template <class T, class F>
    requires std::is_member_function_pointer_v<F>
    void Register(T* target, F function) { Add(HandlerOf<Args...>::Make(target, function)); }
    template <class T, class F> void UnRegister(T* target, F function) {
        Remove(HandlerOf<Args...>::Make(target, function));
    }
    // A free function.
    template <class R, class... P> void Register(R (*function)(P...)) { Add(HandlerOf<Args...>::Make(function)); }
    template <class R, class... P> void UnRegister(R (*function)(P...)) { Remove(HandlerOf<Args...>::Make(function)); }
    // A lambda. What this answers is its identity, for UnRegister.
    template <class F>
    requires CalledWith<F, Args...> Handler Register(const OwnerRef& owner, F lambda) {
        Handler handler = HandlerOf<Args...>::Make(owner, std::move(lambda));
        Add(handler);
        return handler;
    }
    void Register(const Handler& handler) { Add(handler); }
    void UnRegister(const Handler& handler) { Remove(handler); }
};

// The engine's own notices (pause, log lines, camera hooks): dead listeners are dropped silently, a failing one is
// logged and the next is called.
template <class... Args> class Handlers : public TypedHandlers<Args...> {
public:
    void Invoke(Args... args) {
        bool dead = false;
        auto walk = this->Walk();
        for (auto& handler : walk) {
            if (!handler.Live()) dead = true;
            if (!handler.Live() || walk.Removed(handler)) continue;
            try {
                HandlerOf<Args...>::Call(handler, args...);
            } catch (...) {
                LogHandlerFailure();
            }
        }
        if (dead && !walk.ListGone()) this->Clean();
    }
};
}
