#pragma once
#include "core/events/event.h"

// An event whose raiser goes on whatever its listeners do: one that fails is logged, and the others still hear.
//     Steady<OzmEvent<float>> AddGrassEvent;
template <class Event> class Steady;
template <template <class...> class Event, class... Args> class Steady<Event<Args...>> : public Event<Args...> {
public:
    void Invoke(const Args&... args) { this->Tell(args...); }
};
