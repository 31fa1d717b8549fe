#pragma once
#include "engine/base/callback.h"
#include "engine/base/owner.h"
#include <memory>

namespace gs {

// A callback that waits for an answer. Copies share it, and once its owner is gone, a call does nothing.
template <class... Args> class Reply {
public:
    Reply(engine::OwnerRef owner, engine::Callback<void(Args...)> callback) {
        if (callback) _held = std::make_shared<Held>(Held{owner, std::move(callback)});
    }

    // Whether there is a callback at all.
    explicit operator bool() const { return bool(_held); }

    void operator()(Args... args) const {
        if (_held && _held->owner.Alive()) _held->callback(args...);
    }

private:
    struct Held {
        engine::OwnerRef owner;
        engine::Callback<void(Args...)> callback;
    };
    std::shared_ptr<Held> _held;
};
}
