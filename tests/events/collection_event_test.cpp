/*
 * Plays a collection event through the social events service, without screens or boards. A level
 * is StartLevel(), some Collect() calls and CompleteLevel(); ChainEventDialogs() then pays what a
 * full stage owes. Restart() or Kill() followed by ComeIn() is a new start of the app, after which
 * progress and payments have to come from what was saved. Most tests compare the active goal or
 * the coins before and after such a start.
 */
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "board/model/block_model.h"
#include "board/view/block_pictures.h"
#include "engine/platform/device.h"
#include "events/collection/collection_event.h"
#include "events/social_events_manager.h"
#include "tests/support/player_test.h"

namespace {

// In seconds, like the times in the config. The engine's clock takes milliseconds, hence the
// factor 1000 wherever it is set.
constexpr std::int64_t start = 1'700'000'000;

// The service with a collection of three stages, which pay 1, 2 and 3 coins.
class CollectionEventTest : public PlayerTest {
protected:
    CollectionEventTest() {
        PlayerState::SetMaxLevelCompleted(5);
        ComeIn(Event());
    }

    // Puts the clock back to ten seconds into the run each time, so restarts never use up its 1000
    // seconds. The config has to be in place before Init().
    static void ComeIn(CollectionEventConfig event) {
        engine::Time->SetWallTime((start + 10) * 1000);
        GameConfig::instance().Events->Collection.Events = {std::move(event)};
        Events().Init();
    }
    static CollectionEventConfig Event() {
        CollectionEventConfig event;
        event._startTime = start;
        event._duration = 1000;
        auto add = [&](const char* kind, int amount) {
            // Counted before the stage is added, so the first pays 1. Paid one after the other,
            // the stages bring the player to 1, 3 and 6 coins.
            int coins = int(event.Tiers.size()) + 1;
            event.Tiers.push_back({.Goal = {kind, amount}, ._serializedRewards = {{"Coins", coins}}});
        };
        add("blue", 10);
        add("purple_bomb_breaker", 3);
        add("red", 1);
        return event;
    }
    static ISocialEventsManager& Events() { return ServiceManager::SocialEventsManager(); }
    // Needs a running event with a stage still open. Once a stage is full this means the next one,
    // so call it anew instead of keeping the reference.
    static const CollectionGoal& Goal() { return *CollectionEvent::Get()->GetActiveGoal(); }
    static CurrentLevel Level(int number, LevelLocation location = LevelLocation::MAIN) {
        return {"mt_" + std::to_string(number), number, location};
    }

    // A level in which so many pieces of a kind break.
    static void Play(const char* kind, int count, bool won = true, const CurrentLevel& level = Level(6)) {
        Events().StartLevel(level);
        for (int i = 0; i < count; i++) Events().Collect(kind);
        Events().CompleteLevel(won, level);
    }
};

TEST_F(CollectionEventTest, OnlyWonLevelsFillAStageAndTheRestIsLost) {
    Play("blue", 4);
    EXPECT_EQ(Goal().Progress, 4);
    Play("blue", 9, false);
    Play("blue_rocket", 9);
    EXPECT_EQ(Goal().Progress, 4);
    // 4 + 9 would be 13. The stage stops at 10, and the other three don't pass to the next.
    Play("blue", 9);
    EXPECT_EQ(CollectionEvent::Get()->Tiers()[0].Goal.Progress, 10);
    EXPECT_EQ(Goal().Name, "purple_bomb_breaker");
    EXPECT_EQ(Goal().Progress, 0);
    Play("blue_bomb_breaker", 2);
    EXPECT_EQ(Goal().Progress, 2) << "all bombs count";

    Restart();
    ComeIn(Event());
    EXPECT_EQ(CollectionEvent::Get()->ActiveIndex(), 1);
    EXPECT_EQ(Goal().Progress, 2);
    auto other = Event();
    // The saved progress belongs to a list of three stages. With two it no longer fits, and
    // counting starts over.
    other.Tiers.pop_back();
    ComeIn(other);
    EXPECT_EQ(CollectionEvent::Get()->ActiveIndex(), 0) << "these are other stages";
}

TEST_F(CollectionEventTest, EachStageIsPaidOnceAlsoAfterARestart) {
    Play("blue", 10);
    Play("red_bomb_breaker", 3);
    // Two stages are full, but one call pays one stage: 1 coin, then 2 more. The third call finds
    // nothing left to pay, although the app was restarted in between.
    for (int coins : {1, 3, 3}) {
        Events().ChainEventDialogs();
        EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
        Restart();
        ComeIn(Event());
    }
    Play("red", 1);
    EXPECT_TRUE(CollectionEvent::Get()->GoalsMet());
    Events().ChainEventDialogs();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 6);
    EXPECT_TRUE(CollectionEvent::Get()) << "it ends with its last menu";
    // The app ends among those menus.
    Restart();
    ComeIn(Event());
    EXPECT_FALSE(CollectionEvent::Get());
}

TEST_F(CollectionEventTest, APaidStageStaysFullWhenItWantsMoreLater) {
    auto larger = Event();
    // The stages now want 40, 12 and 4. The first holds 10 of 40 but was paid, so it must not open
    // again. Other amounts, unlike another number of stages, keep the progress.
    for (auto& tier : larger.Tiers) tier.Goal.Amount *= 4;
    Play("blue", 10);
    Events().ChainEventDialogs();
    Play("blue_bomb_breaker", 2);
    Restart();
    ComeIn(larger);
    EXPECT_EQ(CollectionEvent::Get()->ActiveIndex(), 1);
    EXPECT_EQ(Goal().Progress, 2);
}

TEST_F(CollectionEventTest, AlsoTheWorldKnowsThePictureOfWhatItWants) {
    for (auto goal : {"blue", "purple_bomb_breaker", "cocoon_0", "metal_rock_0", "line_breaker"})
        EXPECT_TRUE(LevelEditorUtil::GetSpriteForBlockType(goal)) << goal;
}

// Between a win and the world lies the button that leads to the next level at once.
TEST_F(CollectionEventTest, ItIsIntroducedOnlyOnceThatIsSeen) {
    Events().ChainEventDialogs();
    EXPECT_TRUE(CollectionEvent::Get()->CanShowIntro());
}

// The app is killed so many frames after the win, and after the payment.
TEST_F(CollectionEventTest, AKillNeitherLosesNorDoublesAStage) {
    auto config = Event();
    // One piece fills a stage and a stage pays one coin, so coins and active index are equal
    // unless a stage was lost or paid twice. Twelve stages are enough for the twelve rounds.
    config.Tiers.assign(12, {.Goal = {"blue", 1}, ._serializedRewards = {{"Coins", 1}}});
    ComeIn(config);
    for (int frames = 0; frames < 6; frames++) {
        for (bool isPaid : {false, true}) {
            Play("blue", 1);
            if (isPaid) Events().ChainEventDialogs();
            engine::RunFrames(frames);
            Kill();
            ComeIn(config);
            // Pays a stage that was saved as full but not yet paid when the app was killed.
            Events().ChainEventDialogs();
            engine::RunSeconds(1);
            EXPECT_EQ(PlayerState::GetCoinCurrency(), CollectionEvent::Get()->ActiveIndex()) << frames;
        }
    }
    // If every win were lost, 0 would equal 0 in each round. This proves that some were kept.
    EXPECT_GT(PlayerState::GetCoinCurrency(), 3);
}

TEST_F(CollectionEventTest, AKillDuringTheFeastKeepsWhatTheLevelHasBrought) {
    Events().StartLevel(Level(6));
    for (int i = 0; i < 4; i++) Events().Collect("blue");
    // The network may have gone, too.
    engine::Device->Reachability = engine::Reachability::None;
    // WinLevel() comes before CompleteLevel(), and what was found must be saved by then. The
    // second start checks that the saved finds aren't added again.
    Events().WinLevel(Level(6));
    engine::Device->Reachability = engine::Reachability::LocalNetwork;
    for (int start = 0; start < 2; start++) {
        engine::RunSeconds(1);
        Kill();
        ComeIn(Event());
        EXPECT_EQ(Goal().Progress, 4) << start;
    }
    // Without a kill it counts once.
    Events().StartLevel(Level(7));
    Events().Collect("blue");
    Events().WinLevel(Level(7));
    // A piece that breaks after the win counts too. 4 + 1 + 1 is 6; adding the first one again in
    // CompleteLevel() would give 7.
    Events().Collect("blue");
    Events().CompleteLevel(true, Level(7));
    EXPECT_EQ(Goal().Progress, 6);
    engine::RunSeconds(1);
    Kill();
    ComeIn(Event());
    EXPECT_EQ(Goal().Progress, 6);
}

// Without one no event is active. Levels begin and end all the same.
TEST_F(CollectionEventTest, WhatWasFoundBeforeTheNetworkWentCounts) {
    auto play = [](int found, bool won, bool isOnlineAtStart) {
        using enum engine::Reachability;
        engine::Device->Reachability = isOnlineAtStart ? LocalNetwork : None;
        Events().StartLevel(Level(6));
        for (int i = 0; i < found; i++) Events().Collect("blue");
        // The network changes between the finds and the end of the level. It must be back before
        // Goal() is read, which needs an active event.
        engine::Device->Reachability = isOnlineAtStart ? None : LocalNetwork;
        if (won) Events().WinLevel(Level(6));
        Events().CompleteLevel(won, Level(6));
        engine::Device->Reachability = LocalNetwork;
        return Goal().Progress;
    };
    EXPECT_EQ(play(4, true, true), 4);
    EXPECT_EQ(play(3, false, true), 4);
    EXPECT_EQ(play(0, true, false), 4) << "what the lost level has brought is lost";
}

TEST_F(CollectionEventTest, ItCanCountNewLevelsOnly) {
    auto config = Event();
    config._newLevelsOnly = true;
    ComeIn(config);
    Play("blue", 1, true, Level(5));
    EXPECT_EQ(Goal().Progress, 0);
    // A win is recorded before the events hear of it.
    Events().StartLevel(Level(6));
    Events().Collect("blue");
    // Level 6 is no longer new when CompleteLevel() hears of it, so what counts is how things
    // stood when it started.
    PlayerState::SetMaxLevelCompleted(6);
    Events().CompleteLevel(true, Level(6));
    EXPECT_EQ(Goal().Progress, 1);
    // With every level won there are no new ones left, and old ones count again.
    PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
    Play("blue", 1, true, Level(5));
    EXPECT_EQ(Goal().Progress, 2);
}

// Otherwise players would read of finds that are never added.
TEST_F(CollectionEventTest, ARunOnTheEndlessPathAnnouncesNoFinds) {
    int told = 0;
    CollectionEvent::Get()->SendFeedbackEvent.Register(engine::Nobody, [&](const std::string&, int) { told++; });
    // The endless path has to come first, since told adds up: 0 after it, 1 after the main level.
    for (auto location : {LevelLocation::ENDOFCONTENT, LevelLocation::MAIN}) {
        Events().StartLevel(Level(6, location));
        EXPECT_EQ(Events().Needs(BlockModel(BlockColors::BLUE, BlockTypes::MATCH)), location == LevelLocation::MAIN);
        Events().Collect("blue");
        Events().CollectFeedback();
        EXPECT_EQ(told, location == LevelLocation::MAIN);
    }
}

TEST_F(CollectionEventTest, TheLevelThatLeadsToItDoesNotCountYet) {
    auto config = Event();
    config._minLevel = 6;
    ComeIn(config);
    Events().StartLevel(Level(6));
    // The event opens in the middle of this level. Its ten pieces would fill the first stage if
    // they counted.
    PlayerState::SetMaxLevelCompleted(6);
    for (int i = 0; i < 10; i++) Events().Collect("blue");
    Events().CompleteLevel(true, Level(6));
    EXPECT_EQ(Goal().Progress, 0);
    Play("blue", 2, true, Level(7));
    EXPECT_EQ(Goal().Progress, 2);
}

TEST_F(CollectionEventTest, TellsWhatTheBoardHasBroughtAndWhatIsStillNeeded) {
    std::vector<std::pair<std::string, int>> told;
    auto event = CollectionEvent::Get();
    event->SendFeedbackEvent.Register(engine::Nobody,
                                      [&](const std::string& kind, int count) { told.emplace_back(kind, count); });
    BlockModel blue(BlockColors::BLUE, BlockTypes::MATCH), red(BlockColors::RED, BlockTypes::MATCH);
    Events().StartLevel(Level(6));
    for (int i = 0; i < 9; i++) Events().Collect(blue.ToString());
    EXPECT_TRUE(Events().Needs(blue));
    EXPECT_FALSE(Events().Needs(red));
    Events().CollectFeedback();
    // The second call has nothing new to tell, so the nine are announced once.
    Events().CollectFeedback();
    EXPECT_EQ(told, (std::vector<std::pair<std::string, int>>{{"blue", 9}}));
    Events().Collect("blue");
    // The tenth piece ends the need at once, though the level isn't won yet.
    EXPECT_FALSE(Events().Needs(blue));
}

// Both write into the same record.
TEST_F(CollectionEventTest, AnEventThatComesLaterLeavesTheRunningOneAlone) {
    auto later = Event();
    later._startTime = start + 5000;
    for (int i = 0; i < 2; i++) {
        // ComeIn() won't do here, as it leaves one event and sets the clock back. If loading the
        // later event touched the record, the second round would give 2 instead of 4.
        GameConfig::instance().Events->Collection.Events = {Event(), later};
        Events().LoadData();
        Play("blue", 2);
        EXPECT_EQ(Goal().Progress, 2 + 2 * i);
    }
    engine::Time->SetWallTime((later._startTime + 1) * 1000);
    Events().LoadData();
    EXPECT_EQ(Goal().Progress, 0);
}

TEST_F(CollectionEventTest, AnOfferCanBringWhatTheEventAdds) {
    auto added = RedeemableItem::Create("CollectionEventUpsellItem", 1);
    auto config = Event();
    config.UpsellRewards = {{"Coins", 7}};
    ComeIn(config);
    EXPECT_TRUE(added->HasGiver() && added->Redeem(true));
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 7);
    // The first second after the run; its end no longer belongs to it.
    engine::Time->SetWallTime((start + 1000) * 1000);
    EXPECT_FALSE(added->HasGiver()) << "nobody can buy it any more";
}

TEST_F(CollectionEventTest, TheSameRunGoesOnInAnotherTimeZone) {
    auto config = Event();
    config._usesLocalTime = true;
    // Berlin is an hour ahead of UTC at this date, which shifts the start by that much. Ten hours
    // keep the run active in both zones, and the record has to go by the configured start, not by
    // the shifted one.
    config._startTime = start - 3600;
    config._duration = 36000;
    engine::Time->SetZone("UTC");
    ComeIn(config);
    Play("blue", 4);
    engine::Time->SetZone("Europe/Berlin");
    Events().LoadData();
    EXPECT_EQ(Goal().Progress, 4);
    config._startTime++;
    ComeIn(config);
    EXPECT_EQ(Goal().Progress, 0) << "a later run";
}
}
