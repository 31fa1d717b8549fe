#pragma once
#include "backend/operation.h"

namespace backend {

// Who writes lines that no player writes.
constexpr const char* SystemWriter = "system";

// Writes a line into a channel about what a player does. The time, the writer's name and the channel are filled in.
void WriteLine(Player& player, const std::string& channel, const Dictionary& line, const std::string& writer);
}
