/*
 * Serves small requests from lists of returned pieces, one list per size and thread, then from the
 * current chunk, and passes large ones to operator new.
 */
#include "engine/base/recycled.h"
#include <new>

#ifdef SANITIZE
// The sanitizer sees who uses what is gone.
void* engine::TakeMemory(std::size_t bytes) { return ::operator new(bytes); }
void engine::GiveMemoryBack(void* memory, std::size_t) { ::operator delete(memory); }
#else
namespace {
// Sizes are rounded up to steps.
constexpr std::size_t Step = alignof(std::max_align_t), Sizes = 64, ChunkBytes = 1 << 16;

struct Spare {
    Spare* next;
};
constinit thread_local Spare* spares[Sizes + 1];
// What is left of the last chunk.
constinit thread_local char* rest;
constinit thread_local std::size_t restBytes;

// With a Step of 16, 20 bytes make 2 steps and occupy 32.
std::size_t StepsOf(std::size_t bytes) { return (bytes + Step - 1) / Step; }
}

void* engine::TakeMemory(std::size_t bytes) {
    auto steps = StepsOf(bytes);
    if (steps > Sizes) return ::operator new(bytes);
    if (auto*& first = spares[steps]) return std::exchange(first, first->next);
    bytes = steps * Step;
    // What is left of the old chunk is given up when it is too short.
    if (restBytes < bytes) {
        rest = static_cast<char*>(::operator new(ChunkBytes));
        restBytes = ChunkBytes;
    }
    restBytes -= bytes;
    return std::exchange(rest, rest + bytes);
}

// The size must be the one asked for, since it alone selects the list or operator delete.
void engine::GiveMemoryBack(void* memory, std::size_t bytes) {
    auto steps = StepsOf(bytes);
    if (steps > Sizes) return ::operator delete(memory);
    auto* spare = static_cast<Spare*>(memory);
    spare->next = spares[steps];
    spares[steps] = spare;
}
#endif
