#pragma once
#include <cstdint>

namespace gs::profiler {

// The memory that the game uses, in megabytes of 1,000,000 bytes with two decimals.
double MegabytesInUse();

// Tells how much memory the game uses.
class Profiler {
public:
    virtual ~Profiler() = default;

    // The answer is in whole megabytes of 1,000,000 bytes.
    virtual std::int64_t GetManagedHeapUsedSize() const = 0;
};

class NullProfiler : public Profiler {
public:
    std::int64_t GetManagedHeapUsedSize() const override { return 0; }
};

// Asks the engine how much memory is in use.
class KivoProfiler : public Profiler {
public:
    std::int64_t GetManagedHeapUsedSize() const override;
};
}
