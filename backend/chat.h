#pragma once
#include "backend/operation.h"

namespace backend {

// Writes a line into a channel on behalf of a player. The time, the name and the channel are filled in.
void WriteLine(Player& player, const std::string& channel, const Dictionary& line);
}
