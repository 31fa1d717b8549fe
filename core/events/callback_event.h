#pragma once
#include "core/events/steady.h"

// A steady event that calls a handler as often as it was registered; UnRegister takes one registration away.
template <class... Args> class CallbackEvent : public Steady<OzmEvent<Args...>> {
public:
    template <class T, class F>
    requires std::is_member_function_pointer_v<F>
    void Register(T* target, F function) { this->Append(engine::HandlerOf<const Args&...>::Make(target, function)); }
    template <class F>
    requires engine::CalledWith<F, const Args&...> engine::Handler Register(const engine::OwnerRef& owner, F lambda) {
        auto handler = engine::HandlerOf<const Args&...>::Make(owner, std::move(lambda));
        this->Append(handler);
        return handler;
    }
    template <class T, class F> void RegisterOnce(T* target, F function) {
        OzmEvent<Args...>::Register(target, function);
    }
};
