/*
 * Stores callbacks in counted, shared items, so that a list can change while walks go over it. A
 * Snapshot counts as a user of the items it began with. Own, which the changing methods go
 * through, copies items that a walk still uses and links the old ones to the copy. Through those
 * links a walk learns what was removed or that the list is gone, and Release takes the chain apart
 * as the walks end.
 */
#include "engine/base/handlers.h"
#include "engine/base/log.h"
#include <algorithm>
#include <vector>

namespace engine {

Closure::Closure(const Closure& other) : _body(other._body) {
    if (_body) _body->users++;
}
Closure::~Closure() {
    if (!_body) return;
    _body->users--;
    if (!_body->users) _body->destroy(_body);
}

Handler::Handler(AnyThunk call, const Owner* target, const void* member, std::size_t size)
    : target(const_cast<Owner*>(target)), call(call) {
    if (target) life = target->GetLife();
    std::memcpy(this->member, member, size);
}
Handler::Handler(AnyThunk call, const void* function, std::size_t size) : life(Always), call(call) {
    std::memcpy(member, function, size);
}
// The body's address becomes the target, which makes it the identity that equality compares. The
// target is declared before the lambda, so it is read before the move empties the parameter.
Handler::Handler(AnyThunk call, const OwnerRef& owner, Closure lambda)
    : life(owner.nobody ? Always : owner.life), target(lambda.Get()), call(call), lambda(std::move(lambda)) {}

namespace {
HandlerList::Items* Fresh(const HandlerList::Supply* supply) {
    if (!supply) return new HandlerList::Items;
    auto* items = supply->take();
    items->supply = supply;
    return items;
}
const HandlerList::Items& Latest(const HandlerList::Items& items) { return items.next ? Latest(*items.next) : items; }
bool Has(const std::vector<Handler>& handlers, const Handler& handler) {
    return std::find(handlers.begin(), handlers.end(), handler) != handlers.end();
}
}

void HandlerList::Release(Items* items) {
    // Items that go also give up their use of the copy that followed them, so the loop goes on
    // with that one.
    while (items) {
        items->users--;
        if (items->users) return;
        Items* next = std::exchange(items->next, nullptr);
        if (items->supply) {
            items->handlers.clear();
            items->users = 1;
            items->closed = false;
            items->follows = false;
            items->supply->giveBack(items);
        } else {
            delete items;
        }
        items = next;
        if (items) items->follows = false;
    }
}

HandlerList::Items& HandlerList::Own() {
    if (!_items) _items = new Items;
    // One user is this list, and a second may be the older items. More means a walk, so only then
    // is a copy made. Further changes during the same walk find 2 users on the copy and happen in
    // place.
    if (_items->users == (_items->follows ? 2 : 1)) return *_items;
    Items* copy = Fresh(_items->supply);
    copy->handlers = _items->handlers;
    // Its users are this list and the items that it takes the place of.
    copy->users = 2;
    copy->follows = true;
    _items->next = copy;
    _items->users--;
    _items = copy;
    return *copy;
}

void HandlerList::Borrow(const Supply& supply) {
    if (!_items) _items = Fresh(&supply);
}

void HandlerList::Drop() {
    if (!_items) return;
    // Marked before the release, since walks that still hold items look for it at the end of the
    // chain.
    _items->closed = true;
    Release(std::exchange(_items, nullptr));
}

bool HandlerList::Add(const Handler& handler) {
    if (_items && Has(_items->handlers, handler)) return false;
    Append(handler);
    return true;
}

void HandlerList::Append(const Handler& handler) {
    // An event that is hardly ever raised, such as that of a new screen size, would otherwise keep the handlers of all
    // objects that have gone.
    constexpr std::size_t many = 32;
    if (auto& handlers = Own().handlers; handlers.size() >= many && handlers.size() == handlers.capacity()) Clean();
    // Own is asked again because captures destroyed in Clean may have changed what the list holds.
    Own().handlers.push_back(handler);
}

bool HandlerList::Remove(const Handler& handler) {
    // Looking first spares a copy when there is nothing to remove.
    if (!_items || !Has(_items->handlers, handler)) return false;
    auto& handlers = Own().handlers;
    auto place = std::find(handlers.begin(), handlers.end(), handler);
    // The captures live until the end of this function, since they may use this list as they go.
    auto lambda = std::move(place->lambda);
    handlers.erase(place);
    return true;
}

void HandlerList::Clear() {
    // The old handlers are destroyed after the swap, when the list is already empty for captures
    // that look at it.
    if (Count()) std::vector<Handler>().swap(Own().handlers);
}

void HandlerList::Clean() {
    auto live = [](const Handler& handler) { return handler.Live(); };
    if (!_items || std::all_of(_items->handlers.begin(), _items->handlers.end(), live)) return;
    auto& handlers = Own().handlers;
    auto dead = std::stable_partition(handlers.begin(), handlers.end(), live);
    // Their captures, too, may use this list as they go.
    std::vector<Handler> gone(std::make_move_iterator(dead), std::make_move_iterator(handlers.end()));
    handlers.erase(dead, handlers.end());
}

HandlerList::Snapshot::Snapshot(Items* items) : _items(items) {
    if (!items) return;
    items->users++;
    // These pointers stay valid because the extra user keeps Own from changing this vector.
    _first = items->handlers.data();
    _last = _first + items->handlers.size();
}
HandlerList::Snapshot::~Snapshot() { Release(_items); }

bool HandlerList::Snapshot::Removed(const Handler& handler) const {
    const Items& latest = Latest(*_items);
    // While no copy was made nothing can have been removed, so the search is skipped.
    return latest.closed || (&latest != _items && !Has(latest.handlers, handler));
}
bool HandlerList::Snapshot::ListGone() const { return !_items || Latest(*_items).closed; }

void LogHandlerFailure() { Log->Exception("an event handler"); }
}
