#include "core/events/event.h"
#include "core/log/log.h"

void WarnNullTarget() { Log::Warning("OzmEvent", "OzmEvent: Null Target"); }

std::unique_ptr<engine::HandlerList::Items> HandlerPool::Allocate() {
    auto items = std::make_unique<engine::HandlerList::Items>();
    // Most events have one or two handlers.
    items->handlers.reserve(2);
    return items;
}
