#include "app/player/player_change.h"
#include "engine/base/global.h"
#include "engine/base/log.h"

namespace {
struct Waiting {
    int changes = 0;
    std::vector<std::function<void()>> notices;
};
constinit engine::Global<Waiting> waiting;
}

PlayerChange::PlayerChange() { waiting->changes++; }

// Whatever the listeners change themselves is a change of its own, and told at once.
PlayerChange::~PlayerChange() {
    if (--waiting->changes) return;
    for (auto& notice : std::exchange(waiting->notices, {})) Tell(std::move(notice));
}

void PlayerChange::Tell(std::function<void()> notice) {
    if (waiting->changes)
        waiting->notices.push_back(std::move(notice));
    else
        engine::Guard("PlayerChange", notice);
}
