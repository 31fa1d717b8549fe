/*
 * Plays the world's popups in game time that the tests advance themselves, and looks at what is
 * open after each step. A window laid over a goal's notice, or opened before the notice can come,
 * gets in its way, and closing that window shows whether the notice was kept or dropped. The later
 * tests open menus one after another for their looks, then take the store's gift on three days in
 * a row. Each test calls Begin() first, because the rest leans on an idle world and its status
 * menu.
 */
#include "animals/item_detail_menu_controller.h"
#include "app/config/animals/outfit_config.h"
#include "app/store/player_currency.h"
#include "core/constants/times.h"
#include "core/events/global_event.h"
#include "engine/render/particles.h"
#include "hud/status_menu.h"
#include "progression/journal/item_rows.h"
#include "progression/journal/quest_menu.h"
#include "progression/quest_tracker.h"
#include "services/daily_quest_manager.h"
#include "tests/support/screens_test.h"
#include "ui/booster_store_menu.h"
#include "ui/rewards/reward_success_menu_controller.h"

namespace {

class PopupsTest : public ScreensTest {
protected:
    void Begin() {
        ReachWorld();
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    }
};

TEST_F(PopupsTest, TheNoticeOfAGoalMakesWayForAWindow) {
    Begin();
    auto notice = [] { return bool(engine::FindComponent<QuestPopupController>()); };
    QuestPopupController::Show("Gewinne 3 Level", "red");
    ASSERT_TRUE(engine::RunUntil(notice, 1));
    // There was no time to read it.
    for (bool isRead : {false, true}) {
        // No second Show() is needed. The first pass leaves the notice half a second, so closing
        // the window brings it back. The second pass lets that same notice stand for 2 seconds and
        // expects it to stay away afterwards.
        engine::RunSeconds(isRead ? 2 : 0.5f);
        MenuManager->PushMenuState(GameConst::Menu_AppRaterMenu, GameStateGroup::WORLD);
        engine::RunSeconds(1);
        EXPECT_FALSE(notice());
        MenuManager->PopNow(GameConst::Menu_AppRaterMenu);
        EXPECT_EQ(engine::RunUntil(notice, 1), !isRead);
    }
}

TEST_F(PopupsTest, NobodyIsToldOfAGoalWhoseRewardIsTaken) {
    Begin();
    PlayerState::SetMaxLevelCompleted(12);
    auto& goals = ServiceManager::DailyQuestManager();
    goals.DEBUG_SelectNewQuests();
    for (bool isTaken : {false, true}) {
        // The window is open before the goals are met, so the notice has to wait. That leaves room
        // to take the reward before anybody could be told.
        MenuManager->PushMenuState(GameConst::Menu_AppRaterMenu, GameStateGroup::WORLD);
        // The first pass has used up its goals, so the second draws new ones that the four
        // triggers below can meet.
        if (isTaken) goals.DEBUG_SelectNewQuests();
        for (int i = 0; i < 4; i++) GlobalEvent->RoarburstMeterTriggered.Invoke();
        if (isTaken)
            for (auto& goal : goals.GetActiveQuests()) goal->CollectReward();
        engine::RunSeconds(1);
        MenuManager->PopNow(GameConst::Menu_AppRaterMenu);
        engine::RunSeconds(1);
        EXPECT_EQ(bool(engine::FindComponent<QuestPopupController>()), !isTaken);
        // Gives the notice of the first pass time to leave, or the second pass would still find it
        // and fail.
        engine::RunSeconds(5);
    }
}

TEST_F(PopupsTest, NobodyIsToldOfAGoalOfTheDayBefore) {
    Begin();
    PlayerState::SetMaxLevelCompleted(12);
    ServiceManager::DailyQuestManager().DEBUG_SelectNewQuests();
    MenuManager->PushMenuState(GameConst::Menu_AppRaterMenu, GameStateGroup::WORLD);
    for (int i = 0; i < 4; i++) GlobalEvent->RoarburstMeterTriggered.Invoke();
    // Without a goal that is met and unclaimed at this point, the missing notice further down
    // would prove nothing.
    ASSERT_TRUE(ServiceManager::DailyQuestManager().HasUnclaimedQuests());
    // The wall clock counts milliseconds, hence the factor of 1000. The day changes while the
    // window still holds the notice back.
    engine::Time->SetWallTime(engine::Time->WallTime() + GameConst::DAY_IN_SECONDS * 1000);
    engine::RunSeconds(1);
    MenuManager->PopNow(GameConst::Menu_AppRaterMenu);
    EXPECT_FALSE(engine::RunUntil([] { return bool(engine::FindComponent<QuestPopupController>()); }, 3));
    EXPECT_FALSE(ServiceManager::DailyQuestManager().HasUnclaimedQuests());
}

TEST_F(PopupsTest, HaveTheirLook) {
    Begin();
    for (auto [menu, yes] : {std::pair(GameConst::Menu_AppRaterMenu, "Yes!"),
                             {GameConst::Menu_IncentivizePushNotificationMenu, "Yes, please"}}) {
        MenuManager->PushMenu(menu);
        engine::RunSeconds(1);
        Take(menu, yes);
        MenuManager->PopNow(menu);
    }
    PlayerState::SetMaxLevelCompleted(12);
    ServiceManager::DailyQuestManager().DEBUG_SelectNewQuests();
    auto quests = MenuManager->PushMenu(GameConst::Menu_QuestMenu)->Find<QuestMenuController>();
    QuestPopupController::Show("Gewinne, wenn noch mindestens 5 Züge übrig sind", "red");
    engine::RunSeconds(1);
    Take("quest_menu", "moves left");
    quests->ClosePressed();
    engine::RunSeconds(3);
    EXPECT_FALSE(engine::FindComponent<QuestPopupController>());
    auto row = engine::Instantiate(engine::Resources->Load<Template>("Menus/InventoryRow"));
    row->Find<AdventureInventoryController>()->InitBoosterItem(BoosterType::ROCKET, 3);
    row->Find<AdventureInventoryController>()->Pressed();
    engine::RunSeconds(1);
    Take("item_booster", "Target rocket");
    MenuManager->PopNow(GameConst::Menu_ItemDetailMenu);
    for (bool unlocked : {true, false}) {
        auto page = MenuManager->PushMenu(GameConst::Menu_ItemDetailMenu)->Find<ItemDetailMenuController>();
        page->InitOutfit(&AnimalOutfitConfig::instance()->OutfitList[0], unlocked);
        engine::RunSeconds(1);
        Take(unlocked ? "item_outfit" : "item_outfit_locked", "Straw hat");
        MenuManager->PopNow(GameConst::Menu_ItemDetailMenu);
    }
    PlayerState::SetValue("main.events.DailyGift.Current", 2);
    auto& config = GameConfig::instance();
    auto store = MenuManager->PushMenu(GameConst::Menu_BoosterStoreMenu, true)->Find<BoosterStoreMenu>();
    store->Init({config.PregameBoosterExchange.front()}, {});
    engine::RunSeconds(1);
    Take("store_gift", "Free");
    Press(GameConst::Menu_BoosterStoreMenu, "Take");
    engine::RunSeconds(1);
    Take("store_gift_popup", "Thank you!");
    // What flies keeps the size that it has begun with.
    engine::Screen->SetSize(1280, 720);
    engine::RunFrames(2);
    Press(GameConst::Menu_RewardSuccessPopup, "Take");
    // Short enough to catch the coins on their way: the check below needs living particles, and
    // the 2 seconds after the picture let them arrive.
    engine::RunSeconds(0.6f);
    auto coins = MenuManager->GetMenu(GameConst::Menu_RewardSuccessPopup)->FindBelow<engine::Emitter>();
    EXPECT_TRUE(coins && coins->AnyAlive());
    Take("store_gift_flies");
    engine::RunSeconds(2);
    Take("store_gift_taken", std::to_string(PlayerState::GetCoinCurrency()));
}

TEST_F(PopupsTest, TheStoreGivesOneGiftADay) {
    Begin();
    PlayerState::SetMaxLevelCompleted(12);
    // This is 86,400,000 milliseconds, which still fits an int, so nothing overflows before the
    // product is widened.
    constexpr std::int64_t day = 24 * 60 * 60 * 1000;
    int last = -1;
    for (int i = 0; i < 3; i++) {
        MenuManager->PushMenu(GameConst::Menu_BoosterStoreMenu, true);
        engine::RunSeconds(1);
        ASSERT_TRUE(StoreDailyGift::GetCurrentGift());
        // Compares with the day before and no further back, so the third gift may be the first one
        // again. On the first pass there is no earlier gift, which -1 stands for.
        EXPECT_NE(StoreDailyGift::GetCurrentGift()->giftID, last);
        last = StoreDailyGift::GetCurrentGift()->giftID;
        Press(GameConst::Menu_BoosterStoreMenu, "Take");
        engine::RunSeconds(0.5f);
        Press(GameConst::Menu_RewardSuccessPopup, "Take");
        engine::RunSeconds(3);
        auto row = MenuManager->GetMenu(GameConst::Menu_BoosterStoreMenu)->Child("Screen/Panel/Rows/DailyGiftRow");
        ASSERT_TRUE(row);
        // A taken gift swaps its button for the Next part of the row until the date changes.
        EXPECT_FALSE(row->Child("Take")->Active());
        EXPECT_TRUE(row->Child("Next")->Active());
        // Also while the store is open.
        engine::Time->SetWallTime(engine::Time->WallTime() + day);
        // The row found before the change of day is looked at again, so it has to be renewed in
        // place. A gift that came back just by reopening the store would fail here.
        engine::RunSeconds(2);
        EXPECT_TRUE(row->Child("Take")->Active());
        MenuManager->PopNow(GameConst::Menu_BoosterStoreMenu);
    }
}
}
