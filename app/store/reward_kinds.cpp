#include "app/store/reward_kinds.h"
#include "app/config/animals/outfit_config.h"
#include "app/game/game_manager.h"
#include "app/store/inventory_boosters.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/player_currency.h"
#include "core/log/log.h"
#include "core/util/enum.h"
#include "engine/base/global.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/render/picture.h"
#include "engine/scene/resources.h"
#include <map>

using Item = std::shared_ptr<RedeemableItem>;
using engine::Picture;

static std::shared_ptr<Picture> Sprite(const char* name) {
    return engine::Resources->Load<Picture>(std::string("Pictures/Rewards/") + name);
}

int CoinsItem::Balance() const { return PlayerState::GetCoinCurrency(); }
bool CoinsItem::Redeem(bool isPurchased) {
    PlayerState::AddCoinCurrency(Amount(), isPurchased);
    return true;
}
std::shared_ptr<Picture> CoinsItem::GetRewardSprite() const { return Sprite("goldCoin"); }

int LeavesCurrencyItem::Balance() const { return PlayerState::GetLeavesBalance(); }
bool LeavesCurrencyItem::Redeem(bool) {
    PlayerState::AddLeaves(Amount());
    return true;
}
std::shared_ptr<Picture> LeavesCurrencyItem::GetRewardSprite() const { return Sprite("gemIcon"); }

int BoosterItem::Balance() const { return InventoryManager::GetPowerups(_booster); }
bool BoosterItem::Redeem(bool) {
    InventoryManager::AddPowerups(_booster, Amount());
    return true;
}
std::shared_ptr<Picture> BoosterItem::GetRewardSprite() const {
    switch (_booster) {
    case BoosterType::ROCKET: return Sprite("target_booster");
    case BoosterType::CROSS: return Sprite("square_powerup");
    case BoosterType::RAINBOW: return Sprite("rainbow_booster");
    case BoosterType::ROARBURST_METER: return Sprite("roarburst_booster");
    case BoosterType::SWAP_PIECE: return Sprite("swap_booster");
    case BoosterType::BOMB: return Sprite("bomb_booster");
    default: Log::Warning("BoosterItem", "Unknown booster type: " + Type()); return nullptr;
    }
}

int PregameItem::Balance() const { return InventoryManager::GetPregameBoosters(_item); }
bool PregameItem::Redeem(bool) {
    auto& next = GameManager->PregameInventory;
    if (InventoryManager::IsKept(_item))
        InventoryManager::AddPregameBooster(_item, Amount());
    else
        next.insert(next.end(), std::size_t(std::max(Amount(), 0)), _item);
    return true;
}
std::shared_ptr<Picture> PregameItem::GetRewardSprite() const {
    switch (_item) {
    case PregameItemType::RainbowSpawnBooster: return Sprite("rainbow");
    case PregameItemType::BombSpawnBooster: return Sprite("bomb_line");
    case PregameItemType::ButterflyMultiplierBooster: return Sprite("butterfly_pregame");
    default: return nullptr;
    }
}

bool UnlimitedPregameItem::Redeem(bool) {
    InventoryManager::AddUnlimitedPregameBooster(_item, Amount());
    return true;
}
std::shared_ptr<Picture> UnlimitedPregameItem::GetRewardSprite() const {
    switch (_item) {
    case PregameItemType::RainbowSpawnBooster: return Sprite("rainbow_unlimited");
    case PregameItemType::BombSpawnBooster: return Sprite("bomb_line_unlimited");
    case PregameItemType::ButterflyMultiplierBooster: return Sprite("butterfly_unlimited");
    default: return nullptr;
    }
}

bool OutfitItem::IsOwned() const { return InventoryManager::IsOutfitUnlocked(_outfitId); }
bool OutfitItem::Redeem(bool) {
    InventoryManager::UnlockOutfit(_outfitId);
    return true;
}
std::shared_ptr<Picture> OutfitItem::GetRewardSprite() const {
    auto config = AnimalOutfitConfig::instance();
    return config ? config->GetOutfitIcon(_outfitId) : nullptr;
}

std::shared_ptr<Picture> RoarburstInstantFillItem::GetRewardSprite() const { return Sprite("Icon_Meter"); }
std::shared_ptr<Picture> TaskItem::GetRewardSprite() const { return Sprite("avatar_1"); }

struct OwnedGiver {
    engine::OwnerRef owner;
    EntrustedItem::Giver giver;
};
static constinit engine::Global<std::map<std::type_index, OwnedGiver>> givers;

static const EntrustedItem::Giver* GiverOf(const EntrustedItem& item) {
    auto found = givers->find(typeid(item));
    return found != givers->end() && found->second.owner.Alive() ? &found->second.giver : nullptr;
}
void EntrustedItem::SetGiver(std::type_index kind, engine::OwnerRef owner, Giver giver) {
    givers->insert_or_assign(kind, OwnedGiver{owner, std::move(giver)});
}
bool EntrustedItem::HasGiver() const {
    auto* giver = GiverOf(*this);
    return giver && (!giver->CanGive || giver->CanGive(*this));
}
bool EntrustedItem::Redeem(bool isPurchased) {
    if (!HasGiver()) return false;
    // A copy, since the giver may end its owner or put another in its place.
    auto give = GiverOf(*this)->Give;
    bool given = true;
    engine::Guard("EntrustedItem", [&] { given = give(*this, isPurchased); });
    return given;
}

// How texts name the kinds.

// A value by its name or its number.
template <class E> static std::optional<E> Named(std::string_view text, E none) {
    E value = CGUtil::ParseEnum(text, none, true);
    return value == none || engine::NameOf(value).empty() ? std::nullopt : std::optional(value);
}

static const RewardKind byName(RewardKind::Name, [](std::string_view type, int amount) -> Item {
    auto is = [&](std::string_view name) { return engine::EqualsIgnoringCase(type, name); };
    if (is("Leaves")) return std::make_shared<LeavesCurrencyItem>(amount);
    if (is("Coins")) return std::make_shared<CoinsItem>(amount);
    if (auto booster = Named(type, BoosterType::NONE)) return std::make_shared<BoosterItem>(*booster, amount);
    if (is("moves")) return std::make_shared<MovesItem>(amount);
    if (is("CollectionEventUpsellItem")) return std::make_shared<CollectionEventUpsellItem>();
    if (is("RoarburstInstantFill")) return std::make_shared<RoarburstInstantFillItem>(1);
    return nullptr;
});

static const RewardKind byPart(RewardKind::Part, [](std::string_view type, int amount) -> Item {
    constexpr std::string_view unlimited = "_unlimited";
    bool isUnlimited = type.size() > unlimited.size() &&
                       engine::EqualsIgnoringCase(type.substr(type.size() - unlimited.size()), unlimited);
    auto item = Named(isUnlimited ? type.substr(0, type.size() - unlimited.size()) : type, PregameItemType::None);
    if (item && !isUnlimited) return std::make_shared<PregameItem>(*item, amount);
    if (item && InventoryManager::IsKept(*item)) return std::make_shared<UnlimitedPregameItem>(*item, amount);
    auto parts = engine::Split(type, '-');
    if (type.starts_with("task"))
        return parts.size() > 1 ? Item(std::make_shared<TaskItem>(std::string(parts[1])))
                                : std::make_shared<NullRedeemableItem>();
    if (type.starts_with("outfitUnlock")) {
        if (parts.size() < 2) return std::make_shared<NullRedeemableItem>();
        auto id = engine::ToInteger(parts[1]);
        return std::make_shared<OutfitItem>(id && std::in_range<int>(*id) ? int(*id) : 0);
    }
    return nullptr;
});
