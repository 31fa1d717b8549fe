#include "engine/base/owner.h"
#include "engine/base/routine.h"
#include "engine/base/scheduler.h"
#include <mutex>
#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

LifeSlot* LifeTable::chunks[1 << 14];

namespace {
// Assets are made and let go on worker threads too.
constinit std::mutex mutex;

// How many slots have ever been used. Slot 0 means none.
std::uint32_t used = 0;

// The first free slot, or 0. Every free slot holds the number of the next one in `calls`.
std::int32_t firstFree = 0;

std::uint32_t TakeSlot() {
    if (firstFree) {
        auto slot = std::uint32_t(firstFree);
        firstFree = std::exchange(LifeTable::At(slot).calls, -1);
        return slot;
    }
    LifeSlot*& chunk = LifeTable::chunks[(used + 1) >> LifeTable::ChunkBits];
    if (!chunk) chunk = new LifeSlot[1u << LifeTable::ChunkBits];
    used++;
    return used;
}
}

Life LifeTable::Make(std::atomic<Life>& life) {
    std::lock_guard lock(mutex);
    Life present = life.load(std::memory_order_relaxed);
    if (present != Life()) return present;
    std::uint32_t slot = TakeSlot();
    Life made{slot, At(slot).use.load(std::memory_order_relaxed)};
    life.store(made, std::memory_order_release);
    return made;
}

void LifeTable::End(Life life) {
    if (!life.Alive()) return;
    LifeSlot& slot = At(life.slot);
    std::uint32_t next = slot.use.fetch_add(1, std::memory_order_relaxed) + 1;
    if (slot.calls >= 0 || slot.groupCalls >= 0 || slot.timers >= 0) Schedule->End(slot);
    if (slot.routines >= 0) EndRoutines(slot);
    slot.group = {};
    slot.doomed = false;
    slot.hidden = false;
    // All its uses are used up. It stays out of use, or a handle to the first one would come alive again.
    if (!next) return;
    std::lock_guard lock(mutex);
    slot.calls = std::exchange(firstFree, std::int32_t(life.slot));
}

void ThrowNone(const char* function) {
    // The name of the function ends in "[with T = Hud]".
    std::string_view type = function;
    if (auto at = type.rfind("T = "); at != type.npos) type = type.substr(at + 4, type.size() - at - 5);
    throw std::logic_error("the " + std::string(type) + " called here is none or gone");
}
}
