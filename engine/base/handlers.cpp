#include "engine/base/handlers.h"
#include "engine/base/log.h"
#include <algorithm>
#include <vector>

namespace engine {

// Shared by the list and the walks that are under way.
struct HandlerList::Items {
    std::vector<Handler> handlers;
    int users = 1;
    bool closed = false;   // the list was cleared or destroyed
    Items* next = nullptr; // the changed copy that took its place

    bool Has(const Handler& handler) const { return std::find(handlers.begin(), handlers.end(), handler) != handlers.end(); }
    const Items& Latest() const { return next ? next->Latest() : *this; }
    static void Release(Items* items) {
        while (items && !--items->users) delete std::exchange(items, items->next);
    }
};

HandlerList::Items& HandlerList::Own() {
    if (!_items) _items = new Items;
    if (_items->users == 1) return *_items;
    auto* copy = new Items{_items->handlers, 2};
    _items->next = copy;
    _items->users--;
    return *(_items = copy);
}

bool HandlerList::Add(const Handler& handler) {
    if (_items && _items->Has(handler)) return false;
    Own().handlers.push_back(handler);
    return true;
}

bool HandlerList::Remove(const Handler& handler) {
    if (!_items || !_items->Has(handler)) return false;
    auto& handlers = Own().handlers;
    auto place = std::find(handlers.begin(), handlers.end(), handler);
    auto kept = std::move(place->kept); // its captures may use this list as they go
    handlers.erase(place);
    return true;
}

void HandlerList::Clear() {
    if (!_items) return;
    _items->closed = true;
    Items::Release(std::exchange(_items, nullptr));
}

void HandlerList::Clean() {
    auto dead = [](const Handler& handler) { return !handler.Live(); };
    if (_items && std::any_of(_items->handlers.begin(), _items->handlers.end(), dead)) std::erase_if(Own().handlers, dead);
}

int HandlerList::Count() const { return _items ? int(_items->handlers.size()) : 0; }

HandlerList::Snapshot::Snapshot(Items* items) : _items(items) {
    if (!items) return;
    items->users++;
    _first = items->handlers.data();
    _last = _first + items->handlers.size();
}
HandlerList::Snapshot::~Snapshot() { Items::Release(_items); }

bool HandlerList::Snapshot::Removed(const Handler& handler) const {
    const Items& latest = _items->Latest();
    return latest.closed || (&latest != _items && !latest.Has(handler));
}
bool HandlerList::Snapshot::ListGone() const { return !_items || _items->Latest().closed; }

void LogHandlerFailure() { Log->Exception("an event handler"); }
}
