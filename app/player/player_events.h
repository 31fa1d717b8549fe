#pragma once
#include <string_view>

// The player's scores in live events, by the event's id.
namespace PlayerState {
bool HasEventScore(std::string_view eventId);

// Sends the score at once.
void SetEventScore(std::string_view eventId, int score);

int GetEventScore(std::string_view eventId);
void RemoveEventScore(std::string_view eventId);
}
