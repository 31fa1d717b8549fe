/*
 * Reads, writes and merges the records by which players see one another. FromObject makes a record
 * from an answer of the server, FromPlayerState writes the nested part of the player's own, and
 * Update merges a later record into one that is held. Names pass through CleanName on reading, and
 * the creature is shown through CreatureData, which may hide it depending on the version.
 */
#include "app/player/player_data.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_names.h"
#include "app/player/player_state.h"
#include "app/store/inventory_cosmetics.h"
#include "core/text/localizer.h"
#include "core/text/profanity_filter.h"
#include "core/util/read_field.h"
#include "engine/base/text.h"
#include "engine/render/text/one_row.h"
#include "gs/data/data.h"
#include <numeric>

using CGUtil::ReadField, gs::data::Data, gs::data::Dictionary, gs::data::Value;

static constexpr auto ID = "id", NAME = "name", IMAGE = "img", IMAGE2 = "image", DATA = "data";
static constexpr auto CREATURE = "creature", MAX_LEVEL = "maxLevel", DISPLAY_VERSION = "version",
                      PLAYER_ICON = "playerIcon";
static constexpr auto usualAnimal = "Lion";

static std::string CleanName(std::string_view name) {
    // Half as long again as those that can be typed here, since some come from social networks.
    constexpr int longest = 24;
    // The filter puts a blank behind each word.
    return std::string(engine::Trimmed(ProfanityFilter::ReturnClean(engine::InOneRow(name, longest))));
}

PlayerData::PlayerData(std::string playerId, int highestLevel, std::string creatureData, std::string_view displayName,
                       int version)
    : PlayerId(std::move(playerId)), HighestLevel(highestLevel), DisplayName(CleanName(displayName)), Version(version),
      _creatureData(std::move(creatureData)) {}

// Name and picture lie at the top of the record, the rest in the nested "data". Without that part
// the level and version are 0 and the creature is the lion.
std::optional<PlayerData> PlayerData::FromObject(std::string_view id, const Value& object) {
    auto fields = object.AsDictionary();
    if (!fields) return {};
    const Value* nested = fields.Find(DATA);
    auto data = nested ? nested->AsDictionary() : nullptr;
    PlayerData player(std::string(id), ReadField<int>(data, MAX_LEVEL),
                      ReadField<std::string>(data, CREATURE, usualAnimal), ReadField<std::string>(fields, NAME),
                      ReadField<int>(data, DISPLAY_VERSION));
    // The first key wins as soon as it is there, even if its value is empty.
    player.DisplayImage = ReadField<std::string>(fields, fields.Find(IMAGE) ? IMAGE : IMAGE2);
    player.PlayerIcon = ReadField<int>(data, PLAYER_ICON);
    // The constructor cleans only DisplayName, so this name has to be cleaned here.
    player.PlayerName = CleanName(ReadField<std::string>(data, PLAYER_NAME));
    return player;
}
std::optional<PlayerData> PlayerData::FromObject(const Value& object) {
    auto id = ReadField<std::string>(object.AsDictionary(), ID);
    return id.empty() ? std::nullopt : FromObject(id, object);
}

// These are the fields that FromObject looks for under "data", so a change of names or form
// concerns both.
Dictionary PlayerData::FromPlayerState() {
    auto animal = PlayerState::GetCurrentAnimal();
    return Data::Obj(MAX_LEVEL, PlayerState::MaxLevelCompleted(), CREATURE, animal.empty() ? usualAnimal : animal,
                     DISPLAY_VERSION, CurrentVersion, PLAYER_NAME, PlayerState::GetPlayerName(), PLAYER_ICON,
                     InventoryManager::GetPlayerIconIndex());
}

std::string PlayerData::CreatureData() const {
    bool isHidden = Version == 0 && GameConfig::instance().AbTests->HidePreviousVersionAnimals;
    return isHidden ? usualAnimal : _creatureData;
}

// The server or the device has made it of an id, and a player who has signed in has several. Nobody wants to read that.
static bool IsMadeOfId(std::string_view name, std::string_view playerId) {
    constexpr std::string_view prefix = "ozm";
    constexpr std::size_t shortestId = 8;
    if (!name.starts_with(prefix)) return false;
    name.remove_prefix(prefix.size());
    // With "ozm12ab34cd" the rest has eight hexadecimal digits and counts as an id. A shorter rest
    // such as "12ab" only counts if it equals the player's id without its first character.
    bool isNumber = name.size() >= shortestId && name.find_first_not_of("0123456789abcdef") == name.npos;
    // The minimum keeps substr from throwing when the id is empty.
    return isNumber || name == playerId.substr(std::min<std::size_t>(1, playerId.size()));
}

std::string PlayerData::SpareName() const {
    auto& names = GameConfig::instance().RandomNameKeys;
    if (!IsMadeOfId(DisplayName, PlayerId) || names.empty()) return "";
    // The sum of the id's characters picks the name, so it needs no storing. For the id "ab" it is
    // 97 + 98 = 195, and with ten names that gives index 5. Another number or order of names gives
    // players other names.
    auto sum = std::accumulate(PlayerId.begin(), PlayerId.end(), std::size_t(0));
    return Localizer::Key(names[sum % names.size()]);
}

// A record of another player is refused. An empty PlayerId accepts any record and stays empty.
bool PlayerData::Update(const PlayerData& newData) {
    if (!PlayerId.empty() && PlayerId != newData.PlayerId) return false;
    bool hasChanged = newData.HighestLevel > HighestLevel;
    HighestLevel = std::max(HighestLevel, newData.HighestLevel);
    auto take = [&](std::string& field, const std::string& value, const std::string& before) {
        if (value.empty() || value == before) return;
        field = value;
        hasChanged = true;
    };
    // Both sides are compared as players see them. While old creatures are hidden, a record of
    // version 0 brings "Lion", whatever it holds. This has to come before Version changes, since
    // CreatureData depends on it.
    auto creature = newData.CreatureData();
    take(_creatureData, creature, CreatureData());
    take(DisplayName, newData.DisplayName, DisplayName);
    take(DisplayImage, newData.DisplayImage, DisplayImage);
    // The version describes the creature's record, so it is only taken along with a creature.
    // Unlike the level it may also fall.
    if (!creature.empty() && Version != newData.Version) {
        Version = newData.Version;
        hasChanged = true;
    }
    return hasChanged;
}
