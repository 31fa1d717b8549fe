#pragma once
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
}
