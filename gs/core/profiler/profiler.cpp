#include "gs/core/profiler/profiler.h"
#include "engine/platform/device.h"
#include <cmath>

namespace gs::profiler {

double MegabytesInUse() {
    float megabytes = float(engine::Device->MemoryInUse()) / 1'000'000.f;
    return std::nearbyint(double(megabytes) * 100) / 100;
}

// 12.996 counts as 13.
std::int64_t KivoProfiler::GetManagedHeapUsedSize() const { return std::int64_t(MegabytesInUse()); }
}
