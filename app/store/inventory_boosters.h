#pragma once
#include "core/constants/item_kinds.h"
#include <cstdint>
#include <string>
#include <string_view>

// The boosters that the player owns. The functions that add and consume refuse what makes no sense, with a warning.
namespace InventoryManager {

// Boosters to use in a level.
int GetPowerups(BoosterType type);
void AddPowerups(BoosterType type, int amount);
void ConsumePowerup(BoosterType type);

// Boosters to take along into a level.
int GetPregameBoosters(PregameItemType type);
void AddPregameBooster(PregameItemType type, int amount);
void ConsumePregameBooster(PregameItemType type);

// Whether the booster is kept. The others are for the next level only.
constexpr bool IsKept(PregameItemType type) { return type >= PregameItemType::RainbowSpawnBooster; }

// An unlimited item can be used as often as the player likes until its time is over. It isn't there in the second in
// which it was given or used.
void AddUnlimitedPregameBooster(PregameItemType type, int durationInMinutes);
bool GetUnlimitedPregameBooster(PregameItemType type);

// In seconds.
std::int64_t GetTimeLeftForUnlimitedPregameBooster(PregameItemType type);

void UseUnlimitedPregameBooster(PregameItemType type);

// Adds so many seconds to what is left.
void AddUnlimitedItem(std::string_view itemId, std::int64_t duration);

bool GetUnlimitedItem(std::string_view itemId);
std::int64_t GetTimeLeftForUnlimitedItem(std::string_view itemId);
void UseUnlimitedItem(std::string_view itemId);
void RemoveUnlimitedItem(std::string_view itemId);

// What was taken along into the coming level, and what the player was reminded of. Only boosters that are kept are
// remembered.
void ResetPregameUsage();

// Whether one of the counted boosters was taken along.
bool GetPregameUsage(PregameItemType type);

// Whether the unlimited one was taken along.
bool GetUnlimitedPregameUsage(PregameItemType type);

void SetPregameBoosterReminder(PregameItemType type);
bool GetPregameBoosterReminder(PregameItemType type);

// Boosters of all types, ever.
int GetLifetimeBoostersUsed();
int GetLifetimeBoostersReceived();
int GetLifetimeBoostersPurchased();

// The key under which boosters of one type are counted. "what" is one of GameConst::PLAYER_LIFETIME_BOOSTERS_...
std::string LifetimeKey(std::string_view type, const char* what);
}
