#pragma once
#include "backend/operation.h"

namespace backend {

// Who writes lines that no player writes.
constexpr const char* SystemWriter = "system";

// The lines of a channel: {"last": the number of the newest one, "lines": [{"line", "origin"}]}.
Dictionary ChannelOf(Records& records, const std::string& name);

// Takes all lines out of a channel.
void Clear(Records& records, const std::string& channelName);

// Writes a line into a channel about what a player does. The time, the writer's name and the channel are filled in.
void WriteLine(Player& player, const std::string& channel, const Dictionary& line, const std::string& writer);
}
