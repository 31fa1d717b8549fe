/*
 * Replaces the global operators new and delete to keep totals over all threads. The forms of new
 * lead to Allocate and those of delete to Free, which add and subtract what malloc_usable_size
 * reports, so no size has to be stored with a block. The totals therefore show what the heap
 * handed out, which can be more than was asked for.
 */
#include "tests/support/allocations.h"

#include <atomic>
#include <cstddef>
#include <cstdlib>
#include <malloc.h>
#include <new>

namespace {
std::atomic<std::int64_t> count, live, peak;
std::atomic<std::size_t> limit = SIZE_MAX;

void* Allocate(std::size_t size, std::size_t alignment) {
    // Refused requests are not counted. With the default of SIZE_MAX no size is greater, so
    // nothing is refused.
    if (size > limit) throw std::bad_alloc();
    count.fetch_add(1, std::memory_order_relaxed);
    // The plain operators pass 0 and so take malloc. aligned_alloc gets a multiple of the
    // alignment: 70 bytes at 32 become (70 + 31) / 32 * 32 = 96. malloc(0) may return null, which
    // would look like a failure, hence 1.
    void* memory = alignment > alignof(std::max_align_t)
                       ? std::aligned_alloc(alignment, (size + alignment - 1) / alignment * alignment)
                       : std::malloc(size ? size : 1);
    if (!memory) throw std::bad_alloc();
    auto now = live.fetch_add(std::int64_t(malloc_usable_size(memory)), std::memory_order_relaxed) +
               std::int64_t(malloc_usable_size(memory));
    // A failed exchange reloads most, so the loop ends as soon as another thread has recorded a
    // peak at least as high.
    for (auto most = peak.load(std::memory_order_relaxed);
         now > most && !peak.compare_exchange_weak(most, now, std::memory_order_relaxed);) {
    }
    return memory;
}

void Free(void* memory) {
    if (!memory) return;
    // The size must be read before the block is freed.
    live.fetch_sub(std::int64_t(malloc_usable_size(memory)), std::memory_order_relaxed);
    std::free(memory);
}
}

std::int64_t allocations::Count() { return count; }
std::int64_t allocations::LiveBytes() { return live; }
std::int64_t allocations::PeakBytes() { return peak; }
// Starts from what is held now, not from zero.
void allocations::ResetPeak() { peak = live.load(); }
void allocations::Limit(std::size_t bytes) { limit = bytes; }

void* operator new(std::size_t size) { return Allocate(size, 0); }
void* operator new[](std::size_t size) { return Allocate(size, 0); }
// else the sanitizer's own would answer
void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return Allocate(size, 0); }
void* operator new[](std::size_t size, const std::nothrow_t&) noexcept { return Allocate(size, 0); }
void* operator new(std::size_t size, std::align_val_t alignment) { return Allocate(size, std::size_t(alignment)); }
void* operator new[](std::size_t size, std::align_val_t alignment) { return Allocate(size, std::size_t(alignment)); }
void operator delete(void* memory) noexcept { Free(memory); }
void operator delete[](void* memory) noexcept { Free(memory); }
void operator delete(void* memory, std::size_t) noexcept { Free(memory); }
void operator delete[](void* memory, std::size_t) noexcept { Free(memory); }
void operator delete(void* memory, std::align_val_t) noexcept { Free(memory); }
void operator delete[](void* memory, std::align_val_t) noexcept { Free(memory); }
void operator delete(void* memory, std::size_t, std::align_val_t) noexcept { Free(memory); }
void operator delete[](void* memory, std::size_t, std::align_val_t) noexcept { Free(memory); }
