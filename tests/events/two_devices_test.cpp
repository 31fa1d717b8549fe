/*
 * Plays on one device, keeps snapshots of the player's state, and hands them back as answers of
 * the server, as if another device had made them. The pattern is to play once for the expected
 * result, go back to an earlier snapshot, and then receive the later one at an awkward moment:
 * between levels, within a level or during the feast after a win. Events hold progress in memory
 * as well as in the records, and the tests compare the records after both had to be brought
 * together.
 */
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/store/player_currency.h"
#include "board/model/block_model.h"
#include "core/events/global_event.h"
#include "engine/base/json.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "events/collection/collection_event.h"
#include "events/out_of_levels_event.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "services/daily_quest_manager.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "tests/support/player_test.h"
#include "tests/support/source_dir.h"

namespace {

using gs::data::Data, gs::data::Dictionary, gs::data::JSON;

constexpr auto nest = "main.events.CollectionEvent_data";

// A player with two devices. What was done on the other one comes with an answer of the server, when this one has read
// its own records.
class TwoDevicesTest : public PlayerTest {
protected:
    // On a day of February, with all live events, also those that only a server brings.
    static void Start(int day) {
        constexpr std::int64_t february = 1738368000;
        engine::Time->SetZone("UTC");
        engine::Time->SetWallTime((february + (day - 1) * 86400 + 36000) * 1000);
        // The events of the server's configuration are read over those that the game already has.
        // This must be done before the services load and schedule, as they work from the result.
        auto file = SourceDir("/backend/configuration.json");
        auto sent = engine::Json::Parse(engine::Files->Read(file).value(), file);
        engine::ReadOver(*GameConfig::instance().Events, *sent.Find("tree")->Find("Events"), file);
        PlayerState::SetMaxLevelCompleted(19);
        PlayerState::SetCurrentLevel(20);
        ServiceManager::DailyQuestManager().Init();
        ServiceManager::SocialEventsManager().LoadData();
        ServiceManager::SocialEventsManager().InitScheduledEvents();
        GlobalEvent->Tick.Invoke();
    }

    static void BeginLevel(LevelLocation location) {
        // The current level has to be in place first, because the manager gets it as an argument.
        // Then both the manager and the listeners of the global event are told.
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_20", 20, location);
        ServiceManager::SocialEventsManager().StartLevel(*GameManager->CurrentLevel);
        GlobalEvent->StartLevel.Invoke(location);
    }

    // With pieces for each event. One breaks during the feast, in which the server may have something to say.
    void Win(bool hasNews) {
        auto& events = ServiceManager::SocialEventsManager();
        auto& level = *GameManager->CurrentLevel;
        auto piece = std::make_shared<BlockModel>(BlockColors::BLUE, BlockTypes::MATCH);
        piece->Set(BlockModel::BlockModifier::BAHBAH);
        for (int i = 0; i < 5; i++) GlobalEvent->PopsicleCollected.Invoke({});
        for (auto* kind : {"blue", "red", "bomb_breaker", "rocket", "line_breaker"})
            for (int i = 0; i < 40; i++) events.Collect(kind);
        GlobalEvent->CollectPiece.Invoke(piece, "Lion");
        // The level counts as won before the manager hears of it, and the level is completed only
        // after the last piece has broken.
        level.IsWon = true;
        events.WinLevel(level);
        GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
        // This answer holds just what the device itself has at this moment. Taking it in the
        // middle of a win must neither lose nor double anything.
        if (hasNews) client->ReceiveState(State());
        GlobalEvent->CollectPiece.Invoke(piece, "Lion");
        events.CompleteLevel(true, level);
        events.ChainEventDialogs();
    }

    // As the server sends it.
    Dictionary State() const { return JSON::Parse<Dictionary>(JSON::Stringify(client->State())); }

    // What the named events have counted, and those that always run. And what was paid.
    static std::string Counts(std::string counters) {
        counters += " main.events.CollectionEvent_data.Tiers main.events.GoldGuiseEvent_data.Gold fs_event.p"
                    " daily_quests.quests inventory.coins inventory.bomb";
        std::string counts;
        // One line for each path with its value as JSON, so a failed comparison shows which
        // counter differs.
        for (auto& counter : engine::Split(counters, ' '))
            counts += gs::data::Format("{0} {1}\n", counter, JSON::Stringify(PlayerState::GetValue(counter)));
        return counts;
    }
};

TEST_F(TwoDevicesTest, EventsAndQuestsGoOnFromWhereTheOtherOneWas) {
    // Monday, Tuesday and Wednesday, each with the counters of events that run on that day. With
    // two places and two moments for the answer, that makes twelve rounds, and each takes its own
    // snapshots.
    for (auto [day, counters] : {std::pair(3, "progression_event.w fist_win_event.w win_streak_event.w"),
                                 {4, "lost_lore_event.w slow_and_steady_event.w"},
                                 {5, "vov_event.p win_streak_event.w"}})
        for (auto location : {LevelLocation::MAIN, LevelLocation::GOLDGUISE})
            for (bool isPlaying : {false, true}) {
                SCOPED_TRACE(gs::data::Format("day {0}{1}", day, isPlaying ? ", in a level" : ""));
                Start(day);
                auto before = State();
                BeginLevel(location);
                Win(false);
                auto other = State();
                BeginLevel(location);
                Win(false);
                auto expected = Counts(counters);

                // The old state comes before Start, so the events load from it and know nothing of
                // the first win. The later state then reaches them while they run, and one more
                // win must lead to the same counts as two wins in a row.
                client->ReceiveState(before);
                Start(day);
                if (isPlaying) BeginLevel(location);
                client->ReceiveState(other);
                if (!isPlaying) BeginLevel(location);
                Win(true);
                EXPECT_EQ(Counts(counters), expected);
            }
}

// Another stage wants other pieces than those that the present level has brought so far.
TEST_F(TwoDevicesTest, WhatALevelBringsForOneStageCountsForNoOther) {
    Start(3);
    auto& events = ServiceManager::SocialEventsManager();
    auto collect = [&](const char* kind, int count) {
        BeginLevel(LevelLocation::MAIN);
        for (int i = 0; i < count; i++) events.Collect(kind);
    };
    auto win = [&] {
        GameManager->CurrentLevel->IsWon = true;
        events.WinLevel(*GameManager->CurrentLevel);
        events.CompleteLevel(true, *GameManager->CurrentLevel);
        return JSON::Stringify(PlayerState::GetValue("main.events.CollectionEvent_data.Tiers"));
    };
    // These are two separate copies, so taking the nest out of one leaves the other whole.
    auto before = State(), unknown = State();
    Data::Del(unknown, nest);
    auto empty = JSON::Stringify(PlayerState::GetValue("main.events.CollectionEvent_data.Tiers"));
    collect("blue", 60);
    auto filled = win();
    auto other = State();
    collect("row_breaker", 3);
    // The three pieces were collected for the stage after the blue ones. The answer sets the event
    // back to its first stage, where they must not count, so the win leaves the tiers as they were
    // at the start.
    client->ReceiveState(unknown);
    EXPECT_EQ(win(), empty) << "the other one doesn't know the event";
    client->ReceiveState(before);
    collect("blue", 60);
    // Sixty blue pieces are in hand for the first stage when the answer says that it is already
    // done. The win must add none of them to the next stage, so the tiers stay as the other device
    // left them.
    client->ReceiveState(other);
    EXPECT_EQ(win(), filled);
}

// All keys were found here, and the other one has bought new levels.
TEST_F(TwoDevicesTest, KeysCountInLevelsThatTheOtherOneHasBought) {
    Start(3);
    PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    auto keys = OutOfLevelsEvent::instance();
    auto find = [&] {
        BeginLevel(LevelLocation::OUT_OF_LEVELS);
        GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3);
    };
    while (!keys->IsOnCooldown()) find();
    auto before = State();
    // The price is added only after the snapshot, so neither the coins nor the purchase are in the
    // earlier state.
    PlayerState::AddCoinCurrency(keys->Config().ResetCost, false);
    ASSERT_TRUE(keys->PurchaseReset());
    auto next = keys->GetLevel();
    auto other = State();
    // Back to the round in which all keys are found. The same event object is asked from here to
    // the end, so the purchase has to reach an event that is already running.
    client->ReceiveState(before);
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    client->ReceiveState(other);
    EXPECT_EQ(keys->GetLevel(), next);
    // Had the finished round stayed, this key would not count as the first of a new one.
    find();
    EXPECT_EQ(keys->GetPlayerWins(), 1);
}

TEST_F(TwoDevicesTest, AnEventThatTheOtherOneDoesNotKnowBeginsAnew) {
    Start(3);
    auto other = State();
    Data::Del(other, nest);
    auto atFirst = JSON::Stringify(PlayerState::GetValue(nest));
    BeginLevel(LevelLocation::MAIN);
    Win(false);
    // Without this check the last one would also pass if the win had never touched the nest.
    ASSERT_NE(JSON::Stringify(PlayerState::GetValue(nest)), atFirst);
    client->ReceiveState(other);
    // The event has to write its fresh state again; a missing record would not do.
    EXPECT_EQ(JSON::Stringify(PlayerState::GetValue(nest)), atFirst);
}
}
