#pragma once
#include "engine/base/global.h"

// How much this device can show.
struct QualityData {
    bool UseLowModels = false; // animals of few parts
};

struct QualityConfig {
    static QualityData& Current() { return *_current; }

private:
    static inline constinit engine::Global<QualityData> _current;
};
