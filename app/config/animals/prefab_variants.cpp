#include "app/config/animals/prefab_variants.h"

void PrefabVariants::Describe(engine::Fields& fields) {
    fields("HiResWorldPrefabName", HiResWorldPrefabName);
    fields("LoResPrefabName", LoResPrefabName);
    fields("CutscenePrefabName", CutscenePrefabName);
}

const std::string& PrefabVariants::Pick(PrefabType type, const std::string& hiRes) const {
    const std::string* variants[] = {&hiRes, &HiResWorldPrefabName, &LoResPrefabName, &CutscenePrefabName};
    auto& name = *variants[int(type)];
    return name.empty() ? hiRes : name;
}
