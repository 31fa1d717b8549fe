#pragma once
#include "core/events/callback_event.h"
#include "engine/base/recycled.h"

// The events of the board, of its pieces and of the level in play. None of their listeners can stop a turn halfway: one
// that fails is logged, and the others still hear.

template <class... Args> using BoardEvent = Steady<OzmEvent<Args...>>;

// For the pieces, which come and go in large numbers.
template <class... Args> using PieceEvent = Steady<OzmEventPooled<Args...>>;

// All events of a piece or a cell. They take room only once somebody listens, since a board has many that no view shows.
//     piece.Events->BreakEvent.Register(this, &View::Break);
//     piece.Events.Invoke(&PieceEvents::BreakEvent, delay);
template <class All> class EventSet {
public:
    EventSet() = default;

    // A copy starts without listeners, like that of an event.
    EventSet(const EventSet&) {}
    EventSet& operator=(const EventSet&) { return *this; }

    All* operator->() {
        if (!_all) _all = std::make_unique<Room>();
        return _all.get();
    }
    template <class Event, class... Args> void Invoke(Event All::*event, const Args&... args) {
        if (_all) (_all.get()->*event).Invoke(args...);
    }

private:
    struct Room : All, engine::InRecycledMemory {};
    std::unique_ptr<Room> _all;
};
