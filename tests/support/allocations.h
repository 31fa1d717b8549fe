#pragma once
#include <cstddef>
#include <cstdint>

// Counts what this process allocates, for tests and benchmarks that promise to allocate nothing.
namespace allocations {
// calls so far, of all threads
std::int64_t Count();

// held now
std::int64_t LiveBytes();

// most ever held since the last ResetPeak
std::int64_t PeakBytes();
void ResetPeak();

// Whoever asks for more bytes at once finds no memory, until the next call with none.
void Limit(std::size_t bytes = SIZE_MAX);
}
