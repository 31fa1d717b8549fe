#pragma once
#include "backend/player.h"

namespace backend {

// The player's clan, or empty.
std::string ClanOf(Records& records, const std::string& playerId);

// Whether the player is a member of the clan. Its id also names its chat channel and the group for its gifts.
bool IsInClan(Records& records, const std::string& playerId, const std::string& clanId);

// The members of all clans, by the clan's id.
std::map<std::string, std::vector<std::string>> ClanMembers(Records& records);

// The device has changed its player, who was named otherwise before. Somebody who is new in a social network brings along
// the clan of the device.
void FollowPlayer(Player& player, const std::string& before);
}
