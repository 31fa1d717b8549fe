#pragma once
#include "engine/base/enum.h"
#include <string>

namespace engine {
class Fields;
}

// How closely a model is drawn, and what for.
ENGINE_ENUM(PrefabType, HiRes, HiResWorld, LoRes, Cutscene)

// The templates of one model. An empty name stands for that of the closely drawn one, which the record itself holds.
struct PrefabVariants {
    std::string HiResWorldPrefabName, LoResPrefabName, CutscenePrefabName;
    void Describe(engine::Fields& fields);

protected:
    const std::string& Pick(PrefabType type, const std::string& hiRes) const;
};
