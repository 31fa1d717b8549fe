#pragma once
#include "core/events/event.h"

// What somebody hears for a while, such as a view the events of the block that it shows. All of it ends in one call, as
// long as the events are still there.
//     _heard.Add(model->Events->BreakEvent, this, &View::Break);
//     _heard.End();
class Subscriptions {
public:
    template <class Event, class T, class F> void Add(Event& event, T* listener, F answer) {
        event.Register(listener, answer);
        _all.push_back({&event, HandlerFor(event, listener, answer)});
    }

    void End() {
        for (auto& [event, handler] : std::exchange(_all, {})) event->Remove(handler);
    }

private:
    template <class... Args, class T, class F>
    static engine::Handler HandlerFor(const engine::TypedHandlers<Args...>&, T* listener, F answer) {
        return engine::HandlerOf<Args...>::Make(listener, answer);
    }

    struct Subscription {
        engine::HandlerList* event;
        engine::Handler handler;
    };
    std::vector<Subscription> _all;
};
