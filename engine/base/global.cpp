/*
 * Keeps the list of the globals that exist and empties it at a reset. Publish links a new value in
 * under the mutex, ResetAll takes them out one by one, and Run tells how many resets are over.
 */
#include "engine/base/global.h"
#include "engine/base/log.h"
#include "engine/base/routine.h"
#include "engine/base/scheduler.h"
#include "engine/base/work.h"
#include <mutex>

namespace engine {

namespace {
constinit std::mutex mutex;

// The list of those that exist, the newest first.
GlobalBase* newest = nullptr;
std::atomic<std::uint32_t> run = 0;

// The log goes last, since everything may log while it goes.
GlobalBase* TakeNewest() {
    // The lock ends with this function, before the global is destroyed: its destructor may make
    // another one, and Publish needs the same mutex.
    std::lock_guard lock(mutex);
    GlobalBase** place = &newest;
    if (newest == &Log && newest->next) place = &newest->next;
    GlobalBase* taken = *place;
    if (taken) *place = taken->next;
    return taken;
}
}

bool GlobalBase::Publish(void* value, std::atomic<void*>& place, void (*destroyer)(GlobalBase*)) {
    std::lock_guard lock(mutex);
    if (place.load(std::memory_order_relaxed)) return false;
    place.store(value, std::memory_order_release);
    destroy = destroyer;
    next = newest;
    newest = this;
    return true;
}

std::uint32_t GlobalBase::Run() { return run.load(std::memory_order_relaxed); }

void GlobalBase::ResetAll() {
    JoinWorkers();
    if (Schedule.Made()) Schedule->Clear();
    ClearRoutines();
    ClearPosted();
    while (GlobalBase* global = TakeNewest()) global->destroy(global);
    ClearPosted();
    run++;
}
}
