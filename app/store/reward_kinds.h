#pragma once
#include "app/store/redeemable_item.h"
#include "core/constants/item_kinds.h"
#include "core/text/localizer.h"

struct AnimalData;

// What players can be given for themselves. Kinds that can't be counted have the amount 1. What takes effect in a level
// or in the story stands in progression.

class CoinsItem : public RedeemableItem {
public:
    using RedeemableItem::RedeemableItem;
    std::string Type() const override { return "Coins"; }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    bool Redeem(bool isPurchased) override;
    std::string GetLocalization() const override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
    std::string GetPathToPrefab() const override { return "Prefabs/PfCoin"; }
    std::string AmountToString() const override { return Localizer::Number(Amount()); }
};

class LeavesCurrencyItem : public RedeemableItem {
public:
    using RedeemableItem::RedeemableItem;
    std::string Type() const override { return "Leaves"; }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    bool Redeem(bool isPurchased) override;
    std::string GetLocalization() const override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
    std::string AmountToString() const override { return Localizer::Number(Amount()); }
};

// A booster to use in a level.
class BoosterItem : public RedeemableItem {
public:
    BoosterItem(BoosterType booster, int amount) : RedeemableItem(amount), _booster(booster) {}
    std::string Type() const override { return std::string(engine::NameOf(_booster)); }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    int UnlockLevel() const override;
    bool CanRedeem() const override;
    bool Redeem(bool isPurchased) override;
    std::string GetLocalization() const override;
    std::string NameInWords() const override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
    BoosterType Booster() const { return _booster; }

    // Whether the text is the name of a booster.
    static bool IsBooster(std::string_view name);

private:
    BoosterType _booster;
};

// A booster to take along into a level. Those that players don't keep come along into the next one.
class PregameItem : public RedeemableItem {
public:
    PregameItem(PregameItemType item, int amount) : RedeemableItem(amount), _item(item) {}
    std::string Type() const override { return std::string(engine::NameOf(_item)); }
    int Balance() const override;
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Storable; }
    int UnlockLevel() const override;
    bool CanRedeem() const override;
    bool Redeem(bool isPurchased) override;
    std::string GetLocalization() const override;
    std::string NameInWords() const override;
    std::string GetDescription() const override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
    PregameItemType PregameType() const { return _item; }

private:
    PregameItemType _item;
};

// A booster to take along as often as one likes for some time. The amount is in minutes.
class UnlimitedPregameItem : public RedeemableItem {
public:
    UnlimitedPregameItem(PregameItemType item, int durationInMinutes)
        : RedeemableItem(durationInMinutes), _item(item) {}
    std::string Type() const override { return std::string(engine::NameOf(_item)) + "_unlimited"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
    int UnlockLevel() const override;
    bool CanRedeem() const override;
    bool Redeem(bool isPurchased) override;
    std::string GetLocalization() const override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override { return GetSpriteForType(_item); }

    // Such as "30min" or "2h".
    std::string AmountToString() const override;

    static bool IsUnlimitedPregameItem(std::string_view strId);
    static std::shared_ptr<engine::Picture> GetSpriteForType(PregameItemType type);

private:
    PregameItemType _item;
};

// A booster that comes with more moves, when the player goes on after running out of them.
class PlayOnItem : public RedeemableItem {
public:
    std::string Type() const override { return _type; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
    bool Redeem(bool isPurchased) override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;

protected:
    PlayOnItem(const char* type, PregameItemType item, int amount) : RedeemableItem(amount), _type(type), _item(item) {}

private:
    const char* _type;
    PregameItemType _item;
};
struct PlayOnLineItem : PlayOnItem {
    explicit PlayOnLineItem(int amount) : PlayOnItem("PlayOnLineItem", PregameItemType::PregameLine, amount) {}
};
struct PlayOnRainbowItem : PlayOnItem {
    explicit PlayOnRainbowItem(int amount) : PlayOnItem("PlayOnRainbowItem", PregameItemType::PregameRainbow, amount) {}
};
struct PlayOnBombItem : PlayOnItem {
    explicit PlayOnBombItem(int amount) : PlayOnItem("PlayOnBombItem", PregameItemType::PregameBomb, amount) {}
};
struct PlayOnButterflyItem : PlayOnItem {
    explicit PlayOnButterflyItem(int amount)
        : PlayOnItem("PlayOnButterflyItem", PregameItemType::PregameButterfly, amount) {}
};

// What players have for good, or not at all.
class DurableItem : public RedeemableItem {
public:
    int Balance() const override { return IsOwned(); }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Durable; }

protected:
    using RedeemableItem::RedeemableItem;
};

// An animal by its name, which may follow the word "animal".
class AnimalItem : public DurableItem {
public:
    AnimalItem(std::string animalId, int amount) : DurableItem(amount), _animalId(std::move(animalId)) {}
    std::string Type() const override { return _animalId; }
    bool HasGiver() const override { return Animal(); }
    bool IsOwned() const override;
    bool Redeem(bool isPurchased) override;
    std::string GetLocalization() const override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;

private:
    // Its record in the configuration. Null for an animal that isn't there.
    const AnimalData* Animal() const;
    std::string _animalId;
};

class OutfitItem : public DurableItem {
public:
    explicit OutfitItem(int outfitId) : DurableItem(1), _outfitId(outfitId) {}
    std::string Type() const override { return "outfitUnlock-" + std::to_string(_outfitId); }
    bool IsOwned() const override;
    bool CanRedeem() const override { return !IsOwned(); }
    bool Redeem(bool isPurchased) override;
    std::string GetLocalization() const override;
    std::string GetDescription() const override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
    std::string GetPathToPrefab() const override;
    std::string AmountToString() const override { return {}; }

private:
    int _outfitId;
};

// A picture that players choose for themselves. Create doesn't make it.
class PlayerIconItem : public DurableItem {
public:
    explicit PlayerIconItem(int iconId) : DurableItem(1), _iconId(iconId) {}
    std::string Type() const override { return "iconUnlock-" + std::to_string(_iconId); }
    bool IsOwned() const override;
    bool CanRedeem() const override { return !IsOwned(); }
    bool Redeem(bool isPurchased) override;
    std::string GetLocalization() const override;
    std::shared_ptr<engine::Picture> GetRewardSprite() const override;
    std::string AmountToString() const override { return {}; }

private:
    int _iconId;
};

// What is only sold or counted here. Those who sell it give it.
class TokenItem : public RedeemableItem {
public:
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
    bool Redeem(bool) override { return true; }

protected:
    using RedeemableItem::RedeemableItem;
};
struct SpinsItem : TokenItem {
    using TokenItem::TokenItem;
    std::string Type() const override { return "BasicSpins"; }
    std::string GetLocalization() const override;
};
struct CreateClanItem : TokenItem {
    using TokenItem::TokenItem;
    std::string Type() const override { return "newClan"; }
};

// Another try at the levels of an event. Create doesn't make it.
struct ResetOutOfLevelsItem : TokenItem {
    using TokenItem::TokenItem;
    std::string Type() const override { return "ResetOutOfLevelsEvent"; }
};

// What the running collection event adds to an offer. As long as none runs, nobody can buy it.
class CollectionEventUpsellItem : public RedeemableItem {
public:
    CollectionEventUpsellItem() : RedeemableItem(1) {}
    std::string Type() const override { return "CollectionEventUpsellItem"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Transient; }
    bool HasGiver() const override;
    bool Redeem(bool isPurchased) override;
};

// Stands for no reward.
class NullRedeemableItem : public RedeemableItem {
public:
    NullRedeemableItem() : RedeemableItem(0) {}
    std::string Type() const override { return "None"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Transient; }
    bool HasGiver() const override { return false; }
    bool Redeem(bool) override { return true; }
};
