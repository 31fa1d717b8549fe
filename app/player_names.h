#pragma once
#include <string>
#include <string_view>

// The names that the player has given.
namespace PlayerState {
bool IsPlayersNameSet();
void SetPlayerName(std::string_view userName);
std::string GetPlayerName(); // empty before it is set
bool IsBabyNameSet();
void SetBabyName(std::string_view userName); // of the baby animal
std::string GetBabyName();                   // "Baby" before it is set
}
