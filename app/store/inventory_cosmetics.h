#pragma once
#include "engine/base/enum.h"
#include <string_view>
#include <vector>

class AnimalOutfitConfig;
struct AnimalData;
struct OutfitData;
struct PlayerIconData;

// What the player has unlocked to dress the animals and to show to others, and what is worn. Where a configuration can
// be given, none is the game's own.
namespace InventoryManager {

ENGINE_ENUM(CosmeticItemType, Outfit, PlayerIcon)
bool IsCosmeticItemUnlocked(CosmeticItemType type, int itemID);

// False, with a warning, when the item is unlocked already.
bool UnlockCosmeticItem(CosmeticItemType type, int itemID);

// Outfits. Animals go by their ids.
std::vector<const OutfitData*> GetOutfits(bool unlockedOnly, const AnimalOutfitConfig* config = nullptr);
std::vector<const OutfitData*> GetLockedOutfits(const AnimalOutfitConfig* config = nullptr);
std::vector<const OutfitData*> GetOutfitsForAnimal(int animalID, bool unlockedOnly);

// The outfits that the story can offer.
std::vector<const OutfitData*> GetOutfitsForDressUpTask(int animalID);

bool IsOutfitUnlocked(int outfitID);
void UnlockOutfit(int outfitID);
void UnlockCurrentlyEquippedOutfit(std::string_view animalName);

// None when it wears nothing.
const OutfitData* GetCurrentOutfitData(int animalID);

// Reads a key such as "outfitMod.32".
const OutfitData* GetOutfitFromModKey(std::string_view modKey, const AnimalOutfitConfig* config = nullptr);

// Take off the old outfit first. "update" shows the change.
void EquipOutfit(int animalID, int outfitID, bool update);

// In place of the one that it wears.
void ChangeOutfit(int animalID, int outfitID);

void TakeOffOutfit(int animalID, int outfitID);
void UnequipCurrentOutfit(int animalID, bool update);

// Takes off all outfits that aren't unlocked.
void ValidateOutfits();

// The outfit that takes the place of the animal's own model, or none. One that only stories give, such as a face without
// its mask, stays below whatever the animal puts on later.
const OutfitData* GetModelOutfit(const AnimalData& animal);

// The icon by which others see the player.
std::vector<const PlayerIconData*> GetIcons(bool unlockedOnly);
std::vector<const PlayerIconData*> GetLockedIcons();
bool IsIconUnlocked(int iconID);
void unlockIcon(int iconID);
void SetPlayerIcon(int iconID);
int GetPlayerIconIndex();
const PlayerIconData* GetCurrentPlayerIcon();

// Notices of what the player has unlocked and not yet looked at.

// Counts one more, or goes back to none.
void SetNewOutfitUnlock(bool increment);
int GetNewOutfitUnlocks();
bool HasNewOutfitUnlock();
void SetOutfitAsNew(int outfitId, bool isNew);
bool IsOutfitNew(int outfitId);
bool IsNewOutfitForAnimal(std::string_view animalName);
void SetNewIconUnlock(bool increment);
int GetNewIconUnlocks();
bool HasNewIconUnlock();
}
