#pragma once
#include "engine/base/owner.h"
#include <utility>

// Answers that come late. Whoever asked may be gone by then, such as a menu that was closed, and the answer is dropped:
//     client->LoadClan(id, CGUtil::SafeAction(this, [this](const Clan& clan) { Show(clan); }));
// A callback that belongs to nobody is never called this way.

namespace CGUtil {

template <class F, class... Args> void SafeInvoke(const engine::OwnerRef& owner, F& callback, Args&&... args) {
    if (!owner.life.Alive()) return;
    // A lambda is never empty.
    if constexpr (requires { callback = nullptr; })
        if (!callback) return;
    callback(std::forward<Args>(args)...);
}

template <class F> auto SafeAction(engine::OwnerRef owner, F callback) {
    return [owner, callback = std::move(callback)](auto&&... args) mutable {
        SafeInvoke(owner, callback, std::forward<decltype(args)>(args)...);
    };
}
}
