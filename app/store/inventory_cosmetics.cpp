/*
 * Keeps in PlayerState which outfits and player icons are unlocked and what each animal wears. A
 * worn outfit is a text in the animal's list of modifications, so reading it goes from that list
 * through the key to the entry in AnimalOutfitConfig. The first unlock of an outfit also counts a
 * notice, marks the outfit as new and reports it to analytics. Putting on and taking off edit the
 * list first and then raise UpdateOutfitEvent, where -1 stands for no outfit. EquipOutfit leaves
 * the animal's own old outfit in the list, whereas ChangeOutfit removes it first.
 */
#include "app/store/inventory_cosmetics.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/config/animals/player_icon_config.h"
#include "app/config/game_config.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "engine/base/text.h"
#include "services/analytics.h"
#include "services/service_manager.h"

using gs::data::List;

namespace {

void Warn(std::string_view text) { Log::Warning("InventoryManager", text); }

// What is done to an animal: texts such as "outfitMod.32".
std::vector<std::string> AnimalMods(int animalID) {
    std::vector<std::string> mods;
    // Entries that aren't texts are skipped, so the next SetAnimalMods writes the list back
    // without them.
    if (List list = PlayerState::GetValue(StateKey(GameConst::ANIMAL_MODIFICATIONS_KEY, animalID)).AsList())
        for (auto& mod : list)
            if (mod.IsText()) mods.emplace_back(mod.Text());
    return mods;
}
void SetAnimalMods(int animalID, const std::vector<std::string>& mods) {
    // The whole list is replaced, so callers must pass the modifications that stay as well as the
    // new one.
    List list = List::New(mods.size());
    for (auto& mod : mods) list.Add(mod);
    PlayerState::SetValue(StateKey(GameConst::ANIMAL_MODIFICATIONS_KEY, animalID), list);
}
void AddAnimalMod(int animalID, const std::string& modKey) {
    auto mods = AnimalMods(animalID);
    // A modification stands in the list once, so that one removal is enough to take it off.
    if (std::find(mods.begin(), mods.end(), modKey) != mods.end()) return;
    mods.push_back(modKey);
    SetAnimalMods(animalID, mods);
}
void RemoveAnimalMod(int animalID, const std::string& modKey) {
    auto mods = AnimalMods(animalID);
    auto found = std::find(mods.begin(), mods.end(), modKey);
    if (found == mods.end()) return Warn("Modification is not applied");
    mods.erase(found);
    SetAnimalMods(animalID, mods);
}
// Empty when the animal wears nothing.
std::string WornOutfit(int animalID) {
    // The first outfit in the list counts as worn. As AddAnimalMod appends, an outfit added
    // without taking off the old one stays behind it.
    for (auto& mod : AnimalMods(animalID))
        if (mod.find(GameConst::OUTFIT_MODIFICATION_KEY) != mod.npos) return mod;
    return {};
}

// The result can still be null when the game has no configuration, so callers check it.
const AnimalOutfitConfig* ConfigOr(const AnimalOutfitConfig* config) {
    return config ? config : AnimalOutfitConfig::instance().Get();
}

// Neither what is hidden nor what a story will give as a surprise.
bool IsOffered(const OutfitData& outfit) {
    // A surprise is offered as soon as it is unlocked, while a hidden outfit stays out even then.
    return !outfit.IsHidden && (!outfit.IsSurprise || InventoryManager::IsOutfitUnlocked(outfit.ID));
}

// Keeps the order of the animal's own list. An unknown animal gives an empty result, ids without a
// configuration entry are skipped, and "wanted" is asked only about outfits that are offered.
template <class Wanted> std::vector<const OutfitData*> OutfitsOf(int animalID, Wanted wanted) {
    std::vector<const OutfitData*> outfits;
    if (auto* animal = AnimalConfig::Find(animalID))
        for (int id : animal->Outfits)
            if (auto* outfit = AnimalOutfitConfig::Find(id); outfit && IsOffered(*outfit) && wanted(*outfit))
                outfits.push_back(outfit);
    return outfits;
}

void CountNotice(const char* key, bool increment) {
    if (increment)
        PlayerState::IncrementInt(key, 1);
    else
        PlayerState::SetValue(key, 0);
}
}

namespace InventoryManager {

// Whatever isn't Outfit gets the icon key. A further type would need its own key here, or its
// unlocks would mix with those of icons that have the same id.
static std::string UnlockKey(CosmeticItemType type, int itemID) {
    return StateKey(type == CosmeticItemType::Outfit ? GameConst::OUTFIT_UNLOCK_KEY : GameConst::ICON_UNLOCK_KEY,
                    itemID);
}
bool IsCosmeticItemUnlocked(CosmeticItemType type, int itemID) {
    return PlayerState::GetInt(UnlockKey(type, itemID)) > 0;
}
bool UnlockCosmeticItem(CosmeticItemType type, int itemID) {
    // A second unlock changes nothing. The false tells UnlockOutfit and unlockIcon not to count
    // another notice.
    if (PlayerState::GetInt(UnlockKey(type, itemID)) == 1) {
        Warn("Item is already unlocked: " + std::string(engine::NameOf(type)));
        return false;
    }
    PlayerState::SetValue(UnlockKey(type, itemID), 1);
    return true;
}

std::vector<const OutfitData*> GetOutfits(bool unlockedOnly, const AnimalOutfitConfig* config) {
    config = ConfigOr(config);
    if (!config) return {};
    // The filter doesn't ask IsOffered, so hidden outfits and surprises pass it too.
    return OutfitData::Select(config->OutfitList,
                              [&](auto& outfit) { return !unlockedOnly || IsOutfitUnlocked(outfit.ID); });
}
std::vector<const OutfitData*> GetLockedOutfits(const AnimalOutfitConfig* config) {
    config = ConfigOr(config);
    if (!config) return {};
    // A surprise is offered only once it is unlocked, so none can appear among the locked ones.
    return OutfitData::Select(config->OutfitList,
                              [](auto& outfit) { return IsOffered(outfit) && !IsOutfitUnlocked(outfit.ID); });
}
std::vector<const OutfitData*> GetOutfitsForAnimal(int animalID, bool unlockedOnly) {
    return OutfitsOf(animalID, [&](auto& outfit) { return !unlockedOnly || IsOutfitUnlocked(outfit.ID); });
}
std::vector<const OutfitData*> GetOutfitsForDressUpTask(int animalID) {
    return OutfitsOf(animalID, [](auto& outfit) { return outfit.IsTaskDressUpOutfit && !IsOutfitUnlocked(outfit.ID); });
}

bool IsOutfitUnlocked(int outfitID) { return IsCosmeticItemUnlocked(CosmeticItemType::Outfit, outfitID); }
void UnlockOutfit(int outfitID) {
    // Ends here for an outfit that was unlocked before, so that it isn't marked as new or reported
    // again.
    if (!UnlockCosmeticItem(CosmeticItemType::Outfit, outfitID)) return;
    SetNewOutfitUnlock(true);
    SetOutfitAsNew(outfitID, true);
    // The id is captured by value, so the function doesn't depend on this call still running.
    PlayerChange::Tell([outfitID] { ServiceManager::Analytics().UnlockOutfit(outfitID); });
}
void UnlockCurrentlyEquippedOutfit(std::string_view animalName) {
    auto* animal = AnimalConfig::Find(animalName);
    auto* outfit = animal ? GetCurrentOutfitData(animal->ID) : nullptr;
    if (!outfit) return;
    UnlockOutfit(outfit->ID);
    // Raised even if the outfit was unlocked before, since UnlockOutfit doesn't tell whether it
    // changed anything.
    PlayerChange::Raise(GlobalEvent->UpdateOutfitEvent, animal->ID, outfit->ID);
}

// An animal without an outfit gives a key without a dot, and so null.
const OutfitData* GetCurrentOutfitData(int animalID) { return GetOutfitFromModKey(WornOutfit(animalID)); }
const OutfitData* GetOutfitFromModKey(std::string_view modKey, const AnimalOutfitConfig* config) {
    // In "outfitMod.32" the dot is at 9, so the text from 10 on, "32", becomes the id. The part
    // before the dot isn't compared with anything: the caller must pass an outfit's key.
    auto dot = modKey.find('.');
    config = ConfigOr(config);
    if (dot == std::string_view::npos || !config) return nullptr;
    // A second dot makes it no number.
    auto id = engine::ToInteger(modKey.substr(dot + 1));
    // A number too large for an int gives null. Cast without the check, it could become the id of
    // another outfit.
    return id && std::in_range<int>(*id) ? config->GetOutfit(int(*id)) : nullptr;
}

// A worn outfit of the Model type wins at once. Otherwise the last one in the animal's list that
// is hidden and unlocked is given: if 4 and 9 are both such outfits, in this order, the result is
// 9.
const OutfitData* GetModelOutfit(const AnimalData& animal) {
    auto* worn = GetCurrentOutfitData(animal.ID);
    const OutfitData* lasting = nullptr;
    for (int id : animal.Outfits) {
        auto* outfit = AnimalOutfitConfig::Find(id);
        if (!outfit || outfit->OutfitType != OutfitLoadType::Model) continue;
        // The entry is recognised by its address. As outfit isn't null here, an animal that wears
        // nothing can't match.
        if (outfit == worn) return worn;
        if (outfit->IsHidden && IsOutfitUnlocked(id)) lasting = outfit;
    }
    return lasting;
}

// Also from an animal that nobody sees just now.
static void TakeFromOthers(int animalID, int outfitID) {
    // Only with UniqueHats is an outfit worn by one animal at a time. Without it the others keep
    // theirs.
    auto config = GameConfig::instance().UniqueHats ? AnimalConfig::instance() : nullptr;
    if (!config) return;
    for (auto& other : config->AnimalList)
        if (auto* worn = GetCurrentOutfitData(other.ID); worn && worn->ID == outfitID && other.ID != animalID)
            TakeOffOutfit(other.ID, outfitID);
}

void EquipOutfit(int animalID, int outfitID, bool update) {
    // Lives to the end of the function, so it spans both taking the outfit from others and putting
    // it on.
    PlayerChange change;
    TakeFromOthers(animalID, outfitID);
    AddAnimalMod(animalID, StateKey(GameConst::OUTFIT_MODIFICATION_KEY, outfitID));
    if (update) PlayerChange::Raise(GlobalEvent->UpdateOutfitEvent, animalID, outfitID);
}
void TakeOffOutfit(int animalID, int outfitID) {
    RemoveAnimalMod(animalID, StateKey(GameConst::OUTFIT_MODIFICATION_KEY, outfitID));
    // Raised even when the outfit wasn't worn and RemoveAnimalMod only warned.
    PlayerChange::Raise(GlobalEvent->UpdateOutfitEvent, animalID, -1);
}
void UnequipCurrentOutfit(int animalID, bool update) {
    // Asks first whether something is worn, because RemoveAnimalMod warns about a key that isn't
    // in the list.
    if (auto worn = WornOutfit(animalID); !worn.empty()) RemoveAnimalMod(animalID, worn);
    if (update) PlayerChange::Raise(GlobalEvent->UpdateOutfitEvent, animalID, -1);
}
void ChangeOutfit(int animalID, int outfitID) {
    // Taken off without an event, so that for this animal listeners get just the one with the new
    // outfit and no -1 before it.
    UnequipCurrentOutfit(animalID, false);
    EquipOutfit(animalID, outfitID, true);
}
void ValidateOutfits() {
    // Spans the whole loop, in which several animals may lose their outfits and raise an event
    // each.
    PlayerChange change;
    if (auto config = AnimalConfig::instance())
        for (auto& animal : config->AnimalList)
            if (auto* outfit = GetCurrentOutfitData(animal.ID); outfit && !IsOutfitUnlocked(outfit->ID))
                UnequipCurrentOutfit(animal.ID, true);
}

std::vector<const PlayerIconData*> GetIcons(bool unlockedOnly) {
    auto config = PlayerIconConfig::instance();
    if (!config) return {};
    // Entries whose Icon isn't set are left out. Hidden ones pass, unlike in GetLockedIcons.
    return PlayerIconData::Select(config->IconList,
                                  [&](auto& icon) { return icon.Icon && (!unlockedOnly || IsIconUnlocked(icon.ID)); });
}
std::vector<const PlayerIconData*> GetLockedIcons() {
    auto config = PlayerIconConfig::instance();
    if (!config) return {};
    return PlayerIconData::Select(config->IconList,
                                  [](auto& icon) { return !icon.IsHidden && !IsIconUnlocked(icon.ID); });
}
bool IsIconUnlocked(int iconID) { return IsCosmeticItemUnlocked(CosmeticItemType::PlayerIcon, iconID); }
void unlockIcon(int iconID) {
    // Counts a notice only for a first unlock. Icons have no mark as new of their own, as outfits
    // do.
    if (UnlockCosmeticItem(CosmeticItemType::PlayerIcon, iconID)) SetNewIconUnlock(true);
}
void SetPlayerIcon(int iconID) {
    // Stored before the event, so that listeners who ask for the current icon get the new one.
    PlayerState::SetValue(GameConst::PLAYER_ICON, iconID);
    PlayerChange::Raise(GlobalEvent->PlayerIconChanged);
}
// The value is the id that SetPlayerIcon stored, not a position in IconList.
int GetPlayerIconIndex() { return PlayerState::GetInt(GameConst::PLAYER_ICON); }
const PlayerIconData* GetCurrentPlayerIcon() {
    auto config = PlayerIconConfig::instance();
    return config ? config->GetIcon(GetPlayerIconIndex()) : nullptr;
}

// This counter and the marks of SetOutfitAsNew are separate: setting one back leaves the other as
// it is.
void SetNewOutfitUnlock(bool increment) { CountNotice(GameConst::PLAYER_OUTFIT_NOTICE, increment); }
int GetNewOutfitUnlocks() { return PlayerState::GetInt(GameConst::PLAYER_OUTFIT_NOTICE); }
bool HasNewOutfitUnlock() { return GetNewOutfitUnlocks() > 0; }
void SetOutfitAsNew(int outfitId, bool isNew) {
    PlayerState::SetValue(StateKey(GameConst::PLAYER_OUTFIT_MARKED_NEW, outfitId), isNew);
}
bool IsOutfitNew(int outfitId) {
    auto* outfit = AnimalOutfitConfig::Find(outfitId);
    // The mark alone isn't enough. It shows only while the outfit is known, not hidden and
    // unlocked.
    return outfit && !outfit->IsHidden &&
           PlayerState::GetBool(StateKey(GameConst::PLAYER_OUTFIT_MARKED_NEW, outfitId)) && IsOutfitUnlocked(outfitId);
}
bool IsNewOutfitForAnimal(std::string_view animalName) {
    auto* animal = AnimalConfig::Find(animalName);
    return animal && std::any_of(animal->Outfits.begin(), animal->Outfits.end(), IsOutfitNew);
}
void SetNewIconUnlock(bool increment) { CountNotice(GameConst::PLAYER_ICON_NOTICE, increment); }
int GetNewIconUnlocks() { return PlayerState::GetInt(GameConst::PLAYER_ICON_NOTICE); }
bool HasNewIconUnlock() { return GetNewIconUnlocks() > 0; }
}
