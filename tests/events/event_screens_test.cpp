/*
 * Plays the live events through their real menus and checks which menu opens, in which order, and
 * what it shows. A test reaches the world, may cut down the shared config, sets how many levels
 * are won and lets the events manager start what is due. Wins then come as a bare GlobalEvent
 * signal, as StartLevel, Collect and CompleteLevel on the manager, or through LevelFlow with its
 * win screen. From there the tests run the engine for a time or until a condition holds, pressing
 * buttons as a player would. Config changes come before LoadData, and the level count before
 * InitScheduledEvents, so that both work from the final values.
 */
#include "app/config/events/event_configs.h"
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/store/product_config.h"
#include "app/store/redeemable_item.h"
#include "board/screens/in_game_view.h"
#include "board/screens/postgame/postgame_proceed_buttons.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/text/script_localization.h"
#include "engine/platform/device.h"
#include "engine/render/text/label.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/ui_rect.h"
#include "events/badges/progression_badges.h"
#include "events/collection/collection_event.h"
#include "events/progression/lost_lore_event.h"
#include "events/steps/event_reward_steps.h"
#include "events/streaks/slow_and_steady_event.h"
#include "events/streaks/slow_and_steady_menu.h"
#include "events/streaks/win_streak_event.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "social/social_event_panel_controller.h"
#include "story/tutorials/ftue_talking_panel.h"
#include "tests/support/event_days.h"
#include "tests/support/screens_test.h"
#include "ui/base_meter.h"
#include "ui/novelty.h"
#include "ui/resources_hud.h"
#include "ui/reward_cluster.h"
#include "ui/reward_view.h"
#include "ui/rewards_menu.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"
#include <map>
#include <set>

namespace {

// Live events as players meet them, with what ships.
class EventScreensTest : public ScreensTest {
protected:
    // This must be set before ReachWorld. A test that wants no events sets it back to false as its
    // first step.
    EventScreensTest() { HasEvents = true; }

    // In the quiet world of a player who has won so many levels.
    void ComeIn(int won) {
        // The won levels are set only once the world is there, and the events are started only
        // when it is idle, so that no other menu is in the way. BeginReturn comes last, when the
        // events that may introduce themselves are already running. The method must return void,
        // because a failed ASSERT_TRUE leaves it with a plain return; the calling test still goes
        // on.
        ReachWorld();
        PlayerState::SetMaxLevelCompleted(won);
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
        ServiceManager::SocialEventsManager().InitScheduledEvents();
        Novelty::BeginReturn();
    }
    // Signals a won level without playing one. No board, win screen or level flow takes part, so
    // the tests that need those go through LevelFlow instead.
    static void Win() { GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3); }

    // Whether such an event runs on a day of GoToDay. Weeks begin on Sunday.
    static bool IsOn(const WeekdayEventListConfig& config, int day) {
        // GoToDay counts from Monday as 0, but the Days of a schedule start with Sunday. Day 0
        // becomes index 1, day 6 becomes (6 + 1) % 7 = 0, and day 8 becomes 2, a Tuesday again.
        return std::ranges::any_of(
            config.Events, [=](auto& event) { return event._scheduleConfig.Days[std::size_t(day + 1) % 7].Enabled; });
    }
};

// So much has opened after each level that there was no time for it.
TEST_F(EventScreensTest, AnEventThatNobodyKnowsIntroducesItselfBeforeItsFirstGift) {
    ComeIn(7);
    // Two wins are what the first gift takes. The harvest test below shows the same rhythm, with
    // chests after the second and the fourth win.
    for (int i = 0; i < 2; i++) Win();
    GameManager->PushState(std::make_shared<ActionProgressionEventRewards>());
    // No frame runs between the push and this check, so the step has to open the menu as soon as
    // it is entered.
    ASSERT_TRUE(IsOpen("ProgressionEventMenu"));
    engine::RunSeconds(1);
    Take("HarvestWithGift");
    auto missing = MenuManager->GetMenu("ProgressionEventMenu")->Child("Screen/Panel/Missing");
    EXPECT_EQ(missing->Find<engine::Label>()->Text(), "") << "there is nothing to wait for";
    // The gift is already earned here but has to wait. Closing the introduction is what lets the
    // same step go on to it.
    EXPECT_FALSE(IsOpen("RewardsMenu"));
    Press("ProgressionEventMenu", "Close");
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen("RewardsMenu"); }, 5));
}

// Medals are won on Sunday and on Monday. The menu would show those of Sunday beside Monday's clock.
TEST_F(EventScreensTest, AMenuClosesWithItsRunAlsoWhenTheNextOneFollows) {
    constexpr int sunday = 6;
    GoToDay(sunday);
    ComeIn(18);
    FirstWinEvent::instance()->Tapped();
    engine::RunSeconds(3);
    ASSERT_TRUE(IsOpen("FirstWinEventMenu"));
    // Day 7 is a Monday, on which medals can be won again. The event is therefore running both
    // before and after the change, and only the change of its run can close the menu.
    GoToDay(sunday + 1);
    EXPECT_TRUE(engine::RunUntil([] { return !IsOpen("FirstWinEventMenu"); }, 3));
}

// What waits below the menu goes on after both of its pages.
TEST_F(EventScreensTest, WhoAsksHowMedalsAreWonStillGetsTheGift) {
    GoToDay(0);
    ReachWorld();
    // Without the harvest, the medals are the only thing the rewards step below has to show first.
    // LoadData has to follow, so that the manager takes up the emptied config.
    GameConfig::instance().ProgressionEvents.SetContent(nullptr);
    ServiceManager::SocialEventsManager().LoadData();
    PlayerState::SetMaxLevelCompleted(17);
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    // With 17 levels won, level 18 is the next one. It has to be the current level before
    // StartLevel is signalled, and the win must come after that start.
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_18", 18, LevelLocation::MAIN);
    GlobalEvent->StartLevel.Invoke(LevelLocation::MAIN);
    Win();
    bool wentOn = false;
    Chain<ActionProgressionEventRewards>();
    // This second step of the chain runs only when the rewards step before it has finished. The
    // flag thus tells whether the whole detour through menu, popup and gift is over.
    Chain<ActionFunction>([&] { wentOn = true; });
    GameManager->ActionFSM->PushChain();
    ASSERT_TRUE(IsOpen("FirstWinEventMenu"));
    Press("FirstWinEventMenu", "Info");
    engine::RunSeconds(1);
    ASSERT_TRUE(IsOpen("FirstWinEventPopup"));
    Press("FirstWinEventPopup", "Play");
    engine::RunSeconds(1);
    // Play on the popup leads back to the menu it was opened from, not into a level, because a
    // gift is still waiting.
    EXPECT_TRUE(IsOpen("FirstWinEventMenu"));
    auto text = MenuManager->GetMenu("FirstWinEventMenu")->Find<EventMenu>()->ButtonText;
    EXPECT_EQ(text->Text(), "Great") << "the gift comes before the next level";
    EXPECT_FALSE(IsOpen("RewardsMenu"));
    Press("FirstWinEventMenu", "Close");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("RewardsMenu"); }, 5));
    // The open gift still belongs to the first step. If the flag were set by now, the chain would
    // have moved on beneath the menu.
    EXPECT_FALSE(wentOn);
    MenuManager->PopNow("RewardsMenu");
    EXPECT_TRUE(engine::RunUntil([&] { return wentOn; }, 5));
}

// On most days the calendar opens first, so the first books are found before anybody tells of them.
TEST_F(EventScreensTest, LostBooksAreExplainedOnceAndThenShownOnTheirShelf) {
    ReachWorld();
    GameConfig::instance().ProgressionEvents.SetContent(nullptr);
    // The nest and the harvest are taken out, so that their menus cannot come before those of the
    // lost books.
    GameConfig::instance().Events->Collection.Events.clear();
    ServiceManager::SocialEventsManager().LoadData();
    PlayerState::SetMaxLevelCompleted(18);
    constexpr int tuesday = 1, thursday = 3;
    // Both rounds share one player state. The first find opens the popup that explains the books,
    // and the second, two days later, must open the shelf because the explanation was already
    // seen.
    for (auto [day, menu] : {std::pair(tuesday, "LostLoreEventPopup"), std::pair(thursday, "LostLoreEventMenu")}) {
        GoToDay(day);
        ServiceManager::SocialEventsManager().InitScheduledEvents();
        // The event of the new day need not exist right after the change of day, so the win has to
        // wait for it. A win signalled earlier would not count for the books.
        ASSERT_TRUE(engine::RunUntil([] { return LostLoreEvent::instance() != nullptr; }, 5));
        Win();
        ASSERT_TRUE(engine::RunUntil([=] { return IsOpen(menu); }, 5)) << menu;
        engine::RunSeconds(1);
        Press(menu, "Close");
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen("RewardsMenu"); }, 5));
        MenuManager->PopNow("RewardsMenu");
        engine::RunSeconds(2);
    }
}

// Four wins bring four gifts in two chests, and then the event is over for good.
TEST_F(EventScreensTest, TheHarvestIntroducesItselfPaysStageByStageAndEnds) {
    ComeIn(7);
    // As a constexpr it can be used in the lambdas below without being captured.
    constexpr auto menu = "ProgressionEventMenu";
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(menu); }, 3));
    engine::RunSeconds(1);
    Take("Harvest");
    Press(menu, "Close");
    for (int i = 0; i < 4; i++) {
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
        Win();
        // The third win leaves the second chest half earned. The menu is opened by hand here to
        // picture that state, and has to be closed again before the check for a chest.
        if (i == 2) {
            ProgressionEvent::instance()->Tapped();
            engine::RunSeconds(1);
            Take("HarvestLater");
            Press(menu, "Close");
        }
        // The chest comes at i = 1 and i = 3. In the other two rounds RunUntil must give up with
        // false, so these wait out the full five seconds to show that nothing opens.
        EXPECT_EQ(engine::RunUntil([] { return IsOpen("RewardsMenu"); }, 5), i % 2 == 1) << i;
        // The instance goes away with the fourth win, while its last chest may still be open.
        // Before that it has to survive the first chest.
        EXPECT_EQ(ProgressionEvent::instance() == nullptr, i == 3);
        // One tap need not close the menu, so it is tapped once a second until it is gone. The
        // next round needs an idle world.
        while (IsOpen("RewardsMenu")) {
            if (auto rewards = MenuManager->GetMenu("RewardsMenu")) rewards->Send("Tap");
            engine::RunSeconds(1);
        }
    }
    EXPECT_EQ(PlayerState::GetInt("progression_event.r"), 4);
    // Starting the events once more must not bring back one that is finished. Three seconds give a
    // wrongly started event time to introduce itself.
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    engine::RunSeconds(3);
    EXPECT_FALSE(IsOpen(menu));
}

// Each menu introduces itself on its day, also when the game stays open. On most days there are two.
TEST_F(EventScreensTest, EachDayHasItsMenus) {
    GoToDay(0);
    ComeIn(18);
    PlayerState::SetValue("progression_event.c", true);
    auto seen = WatchEventDays(9, [](auto& menu) { Take(menu); });
    Take("EventBadges");
    // Compares how often a menu was seen with the number of days its schedule names. Nine days
    // from Monday cover a full week and then Monday and Tuesday again, so an event of Mondays only
    // is expected twice.
    auto expectEachDay = [&](const char* menu, const WeekdayEventListConfig& config) {
        int days = 0;
        for (int day = 0; day < 9; day++) days += IsOn(config, day);
        // Without this check, a schedule with no days at all would agree with a menu that never
        // opened, as both would count zero.
        EXPECT_GT(days, 0) << menu;
        EXPECT_EQ(seen[menu], days) << menu;
    };
    auto& config = GameConfig::instance();
    expectEachDay("FirstWinEventMenu", *config.FirstWinEvents);
    expectEachDay("WinStreakEventMenu", *config.WinStreakEvents);
    expectEachDay("LostLoreEventPopup", *config.LostLoreEvents);
    expectEachDay("SlowAndSteadyEventMenu", *config.SlowAndSteadyEvents);
    // The nine days end with day 8, a Tuesday like day 1, when the lost books run. That is why
    // their instance can be used here without a check.
    LostLoreEvent::instance()->SetPlayerWins(4);
    LostLoreEvent::instance()->Tapped();
    engine::RunSeconds(1);
    Take("LostLoreEventMenu");
    Press("LostLoreEventMenu", "Info");
    engine::RunSeconds(1);
    Take("LostLoreEventInfo");
    Press("LostLoreEventInfo", "Close");
    engine::RunSeconds(1);
    // Open alone is not enough. The shelf stayed open below the info page, and it must also be
    // active again once that page has closed.
    EXPECT_TRUE(IsOpen("LostLoreEventMenu") && MenuManager->GetMenu("LostLoreEventMenu")->Active());
}

// The page is opened once, before the loop, and is never closed or opened again. When the day
// changes, the rows of the open page have to change with it.
TEST_F(EventScreensTest, ThePageOfEventsMayStayOpenOvernight) {
    GoToDay(0);
    ComeIn(20);
    GameManager->SetHUDState(HUDState::NONE);
    GameManager->SetHUDState(HUDState::ALL);
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    Press(GameConst::Menu_StatusBanner, "Events");
    // Looks for a row by its translated title, so the check holds in whichever language is set.
    auto lists = [](const char* term) {
        return std::ranges::any_of(engine::FindComponents<SocialEventItem>(),
                                   [=](auto& row) { return row->TitleLabel->Text() == Localizer::Key(term); });
    };
    for (int day : {0, 1}) {
        GoToDay(day);
        // The page gets three seconds to notice the new day. On day 0 it lists the medals without
        // the lost books, and on day 1 the other way round.
        engine::RunSeconds(3);
        EXPECT_EQ(lists("first_win_event"), day == 0);
        EXPECT_EQ(lists("lost_lore_title"), day == 1);
    }
}

// The list still fades as an event's menu opens.
TEST_F(EventScreensTest, NoBalancesLieOverAnEventOfTheList) {
    ComeIn(7);
    // Closing the event menu has to bring back both balances of the world. This is checked after
    // each visit, so one round cannot hand a wrong HUD to the next.
    auto leave = [] {
        Press("ProgressionEventMenu", "Close");
        engine::RunSeconds(2);
        EXPECT_EQ(ResourcesHUD::GetActiveTypes().size(), 2u);
    };
    // It introduces itself.
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("ProgressionEventMenu"); }, 5));
    leave();
    // The first round opens the event straight from the list. The second puts a warning on top
    // while the list is still fading, so that a late end of the fade could show the balances
    // again.
    for (bool hasMessage : {false, true}) {
        Press(GameConst::Menu_StatusBanner, "Events");
        engine::RunSeconds(1);
        engine::FindComponent<SocialEventItem>()->OnPress();
        // A tenth of a second is short enough that the list has not finished fading when the
        // warning comes.
        engine::RunSeconds(0.1f);
        if (hasMessage) {
            MenuManager->ShowWarning("The list still fades below it.");
            engine::RunSeconds(1);
            Press(GameConst::Menu_WarningPopup, "Accept");
        }
        engine::RunSeconds(1);
        // Both parts matter: an empty set of balances would prove little if the event menu had not
        // opened or had been closed by the warning.
        EXPECT_TRUE(IsOpen("ProgressionEventMenu") && ResourcesHUD::GetActiveTypes().empty()) << hasMessage;
        leave();
    }
}

// However far the player is, the tortoise is in view, on the stone that was won last.
TEST_F(EventScreensTest, TheStreaksShowHowFarThePlayerIs) {
    ComeIn(18);
    PlayerState::SetValue("progression_event.c", true);
    // The event is passed as its instance function and looked up at each use, so one lambda serves
    // both streaks. The milestone flags are set only for one win or more, so a count of zero opens
    // the menu without any news.
    auto open = [&](auto event, const char* menu, int wins) {
        event()->SetPlayerWins(wins);
        event()->newMilestoneReached = event()->newStepReached = wins > 0;
        event()->Tapped();
        engine::RunSeconds(3);
        Take(menu + std::to_string(wins));
        return MenuManager->GetMenu(menu);
    };
    std::set<std::string> seen;
    // The two streaks need not run on the same day, so the days are walked until both were seen,
    // nine at most. The set also keeps a streak from being checked again on a later day.
    for (int i = 0; i < 9 && seen.size() < 2; i++) {
        GoToDay(i);
        engine::RunSeconds(2);
        // What introduced itself on the new day is cleared away, as the menus are to be opened
        // here with chosen numbers of wins.
        MenuManager->PopAll();
        engine::RunSeconds(2);
        auto streak = WinStreakEvent::instance();
        // The insertion stands last in the condition, so a streak is marked as seen only when it
        // exists and is active.
        if (streak && streak->IsActive() && seen.insert("streak").second) {
            // Zero comes last and stands for a lost row: streakLost is set just for this round,
            // and the cheers must then be hidden.
            for (int wins : {1, 3, 0}) {
                streak->streakLost = wins == 0;
                auto menu = open(&WinStreakEvent::instance, "WinStreakEventMenu", wins);
                EXPECT_EQ(menu->Child("Screen/Figure/Cheers")->Active(), wins > 0)
                    << "who has lost a row is not cheered at";
                Press("WinStreakEventMenu", "Close");
                engine::RunSeconds(1);
            }
            // Marks the streak as having news and lets the step after a level show it. Announce
            // must then return false, or the player would meet the same news a second time in the
            // world.
            PlayerState::SetValue(streak->EventKey() + ProgressionEvent::NEWS, true);
            streak->newMilestoneReached = true;
            GameManager->PushState(std::make_shared<ActionWinStreakEventRewards>());
            engine::RunSeconds(1);
            Press("WinStreakEventMenu", "Continue");
            engine::RunSeconds(1);
            EXPECT_FALSE(streak->Announce()) << "it was seen after the level";
        }
        auto steady = SlowAndSteadyEvent::instance();
        if (!steady || !steady->IsActive() || !seen.insert("steady").second) continue;
        // The last value takes the tortoise to the far end of the track, where it would leave the
        // view if the list did not scroll along.
        for (int wins : {0, 1, 2, steady->GetWinsToCompleteAllMilestones()}) {
            auto menu = open(&SlowAndSteadyEvent::instance, "SlowAndSteadyEventMenu", wins);
            auto track = menu->Find<SlowAndSteadyEventMenu>();
            float tortoise = track->Tortuga->Object().Position().x;
            auto stones = menu->FindAllBelow<SlowAndSteadyMenuMilestone>();
            // The number of wins is also the index of the stone: 0 is the stone at the start, and
            // 2 wins lead to the third one. The track therefore has one stone more than the wins
            // it takes.
            EXPECT_NEAR(tortoise, stones[std::size_t(wins)]->Object().Position().x, 0.01f) << wins;
            Vector3 view[4];
            // The parent of the content is the window through which the track is seen. Corner 0
            // gives its left edge and corner 2 its right edge, so the tortoise has to stand
            // between the two.
            track->ScrollRect->Content->ParentRect()->WorldCorners(view);
            EXPECT_GT(tortoise, view[0].x) << wins;
            EXPECT_LT(tortoise, view[2].x) << wins;
            Press("SlowAndSteadyEventMenu", "Close");
            engine::RunSeconds(1);
        }
    }
    // Fails if one of the streaks never ran in the nine days; its checks above would then have
    // been skipped without a word.
    EXPECT_EQ(seen.size(), 2u);
}

// What the player reads and sees of the nest, from its first wish to the farewell. Whoever buys the offer sees more.
TEST_F(EventScreensTest, TheNestIsFilledStageByStage) {
    auto& config = GameConfig::instance();
    ReachWorld();
    // With these three events gone, the sequences of menus below consist of the nest alone and can
    // be compared as exact lists.
    config.ProgressionEvents.SetContent(nullptr);
    config.WinStreakEvents.SetContent(nullptr);
    config.SlowAndSteadyEvents.SetContent(nullptr);
    // The offer needs both sides: the event names a product, and the product list has to contain
    // one with that id.
    config.Events->Collection.Events[0].ProductId = "nest";
    config.Product->ProductDefinitions = {{.ProductId = "nest"}};
    auto& events = ServiceManager::SocialEventsManager();
    events.LoadData();
    PlayerState::SetMaxLevelCompleted(12);

    // Goes on wherever it can, until the world is quiet. Answers the menus that were open.
    auto readOn = [&](int stage) {
        std::vector<std::string> seen;
        auto goOn = [&] {
            auto menu = MenuManager->TopActiveMenu();
            // With no menu open, an idle world ends the reading, while a busy one only means that
            // the next menu is yet to come.
            if (!menu || ServiceManager::WorldTouch().IsWorldIdle()) return ServiceManager::WorldTouch().IsWorldIdle();
            // Cuts off what follows a bracket, so "RewardsMenu(2)" is listed as "RewardsMenu".
            // Without a bracket, find returns npos and substr keeps the whole name.
            std::string name(menu->Name().substr(0, menu->Name().find('(')));
            // A menu that takes several taps is met on several polls but listed once. If it
            // returns after another menu, it is listed again.
            if (seen.empty() || seen.back() != name) {
                seen.push_back(name);
                engine::RunSeconds(3);
                if (stage != 2) Take("Nest" + std::to_string(stage) + name);
                bool hasTitle = name == "CollectionEventIntro-2";
                EXPECT_FALSE(hasTitle && !ResourcesHUD::GetActiveTypes().empty()) << "balances lie over the title";
            }
            // The order of these cases matters: a talking animal is moved on by its panel, rewards
            // by a tap, and only what is left is closed.
            if (auto talk = menu->Find<FTUETalkingPanel>())
                talk->PanelPressed();
            else if (auto rewards = menu->Find<RewardsMenu>()) {
                // Reports the offer as bought before the tap that may close the rewards.
                if (stage == 3) rewards->UpsellCompletedEvent.Invoke();
                rewards->Tap();
            } else
                menu->Send("ClosePressed");
            engine::RunSeconds(0.5f);
            return false;
        };
        EXPECT_TRUE(engine::RunUntil(goOn, 60));
        return seen;
    };
    using Menus = std::vector<std::string>;
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("CollectionEventIntro-1"); }, 5));
    EXPECT_EQ(readOn(0), (Menus{"CollectionEventIntro-1", "CollectionEventIntro-2"}));
    Take("NestBadge");

    CurrentLevel level("mt_13", 13, LevelLocation::MAIN);
    const char* kinds[] = {"blue", "red_column_breaker", "red"};
    for (int stage = 1; stage <= 3; stage++) {
        events.StartLevel(level);
        // Eighty pieces fill a stage. Each stage wants its own kind, so stage 1 takes kinds[0] and
        // stage 3 takes kinds[2].
        for (int i = 0; i < 80; i++) events.Collect(kinds[stage - 1]);
        if (stage == 1) {
            // Whoever wants to leave now is told what that costs.
            bool stays = false;
            // Returns true because a warning was shown. Only the first callback matters here, and
            // it must run when the player decides to play on.
            EXPECT_TRUE(events.WarnOnGameEnd([&] { stays = true; }, {}));
            engine::RunSeconds(1);
            Take("NestWarning");
            Press("WarnEventInProgressPopup", "PlayOn");
            EXPECT_TRUE(stays);
        }
        // The network may go meanwhile.
        if (stage == 2) engine::Device->Reachability = engine::Reachability::None;
        events.CompleteLevel(true, level);
        // The dialogs are put on the chain after the level is completed, and nothing opens until
        // PushChain starts them.
        events.ChainEventDialogs();
        GameManager->ActionFSM->PushChain();
        // The first two stages end with the wish for the next one. The third has no next wish, so
        // it thanks, pays and says farewell, with one page more for the bought offer.
        EXPECT_EQ(readOn(stage), stage < 3
                                     ? (Menus{"CollectionEventRewards-1", "RewardsMenu", "CollectionEventRewards-2",
                                              "CollectionEventIntro-1"})
                                     : (Menus{"CollectionEventRewards-1", "CollectionEventRewards-3", "RewardsMenu",
                                              "CollectionEventOutro-2", "CollectionEventOutro-1"}));
        // The device is shared, so the network is put back before the next stage begins.
        engine::Device->Reachability = engine::Reachability::LocalNetwork;
        engine::RunSeconds(3);
    }
    EXPECT_FALSE(CollectionEvent::Get());
}

// Its introduction had waited for a quieter moment.
TEST_F(EventScreensTest, AFullNestThanksBeforeItAsksForMore) {
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(12);
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    auto& events = ServiceManager::SocialEventsManager();
    // Both are now due at once: the introduction that was never seen and the reward for the stage
    // filled below.
    CollectionEvent::Get()->SetIntroSeen(false);
    CurrentLevel level("mt_13", 13, LevelLocation::MAIN);
    events.StartLevel(level);
    for (int i = 0; i < 80; i++) events.Collect("blue");
    events.CompleteLevel(true, level);
    Novelty::BeginReturn();
    events.ChainEventDialogs();
    GameManager->ActionFSM->PushChain();
    // Waits for whichever comes first. Waiting for the reward alone would also succeed if the
    // introduction had pushed in before it.
    auto speaks = [] { return IsOpen("CollectionEventRewards-1") || IsOpen("CollectionEventIntro-1"); };
    ASSERT_TRUE(engine::RunUntil(speaks, 5));
    EXPECT_TRUE(IsOpen("CollectionEventRewards-1"));
}

// The way back into the world must be free again.
TEST_F(EventScreensTest, AStageOfTheNestIsPaidAfterItsEnd) {
    auto& config = GameConfig::instance();
    ReachWorld();
    config.ProgressionEvents.SetContent(nullptr);
    // The wall clock counts milliseconds and the event seconds, hence the division here and the
    // multiplication when the clock is set.
    auto now = engine::Time->WallTime() / 1000;
    config.Events->Collection.Events[0]._duration = now + 60;
    auto& events = ServiceManager::SocialEventsManager();
    events.LoadData();
    PlayerState::SetMaxLevelCompleted(12);
    CollectionEvent::Get()->SetIntroSeen(true);
    CurrentLevel level("mt_13", 13, LevelLocation::MAIN);
    events.StartLevel(level);
    for (int i = 0; i < 80; i++) events.Collect("blue");
    events.CompleteLevel(true, level);
    // The stage was filled in time, but the clock now stands ten seconds past the end set above,
    // before the dialogs are even put together.
    engine::Time->SetWallTime((now + 70) * 1000);
    events.ChainEventDialogs();
    GameManager->ActionFSM->PushChain();
    bool isRewarded = false;
    auto readOn = [&] {
        if (auto talk = engine::FindComponent<FTUETalkingPanel>()) talk->PanelPressed();
        auto rewards = MenuManager->GetMenu("RewardsMenu");
        // Remembers that the rewards were open at some time. An idle world alone would not do,
        // since it could also mean that nothing was paid.
        isRewarded |= bool(rewards);
        if (rewards) rewards->Send("Tap");
        return isRewarded && ServiceManager::WorldTouch().IsWorldIdle();
    };
    ASSERT_TRUE(engine::RunUntil(readOn, 30));
    engine::RunSeconds(1);
    EXPECT_FALSE(MenuManager->HasNonResidentMenu());
    EXPECT_EQ(GameManager->HUDState(), HUDState::ALL);
}

// With all levels won, a key level fills a stage of the nest, and is one of the harvest, too.
TEST_F(EventScreensTest, WhatALevelBringsComesOutOfOneChest) {
    ComeIn(GameConfig::MaxPlayableLevel());
    // Clears away, one menu per poll, what introduces itself to a player this far, until the world
    // is idle.
    auto isQuiet = [] {
        if (auto menu = MenuManager->TopActiveMenu(); menu && !ServiceManager::WorldTouch().IsWorldIdle())
            MenuManager->PopMenu(menu);
        return ServiceManager::WorldTouch().IsWorldIdle();
    };
    engine::RunSeconds(2);
    ASSERT_TRUE(engine::RunUntil(isQuiet, 20));
    // With one win already counted, the level below is the second one and earns a chest of the
    // harvest, just as the nest becomes full.
    ProgressionEvent::instance()->SetPlayerWins(1);
    auto& events = ServiceManager::SocialEventsManager();
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("ob_1", 1, LevelLocation::OUT_OF_LEVELS);
    events.StartLevel(*GameManager->CurrentLevel);
    for (int i = 0; i < 80; i++) events.Collect("blue");
    ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 100, 3, -1, true);
    std::vector<std::string> screens;
    // Holds the rewards menu of the last poll. A new line is begun only for a different menu, so
    // the number of lines is the number of chests.
    Ref<RewardsMenu> last;
    auto goOn = [&] {
        if (auto won = MenuManager->GetMenu(GameConst::Menu_PostgameMenu)) won->Send("ContinuePressed");
        if (auto talk = engine::FindComponent<FTUETalkingPanel>())
            talk->PanelPressed();
        else if (auto loop = MenuManager->GetMenu("CollectionEventIntro-2"))
            loop->Send("ClosePressed");
        auto rewards = engine::FindComponent<RewardsMenu>();
        if (rewards && rewards != last) {
            screens.emplace_back();
            for (auto& item : rewards->RewardCluster->RedeemableItems()) screens.back() += item->ToString() + " ";
        }
        last = rewards;
        if (rewards) rewards->Tap();
        // The win streak may open its menu as well. It is removed at once, as it would only hold
        // up the way to the last menu.
        MenuManager->PopNow(GameConst::WIN_STREAK_EVENT_MENU);
        return IsOpen("OutOfLevelsEventMenu");
    };
    EXPECT_TRUE(engine::RunUntil(goOn, 60)) << GameManager->TopActionName();
    // One entry means one chest with the gifts of both events. The space at the end is there
    // because one is added after each item.
    EXPECT_EQ(screens, std::vector<std::string>{"Coins 60 ROCKET 2 "});
}

// Whoever went on to the next level would never hear what the stage has brought.
TEST_F(EventScreensTest, AFullNestLeadsHomeFromTheWinScreen) {
    ReachWorld();
    GameConfig::instance().ProgressionEvents.SetContent(nullptr);
    auto& events = ServiceManager::SocialEventsManager();
    events.LoadData();
    PlayerState::SetMaxLevelCompleted(12);
    CollectionEvent::Get()->SetIntroSeen(true);
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_13", 13, LevelLocation::MAIN);
    events.StartLevel(*GameManager->CurrentLevel);
    for (int i = 0; i < 80; i++) events.Collect("blue");
    ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 100, 3, -1, true);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 5));
    // The button's parent is hidden as a whole. Nothing is pressed on the win screen, so the way
    // to the nest has to go on by itself.
    EXPECT_FALSE(engine::FindComponent<PostgameProceedButtons>()->NextLevelParent->Active());
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen("CollectionEventRewards-1"); }, 15));
}

// The gift of the harvest opens above the win screen. The animal there must shrink to nothing
// while presents are shown and come back for the buttons that follow.
TEST_F(EventScreensTest, TheAnimalOfTheWinScreenMakesRoomForPresents) {
    ComeIn(7);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("ProgressionEventMenu"); }, 3));
    MenuManager->PopNow("ProgressionEventMenu");
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    // One win is set beforehand, so that the level played next is the second and brings presents.
    ProgressionEvent::instance()->SetPlayerWins(1);
    PlayNextLevel();
    ASSERT_TRUE(Reach(GameState::BOARD, 5));
    engine::RunSeconds(5);
    ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 3, -1, true);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("RewardsMenu"); }, 15));
    // The win screen is still open beneath the rewards, so its animal can be kept and looked at
    // again after they have closed.
    auto animal = MenuManager->GetMenu(GameConst::Menu_PostgameMenu)->Child("Screen/AnimalPlace");
    engine::RunSeconds(0.3f);
    EXPECT_EQ(animal->LocalScale().x, 0);
    auto goOn = [] {
        if (auto rewards = MenuManager->GetMenu("RewardsMenu")) rewards->Send("Tap");
        return IsOpen(GameConst::Menu_NextLevelPost);
    };
    ASSERT_TRUE(engine::RunUntil(goOn, 15));
    engine::RunSeconds(0.3f);
    EXPECT_GT(animal->LocalScale().x, 0);
}

// Shows one, three and six presents with German names, which tend to be long, and checks that each
// name stays inside its text box.
TEST_F(EventScreensTest, PresentsHaveRoomForTheirNames) {
    HasEvents = false;
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    ScriptLocalization::SetCurrentLanguage("German");
    // The order counts, because each round shows the first ones of this list: one shows just the
    // booster, and three add the outfit and the coconut.
    auto presents = RedeemableItem::Create({{"BombSpawnBooster", 1},
                                            {"outfitUnlock-38", 1},
                                            {"PregameClearCoconut", 1},
                                            {"Coins", 120},
                                            {"BombSpawnBooster_unlimited", 60},
                                            {"ROCKET", 2}});
    for (std::size_t count : {1u, 3u, 6u}) {
        RewardsToShow shown{.Rewards = {presents.begin(), presents.begin() + std::ptrdiff_t(count)},
                            .Subtitle = Localizer::Key("progression_event_reward_text")};
        GameManager->PushState(std::make_shared<ActionRewardsMenu>(std::move(shown)));
        engine::RunSeconds(0.5f);
        auto menu = engine::FindComponent<RewardsMenu>();
        // Goes straight to the end of the animation, so that the presents counted and measured
        // below are already there.
        menu->skipAnimation();
        engine::RunSeconds(3);
        Take("Presents" + std::to_string(count));
        EXPECT_EQ(menu->RewardCluster->ActiveRewards().size(), count);
        for (auto& view : menu->RewardCluster->ActiveRewards()) {
            auto& name = *view->TitleLabel;
            EXPECT_LE(name.Layout().size.x, name.TextBox().width) << name.Text();
            EXPECT_LE(name.Layout().size.y, name.TextBox().height) << name.Text();
        }
        menu->Tap();
        // The next round pushes its own rewards, so this menu has to be gone and the world idle
        // first.
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    }
}

// The medal flies first, and then the meter grows.
TEST_F(EventScreensTest, AWonMedalReachesItsBadge) {
    GoToDay(0);
    ReachWorld();
    GameConfig::instance().ProgressionEvents.SetContent(nullptr);
    GameConfig::instance().Events->Collection.Events.clear();
    ServiceManager::SocialEventsManager().LoadData();
    PlayerState::SetMaxLevelCompleted(17);
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    for (auto menu : {"FirstWinEventMenu", "WinStreakEventMenu"}) {
        // Each of the two introductions gets its own return to the world and is then removed, so
        // that none is left to get in the way of the next level.
        Novelty::BeginReturn();
        ASSERT_TRUE(engine::RunUntil([=] { return IsOpen(menu); }, 5)) << menu;
        MenuManager->PopNow(menu);
    }
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    PlayNextLevel();
    Take("PregameBadges");
    ASSERT_TRUE(Reach(GameState::BOARD, 5));
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("GoalsBanner"); }, 5));
    engine::RunSeconds(1.5f);
    Take("GoalsBannerMedal");
    engine::RunSeconds(6);
    engine::Destroy(engine::FindComponent<InGameView>());
    ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 3, -1, true);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 5));
    // The badge has to be looked at right after the win screen opens, before the medal arrives.
    // Its meter must still be empty although the level is won.
    engine::RunFrames(2);
    auto badges = MenuManager->GetMenu(GameConst::Menu_PostgameMenu)->FindAllBelow<FirstWinEventBadge>();
    ASSERT_EQ(badges.size(), 1u);
    EXPECT_EQ(badges[0]->Meter->FillPercent(), 0);
    Film("WonMedal", 18, 0.4f);
    // The badge may be gone when the filming ends, and its reference is then empty. If it is still
    // there, its meter must be full.
    EXPECT_TRUE(!badges[0] || badges[0]->Meter->FillPercent() == 1);
}
}
