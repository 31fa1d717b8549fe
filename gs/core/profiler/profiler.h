#pragma once

namespace gs::profiler {

// Figures of memory.
class Profiler {
public:
    virtual ~Profiler() = default;
};
}
