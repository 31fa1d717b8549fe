#pragma once
#include "backend/player.h"

namespace backend {

// The key of the social network that an id begins with, such as "fb". Empty if nobody knows it.
std::string_view NetworkOf(std::string_view id);

// Whether the device may work under a social id. Those of accounts are only for devices that have signed in to them, and a
// client id, which friends know, is only for its own device.
bool MayUse(const Player& player, const std::string& socialId);
}
