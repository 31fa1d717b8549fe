/*
 * Checks what the inventory holds: boosters that are counted and used up, outfits that animals
 * wear, and player icons. The tests fill the config lists with a few entries, call
 * InventoryManager, and compare the ids it returns with the events, log lines and analytics lines
 * it causes. Config lists, player state and GlobalEvent are shared, so the order of calls within a
 * test matters: later expectations build on what was unlocked or equipped before.
 */
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/config/animals/player_icon_config.h"
#include "app/store/inventory_boosters.h"
#include "app/store/inventory_cosmetics.h"
#include "core/events/global_event.h"
#include "engine/render/picture.h"
#include "tests/support/records.h"

namespace {

using Lines = std::vector<std::string>;

// Being an engine::Owner lets a test pass itself to Register as the owner of its listeners.
class InventoryTest : public EconomyTest, public engine::Owner {
protected:
    // Keeps the order of the list, so the comparisons check sorting as well as content. It takes
    // lists of pointers to anything with an ID.
    static std::vector<int> Ids(const auto& list) {
        std::vector<int> ids;
        for (auto* each : list) ids.push_back(each->ID);
        return ids;
    }
};

TEST_F(InventoryTest, BoostersAreCountedAndUsed) {
    using enum PregameItemType;
    int changes = 0;
    GlobalEvent->BoosterChanged.Register(this, [&](BoosterType type) { changes += type == BoosterType::ROCKET; });
    GlobalEvent->PregameBoostersChanged.Register(this,
                                                 [&](PregameItemType type) { changes += type == BombSpawnBooster; });
    LogLines log;
    // The amount 0 is refused with a log line for each kind of booster and raises no event; the
    // amount 2 is added in one go and raises one event for each kind.
    for (int amount : {0, 2}) {
        InventoryManager::AddPowerups(BoosterType::ROCKET, amount);
        InventoryManager::AddPregameBooster(BombSpawnBooster, amount);
    }
    EXPECT_EQ(log.Take(), Lines(2, "Trying to add a non-positive number of boosters, ignored."));
    // Two are there of each kind, so the third round fails twice, which gives the two log lines
    // below.
    for (int i = 0; i < 3; i++) {
        InventoryManager::ConsumePowerup(BoosterType::ROCKET);
        InventoryManager::ConsumePregameBooster(BombSpawnBooster);
    }
    EXPECT_EQ(log.Take(), Lines(2, "Cannot consume more powerups than you have."));
    // One event for each of the two additions and one for each of the four successful uses make 6.
    // Refused calls raise none.
    EXPECT_EQ(changes, 6);
    EXPECT_EQ(analytics->Take(),
              (Lines{"Powerup ROCKET", "Pregame BombSpawnBooster", "Powerup ROCKET", "Pregame BombSpawnBooster"}));
    EXPECT_EQ(
        InventoryManager::GetPowerups(BoosterType::ROCKET) + InventoryManager::GetPregameBoosters(BombSpawnBooster), 0);
    EXPECT_EQ(PlayerState::GetInt("lifetime.boosters.bombspawnbooster.u"), 2);
    PlayerState::SetValue("lifetime.boosters.rocket.u", 2);
    PlayerState::SetValue("lifetime.boosters.none.u", 3);
    // Stored are 2 for bombspawnbooster, 2 for rocket and 3 for none. A total of 5 is the 3 plus a
    // single 2, so the sum takes in the entry under none but not both of the others.
    EXPECT_EQ(InventoryManager::GetLifetimeBoostersUsed(), 5);
}

TEST_F(InventoryTest, WhatIsTakenAlongIsRememberedForOneLevel) {
    using enum PregameItemType;
    InventoryManager::AddPregameBooster(BombSpawnBooster, 1);
    InventoryManager::AddPregameBooster(PregameLine, 1);
    InventoryManager::ConsumePregameBooster(BombSpawnBooster);
    InventoryManager::ConsumePregameBooster(PregameLine);
    // No RainbowSpawnBooster was added before: unlimited use needs no stock and sets a flag of its
    // own.
    InventoryManager::UseUnlimitedPregameBooster(RainbowSpawnBooster);
    InventoryManager::SetPregameBoosterReminder(ButterflyMultiplierBooster);
    // Writes three marks for each type, in the order used, used without limit, reminder. An x in
    // the wrong place shows which flag was mixed up.
    auto flags = [] {
        std::string set;
        for (auto type : {None, PregameLine, RainbowSpawnBooster, BombSpawnBooster, ButterflyMultiplierBooster}) {
            for (bool flag : {InventoryManager::GetPregameUsage(type), InventoryManager::GetUnlimitedPregameUsage(type),
                              InventoryManager::GetPregameBoosterReminder(type)})
                set += flag ? "x" : "-";
            set += " ";
        }
        return set;
    };
    // PregameLine was consumed like BombSpawnBooster, yet it leaves no mark.
    EXPECT_EQ(flags(), "--- --- -x- x-- --x ");
    InventoryManager::ResetPregameUsage();
    EXPECT_EQ(flags(), "--- --- --- --- --- ");
}

TEST_F(InventoryTest, AnimalsWearWhatIsUnlocked) {
    const auto outfit = [](int id, bool hidden, bool forTasks) {
        OutfitData data;
        data.ID = id;
        data.IsHidden = hidden;
        data.IsTaskDressUpOutfit = forTasks;
        return data;
    };
    // The five differ in one point each: 1 is for tasks, 2 is hidden as well, 3 gets unlocked, 4
    // stays locked, and 5 becomes a surprise below.
    AnimalOutfitConfig::instance()->OutfitList = {outfit(1, false, true), outfit(2, true, true),
                                                  outfit(3, false, false), outfit(4, false, false),
                                                  outfit(5, false, false)};
    AnimalOutfitConfig::instance()->OutfitList.back().IsSurprise = true;
    AnimalData animal;
    animal.Name = "Lion";
    animal.ID = 7;
    // The order differs from that of OutfitList, and 99 is in no list, so the results show whose
    // order counts and that unknown ids are dropped.
    animal.Outfits = {3, 2, 99, 1, 5};
    AnimalConfig::instance()->AnimalList = {animal};
    Lines heard;
    GlobalEvent->UpdateOutfitEvent.Register(
        this, [&](int id, int worn) { heard.push_back(std::to_string(id) + " wears " + std::to_string(worn)); });

    InventoryManager::UnlockOutfit(3);
    EXPECT_EQ(Ids(InventoryManager::GetOutfits(false)), (std::vector<int>{1, 2, 3, 4, 5}));
    EXPECT_EQ(Ids(InventoryManager::GetOutfits(true)), std::vector<int>{3});
    // Hidden outfit 2 and surprise 5 are locked too, but they are not listed, so the player
    // doesn't learn of them here.
    EXPECT_EQ(Ids(InventoryManager::GetLockedOutfits()), (std::vector<int>{1, 4}));
    // The order comes from the animal: {3, 2, 99, 1, 5} loses hidden 2, unknown 99 and the locked
    // surprise 5. Locked outfit 1 stays, since false asks for more than the unlocked ones.
    EXPECT_EQ(Ids(InventoryManager::GetOutfitsForAnimal(7, false)), (std::vector<int>{3, 1}));
    EXPECT_EQ(Ids(InventoryManager::GetOutfitsForAnimal(7, true)), std::vector<int>{3});
    EXPECT_EQ(Ids(InventoryManager::GetOutfitsForDressUpTask(7)), std::vector<int>{1});
    EXPECT_EQ(Ids(InventoryManager::GetOutfitsForAnimal(8, false)), std::vector<int>());
    InventoryManager::UnlockOutfit(5);
    EXPECT_EQ(Ids(InventoryManager::GetOutfitsForAnimal(7, false)), (std::vector<int>{3, 1, 5}));

    EXPECT_FALSE(InventoryManager::GetCurrentOutfitData(7));
    // Outfit 1 is still locked. EquipOutfit puts it on all the same, and ValidateOutfits is what
    // takes it off later.
    InventoryManager::EquipOutfit(7, 1, true);
    // The outfit is on already.
    InventoryManager::EquipOutfit(7, 1, false);
    ASSERT_TRUE(InventoryManager::GetCurrentOutfitData(7));
    EXPECT_EQ(InventoryManager::GetCurrentOutfitData(7)->ID, 1);
    InventoryManager::ValidateOutfits();
    EXPECT_FALSE(InventoryManager::GetCurrentOutfitData(7));
    InventoryManager::EquipOutfit(7, 3, true);
    InventoryManager::ValidateOutfits();
    InventoryManager::TakeOffOutfit(7, 3);
    // Four events: outfit 1 put on, taken off by ValidateOutfits, outfit 3 put on and taken off.
    // Equipping 1 twice and validating the unlocked 3 add nothing; -1 stands for no outfit.
    EXPECT_EQ(heard, (Lines{"7 wears 1", "7 wears -1", "7 wears 3", "7 wears -1"}));

    InventoryManager::EquipOutfit(7, 1, false);
    InventoryManager::UnlockCurrentlyEquippedOutfit("Lion");
    EXPECT_TRUE(InventoryManager::IsOutfitUnlocked(1));
    // The keys have an id that is no number, a part too many, no id, and an id that no outfit has.
    // Each must give null instead of some outfit.
    for (auto key : {"outfitMod.x", "outfitMod.1.2", "outfitMod", "outfitMod.99"})
        EXPECT_FALSE(InventoryManager::GetOutfitFromModKey(key)) << key;
}

TEST_F(InventoryTest, NewThingsArePointedOutUntilTheyAreSeen) {
    OutfitData outfit;
    outfit.ID = 3;
    AnimalOutfitConfig::instance()->OutfitList = {outfit};
    AnimalData animal;
    animal.Name = "Lion";
    animal.Outfits = {3};
    AnimalConfig::instance()->AnimalList = {animal};

    InventoryManager::SetOutfitAsNew(3, true);
    // The outfit is still locked.
    EXPECT_FALSE(InventoryManager::IsOutfitNew(3));
    // Takes the mark back, so that what is found new further down comes from unlocking.
    InventoryManager::SetOutfitAsNew(3, false);
    LogLines log;
    for (int i = 0; i < 2; i++) InventoryManager::UnlockOutfit(3);
    for (int i = 0; i < 2; i++) InventoryManager::unlockIcon(5);
    EXPECT_EQ(log.Take(), (Lines{"Item is already unlocked: Outfit", "Item is already unlocked: PlayerIcon"}));
    // The second unlocking of the outfit is not reported again, and icons leave no analytics line
    // here.
    EXPECT_EQ(analytics->Take(), Lines{"Outfit 3"});
    EXPECT_EQ(InventoryManager::GetNewOutfitUnlocks(), 1);
    EXPECT_EQ(InventoryManager::GetNewIconUnlocks(), 1);
    EXPECT_TRUE(InventoryManager::IsNewOutfitForAnimal("Lion"));
    InventoryManager::SetNewOutfitUnlock(false);
    InventoryManager::SetNewIconUnlock(false);
    // The outfit has its own mark besides the two that were just cleared, and IsNewOutfitForAnimal
    // is checked after all three are gone.
    InventoryManager::SetOutfitAsNew(3, false);
    EXPECT_FALSE(InventoryManager::HasNewOutfitUnlock() || InventoryManager::HasNewIconUnlock() ||
                 InventoryManager::IsNewOutfitForAnimal("Lion"));
}

TEST_F(InventoryTest, IconsAreChosenAmongThoseWithAPicture) {
    const auto icon = [](int id, bool drawn, bool hidden) {
        PlayerIconData data;
        data.ID = id;
        data.IsHidden = hidden;
        // The picture is empty; what counts is whether the pointer is set.
        if (drawn) data.Icon = std::make_shared<engine::Picture>();
        return data;
    };
    PlayerIconConfig::instance()->IconList = {icon(0, true, false), icon(1, false, false), icon(2, true, true),
                                              icon(3, true, false)};
    InventoryManager::unlockIcon(3);
    EXPECT_EQ(Ids(InventoryManager::GetIcons(false)), (std::vector<int>{0, 2, 3}));
    EXPECT_EQ(Ids(InventoryManager::GetIcons(true)), std::vector<int>{3});
    // Icon 1 is listed here although GetIcons leaves it out for want of a picture. Icon 2 is
    // missing because it is hidden.
    EXPECT_EQ(Ids(InventoryManager::GetLockedIcons()), (std::vector<int>{0, 1}));
    // Nothing has been chosen yet, so icon 0 is current even though it is locked.
    EXPECT_EQ(InventoryManager::GetCurrentPlayerIcon()->ID, 0);
    InventoryManager::SetPlayerIcon(3);
    EXPECT_EQ(InventoryManager::GetCurrentPlayerIcon()->ID, 3);
    InventoryManager::SetPlayerIcon(9);
    // Id 9 is in no list. The choice is not replaced by a default, so callers have to expect null.
    EXPECT_FALSE(InventoryManager::GetCurrentPlayerIcon());
}
}
