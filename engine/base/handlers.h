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

// Logs the exception that is being handled.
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

    // The lambda in what Get answers; F is its type.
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
    // The life of free functions and of lambdas that belong to nobody.
    static constexpr Life Always{0, 2};
    using AnyThunk = void (*)();

    Handler() = default;

    // For a member function, a free function and a lambda.
    Handler(AnyThunk call, const Owner* target, const void* member, std::size_t size);
    Handler(AnyThunk call, const void* function, std::size_t size);
    Handler(AnyThunk call, const OwnerRef& owner, Closure lambda);

    Life life;
    void* target = nullptr;

    // The bytes of the member function or the free function.
    unsigned char member[16] = {};

    // The typed thunk that calls it.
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

    // The copy of an object starts without listeners.
    HandlerList(const HandlerList&) {}
    HandlerList& operator=(const HandlerList&) { return *this; }
    ~HandlerList() { Drop(); }

    // Adds a handler unless an equal one is there already; then it answers false.
    bool Add(const Handler& handler);

    // Adds it even when an equal one is there.
    void Append(const Handler& handler);

    bool Remove(const Handler& handler);
    void Clear();

    // Removes the handlers whose owner is gone.
    void Clean();

    int Count() const { return _items ? int(_items->handlers.size()) : 0; }

    // Where lists that come and go in large numbers get what they hold.
    struct Items;
    struct Supply {
        Items* (*take)();

        // The items come back emptied.
        void (*giveBack)(Items* items);
    };

    // What a list holds, shared with the walks that are under way.
    struct Items {
        std::vector<Handler> handlers;
        int users = 1;

        // The list that held it is gone.
        bool closed = false;

        // It took the place of older items, which count as one more user.
        bool follows = false;

        // The changed copy that took its place.
        Items* next = nullptr;

        // Where it came from. Null when it was made for this list alone.
        const Supply* supply = nullptr;
    };

    // The handlers as they stood when a walk began.
    class Snapshot {
    public:
        explicit Snapshot(Items* items);
        Snapshot(const Snapshot&) = delete;
        ~Snapshot();
        const Handler* begin() const { return _first; }
        const Handler* end() const { return _last; }

        // Whether the handler was removed from the list since the walk began.
        bool Removed(const Handler& handler) const;

        // Whether one of the handlers destroyed the list itself.
        bool ListGone() const;

    private:
        Items* _items;
        const Handler* _first = nullptr;
        const Handler* _last = nullptr;
    };

    // Begins a walk. It allocates nothing.
    Snapshot Walk() const { return Snapshot(_items); }

protected:
    // Takes items from a supply, unless the list holds some already.
    void Borrow(const Supply& supply);

    // Gives back what the list holds.
    void Drop();

private:
    static void Release(Items* items);

    // The items, to be changed. While a walk is under way they are copied first.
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
        // An empty std::function makes an empty handler.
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
