#include "app/player/player_data.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "core/text/profanity_filter.h"
#include "gs/data/data.h"

PlayerData::PlayerData(std::string playerId, int highestLevel, std::string creatureData, std::string_view displayName,
                       int version)
    : PlayerId(std::move(playerId)), HighestLevel(highestLevel), DisplayName(ProfanityFilter::ReturnClean(displayName)),
      Version(version), _creatureData(std::move(creatureData)) {}

std::optional<PlayerData> PlayerData::FromObject(const gs::data::Value& object) {
    using gs::data::Data;
    auto fields = object.AsDictionary();
    auto id = fields ? Data::Opt<std::string>(fields, "id") : std::string();
    if (id.empty()) return {};
    return PlayerData(id, Data::Opt<int>(fields, {"data", "maxLevel"}),
                      Data::Opt<std::string>(fields, {"data", "creature"}, "Lion"),
                      Data::Opt<std::string>(fields, "name"), Data::Opt<int>(fields, {"data", "version"}));
}

std::string PlayerData::CreatureData() const {
    bool isHidden = Version == 0 && GameConfig::instance().AbTests->HidePreviousVersionAnimals;
    return isHidden ? "Lion" : _creatureData;
}
