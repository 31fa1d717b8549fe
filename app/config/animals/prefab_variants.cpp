/*
 * Chooses among the templates of one model.
 */
#include "app/config/animals/prefab_variants.h"

void PrefabVariants::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(HiResWorldPrefabName, LoResPrefabName, CutscenePrefabName);
}

const std::string& PrefabVariants::Pick(PrefabType type, const std::string& hiRes) const {
    // Indexed by PrefabType, so both orders must agree: LoRes, the third value, picks the third
    // entry.
    const std::string* variants[] = {&hiRes, &HiResWorldPrefabName, &LoResPrefabName, &CutscenePrefabName};
    auto& name = *variants[int(type)];
    return name.empty() ? hiRes : name;
}
