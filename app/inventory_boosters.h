#pragma once
#include "core/item_kinds.h"
#include <cstdint>
#include <string>
#include <string_view>

// The boosters that the player owns. The functions that add and consume refuse what makes no sense, with a warning.
namespace InventoryManager {

// Boosters to use in a level
int GetPowerups(BoosterType type);
void AddPowerups(BoosterType type, int amount);
void ConsumePowerup(BoosterType type);

// Boosters to take along into a level
int GetPregameBoosters(PregameItemType type);
void AddPregameBooster(PregameItemType type, int amount);
void ConsumePregameBooster(PregameItemType type);
constexpr bool IsKept(PregameItemType type) { return type >= PregameItemType::RainbowSpawnBooster; } // the others are for the next level only

// An unlimited item can be used as often as the player likes until its time is over. It isn't there in the second in which it was given or used.
void AddUnlimitedPregameBooster(PregameItemType type, int durationInMinutes);
bool GetUnlimitedPregameBooster(PregameItemType type);
std::int64_t GetTimeLeftForUnlimitedPregameBooster(PregameItemType type); // in seconds
void UseUnlimitedPregameBooster(PregameItemType type);
void AddUnlimitedItem(std::string_view itemId, std::int64_t duration); // in seconds; it is added to what is left
bool GetUnlimitedItem(std::string_view itemId);
std::int64_t GetTimeLeftForUnlimitedItem(std::string_view itemId);
void UseUnlimitedItem(std::string_view itemId);
void RemoveUnlimitedItem(std::string_view itemId);

// What was taken along into the coming level, and what the player was reminded of. Only boosters that are kept are remembered.
void ResetPregameUsage();
bool GetPregameUsage(PregameItemType type);          // one of the counted ones
bool GetUnlimitedPregameUsage(PregameItemType type); // the unlimited one
void SetPregameBoosterReminder(PregameItemType type);
bool GetPregameBoosterReminder(PregameItemType type);

// Boosters of all types, ever
int GetLifetimeBoostersUsed();
int GetLifetimeBoostersReceived();
int GetLifetimeBoostersPurchased();
std::string LifetimeKey(std::string_view type, const char* what); // of one type. "what" is one of GameConst::PLAYER_LIFETIME_BOOSTERS_...
}
