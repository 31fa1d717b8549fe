/*
 * Makes handler lists with room for two reserved, and logs the warning for a handler whose object
 * is gone.
 */
#include "core/event.h"
#include "core/log.h"

void WarnNullTarget() { Log::Warning("OzmEvent", "OzmEvent: Null Target"); }

std::unique_ptr<engine::HandlerList::Items> HandlerPool::Allocate() {
    auto items = std::make_unique<engine::HandlerList::Items>();
    items->handlers.reserve(2); // most have one or two handlers
    return items;
}
