/*
 * Follows one player through earning, buying, gifts, mail, a restart and a reset in a single long
 * test. The steps share their balances, so a changed amount early on shifts the numbers expected
 * later. Owned sums up the inventory as text, and that text is compared after purchases, across
 * the restart and after the reset. The audit lines show how a payment was split, and taking them
 * empties the list for the next step.
 */
#include "app/player/device/device_mail.h"
#include "app/player/device/device_requests.h"
#include "app/player/mail.h"
#include "app/player/social_friend.h"
#include "app/store/coin_currency.h"
#include "app/store/inventory_boosters.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "core/util/time.h"
#include "tests/support/records.h"

namespace {

using Lines = std::vector<std::string>;
using enum PregameItemType;

// One player, from the first coins to the reset.
class PlayerSession : public EconomyTest {
protected:
    static void SetClock(std::int64_t seconds) { engine::Time->SetWallTime(seconds * 1000); }
    // All that is to outlive a restart.
    static std::string Owned() {
        // Bought coins stand before the plus and earned ones after it.
        std::string all = gs::data::Format("coins {0}+{1} leaves {2}", CoinCurrency::Get(true),
                                           CoinCurrency::Get(false), PlayerState::GetLeavesBalance());
        for (auto type : {BoosterType::ROCKET, BoosterType::RAINBOW, BoosterType::BOMB})
            all += " " + std::to_string(InventoryManager::GetPowerups(type));
        all += gs::data::Format(" bomb {0} rainbow for {1} s", InventoryManager::GetPregameBoosters(BombSpawnBooster),
                                InventoryManager::GetTimeLeftForUnlimitedPregameBooster(RainbowSpawnBooster));
        // These words appear just when the thing is owned or worn, so a missing word in an
        // expected text is a check too.
        all += InventoryManager::IsOutfitUnlocked(32) ? " outfit" : "";
        all += InventoryManager::GetCurrentOutfitData(1) ? " worn" : "";
        all += InventoryManager::IsIconUnlocked(2) ? " icon" : "";
        return all + gs::data::Format(" notices {0}+{1} icon {2}", InventoryManager::GetNewOutfitUnlocks(),
                                      InventoryManager::GetNewIconUnlocks(), InventoryManager::GetPlayerIconIndex());
    }
};

TEST_F(PlayerSession, EarnsBuysSpendsAndKeepsItAll) {
    constexpr std::int64_t start = 1'800'000'000;
    SetClock(start);

    // Coins that were bought are spent first.
    PlayerState::AddCoinCurrency(30, true);
    PlayerState::AddCoinCurrency(50, false);
    // One more than the 80 there are. Nothing is taken, not even in part.
    PlayerState::ConsumeByType(ResourceType::Coins, 81);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 80);
    int changes = 0;
    engine::Owner label;
    GlobalEvent->CoinsChanged.Register(&label, [&] { changes++; });
    PlayerState::ConsumeByType(ResourceType::Coins, 40);
    // The listener was registered after the coins came in and after the refused payment, so all
    // three calls belong to this payment of 40.
    EXPECT_EQ(changes, 3);
    // Lifetime totals are kept beside the balance: 30 bought, 50 earned, 40 spent. The refused 81
    // is in none of them.
    for (auto [key, coins] : {std::pair("p", 30), {"b", 50}, {"u", 40}})
        EXPECT_EQ(PlayerState::GetInt(std::string("lifetime.coins.") + key), coins);
    EXPECT_EQ(Owned(), "coins 0+40 leaves 0 0 0 0 bomb 0 rainbow for 0 s notices 0+0 icon 0");
    // The bought coins go from 30 to 0 with 40 asked for; the remaining 10 take the earned ones
    // from 50 to 40.
    EXPECT_EQ(audit.Take(), Lines{"consume([Coins, 30, 40, 0], [Coins, 50, 10, 40])"});

    // A bundle is bought as a whole or not at all.
    PlayerState::AddCoinCurrency(10, false);
    std::vector<SerializedRedeemableItem> bundle = {{"ROCKET", 1}, {"RAINBOW", 1}, {"BOMB", 1}};
    EXPECT_TRUE(PlayerState::Exchange("Bundle", ResourceType::Coins, 10, RedeemableItem::Create(bundle)));
    // The price of 10 is divided among the items as 8, 1 and 1, so the balance runs 50, 42, 41,
    // 40.
    EXPECT_EQ(audit.Take(), (Lines{
                                "consume([Coins, 0, 10, 0], [Coins, 50, 10, 40])",
                                "spendCoins(Coins, ROCKET, 0, 50, 1, 8, 1, 42)",
                                "spendCoins(Coins, RAINBOW, 0, 42, 1, 1, 1, 41)",
                                "spendCoins(Coins, BOMB, 0, 41, 1, 1, 1, 40)",
                            }));
    // An item of an unknown kind makes the whole exchange fail, although the 40 coins would cover
    // the price: no coins go and no booster is added.
    bundle.push_back({"Unicorn", 1});
    EXPECT_FALSE(PlayerState::Exchange("Bundle", ResourceType::Coins, 10, RedeemableItem::Create(bundle)));
    EXPECT_EQ(Owned(), "coins 0+40 leaves 0 1 1 1 bomb 0 rainbow for 0 s notices 0+0 icon 0");

    // Half an hour, and then another.
    auto usable = [](std::int64_t seconds) {
        // Moves the clock and leaves it there, so the order of the calls below matters.
        SetClock(start + seconds);
        return InventoryManager::GetUnlimitedPregameBooster(RainbowSpawnBooster);
    };
    auto halfAnHour = RedeemableItem::Create("RainbowSpawnBooster_unlimited", 30);
    PlayerState::AddGameBonus(halfAnHour, "Gift", false);
    // Not usable in the very second it was received, but from the next one on.
    EXPECT_FALSE(usable(0));
    EXPECT_TRUE(usable(1));
    EXPECT_TRUE(usable(600));
    // Given at 600 s, the second half hour is added to the end of the first: it lasts until 1800 +
    // 1800 = 3600, not until 600 + 1800 = 2400.
    PlayerState::AddGameBonus(halfAnHour, "Gift", false);
    EXPECT_TRUE(usable(3599));
    EXPECT_FALSE(usable(3600));
    SetClock(start);
    PlayerState::AddGameBonus(halfAnHour, "Gift", false);
    // Somebody has set the clock back.
    EXPECT_FALSE(usable(-1));
    // Once the clock was seen before the start, the rest of the time is lost, even when the clock
    // goes on again.
    EXPECT_FALSE(usable(1));

    // Rewards that nobody collected wait in one mail.
    std::string id;
    // The first round puts 10 + 5 into a new mail. The second adds 7 to the same mail, which keeps
    // its id and now holds 22.
    for (auto [amounts, sum] : {std::pair(std::vector<int>{10, 5}, 15), {{7}, 22}}) {
        std::vector<std::shared_ptr<RedeemableItem>> rewards;
        for (int amount : amounts) rewards.push_back(RedeemableItem::Create("Coins", amount));
        DeviceState::AddRewardsToMail(MailCategory::DailyQuestUnclaimed, rewards);
        ASSERT_EQ(DeviceState::GetMailCount(), 1);
        Mail mail = Mail::FromObject(DeviceState::GetAllMail()[0]);
        EXPECT_EQ(mail.Gift->Amount(), sum);
        if (id.empty()) id = mail.MailId;
        EXPECT_EQ(mail.MailId, id);
    }
    const SocialFriend stranger{"", "Mr. X [1]", "http://pictures.example/x.png", false};
    DeviceState::SetSocialRecord(&stranger, RequestLogType::Invite, CGUtil::GetDateTimeFromSeconds(start));

    // Gifts, and things to wear.
    PlayerState::AddCoinCurrency(60, false);
    audit.Take();
    PlayerState::AddAdminMailGift(RedeemableItem::Create("Coins", 5000), "admin", false);
    // There were 40 + 60 = 100 coins before. Of the 5000 in the gift 1440 are paid out.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 1540);
    // Back to 100, so that the next gift would pass the largest int. The balance stops at that
    // number instead of wrapping round.
    PlayerState::ConsumeByType(ResourceType::Coins, 1440);
    PlayerState::AddFriendMailGift(RedeemableItem::Create("Coins", std::numeric_limits<int>::max()), "friend");
    EXPECT_EQ(audit.Take().back(), "claimGift(Coins, friend, 100, 2147483647)");
    PlayerState::AddLeaves(3);
    PlayerState::AddGameBonus(RedeemableItem::Create("BombSpawnBooster", 2), "Gift", false);
    PlayerState::AddGameBonus(RedeemableItem::Create("outfitUnlock-32", 1), "Gift", false);
    PlayerState::AddGameBonus(halfAnHour, "Gift", false);
    InventoryManager::EquipOutfit(1, 32, true);
    InventoryManager::unlockIcon(2);
    InventoryManager::SetPlayerIcon(2);

    std::string before = Owned();
    EXPECT_EQ(before,
              "coins 0+2147483647 leaves 3 1 1 1 bomb 2 rainbow for 1800 s outfit worn icon notices 1+1 icon 2");
    Restart();
    EXPECT_EQ(Owned(), before);
    // The 22 coins were not collected, and their mail is still there under the same id.
    EXPECT_TRUE(DeviceState::GetMailById(id));
    EXPECT_TRUE(DeviceState::ContainsSocialRecord(&stranger, RequestLogType::Invite));
    // The moment given is a limit: the record made one second before it is dropped.
    DeviceState::CleanSocialRecords(CGUtil::GetDateTimeFromSeconds(start + 1));
    EXPECT_FALSE(DeviceState::ContainsSocialRecord(&stranger, RequestLogType::Invite));

    PlayerState::ResetBase();
    // An unlocked icon outlives the reset, but the chosen icon goes back to 0 and the notices are
    // cleared.
    EXPECT_EQ(Owned(), "coins 0+0 leaves 0 0 0 0 bomb 0 rainbow for 0 s icon notices 0+0 icon 0");
}
}
