#pragma once
#include "app/player/player_data.h"
#include "app/player/social_friend.h"
#include <optional>

// Another player, as far as is known: from a social network, and from the game's server.
struct SocialPlayer {
    std::optional<SocialFriend> MySocialFriend;
    std::optional<PlayerData> MyPlayerData;
};
