#pragma once
#include "core/pools/pool.h"
#include "engine/base/global.h"
#include "engine/base/handlers.h"

// The notices by which the parts of the game speak. Each is held by the object that raises it:
//     OzmEvent<int> MovesAddedEvent;
//     Model->MovesAddedEvent.Register(this, &MovesLabel::OnMovesAdded);
// Handlers are called at once, in the order in which they were registered. One that fails ends the raise, and its
// failure reaches whoever raised, unless that one uses Tell. A handler whose object is gone is skipped with a warning:
// unregister in OnDestroyed.
// Without handlers an event costs 8 bytes; a copied one has none. Each raise copies its arguments once. What is too
// large for that is declared as a reference: OzmEvent<const std::vector<Goal>&>.

[[gnu::cold]] void WarnNullTarget();

template <class... Args> class OzmEvent : public engine::TypedHandlers<const Args&...> {
public:
    // What handlers register or unregister meanwhile counts from the next raise on.
    void Invoke(const Args&... args) {
        if (this->Count()) Raise(&Call, args...);
    }

    // For a raiser that must not stop halfway: a handler that fails is logged, and the others still hear. Answers
    // whether none failed.
    bool Tell(const Args&... args) { return !this->Count() || Raise(&TryToCall, args...); }
    engine::HandlerList::Snapshot GetInvocationList() const { return this->Walk(); }

private:
    // It answers whether the handler did all it wanted to.
    using Caller = bool (*)(const engine::Handler&, const Args&...);
    static bool Call(const engine::Handler& handler, const Args&... args) {
        engine::HandlerOf<const Args&...>::Call(handler, args...);
        return true;
    }
    static bool TryToCall(const engine::Handler& handler, const Args&... args) {
        try {
            return Call(handler, args...);
        } catch (...) {
            engine::LogHandlerFailure();
            return false;
        }
    }

    // Takes copies, since a handler may destroy what they came from, this event included.
    bool Raise(Caller call, Args... args) {
        bool dead = false, whole = true;
        auto handlers = GetInvocationList();
        for (auto& handler : handlers) {
            if (handler.Live()) {
                whole &= call(handler, args...);
            } else {
                dead = true;
                WarnNullTarget();
            }
        }
        if (dead && !handlers.ListGone()) this->Clean();
        return whole;
    }
};

// The lists of pooled events with the same arguments.
class HandlerPool : public CorvanePool<engine::HandlerList::Items> {
public:
    HandlerPool() : CorvanePool(256, true) {}
    std::unique_ptr<engine::HandlerList::Items> Allocate() override;
};

// The same for objects that come and go in large numbers: the list of handlers is borrowed from a pool.
template <class... Args> class OzmEventPooled : public OzmEvent<Args...> {
public:
    template <class... Handler> auto Register(Handler... handler) {
        this->Borrow(supply);
        return OzmEvent<Args...>::Register(std::move(handler)...);
    }

    // Gives the list back early. The event stays usable.
    void Dispose() { this->Drop(); }

private:
    using Items = engine::HandlerList::Items;
    static inline constinit engine::Global<HandlerPool> _myPool;
    static constexpr engine::HandlerList::Supply supply{[] { return _myPool->Get().release(); },
                                                        [](Items* items) {
                                                            std::unique_ptr<Items> list(items);
                                                            // Otherwise the event has outlived the pool, and the list
                                                            // ends here.
                                                            if (_myPool.Made()) _myPool->Free(std::move(list));
                                                        }};
};

// Stands where the platform never raises the event: takes handlers and calls none.
template <class... Args> class OzmEventStub {
public:
    template <class... Handler> void Register(const Handler&...) {}
    template <class... Handler> void UnRegister(const Handler&...) {}
    void Invoke() {}
};
