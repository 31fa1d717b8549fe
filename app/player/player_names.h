#pragma once
#include <string>
#include <string_view>

// The names that the player has given.
namespace PlayerState {
bool IsPlayersNameSet();
void SetPlayerName(std::string_view userName);

// Empty before it is set.
std::string GetPlayerName();

bool IsBabyNameSet();

// The name of the baby animal.
void SetBabyName(std::string_view userName);

// "Baby" before it is set.
std::string GetBabyName();
}
