/*
 * Gives the kinds of reward their behaviour: what the player holds of them, whether he may take
 * them yet, what taking them does, and the text and picture that show them. The items themselves
 * hold little more than an id and an amount; balances, inventories and unlocks live in
 * PlayerState, InventoryManager and two lists of the GameManager. Three RewardKind objects at the
 * end turn a type text and an amount into an item and answer null for a text that isn't theirs.
 * Redeem doesn't repeat the checks of CanRedeem, so callers who care about levels or ownership ask
 * first.
 */
#include "app/store/reward_kinds.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/config/animals/player_icon_config.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/store/booster_definitions.h"
#include "app/store/inventory_boosters.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/enum.h"
#include "core/util/pregame_item_utils.h"
#include "engine/base/text.h"
#include "services/live_events.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"

using Item = std::shared_ptr<RedeemableItem>;
using engine::Picture;

// Where a kind of booster is listed twice, the last one decides.
template <class Definition, class Type>
static int LevelOf(const std::vector<Definition>& definitions, int Definition::*unlockLevel, Type type) {
    // Stays -1 when the list has no entry for the type. IsReached refuses every negative level, so
    // an unlisted booster remains locked however far the player is.
    int level = -1;
    for (auto& each : definitions)
        if (each.Type == type) level = each.*unlockLevel;
    return level;
}
static int LevelOf(PregameItemType type) {
    return LevelOf(GameConfig::instance().PregameBoosters, &PregameBoosterDefinition::UnlockLevel, type);
}
// The level itself counts: a booster listed with 12 opens at level 12, not 13.
static bool IsReached(int level) { return level >= 0 && PlayerState::CurrentLevel() >= level; }

// ---------------------------------------------------------------------- Currencies

int CoinsItem::Balance() const { return PlayerState::GetCoinCurrency(); }
bool CoinsItem::Redeem(bool isPurchased) {
    // Among the kinds here only coins pass on whether they were bought; the others ignore that
    // argument.
    PlayerState::AddCoinCurrency(Amount(), isPurchased);
    return true;
}
std::string CoinsItem::GetLocalization() const {
    // The plural starts at two, so an amount of 0 takes the singular key as well.
    return Localizer::PluralKey("inbox_coin", "inbox_coins", Amount() > 1);
}
std::shared_ptr<Picture> CoinsItem::GetRewardSprite() const { return Sprite("goldCoin"); }

int LeavesCurrencyItem::Balance() const { return PlayerState::GetLeavesBalance(); }
bool LeavesCurrencyItem::Redeem(bool) {
    PlayerState::AddLeaves(Amount());
    return true;
}
std::string LeavesCurrencyItem::GetLocalization() const {
    return Localizer::PluralKey("inbox_gem", "inbox_gems", Amount() > 1);
}
std::shared_ptr<Picture> LeavesCurrencyItem::GetRewardSprite() const { return Sprite("gemIcon"); }

// ---------------------------------------------------------------------- Boosters

// How a booster is called, and its picture.
static std::pair<const char*, const char*> LookOf(const BoosterItem& item) {
    switch (item.Booster()) {
    case BoosterType::ROCKET: return {"powerup_target_name", "target_booster"};
    case BoosterType::CROSS: return {"powerup_cross_name", "square_powerup"};
    case BoosterType::RAINBOW: return {"powerup_rainbow_name", "rainbow_booster"};
    case BoosterType::ROARBURST_METER: return {"powerup_roarburstmeter_name", "roarburst_booster"};
    case BoosterType::SWAP_PIECE: return {"powerup_swap_name", "swap_booster"};
    case BoosterType::BOMB: return {"powerup_bomb_name", "bomb_booster"};
    // Empty strings rather than null, because callers turn both halves into std::string, which
    // must not be built from a null pointer.
    default: Log::Warning("BoosterItem", "Unknown booster type: " + item.Type()); return {"", ""};
    }
}

// Below its picture a booster has one name, however many there are. In a sentence it may need others.
static std::string InSentence(const std::string& name, int count) {
    // With "powerup_bomb_name", a count of 3 asks for "powerup_bomb_name_many" and a count of 1
    // for "powerup_bomb_name_one". If the localizer lacks that term, the plain name is used.
    auto term = name + (count > 1 ? "_many" : "_one");
    return Localizer::InSentence(Localizer::Key(Localizer::HasKey(term) ? term : name));
}

int BoosterItem::Balance() const { return InventoryManager::GetPowerups(_booster); }
int BoosterItem::UnlockLevel() const {
    // The two lists of boosters call their level differently, UnlockAtLevel here and UnlockLevel
    // for pregame boosters, which is why LevelOf takes a pointer to the member.
    return LevelOf(GameConfig::instance().Boosters, &BoosterDefinition::UnlockAtLevel, _booster);
}
bool BoosterItem::CanRedeem() const { return IsReached(UnlockLevel()); }
bool BoosterItem::Redeem(bool) {
    InventoryManager::AddPowerups(_booster, Amount());
    return true;
}
std::string BoosterItem::GetLocalization() const { return Localizer::Key(LookOf(*this).first); }
std::string BoosterItem::NameInWords() const { return InSentence(LookOf(*this).first, Amount()); }
std::shared_ptr<Picture> BoosterItem::GetRewardSprite() const { return Sprite(LookOf(*this).second); }
bool BoosterItem::IsBooster(std::string_view name) {
    auto type = CGUtil::ParseEnum(name, BoosterType::NONE, true);
    // Parsing also takes numbers. Comparing the text with the name of the parsed value turns those
    // away, so only a written name counts here, whereas Named below accepts both.
    return type != BoosterType::NONE && engine::EqualsIgnoringCase(name, engine::NameOf(type));
}

int PregameItem::Balance() const { return InventoryManager::GetPregameBoosters(_item); }
int PregameItem::UnlockLevel() const { return LevelOf(_item); }
bool PregameItem::CanRedeem() const { return IsReached(UnlockLevel()); }
bool PregameItem::Redeem(bool) {
    auto& next = GameManager->PregameInventory;
    // Kept boosters go into the inventory as a count. The others are appended to the GameManager's
    // list one entry apiece, so an amount of 3 adds three equal entries. The max matters because a
    // negative amount cast to size_t would become a huge count.
    if (InventoryManager::IsKept(_item))
        InventoryManager::AddPregameBooster(_item, Amount());
    else
        next.insert(next.end(), std::size_t(std::max(Amount(), 0)), _item);
    return true;
}
std::string PregameItem::GetLocalization() const { return Localizer::Key(Type()); }
std::string PregameItem::NameInWords() const { return InSentence(Type(), Amount()); }
std::string PregameItem::GetDescription() const { return PregameItemUtils::ToDescription(_item); }
std::shared_ptr<Picture> PregameItem::GetRewardSprite() const {
    return Sprite(PregameItemUtils::ToSpriteName(_item, Amount()));
}

int UnlimitedPregameItem::UnlockLevel() const { return LevelOf(_item); }
bool UnlimitedPregameItem::CanRedeem() const { return IsReached(UnlockLevel()); }
bool UnlimitedPregameItem::Redeem(bool) {
    InventoryManager::AddUnlimitedPregameBooster(_item, Amount());
    return true;
}
// The kinds with a picture are the same three that IsUnlimitedPregameItem accepts, so a new kind
// has to be added in both places. Other types get null.
std::shared_ptr<Picture> UnlimitedPregameItem::GetSpriteForType(PregameItemType type) {
    switch (type) {
    case PregameItemType::RainbowSpawnBooster: return Sprite("rainbow_unlimited");
    case PregameItemType::BombSpawnBooster: return Sprite("bomb_line_unlimited");
    case PregameItemType::ButterflyMultiplierBooster: return Sprite("butterfly_unlimited");
    default: return nullptr;
    }
}
// Uses the name without "_unlimited", so it shares its text with the PregameItem of the same type.
std::string UnlimitedPregameItem::GetLocalization() const { return Localizer::Key(engine::NameOf(_item)); }
std::string UnlimitedPregameItem::AmountToString() const {
    int minutes = Amount(), hours = minutes / 60;
    // Hours are shown only when they come out even: 120 becomes 2 with the word for hours, while
    // 90 stays 90 minutes. An amount of 0 is even too and shows as 0 with the singular word.
    if (minutes % 60) return std::to_string(minutes) + Localizer::Key("minutes_short");
    return std::to_string(hours) + Localizer::PluralKey("hour", "hours", hours > 1);
}
bool UnlimitedPregameItem::IsUnlimitedPregameItem(std::string_view strId) {
    using enum PregameItemType;
    // Compares with the Type of a throwaway item, so the "_unlimited" ending is spelled in one
    // place only. The amount of 0 plays no part in that text.
    return std::ranges::any_of(
        std::array{RainbowSpawnBooster, BombSpawnBooster, ButterflyMultiplierBooster},
        [&](PregameItemType type) { return engine::EqualsIgnoringCase(strId, UnlimitedPregameItem(type, 0).Type()); });
}

bool PlayOnItem::Redeem(bool) {
    auto& inventory = GameManager->PlayOnInventory;
    // Works like the boosters that aren't kept in PregameItem::Redeem, one entry for each piece
    // and none for a negative amount, but fills the separate list for playing on.
    inventory.insert(inventory.end(), std::size_t(std::max(Amount(), 0)), _item);
    return true;
}
std::shared_ptr<Picture> PlayOnItem::GetRewardSprite() const {
    return Sprite(PregameItemUtils::ToSpriteName(_item, Amount()));
}

static ICollectionEvent* CollectionEvent() { return ServiceManager::SocialEventsManager().CollectionEvent(); }
bool CollectionEventUpsellItem::HasGiver() const { return CollectionEvent(); }
bool CollectionEventUpsellItem::Redeem(bool) {
    // The rewards are read from the event at the moment of redeeming. Without an event nothing is
    // added and the answer is still true, so HasGiver is the one to ask beforehand.
    if (auto* event = CollectionEvent()) PlayerState::AddGameBonus(event->UpsellRewards(), Type(), true);
    return true;
}

// ---------------------------------------------------------------------- What players have for good

static constexpr std::string_view animalWord = "animal";

const AnimalData* AnimalItem::Animal() const {
    std::string_view id = _animalId;
    // The whole id is tried first, so an animal whose own name begins with "animal" is found as it
    // stands.
    auto* animal = AnimalConfig::Find(id);
    // For "animalLion" the first six letters match in any case, and "Lion" is looked up next. The
    // match also proves that the id has at least six characters, which the substr for the rest
    // needs, as it throws when it starts beyond the end.
    if (!animal && engine::EqualsIgnoringCase(id.substr(0, animalWord.size()), animalWord))
        animal = AnimalConfig::Find(id.substr(animalWord.size()));
    return animal;
}
bool AnimalItem::IsOwned() const {
    auto* animal = Animal();
    // Asks by the name in the record rather than by the id, so "animalLion" and "Lion" mean the
    // same animal. One that isn't configured counts as not owned.
    return animal && PlayerState::IsAnimalUnlocked(animal->Name);
}
bool AnimalItem::Redeem(bool) {
    auto* animal = Animal();
    // The one Redeem here that can fail: without a record there is no name to unlock and nothing
    // to hand to the event.
    if (!animal) return false;
    PlayerState::UnlockAnimal(animal->Name);
    // It comes into the world at once.
    PlayerChange::Raise(GlobalEvent->ReloadWorldAnimalEvent, animal);
    return true;
}
std::string AnimalItem::GetLocalization() const {
    auto* animal = Animal();
    return animal ? Localizer::Key(animal->NameLocalizerKey) : "";
}
std::shared_ptr<Picture> AnimalItem::GetRewardSprite() const {
    auto* animal = Animal();
    return animal ? animal->Icon : nullptr;
}

bool OutfitItem::IsOwned() const { return InventoryManager::IsOutfitUnlocked(_outfitId); }
bool OutfitItem::Redeem(bool) {
    InventoryManager::UnlockOutfit(_outfitId);
    return true;
}
std::string OutfitItem::GetLocalization() const {
    auto* outfit = AnimalOutfitConfig::Find(_outfitId);
    // The fallback is shown as it is and isn't a localizer key, so a missing record is visible on
    // the screen.
    return outfit ? Localizer::Key(outfit->NameLocalizerKey) : "missing outfit name";
}
std::string OutfitItem::GetDescription() const {
    auto* outfit = AnimalOutfitConfig::Find(_outfitId);
    return outfit ? Localizer::Key(outfit->DescriptionLocalizerKey) : "missing outfit desc";
}
std::shared_ptr<Picture> OutfitItem::GetRewardSprite() const {
    auto config = AnimalOutfitConfig::instance();
    // Null while there is no configuration, so whoever draws the picture has to expect none.
    return config ? config->GetOutfitIcon(_outfitId) : nullptr;
}
std::string OutfitItem::GetPathToPrefab() const {
    auto* outfit = AnimalOutfitConfig::Find(_outfitId);
    return outfit ? outfit->PrefabName : std::string();
}

bool PlayerIconItem::IsOwned() const { return InventoryManager::IsIconUnlocked(_iconId); }
bool PlayerIconItem::Redeem(bool) {
    InventoryManager::unlockIcon(_iconId);
    return true;
}
std::string PlayerIconItem::GetLocalization() const {
    auto config = PlayerIconConfig::instance();
    auto* icon = config ? config->GetIcon(_iconId) : nullptr;
    return icon ? Localizer::Key(icon->NameLocalizerKey) : "missing icon name";
}
std::shared_ptr<Picture> PlayerIconItem::GetRewardSprite() const {
    auto config = PlayerIconConfig::instance();
    return config ? config->GetIconSprite(_iconId) : nullptr;
}

// ---------------------------------------------------------------------- Others

std::string SpinsItem::GetLocalization() const {
    return Localizer::PluralKey("inbox_spin", "inbox_spins", Amount() > 1);
}

// ---------------------------------------------------------------------- How texts name the kinds

// A value by its name or its number.
template <class E> static std::optional<E> Named(std::string_view text, E none) {
    E value = CGUtil::ParseEnum(text, none, true);
    // A number may parse to a value that no member of the enum has. Such a value has an empty name
    // and is refused like none itself, so callers get only values that have a name.
    return value == none || engine::NameOf(value).empty() ? std::nullopt : std::optional(value);
}

// Compares whole texts without regard to case. Since Named also accepts numbers, a bare number can
// become a booster here.
static const RewardKind byName(RewardKind::Name, [](std::string_view type, int amount) -> Item {
    auto is = [&](std::string_view name) { return engine::EqualsIgnoringCase(type, name); };
    if (is("Leaves")) return std::make_shared<LeavesCurrencyItem>(amount);
    if (is("Coins")) return std::make_shared<CoinsItem>(amount);
    if (auto booster = Named(type, BoosterType::NONE)) return std::make_shared<BoosterItem>(*booster, amount);
    if (is("PlayOnLineItem")) return std::make_shared<PlayOnLineItem>(amount);
    if (is("PlayOnRainbowItem")) return std::make_shared<PlayOnRainbowItem>(amount);
    if (is("PlayOnBombItem")) return std::make_shared<PlayOnBombItem>(amount);
    if (is("PlayOnButterflyItem")) return std::make_shared<PlayOnButterflyItem>(amount);
    // Drops the amount, as this item always counts as 1.
    if (is("CollectionEventUpsellItem")) return std::make_shared<CollectionEventUpsellItem>();
    if (is("BasicSpins")) return std::make_shared<SpinsItem>(amount);
    return nullptr;
});

static const RewardKind byPart(RewardKind::Part, [](std::string_view type, int amount) -> Item {
    // Searches a lower-case copy, so the parts asked for must be written in lower case: "newclan"
    // finds "newClan", but "newClan" would find nothing.
    auto contains = [lower = engine::ToLower(type)](const char* part) { return lower.find(part) != lower.npos; };
    // Comes first, so any text with "animal" in it becomes an AnimalItem even if it would fit a
    // later test. The animal needn't be configured; an unknown one then reports through HasGiver
    // that nobody can give it.
    if (contains("animal") || AnimalConfig::Find(type)) return std::make_shared<AnimalItem>(std::string(type), amount);
    if (contains("newclan")) return std::make_shared<CreateClanItem>(amount);
    // "BombSpawnBooster_unlimited" is cut at the underscore to "BombSpawnBooster". Named is
    // dereferenced without a check because the condition has already matched one of three existing
    // names, none of which contains an underscore itself.
    if (UnlimitedPregameItem::IsUnlimitedPregameItem(type))
        return std::make_shared<UnlimitedPregameItem>(*Named(type.substr(0, type.find('_')), PregameItemType::None),
                                                      amount);
    if (auto item = Named(type, PregameItemType::None)) return std::make_shared<PregameItem>(*item, amount);
    return nullptr;
});

static const RewardKind outfits(RewardKind::Beginning, [](std::string_view type, int) -> Item {
    // Unlike the other kinds, this prefix must match in case.
    if (!type.starts_with("outfitUnlock")) return nullptr;
    auto parts = engine::Split(type, '-');
    // Without a dash there is no id, and the text yields the item that stands for no reward.
    if (parts.size() < 2) return std::make_shared<NullRedeemableItem>();
    auto id = engine::ToInteger(parts[1]);
    // Reads back what OutfitItem::Type writes: "outfitUnlock-12" gives outfit 12. An id that isn't
    // a number or doesn't fit into an int becomes 0 instead of being cut to some other outfit's
    // id.
    return std::make_shared<OutfitItem>(id && std::in_range<int>(*id) ? int(*id) : 0);
});
