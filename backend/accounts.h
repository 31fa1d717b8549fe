#pragma once
#include "backend/player.h"

namespace backend {

// Whether the device may work under a social id. Those of accounts are only for devices that have signed in to them.
bool MayUse(const Player& player, const std::string& socialId);
}
