/*
 * Answers what screens ask about a player from the record that PlayerOf finds at that moment. None
 * of these getters calls Fetch, so without a record they give an empty text, null or nullopt.
 */
#include "services/social/player_display_data_tracker.h"
#include "app/config/animals/player_icon_config.h"
#include "app/config/game_config.h"

std::string IPlayerDisplayDataTracker::GetPlayerName(std::string_view playerId) const {
    auto* player = PlayerOf(playerId);
    return player ? player->PlayerName : "";
}
std::string IPlayerDisplayDataTracker::GetCreature(std::string_view playerId) const {
    auto* player = PlayerOf(playerId);
    return player ? player->CreatureData() : "";
}
const PlayerIconData* IPlayerDisplayDataTracker::GetPlayerIcon(std::string_view playerId) const {
    auto* player = PlayerOf(playerId);
    auto icons = PlayerIconConfig::instance();
    // Null also while there is no icon config, even for a known player.
    return player && icons ? icons->GetIcon(player->PlayerIcon) : nullptr;
}
std::optional<int> IPlayerDisplayDataTracker::GetMaxLevel(std::string_view playerId) const {
    auto* player = PlayerOf(playerId);
    // A recorded level of 0 comes out as 1; nullopt is kept for a player without a record.
    return player ? std::optional(GameConfig::ClampLevel(player->HighestLevel)) : std::nullopt;
}
