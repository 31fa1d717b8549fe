#pragma once
#include "engine/base/global.h"

// How much this device can show.
struct QualityData {
    // Shows animals that are made of few parts.
    bool UseLowModels = false;
};

struct QualityConfig {
    static QualityData& Current() { return *_current; }

private:
    static inline constinit engine::Global<QualityData> _current;
};
