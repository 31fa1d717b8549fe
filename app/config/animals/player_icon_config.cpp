/*
 * Reads the player icons from their record and finds one by id, with the first of duplicates
 * counting.
 */
#include "app/config/animals/player_icon_config.h"
#include "engine/render/picture.h"

static const engine::Register<PlayerIconConfig> registered("PlayerIconConfig");

void PlayerIconData::Describe(engine::Fields& fields) {
    GenericAnimalDataObject::Describe(fields);
    ENGINE_FIELDS(IsHidden);
}

engine::Ref<PlayerIconConfig> PlayerIconConfig::instance() { return Shipped<PlayerIconConfig>("PlayerIconConfig"); }
void PlayerIconConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(IconList); }

const PlayerIconData* PlayerIconConfig::GetIcon(int iconID) const { return PlayerIconData::Find(IconList, iconID); }
std::shared_ptr<engine::Picture> PlayerIconConfig::GetIconSprite(int iconID) const {
    auto* icon = GetIcon(iconID);
    // Null means either an unknown id or an entry without a picture; GetIcon tells the two apart.
    return icon ? icon->Icon : nullptr;
}
