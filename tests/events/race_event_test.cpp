/*
 * Runs races against a local backend and checks points, rivals, prizes and screens. The first
 * fixture connects the client to that backend, steers it with text commands and enters the world
 * again whenever a test needs fresh answers. The second hands race entries straight to the events
 * manager and watches popups, menus and the badge. In both, a win is a set current level, one
 * start signal for each try and then the signal for moves left. Time is moved by setting the
 * engine's clock, and the seconds run in between let requests and animations finish.
 */
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/store/player_currency.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "events/badges/race_badge.h"
#include "events/event_menu.h"
#include "events/pvp_leaderboard_item.h"
#include "events/race/meadow_race_event.h"
#include "events/race_group.h"
#include "events/social_events_manager.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/time_manager.h"
#include "tests/services/client/connected_client_test.h"
#include "tests/support/screens_test.h"
#include "tests/support/source_dir.h"
#include "ui/novelty.h"

namespace {

using gs::data::Data, gs::data::Dictionary;

// The races that the server offers, as players meet them.
class RaceEventTest : public QuboClientTest {
protected:
    RaceEventTest() { std::filesystem::copy_file(SourceDir("/backend/events.json"), folder + "/backend/events.json"); }

    // Starts the game and comes into the world.
    void Enter() {
        // The order matters: the clock must be synced and the server's answer must have arrived
        // before the schedule is looked at, or no race can begin. A failed assertion leaves only
        // this helper, with race as it was, so tests assert race afterwards.
        Begin();
        // Only raises the level, so a player who returns keeps what was won.
        if (PlayerState::MaxLevelCompleted() < 12) PlayerState::SetMaxLevelCompleted(12);
        ASSERT_TRUE(engine::RunUntil([] { return TimeManager::IsSyncedNow(); }, 10));
        auto& events = ServiceManager::SocialEventsManager();
        events.LoadData();
        engine::RunSeconds(2);
        events.InitScheduledEvents();
        race = MeadowRaceEvent::instance();
    }
    void Win(int tries) {
        // Each win is on a new level.
        level++;
        GameManager->CurrentLevel =
            std::make_shared<CurrentLevel>("mt_" + std::to_string(level), level, LevelLocation::MAIN);
        // The race learns the number of tries from the start signals that come before the win.
        for (int i = 0; i < tries; i++) GlobalEvent->StartLevel.Invoke(LevelLocation::MAIN);
        GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
        engine::RunSeconds(2);
    }

    // The scores of the others, the best first.
    std::vector<std::int64_t> Rivals() {
        bool hasCome = false;
        // The answer comes later, so the engine runs until the callback has been called.
        race->FetchGroup([&](auto&) { hasCome = true; });
        EXPECT_TRUE(engine::RunUntil([&] { return hasCome; }, 10));
        std::vector<std::int64_t> scores;
        // The player's own row is told apart by its address, so the pointer must lead into this
        // same list. The others keep the order of the leaderboard.
        for (auto& row : race->CachedLeaderboard)
            if (&row != race->GetLocalPlayerFromLeaderboard()) scores.push_back(row.Score);
        return scores;
    }
    // Minutes count from start, which a test must set first. The inherited now moves along with
    // the engine's clock.
    void GoTo(std::int64_t minute) { engine::Time->SetWallTime(now = start + minute * 60'000); }
    engine::Ref<MeadowRaceEvent> race;
    std::int64_t start = 0;
    int level = 0;
};

TEST_F(RaceEventTest, FewerTriesBringMorePointsAndTheRivalsStayTheSame) {
    Enter();
    EXPECT_FALSE(race) << "it isn't Sunday";
    // The server opens a race of ten minutes, whatever the weekday.
    world->Command("race 10");
    start = engine::Time->WallTime();
    Enter();
    ASSERT_TRUE(race);
    // The points are running totals: a first try brings 100, a second 60, a third 30, and seven
    // tries still bring 30.
    struct {
        int tries, points;
        const char* medal;
    } wins[] = {{1, 100, "gold"}, {2, 160, "silver"}, {3, 190, "bronze"}, {7, 220, "normal"}};
    for (auto& [tries, points, medal] : wins) {
        Win(tries);
        EXPECT_EQ(race->GetPoints(), points) << tries;
        // The goals of the level tell what it is worth.
        auto told = ServiceManager::SocialEventsManager().GetLevelMedal();
        ASSERT_TRUE(told) << tries;
        EXPECT_EQ(told->Text, Localizer::Key(std::string("fw_banner_") + medal));
    }
    EXPECT_EQ(race->GetPlayerWins(), 1) << "medals are for first tries";
    // The first round meets the old backend and the second a new one on the same folder, so the
    // rivals' scores can't depend on what a backend keeps in memory.
    for (int i = 0; i < 2; i++) {
        Quit();
        // The player comes back 200 seconds after the start, and the clock then moves on to minute
        // five, where the scores are compared.
        now = start + 5 * 60'000 - 100'000;
        Enter();
        ASSERT_TRUE(race);
        GoTo(5);
        EXPECT_EQ(Rivals(), (std::vector<std::int64_t>{300, 220, 150, 70}));
        EXPECT_EQ(race->GetPoints(), 220);
        // The old backend must be gone before the new one opens the same folder. A plain
        // assignment would build the new one first.
        world = nullptr;
        world = std::make_unique<backend::Backend>(
            backend::Backend::Options{folder + "/backend", [] { return engine::Time->WallTime(); }});
    }
}

// Nobody has told of the group before.
TEST_F(RaceEventTest, TheServerKnowsOfTheFirstWinAtOnce) {
    Begin();
    world->Command("race 10");
    Enter();
    ASSERT_TRUE(race);
    // Asks the server itself, not the race and its cached rows. The result stays -1 if no answer,
    // no group or no own row is found, which keeps it apart from a score of 0.
    auto known = [&] {
        std::int64_t score = -1;
        auto read = [&](const Dictionary& answer) {
            auto group = ReadRaceGroup(answer);
            if (auto* own = group ? FindLocalPlayer(*group) : nullptr) score = own->Score;
        };
        ServiceManager::QuboClient().GetPVPGroup(race->EventId(), engine::Nobody, read, [](auto&) {});
        engine::RunSeconds(2);
        return score;
    };
    Win(1);
    EXPECT_EQ(known(), 100);

    // Then it can't be told, and the game is left.
    world->Command("status 500 pvp.updateScore x*");
    Win(1);
    Quit();
    world->Command("mend");
    Enter();
    ASSERT_TRUE(race);
    // Time for the points that were left over to be sent again: 100 and 100 make 200.
    engine::RunSeconds(2);
    EXPECT_EQ(known(), 200);
}

// The answer to the claim is lost, and the game is left.
TEST_F(RaceEventTest, ThirdPlacePaysExactlyOnceAndNotBeforeTheEnd) {
    Begin();
    world->Command("race 10");
    start = engine::Time->WallTime();
    Enter();
    ASSERT_TRUE(race);
    for (int i = 0; i < 4; i++) Win(1);
    while (race->CanCollectReward()) race->CollectReward();
    // Taken after the gifts for medals have been collected, so that later changes come from the
    // final place alone.
    int coins = PlayerState::GetCoinCurrency();
    EXPECT_EQ(race->GetPoints(), 400);
    EXPECT_FALSE(race->CanCollectLeaderboardRewards());
    // The server handles the claim, but the client doesn't hear of it.
    world->Command("lose pvp.ackReward");
    // One minute after the end of the ten-minute race.
    GoTo(11);
    ASSERT_TRUE(race->CanCollectLeaderboardRewards());
    race->CalculatePVPReward();
    engine::RunSeconds(30);
    // Without an answer the client pays nothing yet, even after thirty seconds.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
    // The first return brings the 60 coins that are still owed. The second must leave the sum as
    // it is.
    for (int i = 0; i < 2; i++) {
        Quit();
        Enter();
        // A race that is over but may still owe its prize is looked up in the schedule.
        auto owed = SocialEventsManager::instance()->GetScheduledEvent<MeadowRaceEvent>();
        ASSERT_TRUE(owed);
        if (owed->CanCollectLeaderboardRewards()) owed->CalculatePVPReward();
        engine::RunSeconds(10);
        EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 60);
    }
}

TEST_F(RaceEventTest, WhoStartsWithoutANetworkRacesOnceItIsBack) {
    Begin();
    world->Command("race 10");
    // Two requests for the list of races fail, which is enough for Enter to find none.
    world->Command("status 503 pvp.getEvents x2");
    Enter();
    EXPECT_FALSE(race);
    engine::RunSeconds(2);
    // LoadData isn't called again here: a finished level, and a moment for the answer, must be
    // enough to learn of the race.
    ServiceManager::SocialEventsManager().CompleteLevel(false, {"mt_13", 13, LevelLocation::MAIN});
    engine::RunSeconds(2);
    ServiceManager::SocialEventsManager().InitWaitingEvents();
    EXPECT_TRUE(MeadowRaceEvent::instance());
}

TEST_F(RaceEventTest, WhoLeavesTheGameOpenRacesEachWeek) {
    Enter();
    auto& events = ServiceManager::SocialEventsManager();
    std::int64_t first = engine::Time->WallTime();
    int races = 0;
    for (int day = 0; day < 14; day++) {
        // Counted from the first day, so the seconds that run inside the loop don't add up.
        engine::Time->SetWallTime(first + day * std::int64_t{86'400'000});
        // After a jump of a day the client must sync with the server again before a race can
        // begin.
        client->UpdateServer();
        ASSERT_TRUE(engine::RunUntil([] { return TimeManager::IsSyncedNow(); }, 10));
        events.CompleteLevel(false, {"mt_13", 13, LevelLocation::MAIN});
        engine::RunSeconds(2);
        events.InitScheduledEvents();
        races += bool(MeadowRaceEvent::instance());
    }
    // Fourteen days hold two Sundays, and each gives one race on one of the days looked at.
    EXPECT_EQ(races, 2);
}

// The client asks for the races every ten minutes. Meanwhile the player has joined a new one on another device.
TEST_F(RaceEventTest, ARaceThatOnlyAnotherDeviceKnowsKeepsItsPoints) {
    Enter();
    // In seconds, as end_ts is. It hides the fixture's now, which is in milliseconds.
    auto now = engine::Time->WallTime() / 1000;
    for (auto [id, end] : {std::pair("running", now + 600), {"forgotten", now - 600}})
        PlayerState::SetValue("RazirevizezEvent." + std::string(id), Data::Obj("points", 100, "end_ts", end));
    // The server names neither race. The one that ends in ten minutes must keep its points, while
    // the one that ended ten minutes ago is cleared away.
    ServiceManager::SocialEventsManager().LoadData();
    engine::RunSeconds(2);
    EXPECT_EQ(PlayerState::GetInt("RazirevizezEvent.running.points"), 100);
    EXPECT_FALSE(PlayerState::HasValue("RazirevizezEvent.forgotten"));
}

TEST_F(RaceEventTest, WithoutAServerThereIsNone) {
    Begin(false);
    PlayerState::SetMaxLevelCompleted(15);
    ServiceManager::SocialEventsManager().LoadData();
    // Seven steps of a day pass every weekday, so also the one on which races are held.
    for (int day = 0; day < 7; day++) {
        engine::Time->SetWallTime(engine::Time->WallTime() + 86'400'000);
        ServiceManager::SocialEventsManager().InitScheduledEvents();
        EXPECT_FALSE(MeadowRaceEvent::instance());
    }
}

// The screens of a race, with the others as the server tells of them.
class RaceScreensTest : public ScreensTest {
protected:
    // What the server tells of a race that ends then.
    static void Tell(std::int64_t end) {
        auto& events = *SocialEventsManager::instance();
        auto file = engine::Files->Read(SourceDir("/backend/events.json"));
        auto entry = Data::Get<Dictionary>(gs::data::JSON::Parse<Dictionary>(*file), "race.event");
        entry.Set("startTime", start);
        entry.Set("endTime", end);
        events.SetPVPEvents(Data::Obj("events", Data::Obj("RazirevizezEvent_1", entry)));
    }
    // Only one test names a picture: they run side by side, and each file has one writer.
    void ComeIn(const char* picture = nullptr) {
        ReachWorld();
        PlayerState::SetMaxLevelCompleted(13);
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
        // One second ago, so the race is already open when the schedule is looked at.
        start = engine::Time->WallTime() - 1000;
        // That is 100'000 seconds, a little more than a day, so the race won't end by itself
        // during a test.
        Tell(start + 100'000'000);
        ServiceManager::SocialEventsManager().InitScheduledEvents();
        Novelty::BeginReturn();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen("RazirevizezEventPopup"); }, 5));
        engine::RunSeconds(1);
        if (picture) Take(picture);
        // The invitation is closed by hand, and the world must be idle again before a test goes
        // on.
        MenuManager->PopNow("RazirevizezEventPopup");
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
        race = MeadowRaceEvent::instance();
        ASSERT_TRUE(race);
    }
    // Static because Tell is. ComeIn sets it anew for each test.
    static inline std::int64_t start = 0;
    engine::Ref<MeadowRaceEvent> race;
};

TEST_F(RaceScreensTest, ARaceThatTheServerTakesBackIsOver) {
    ComeIn();
    // Hidden objects are included, so the badge is found whether or not it is showing.
    auto badge = engine::FindComponent<MeadowRaceBadge>(engine::Hidden::Include);
    ASSERT_TRUE(badge && badge->Object().Active());
    race->Tapped();
    EXPECT_TRUE(IsOpen("RazirevizezEventPopup"));
    // An empty list of races means that the server has withdrawn this one.
    SocialEventsManager::instance()->SetPVPEvents(Data::Obj("events", Dictionary::New()));
    engine::RunSeconds(3);
    EXPECT_FALSE(IsOpen("RazirevizezEventPopup"));
    EXPECT_FALSE(MeadowRaceEvent::instance()) << "it has begun anew";
    EXPECT_FALSE(badge->Object().Active());
}

// The server tells of its races again and again, also shortly before the end.
TEST_F(RaceScreensTest, TheLastMedalCountsAndIsPaidAfterTheEnd) {
    ComeIn();
    // The end moves from 100'000 to 200'000 seconds after the start. TimeLeft is in seconds, so
    // more than 190'000 proves that the running race has taken the new end.
    Tell(start + 200'000'000);
    EXPECT_GT(race->TimeLeft(), 190'000) << "it goes on for longer";
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_14", 14, LevelLocation::MAIN);
    GlobalEvent->StartLevel.Invoke(LevelLocation::MAIN);
    GameManager->SetState(GameState::BOARD);
    // The news arrives in the middle of a level. It must not make the race forget the try that has
    // begun, or the win would bring no medal.
    Tell(start + 200'000'000);
    GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
    EXPECT_EQ(race->GetPlayerWins(), 1);
    auto badge = engine::FindComponent<MeadowRaceBadge>(engine::Hidden::Include);
    ASSERT_TRUE(badge && badge->Object().Active());
    // One second after the new end, while the gift for the medal is still owed.
    engine::Time->SetWallTime(start + 200'001'000);
    GameManager->SetState(GameState::WORLD);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("RewardsMenu"); }, 5));
    EXPECT_FALSE(race->CanCollectReward()) << "the final place is next";
    EXPECT_FALSE(badge->Object().Active()) << "a tap would lead nowhere";
}

TEST_F(RaceScreensTest, TheButtonsComeBackWhenARaceEndsBehindItsRules) {
    ComeIn();
    // With points, a tap opens the menu of the race; without any, it opens the popup, as in the
    // test of the withdrawn race.
    race->SetPoints(100);
    race->Tapped();
    engine::RunSeconds(1);
    Press("RazirevizezEventMenu", "Info");
    engine::RunSeconds(1);
    // The menus have taken away at least part of the buttons, so their return below means
    // something.
    EXPECT_NE(GameManager->HUDState(), HUDState::ALL);
    engine::Time->SetWallTime(start + 200'001'000);
    EXPECT_FALSE(MeadowRaceEvent::instance());
    // The rules close over a menu whose race is gone, and all buttons must be back within half a
    // second.
    Press("RazirevizezEventInfo", "Play");
    EXPECT_TRUE(engine::RunUntil([] { return GameManager->HUDState() == HUDState::ALL; }, 0.5f));
}

// The configuration has changed, too, so the world begins with a look at all events.
TEST_F(RaceScreensTest, ARaceThatCannotBeReadKeepsNobodyFromTheWorld) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    auto& events = *SocialEventsManager::instance();
    // The first entry has a word where a number belongs. It must neither stop the second from
    // being scheduled nor keep the player out.
    events.SetPVPEvents(Data::Obj("events", Data::Obj("RazirevizezEvent_1", Data::Obj("LevelRequirement", "all"),
                                                      "RazirevizezEvent_2", Data::Obj("LevelRequirement", 12))));
    ServiceManager::QuboClient().ConfigChangedEvent.Invoke();
    EnterWorld();
    EXPECT_EQ(events.GetScheduledEventsList().back()->EventId(), "RazirevizezEvent_2");
}

// Not over the feast, nor after each win.
TEST_F(RaceScreensTest, WhoIsOfflineReadsOnceInTheWorldThatThePointsWait) {
    ComeIn();
    engine::Device->Reachability = engine::Reachability::None;
    engine::RunSeconds(2);
    // The medal brings a gift, which comes first.
    auto isTold = [] {
        if (auto gift = MenuManager->GetMenu("RewardsMenu")) gift->Send("Tap");
        return IsOpen(GameConst::Menu_WarningPopup);
    };
    for (int level : {14, 15}) {
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("", level, LevelLocation::MAIN);
        GameManager->SetState(GameState::BOARD);
        GlobalEvent->StartLevel.Invoke(LevelLocation::MAIN);
        GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
        engine::RunSeconds(1);
        EXPECT_FALSE(IsOpen(GameConst::Menu_WarningPopup));
        GameManager->SetState(GameState::WORLD);
        // After level 14 the warning must come within 20 seconds. After level 15 the whole time
        // passes without it.
        EXPECT_EQ(engine::RunUntil(isTold, 20), level == 14);
        engine::RunSeconds(0.5f);
        if (level == 14) Take("RaceOffline");
        MenuManager->PopNow(GameConst::Menu_WarningPopup);
    }
}

TEST_F(RaceScreensTest, OnesOwnPlaceIsSeenAtOnce) {
    ComeIn("RacePopup");
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_14", 14, LevelLocation::MAIN);
    GlobalEvent->StartLevel.Invoke(LevelLocation::MAIN);
    GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
    // Replaces the points of the win: the race goes from 260 to 360, and the menu shows the climb.
    race->SetPoints(360);
    race->SetPointsLast(260);
    const char* names[] = {"Maia", "Tomo", "Ines", "Bram"};
    const char* animals[] = {"Zebra", "Parakeet", "Lion", "Tortoise"};
    for (int i = 0; i < 4; i++) {
        BasicLeaderboardModel row;
        // The rivals have 450, 360, 270 and 180, so Tomo's 360 equals the player's new score.
        row.Score = 450 - 90 * i;
        row.Player.MyPlayerData = PlayerData(names[i], 12, animals[i], names[i], 3);
        row.Player.MySocialFriend = SocialFriend{names[i], names[i]};
        race->CachedLeaderboard.push_back(row);
    }
    BasicLeaderboardModel own;
    // With 260 the player is fourth, just behind 270. With 360 it is second, and the tie goes to
    // the player.
    own.Score = 260;
    own.NewScore = 360;
    own.NewRank = 2;
    // The client's own id marks this row as the local player.
    own.Player.MySocialFriend = SocialFriend{ServiceManager::QuboClient().ClientId(), "Me"};
    race->CachedLeaderboard.push_back(own);
    BasicLeaderboard::SortAndRank(race->CachedLeaderboard);
    race->RankUpdated = true;
    race->Tapped();
    // Early enough to show the old places; four seconds later the climb is over.
    engine::RunSeconds(0.5f);
    Take("RaceBefore");
    engine::RunSeconds(4);
    Take("RaceAfter");
    auto lanes = MenuManager->GetMenu("RazirevizezEventMenu")->FindAllBelow<PVPLeaderboardItem>();
    // The highest on the screen comes first, so the index is the place counted from zero.
    std::ranges::sort(lanes, std::greater(), [](auto& lane) { return lane->Object().Position().y; });
    ASSERT_EQ(lanes.size(), 5u);
    EXPECT_TRUE(lanes[1]->IsLocal) << "above Tomo, who has as many points";
    Press("RazirevizezEventMenu", "SecondGift");
    engine::RunSeconds(0.6f);
    Take("RaceGift");
    Press("RazirevizezEventMenu", "Info");
    engine::RunSeconds(1);
    Take("RaceRules");
    Press("RazirevizezEventInfo", "Play");
    engine::RunSeconds(1);
    Press("RazirevizezEventMenu", "Close");
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("RewardsMenu"); }, 5));
    // Several gifts may follow each other, so each poll taps the open one until the world is idle.
    auto isPaid = [] {
        if (auto gift = MenuManager->GetMenu("RewardsMenu")) gift->Send("Tap");
        return ServiceManager::WorldTouch().IsWorldIdle();
    };
    ASSERT_TRUE(engine::RunUntil(isPaid, 20));

    MenuManager->PushMenu("RazirevizezEventBanner");
    // The picture is taken while the banner is up; two seconds later it must have closed by
    // itself.
    engine::RunSeconds(2.6f);
    Take("RaceBanner");
    engine::RunSeconds(2);
    EXPECT_FALSE(IsOpen("RazirevizezEventBanner"));

    // The badge leads there before a level, too, and back to it.
    Press(GameConst::Menu_StatusBanner, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    engine::RunSeconds(1);
    race->Tapped();
    // The row held 260 with 360 as its new score. Once the climb has been shown, 360 is the score
    // itself.
    EXPECT_EQ(race->GetLocalPlayerFromLeaderboard()->Score, 360) << "no newer answer has come";
    engine::RunSeconds(1);
    Take("RaceBeforeLevel");
    auto text = MenuManager->GetMenu("RazirevizezEventMenu")->Find<EventMenu>()->ButtonText;
    EXPECT_EQ(text->Text(), "Great") << "it only leads back";
    Press("RazirevizezEventMenu", "Info");
    engine::RunSeconds(1);
    Press("RazirevizezEventInfo", "Play");
    engine::RunSeconds(1);
    Press("RazirevizezEventMenu", "Close");
    engine::RunSeconds(1);
    // Closing the race leads back to the menu before the level, which still keeps the world busy.
    EXPECT_FALSE(ServiceManager::WorldTouch().IsWorldIdle());
    Press(GameConst::Menu_PregameMenu, "Play");
    EXPECT_TRUE(Reach(GameState::BOARD, 10));
}
}
