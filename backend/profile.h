#pragma once
#include "backend/operation.h"

// What players see of one another.

namespace backend {

// The name of a player, by the social id or, without one, the client id. Those who have none are called by their id.
std::string NameOf(Records& records, const std::string& playerId);

// The profile as others get it: {"name", "img", "data"}.
Dictionary DisplayOf(Records& records, const std::string& playerId);
}
