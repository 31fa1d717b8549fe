/*
 * Checks a monthly event in which pieces collected in won levels fill a catwalk, and a full
 * catwalk gives clothes. The tests set the clock, load the event from the configuration file and
 * then play levels without a board, by invoking the global events that mark a level's course.
 * Pieces are noted while a level runs and booked when its remaining moves are reported, while a
 * lost level drops them. The first fixture works on the event alone, the second drives its menus
 * in the running world. Clock, progress, inventory and configuration are shared, so clock and
 * progress are set before the event is loaded.
 */
#include "app/flow/board_ports.h"
#include "app/game/current_level.h"
#include "app/player/player_tutorials.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "board/model/block_model.h"
#include "board/model/board_game.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "engine/base/json.h"
#include "engine/base/record.h"
#include "events/catwalk_event.h"
#include "tests/support/player_test.h"
#include "tests/support/screens_test.h"

namespace {

// Numbers as the inventory takes them: lion is who wears an outfit, topHat an outfit that is
// expected to bring no bonus.
constexpr int lion = 1, topHat = 37;

// A day of the year 2025, from 1 on, at ten o'clock.
void GoTo(int day) {
    // In seconds, while the clock is set in milliseconds; 36000 is ten hours. Days simply run on:
    // 34 is 3 February, 62 is 3 March and 367 is 2 January of the next year. The zone is fixed so
    // that the day doesn't depend on the machine.
    constexpr std::int64_t newYear = 1735689600;
    engine::Time->SetZone("UTC");
    engine::Time->SetWallTime((newYear + (day - 1) * 86400 + 36000) * 1000);
}

// The catwalk that the stand-in server's configuration brings.
Ref<CatwalkEvent> OpenCatwalk() {
    std::string file = SourceDir("/backend/configuration.json");
    auto sample = engine::Json::Parse(engine::Files->Read(file).value(), file);
    // The configuration has to be in place before the manager loads and schedules its events. The
    // Tick at the end then lets the catwalk open or stay closed by clock and progress.
    engine::ReadOver(*GameConfig::instance().Events, *sample.Find("tree")->Find("Events"), file);
    auto& events = ServiceManager::SocialEventsManager();
    events.LoadData();
    events.InitScheduledEvents();
    GlobalEvent->Tick.Invoke();
    return CatwalkEvent::instance();
}

void Collect(int pieces) {
    GlobalEvent->StartLevel.Invoke(LevelLocation::MAIN);
    auto piece = std::make_shared<BlockModel>(BlockColors::BLUE, BlockTypes::MATCH);
    // Sent once before BAHBAH is set, as an ordinary piece that must not count. Collect(5)
    // therefore sends six pieces and stands for five. The same object is sent again and again,
    // because the count goes by calls.
    GlobalEvent->CollectPiece.Invoke(piece, "Lion");
    piece->Set(BlockModel::BlockModifier::BAHBAH);
    for (int i = 0; i < pieces; i++) GlobalEvent->CollectPiece.Invoke(piece, "Lion");
}
void Win(int pieces) {
    Collect(pieces);
    // This call books what the level collected. After Collect alone the catwalk's count hasn't
    // moved yet.
    GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
}

class CatwalkEventTest : public PlayerTest {
protected:
    CatwalkEventTest() { ComeIn(3); }
    // With 19 levels won, level 20 is next, the first for which the event opens. Called again, it
    // brings the player back on another day, and a Restart before it makes the saved state count.
    void ComeIn(int day, int won = 19) {
        GoTo(day);
        PlayerState::SetMaxLevelCompleted(won);
        catwalk = OpenCatwalk();
    }
    // In seconds until the notice, 0 without one.
    int Delay(NotificationCategory category) {
        DynamicDelayNotificationData data;
        data.Category = category;
        auto notices = catwalk->SetupNotifications(data);
        // If there are several notices, the first one is taken.
        return notices.empty() ? 0 : notices[0].DelayInSeconds;
    }
    Ref<CatwalkEvent> catwalk;
};

TEST_F(CatwalkEventTest, ItIsOpenForAWeekFromLevelTwentyOn) {
    EXPECT_TRUE(catwalk->IsActive());
    // The week begins on the 1st, so 7 January is its last day and the 8th is out.
    GoTo(7);
    GlobalEvent->Tick.Invoke();
    EXPECT_TRUE(catwalk->IsActive());
    GoTo(8);
    GlobalEvent->Tick.Invoke();
    EXPECT_FALSE(catwalk->IsActive());
    Restart();
    ComeIn(367);
    EXPECT_TRUE(catwalk->IsActive());
    // Set back from 2 January of the next year to 8 January of this one. The event must close by
    // the clock alone, as no Tick follows.
    GoTo(8);
    EXPECT_FALSE(catwalk->IsActive()) << "the clock was ahead";
    Restart();
    PlayerState::TutorialFeatureUnlock(CatwalkEvent::FEATURE, false);
    // 4 February lies within the week, so it is the progress of 18 levels that keeps the event
    // closed.
    ComeIn(35, 18);
    EXPECT_FALSE(catwalk->IsActive()) << "level 19 is next";
}

TEST_F(CatwalkEventTest, StagesFillOneAfterTheOther) {
    auto config = catwalk->Config();
    // These are the sizes of the stages, not totals: they end at 5, 15 and 30. The change is made
    // on a copy, which SetConfig and Init then hand to the event.
    for (auto& line : config.FashionLines) line.Catwalks[0].ProgressTiers = {5, 10, 15};
    catwalk->SetConfig(config);
    catwalk->Init();
    struct Case {
        int collected, stage, count, most;
        bool isComplete;
    };
    // 7 collected are 5 for the first stage and 2 of 10 in the second; 29 are 15 for two stages
    // and 14 of 15 in the third. From 30 on stage, count and most are 0, so the stage alone can't
    // tell a full catwalk from an empty one.
    for (auto& [collected, stage, count, most, isComplete] : {Case{0, 0, 0, 5, false},
                                                              {5, 1, 0, 10, false},
                                                              {7, 1, 2, 10, false},
                                                              {29, 2, 14, 15, false},
                                                              {30, 0, 0, 0, true},
                                                              {99, 0, 0, 0, true}}) {
        SCOPED_TRACE(collected);
        catwalk->SetCollected(collected);
        EXPECT_EQ(catwalk->GetTierIndex(collected), stage);
        EXPECT_EQ(catwalk->GetTierNumerator(collected), count);
        EXPECT_EQ(catwalk->GetTierDenominator(collected), most);
        // Once the catwalk is full, most is 0, and the fill has to be 0 as well instead of a
        // division by zero.
        EXPECT_FLOAT_EQ(catwalk->GetFillForCollected(collected), most ? float(count) / float(most) : 0);
        EXPECT_EQ(catwalk->IsCatwalkComplete(), isComplete);
    }
}

TEST_F(CatwalkEventTest, AFashionWithoutClothesIsNeverShown) {
    // A reference into the live configuration. OpenCatwalk isn't called afterwards, because it
    // would read the file over this change.
    auto& lines = GameConfig::instance().Events->Catwalk.FashionLines;
    // The stages are taken from the first line, so it is the missing clothes that keep the event
    // closed on 3 February.
    lines = {{.Name = "empty", .Catwalks = lines[0].Catwalks}};
    GoTo(34);
    ServiceManager::SocialEventsManager().LoadData();
    GlobalEvent->Tick.Invoke();
    EXPECT_FALSE(CatwalkEvent::instance()->IsActive());
}

TEST_F(CatwalkEventTest, ClothesInVogueAddHalfToWonLevels) {
    struct Case {
        int outfit, pieces, counted;
    };
    int inVogue = FashionLine::OutfitOf(catwalk->Line()->FashionTrend[0]).value();
    // The half is rounded down: 3 pieces bring 1.5, counted as 1, which makes 4, and a single
    // piece brings nothing extra. Outfit 0 stands for wearing none.
    for (auto [outfit, pieces, counted] : {Case{inVogue, 3, 4}, {inVogue, 1, 1}, {topHat, 8, 8}, {0, 8, 8}}) {
        // Takes off what the case before put on. Otherwise the last case would still wear topHat.
        InventoryManager::UnequipCurrentOutfit(lion, false);
        if (outfit && !InventoryManager::IsOutfitUnlocked(outfit)) InventoryManager::UnlockOutfit(outfit);
        if (outfit) InventoryManager::EquipOutfit(lion, outfit, false);
        catwalk->SetCollected(0);
        Collect(pieces);
        // The pieces of the lost level must be gone before the win that follows. If they were
        // kept, 3 and 3 in vogue would count as 9 instead of 4.
        GlobalEvent->LevelLost.Invoke();
        EXPECT_EQ(catwalk->GetCollected(), 0);
        Win(pieces);
        EXPECT_EQ(catwalk->GetCollected(), counted) << outfit << " with " << pieces;
        EXPECT_EQ(catwalk->NumBonus, counted - pieces);
    }
}

// In the last cascade and the feast. The clothes' share of all of it is rounded once.
TEST_F(CatwalkEventTest, WhatBreaksAfterTheLastGoalCountsToo) {
    int inVogue = FashionLine::OutfitOf(catwalk->Line()->FashionTrend[0]).value();
    InventoryManager::UnlockOutfit(inVogue);
    InventoryManager::EquipOutfit(lion, inVogue, false);
    // 3 pieces before the last goal and 5 after it are 8, and with the half 12. Rounded apart they
    // would make 4 + 7 = 11. The second round adds another 12 to the same total.
    for (int counted : {12, 24}) {
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_20", 20, LevelLocation::MAIN);
        Collect(3);
        // The level counts as won while pieces still break. The five below arrive after the moves
        // were reported and are booked without a further report.
        GameManager->CurrentLevel->IsWon = true;
        GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
        auto piece = std::make_shared<BlockModel>(BlockColors::BLUE, BlockTypes::MATCH);
        piece->Set(BlockModel::BlockModifier::BAHBAH);
        for (int i = 0; i < 5; i++) GlobalEvent->CollectPiece.Invoke(piece, "Lion");
        EXPECT_EQ(catwalk->GetCollected(), counted);
        EXPECT_EQ(catwalk->NumCollected, counted);
    }
}

// The app was started after the last one had closed.
TEST_F(CatwalkEventTest, OneThatOpensDuringALevelBeginsEmpty) {
    // Three pieces are booked in January. On the 31st the event is closed, and February's opens
    // with the Tick in the middle of the level. No piece is collected after that, so a count above
    // 0 would be left over from January.
    Win(3);
    ComeIn(31);
    GlobalEvent->StartLevel.Invoke(LevelLocation::MAIN);
    GoTo(32);
    GlobalEvent->Tick.Invoke();
    ASSERT_TRUE(catwalk->IsActive());
    GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
    EXPECT_EQ(catwalk->GetCollected(), 0);
}

// What was left on the boards before doesn't count.
TEST_F(CatwalkEventTest, YarnStillComesAfterTenLostLevels) {
    BoardPorts::Connect();
    for (int level = 0; level < 11; level++) {
        GlobalEvent->StartLevel.Invoke(LevelLocation::MAIN);
        int taken = 0;
        // So many tries show both a level without yarn and a level with a second one: exactly one
        // may come, and the next StartLevel allows another.
        for (int i = 0; i < 20'000; i++) taken += IBoardGame::Get().TakeBahBahPiece();
        EXPECT_EQ(taken, 1) << level;
        GlobalEvent->LevelLost.Invoke();
    }
    EXPECT_EQ(IBoardGame::Get().StartingBahBahPieces().most, 2);
    GoTo(8);
    // Asked right after the clock was moved, without a Tick: the board gets no more yarn from a
    // closed event.
    EXPECT_FALSE(IBoardGame::Get().TakeBahBahPiece());
    EXPECT_EQ(IBoardGame::Get().StartingBahBahPieces().most, 0);
}

TEST_F(CatwalkEventTest, EachCatwalkBringsClothesAndEachMonthOthers) {
    std::set<std::string> fashions;
    // 3 January and 3 February. Each month has two catwalks, of 5 and 10 pieces, which together
    // give two of the fashion's three clothes.
    for (int day : {3, 34}) {
        ComeIn(day);
        ASSERT_TRUE(catwalk->IsActive()) << day;
        fashions.insert(catwalk->Line()->Name);
        EXPECT_EQ(catwalk->GetAvailableRewards().size(), 3u);
        for (int pieces : {5, 10}) {
            Win(pieces);
            // The booked pieces and the unopened crate have to survive a restart, so they are
            // checked on the event as it is loaded anew.
            Restart();
            ComeIn(day);
            ASSERT_TRUE(catwalk->IsCatwalkComplete()) << pieces;
            EXPECT_TRUE(catwalk->CanCollectReward()) << "no other level before the crate is open";
            auto clothes = catwalk->GetAvailableRewards().front();
            catwalk->CollectReward(clothes);
            EXPECT_FALSE(catwalk->CanCollectReward());
            EXPECT_TRUE(clothes->IsOwned());
            EXPECT_TRUE(catwalk->GetRewardCollected(clothes->Type()));
            // After the first crate the second catwalk begins at 0. After the second crate no
            // other follows, and the count stays as it is.
            EXPECT_EQ(catwalk->GetCollected() == 0, pieces == 5);
        }
        EXPECT_FALSE(catwalk->IsActive());
        GlobalEvent->Tick.Invoke();
        EXPECT_FALSE(catwalk->IsActive()) << "once a month";
    }
    EXPECT_EQ(fashions.size(), 2u);

    // The player has two of three clothes of each fashion. The last ones bring the catwalk twice more.
    for (int day : {62, 93}) {
        // 3 March and 3 April. One piece of clothing is left in each fashion, so these months are
        // over after the first catwalk.
        ComeIn(day);
        ASSERT_TRUE(catwalk->IsActive()) << day;
        Win(5);
        ASSERT_EQ(catwalk->GetAvailableRewards().size(), 1u);
        catwalk->CollectReward(catwalk->GetAvailableRewards().front());
        EXPECT_FALSE(catwalk->IsActive()) << "nobody collects for nothing";
    }
    // By 3 May the player owns the six clothes of both fashions, so there is nothing to open for.
    ComeIn(123);
    EXPECT_FALSE(catwalk->IsActive());
    EXPECT_EQ(Delay(NotificationCategory::FS_Start), 0) << "it stays closed";
}

// The last yarn may come in the last minute of the week, in a level that is won after it.
TEST_F(CatwalkEventTest, ACrateThatWasEarnedWaitsUntilItIsOpened) {
    // Collected on 3 January and won on the 8th. The level began while the event was open, so its
    // five pieces still count and fill the first catwalk.
    Collect(5);
    GoTo(8);
    GlobalEvent->Tick.Invoke();
    GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
    EXPECT_TRUE(catwalk->CanCollectReward());
    Restart();
    ComeIn(34);
    ASSERT_TRUE(catwalk->CanCollectReward()) << "also in the next month";
    // January's crate has to be opened before February's catwalk can begin, which the Tick then
    // does. Three clothes on offer mean another fashion, since January's has two left.
    catwalk->CollectReward(catwalk->GetAvailableRewards().front());
    GlobalEvent->Tick.Invoke();
    EXPECT_TRUE(catwalk->IsActive());
    EXPECT_EQ(catwalk->GetCollected(), 0);
    EXPECT_EQ(catwalk->GetAvailableRewards().size(), 3u) << "another fashion";
}

TEST_F(CatwalkEventTest, NoticesTellWhenItBeginsAndEnds) {
    constexpr int day = 86400, hour = 3600;
    // Counted from 3 January at ten: 5 days less 11 hours and a second is 22:59:59 on the 7th, one
    // hour before the last second of the week.
    EXPECT_EQ(Delay(NotificationCategory::FS_End), 5 * day - 11 * hour - 1);
    // 29 days less an hour is nine o'clock on 1 February, when the next one has begun.
    EXPECT_EQ(Delay(NotificationCategory::FS_Start), 29 * day - hour);
    GoTo(20);
    EXPECT_EQ(Delay(NotificationCategory::FS_End), 0);
    ComeIn(34);
    EXPECT_GT(Delay(NotificationCategory::FS_End), 0);
    // 5 and 10 pieces fill both catwalks of the month, and with both crates opened its end is no
    // longer worth a notice.
    for (int pieces : {5, 10}) {
        Win(pieces);
        catwalk->CollectReward(catwalk->GetAvailableRewards().front());
    }
    EXPECT_EQ(Delay(NotificationCategory::FS_End), 0) << "there is nothing left to miss";
    EXPECT_GT(Delay(NotificationCategory::FS_Start), 0);
}

// ---------------------------------------------------------------------- Its screens

class CatwalkScreensTest : public ScreensTest {
protected:
    // Static and without arguments, so that RunUntil can take it as its condition.
    static bool IsIdle() { return ServiceManager::WorldTouch().IsWorldIdle(); }
    void OpenWorld() {
        GoTo(3);
        ReachWorld();
        PlayerState::SetMaxLevelCompleted(19);
        // The event is opened in a world that has come to rest. The two seconds after it give what
        // it sets off time to happen.
        ASSERT_TRUE(engine::RunUntil(IsIdle));
        catwalk = OpenCatwalk();
        engine::RunSeconds(2);
        ASSERT_TRUE(catwalk && catwalk->IsActive());
    }
    // Marks the last step of the explanation as done. From then on the menu can be used and closed
    // without going through the panels.
    static void Explained() { PlayerState::TutorialCompleted(GameConst::TUTORIAL_FashionIntro_7, true, false); }
    Ref<CatwalkEvent> catwalk;
};

TEST_F(CatwalkScreensTest, TheFirstLookIsExplained) {
    OpenWorld();
    Take("CatwalkBadge");
    // A notice leads there, too.
    ServiceManager::SocialEventsManager().OpenEvent("fashion");
    engine::RunSeconds(2);
    // Panels 1 to 5 are passed by their own button, pressed twice for each. As long as one stands
    // there, the menu's Close must have no effect.
    for (int panel = 1; panel <= 5; panel++) {
        auto name = "FashionIntro-" + std::to_string(panel);
        ASSERT_TRUE(IsOpen(name));
        Take("CatwalkIntro" + std::to_string(panel));
        Press("ZaduduvAzuzodMenu", "Close");
        EXPECT_TRUE(IsOpen("ZaduduvAzuzodMenu")) << "not before it is explained";
        Press(name, "ContinueButton");
        Press(name, "ContinueButton");
        engine::RunSeconds(2);
    }
    ASSERT_TRUE(IsOpen("FashionIntro-6"));
    Take("CatwalkIntro6");
    // Panel 6 is passed in another way: it goes when the style menu opens, and panel 7 follows
    // once Play has led back from there.
    MenuManager->GetMenu("ZaduduvAzuzodMenu")->Send("StylePressed");
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen("FashionIntro-6"));
    Take("CatwalkStyle");
    Press("FashionStyleMenu", "Play");
    engine::RunSeconds(2);
    Take("CatwalkIntro7");
    Press("FashionIntro-7", "ContinueButton");
    Press("FashionIntro-7", "ContinueButton");
    engine::RunSeconds(1);
    Press("ZaduduvAzuzodMenu", "Info");
    engine::RunSeconds(1);
    Take("CatwalkInfo");
    Press("FashionInfoMenu", "Close");
    engine::RunSeconds(1);
    // With the seventh panel passed, the same Close that did nothing before now leads back to the
    // world.
    Press("ZaduduvAzuzodMenu", "Close");
    EXPECT_TRUE(engine::RunUntil(IsIdle, 5));
}

TEST_F(CatwalkScreensTest, WhoHeardTheExplanationOnAnotherDeviceMeanwhileCanLeave) {
    OpenWorld();
    ServiceManager::SocialEventsManager().OpenEvent("fashion");
    engine::RunSeconds(2);
    ASSERT_TRUE(IsOpen("FashionIntro-1"));
    // Says that the explanation is done while its first panel is still open. The way through the
    // style menu must then end in a menu that can be closed, though the other panels weren't
    // passed.
    Explained();
    MenuManager->GetMenu("ZaduduvAzuzodMenu")->Send("StylePressed");
    engine::RunSeconds(1);
    Press("FashionStyleMenu", "Play");
    engine::RunSeconds(1);
    Press("ZaduduvAzuzodMenu", "Close");
    EXPECT_TRUE(engine::RunUntil(IsIdle, 5));
}

TEST_F(CatwalkScreensTest, AFullCatwalkOpensACrate) {
    OpenWorld();
    Explained();
    // Two of the five pieces: the menu opens on a half-filled catwalk, and Close leads straight
    // back to the world.
    Win(2);
    catwalk->Tapped();
    engine::RunSeconds(0.5f);
    Film("CatwalkFills", 12, 0.2f);
    Take("CatwalkMenu");
    Press("ZaduduvAzuzodMenu", "Close");
    ASSERT_TRUE(engine::RunUntil(IsIdle, 5));
    // What follows a level.
    Win(3);
    // Queues what the event has to show after a level, and PushChain sets it going. With 2 + 3 = 5
    // pieces the first catwalk is full, so Close leads on to the crates this time.
    ServiceManager::SocialEventsManager().ChainEventRewards();
    GameManager->ActionFSM->PushChain();
    engine::RunSeconds(3);
    Take("CatwalkFull");
    Press("ZaduduvAzuzodMenu", "Close");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("ZaduduvAzuzodRewardsMenu"); }, 5));
    engine::RunSeconds(1);
    Take("CatwalkCrates");
    auto left = catwalk->GetAvailableRewards().size();
    auto crates = MenuManager->GetMenu("ZaduduvAzuzodRewardsMenu");
    crates->Send("CratePicked", 1);
    // A second pick right after the first, with no frame in between. It must not open another
    // crate, so one reward goes and not two.
    crates->Send("CratePicked", 0);
    EXPECT_EQ(catwalk->GetAvailableRewards().size(), left - 1);
    Film("CatwalkBurst", 12, 0.1f);
    engine::RunSeconds(1.5f);
    Take("CatwalkPrize");
    Press("ZaduduvAzuzodRewardsMenu", "Continue");
    ASSERT_TRUE(engine::RunUntil(IsIdle, 5));
    EXPECT_FALSE(catwalk->IsCatwalkComplete());

    // These still stood there when another device had opened one.
    crates = MenuManager->PushMenu("ZaduduvAzuzodRewardsMenu");
    engine::RunSeconds(1);
    // No catwalk is full now, so this pick gives nothing and the menu closes by itself.
    crates->Send("CratePicked", 0);
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen("ZaduduvAzuzodRewardsMenu"));
    EXPECT_EQ(catwalk->GetAvailableRewards().size(), left - 1);
}

TEST_F(CatwalkScreensTest, EachStageHasALamp) {
    OpenWorld();
    Explained();
    for (int stages : {2, 5}) {
        // Changes the stages of the live catwalk directly, past its const. Cutting to 2 keeps the
        // first ones, and growing from 2 to 5 appends three stages of 9 pieces.
        const_cast<Catwalk*>(catwalk->GetCatwalk())->ProgressTiers.resize(std::size_t(stages), 9);
        catwalk->Tapped();
        engine::RunSeconds(1);
        Take("CatwalkLamps" + std::to_string(stages));
        auto menu = MenuManager->GetMenu("ZaduduvAzuzodMenu");
        auto lamps = menu->Child("Screen/Panel/Way/Lamps")->Children();
        // Counts the lamps that are switched on, since the menu may hold more of them than it
        // shows.
        EXPECT_EQ(std::ranges::count_if(lamps, [](auto& lamp) { return lamp->Active(); }), stages);
        Press("ZaduduvAzuzodMenu", "Close");
        engine::RunSeconds(1);
    }
}

TEST_F(CatwalkScreensTest, WhoHasAllClothesAlreadyCanLeave) {
    OpenWorld();
    // The clothes are redeemed past the catwalk while it is open, so the full one has nothing left
    // to give. The rewards menu must still offer a way out through Continue.
    for (auto& clothes : catwalk->GetAvailableRewards()) clothes->Redeem(false);
    Win(5);
    catwalk->Tapped();
    engine::RunSeconds(1);
    Press("ZaduduvAzuzodRewardsMenu", "Continue");
    EXPECT_TRUE(engine::RunUntil(IsIdle, 5));
    EXPECT_FALSE(catwalk->IsActive());
}

TEST_F(CatwalkScreensTest, WhatIsLeftCanBeBoughtOnce) {
    OpenWorld();
    Explained();
    // Enough for the price of 450 that is checked below.
    PlayerState::AddCoinCurrency(1000, false);
    // The offer waits until the player has the world back.
    MenuManager->PushMenuState(GameConst::Menu_SettingsMenu, GameStateGroup::WORLD);
    GoTo(8);
    // The week is over, but under the open settings menu the offer must not even wait in the stack
    // for these two seconds.
    EXPECT_FALSE(engine::RunUntil(
        [] { return GameManager->ActionFSM->ContainsStateInStack("ActionMenu-FashionLastChanceMenu"); }, 2));
    MenuManager->PopNow(GameConst::Menu_SettingsMenu);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("FashionLastChanceMenu"); }, 5));
    engine::RunSeconds(1);
    Take("CatwalkLastChance");
    Press("FashionLastChanceMenu", "Close");
    ASSERT_TRUE(engine::RunUntil(IsIdle, 5));
    engine::RunSeconds(1.5f);
    Take("CatwalkLastBadge");
    // Back within the week there is no last chance, and on the 8th it is there again: closing the
    // offer before hasn't used it up.
    GoTo(7);
    EXPECT_FALSE(catwalk->IsActiveLastChance()) << "the clock was ahead";
    GoTo(8);
    catwalk->Tapped();
    engine::RunSeconds(1);
    Press("FashionLastChanceMenu", "Buy");
    engine::RunSeconds(0.5f);
    Take("CatwalkConfirm");
    // Read just before Confirm, so the difference is what this press takes. The one price covers
    // whatever is left of the fashion.
    int coins = PlayerState::GetCoinCurrency();
    Press("FashionLastChanceMenu", "Confirm");
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins - 450);
    EXPECT_TRUE(catwalk->GetAvailableRewards().empty());
    ASSERT_TRUE(engine::RunUntil(IsIdle, 5));
    catwalk->Tapped();
    EXPECT_TRUE(IsIdle()) << "it is over";
    // The next month has another catwalk, and an offer of its own.
    GoTo(34);
    // On 3 February the event opens by itself as the world runs on, without OpenCatwalk.
    ASSERT_TRUE(engine::RunUntil([this] { return catwalk->IsActive(); }, 5));
    // 8 February, the first day after that week. January's purchase must not hold back the new
    // offer.
    GoTo(39);
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen("FashionLastChanceMenu"); }, 5));
}
}
