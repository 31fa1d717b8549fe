#pragma once
#include <cstdint>

// Counts what this process allocates, for tests and benchmarks that promise to allocate nothing.
namespace allocations {
std::int64_t Count();        // calls so far, of all threads
std::int64_t LiveBytes();    // held now
std::int64_t PeakBytes();    // most ever held since the last ResetPeak
void ResetPeak();
}
