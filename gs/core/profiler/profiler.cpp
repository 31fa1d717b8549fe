#include "gs/core/profiler/profiler.h"
#include "engine/platform/device.h"
#include <cmath>

namespace gs::profiler {

std::int64_t KivoProfiler::GetManagedHeapUsedSize() const {
    float megabytes = float(engine::Device->MemoryInUse()) / 1'000'000.f;
    // The number is rounded to two decimals first, so 12.996 counts as 13.
    return std::int64_t(std::nearbyint(double(megabytes) * 100) / 100);
}
}
