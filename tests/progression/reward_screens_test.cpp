/*
 * Shows the menus that hand out rewards and the daily calendar, and checks the pages, the balances
 * and the dust a player sees. Rewards builds a list of a chosen length, Open pushes the menu with
 * it, and Watch taps until the menu has closed and tells which pages came. The tests that use them
 * enter the world first with ReachWorld. Some queue an action behind another menu, to check which
 * balances are visible once one has followed the other.
 */
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "app/rewards/login_calendar.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "engine/input/input.h"
#include "engine/render/particles.h"
#include "engine/render/text/label.h"
#include "tests/support/screens_test.h"
#include "ui/menu_base.h"
#include "ui/resources_hud.h"
#include "ui/reward_cluster.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"

namespace {

// What players get, as they see it.
class RewardScreensTest : public ScreensTest {
protected:
    // Takes the first rewards of a fixed list of nine: Rewards(1) is just the coins, and
    // Rewards(0) is empty. A count above nine would add blank entries, as resize fills up.
    static RewardsToShow Rewards(int count) {
        std::vector<SerializedRedeemableItem> all = {
            {"Coins", 150},    {"ROCKET", 2},          {"Leaves", 3},      {"BOMB", 1}, {"RAINBOW", 1},
            {"SWAP_PIECE", 2}, {"outfitUnlock-32", 1}, {"animalZebra", 1}, {"CROSS", 2}};
        all.resize(std::size_t(count));
        return {RedeemableItem::Create(all), "Chapter complete!", "The old bridge is whole again."};
    }
    // The arguments go on to ActionRewardsMenu, so the same helper opens a gift box, a named chest
    // or the plain form. It returns null if no menu is there after two frames, which is how a test
    // sees that none was opened.
    template <class... Form> static Ref<RewardsMenu> Open(Form... form) {
        GameManager->PushState(std::make_shared<ActionRewardsMenu>(form...));
        engine::RunFrames(2);
        auto menu = MenuManager->GetMenu(GameConst::Menu_RewardsMenu);
        return menu ? menu->Find<RewardsMenu>() : nullptr;
    }
    static bool IsShown() { return IsOpen(GameConst::Menu_RewardsMenu); }

    // The pages that came, such as "6 3", when a finger taps on the middle once a second, and skips now and then.
    static std::string Watch(const Ref<RewardsMenu>& menu, int skipAfterFrames) {
        std::string pages;
        Ref<SceneObject> last;
        // The menu may close during a round, so IsShown is asked before it is touched again. The
        // 3000 frames keep a menu that doesn't close from holding up the test; at 60 a second they
        // last 50 seconds.
        for (int frame = 0; IsShown() && frame < 3000; frame++) {
            auto layout = menu->RewardCluster->ActiveLayout();
            // A layout that is still growing isn't counted; it has to be above nine tenths of its
            // size. Comparing it with the last one writes a page down once, however many frames it
            // stays.
            bool isSeen = layout && layout->Active() && layout->LocalScale().x > 0.9f;
            if (isSeen && layout != last) {
                pages += std::to_string(menu->RewardCluster->ActiveRewards().size()) + " ";
                last = layout;
            }
            // Frames count from 0, so -1 means that nothing is skipped.
            if (frame == skipAfterFrames) menu->skipAnimation();
            if (frame % 60 == 59) engine::Input->Play("click 80 45");
            engine::RunFrames(1);
        }
        return pages;
    }
};

TEST_F(RewardScreensTest, NoBalancesLieOverTheirTitle) {
    Ship("Menus/Before.template",
         R"({"Animator": {"Controller": "Interface/Popup"}, "MenuBase": {"RestoreOnClose": true}})");
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    GameManager->PushState(std::make_shared<ActionMenu>("Before", GameStateGroup::NONE));
    // The rewards wait behind the open menu and start when it closes. That menu restores the
    // balances on closing, just as the rewards come up, and they must be hidden all the same.
    GameManager->ActionFSM->PushLast(std::make_shared<ActionRewardsMenu>(Rewards(1)));
    engine::RunSeconds(0.5f);
    MenuManager->GetMenu("Before")->Find<MenuBase>()->Close();
    ASSERT_TRUE(engine::RunUntil(IsShown, 5));
    engine::RunSeconds(1);
    EXPECT_TRUE(ResourcesHUD::GetActiveTypes().empty());
    // Here Watch serves to tap the menu away; its pages don't matter. Both balances have to be
    // back afterwards.
    Watch(MenuManager->GetMenu(GameConst::Menu_RewardsMenu)->Find<RewardsMenu>(), 0);
    EXPECT_EQ(ResourcesHUD::GetActiveTypes().size(), 2u);
}

TEST_F(RewardScreensTest, WhoHasTheWorldBackSeesAllBalances) {
    Ship("Menus/Last.template",
         R"({"Animator": {"Controller": "Interface/Popup"}, "MenuBase": {"RestoreOnClose": true}})");
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    // The menu finds no balances when it opens, so restoring on close brings none back. The queued
    // action has to show them, in the second round even though a message comes up while the menu
    // fades.
    for (bool hasMessage : {false, true}) {
        // The menu before it showed none.
        ResourcesHUD::ShowAll(false);
        GameManager->PushState(std::make_shared<ActionMenu>("Last", GameStateGroup::NONE));
        GameManager->ActionFSM->PushLast(std::make_shared<ActionShowResourcesHUD>(true));
        engine::RunSeconds(0.5f);
        MenuManager->GetMenu("Last")->Find<MenuBase>()->Close();
        // While it fades.
        if (hasMessage) MenuManager->ShowWarning("A message");
        engine::RunSeconds(1);
        EXPECT_EQ(ResourcesHUD::GetActiveTypes().size(), 2u) << hasMessage;
    }
    Press(GameConst::Menu_WarningPopup, "Accept");
    // Rewards, too, may come while a menu before them hides the balances.
    ResourcesHUD::ShowAll(false);
    engine::RunSeconds(1);
    // The balances are hidden when this menu opens, yet both must be visible once it has closed.
    Watch(Open(Rewards(1)), 0);
    EXPECT_EQ(ResourcesHUD::GetActiveTypes().size(), 2u);
}

TEST_F(RewardScreensTest, NineRewardsComeAsSixAndThree) {
    ReachWorld();
    // The moments are frames, from no skip at all (-1) to one after 400 frames, so the skip falls
    // into different parts of the animation. None of them may lose or repeat a page.
    for (int skipAfter : {-1, 20, 100, 150, 250, 400}) {
        auto menu = Open(GiftBoxType::GOLD, Rewards(9));
        ASSERT_TRUE(menu);
        EXPECT_EQ(Watch(menu, skipAfter), "6 3 ") << "skipped after " << skipAfter;
        EXPECT_FALSE(IsShown());
        engine::RunSeconds(0.5f);
    }
}

TEST_F(RewardScreensTest, WithoutItsChestTheRewardsAreShownAllTheSame) {
    ReachWorld();
    // No prefab has this name, so the menu has to do without the chest and still show both
    // rewards.
    auto menu = Open("PfNoSuchChest.prefab", Rewards(2));
    ASSERT_TRUE(menu);
    EXPECT_EQ(Watch(menu, -1), "2 ");
    EXPECT_FALSE(IsShown());
    EXPECT_FALSE(Open(Rewards(0))) << "without rewards there is no menu";
}

TEST_F(RewardScreensTest, OnlyWhatFallsRaisesDust) {
    ReachWorld();
    for (bool isFound : {false, true}) {
        auto rewards = Rewards(1);
        rewards.AreFound = isFound;
        auto menu = Open(rewards);
        auto dust = menu->Object().Child("Screen/Container/Dust")->FindBelow<engine::Emitter>();
        // RunUntil returns true if the dust starts within a second. For found rewards the whole
        // second has to pass without it.
        EXPECT_EQ(engine::RunUntil([&] { return dust->Playing(); }, 1), !isFound);
        // Taps the menu away, so that the next round can open its own.
        Watch(menu, 0);
        engine::RunSeconds(0.5f);
    }
}

TEST_F(RewardScreensTest, EachContainerClosedOpenAndWithItsRewards) {
    ReachWorld();
    // Takes three pictures: closed after 2.4 seconds, open 0.45 seconds after the tap, and with
    // the rewards 3 seconds later. One more tap must then close the menu, so the lists stay at six
    // or fewer; nine would come on two pages.
    auto shoot = [](const std::string& name, const Ref<RewardsMenu>& menu) {
        ASSERT_TRUE(menu);
        engine::RunSeconds(2.4f);
        Take(name + "_closed", "Tap to open it");
        menu->Tap();
        engine::RunSeconds(0.45f);
        Take(name + "_open");
        engine::RunSeconds(3);
        Take(name + "_rewards", "Tap to continue");
        menu->Tap();
        ASSERT_TRUE(engine::RunUntil([] { return !IsShown(); }, 10));
        engine::RunSeconds(0.5f);
    };
    shoot("chest", Open("PfChestHigh.prefab", Rewards(5)));
    shoot("gift", Open(GiftBoxType::GOLD, Rewards(3)));
    shoot("crate", Open(Rewards(6)));
}

TEST_F(RewardScreensTest, TheCalendarGivesItsPresentOnce) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(6);
    auto& config = *GameConfig::instance().CalendarConfig;
    config.Enabled = true;
    config.RewardPool.clear();
    // Every entry pays 25 coins, so the balance can be checked whichever one is drawn.
    for (int ratio = 1; ratio <= 6; ratio++) config.RewardPool.push_back({{"Coins", 25}, ratio, 30 * 86'400});
    // Presents don't wait for the midnight of this place.
    engine::Time->SetZone("Asia/Kolkata");
    // Six days draw from the pool, one entry a day: after day 1 there are 5 left, after day 6
    // none. Day 7 has a present that isn't one of these, so its coins and the pool aren't checked.
    for (int day = 1; day <= 7; day++) {
        // Read before the menu opens. Two presses on the present must still add 25 and not 50.
        int coins = PlayerState::GetCoinCurrency();
        GameManager->PushState(std::make_shared<ActionCalendarRewardsMenu>(false));
        engine::RunSeconds(1);
        ASSERT_TRUE(IsOpen(GameConst::Menu_CalendarMenu)) << day;
        if (day == 3 || day == 7) Take("calendar_" + std::to_string(day));
        // A finger on today's present, twice.
        for (int i = 0; i < 2; i++) Press(GameConst::Menu_CalendarMenu, "Today");
        engine::RunSeconds(2);
        if (day == 3 || day == 7) Take("calendar_" + std::to_string(day) + "_collected");
        auto timer = MenuManager->GetMenu(GameConst::Menu_CalendarMenu)->Child("Screen/Panel/Timer/Time");
        EXPECT_EQ(timer->Find<engine::Label>()->Text(), CalendarDayReward::ParsedTimeUntilReward());
        ASSERT_TRUE(engine::RunUntil([] { return !IsOpen(GameConst::Menu_CalendarMenu); }, 5));
        if (day < 7) {
            EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 25);
            // The pool is made again from the same configuration and key, so it tells what has
            // been stored as drawn. Showing the calendar must not use up an entry by itself.
            auto left = RewardPool(config.RewardPool, "main.events.calendar.pool").GetAvailableRewards();
            EXPECT_EQ(int(left.size()), 6 - day) << "one was drawn that nobody saw";
        }
        // It opens once a day.
        GameManager->PushState(std::make_shared<ActionCalendarRewardsMenu>(false));
        engine::RunSeconds(0.5f);
        EXPECT_FALSE(IsOpen(GameConst::Menu_CalendarMenu));
        // One day in milliseconds. The clock moves on only after the second try of the same day
        // has been refused.
        engine::Time->SetWallTime(engine::Time->WallTime() + 86'400'000);
    }
}
}
