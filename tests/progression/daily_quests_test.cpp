/*
 * Follows daily quests through a simulated calendar: goals are chosen by level, count game events,
 * pay once, and go to the inbox when a day ends with a reward unclaimed. The fixture sets the wall
 * clock before it starts the manager; ReachLevel then brings quests, and Win raises the event that
 * a won level would raise. Several tests hand the client an older or foreign state, to see that
 * neither progress nor letters are lost or doubled. Two more groups check the goals a server sends
 * and what each kind of quest counts.
 */
#include "app/config/game_config.h"
#include "app/game/world_touch.h"
#include "app/player/device/device_mail.h"
#include "app/player/mail.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "backend/samples.h"
#include "board/model/block_model.h"
#include "core/events/global_event.h"
#include "core/text/script_localization.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "progression/quest_tracker.h"
#include "services/daily_quest_manager.h"
#include "tests/services/client/connected_client_test.h"
#include "tests/support/easy_quests.h"
#include "tests/support/player_test.h"
#include "tests/support/source_dir.h"
#include <set>

namespace {

using Type = DailyQuest::QuestType;
// A day in milliseconds, the unit of the wall clock: 24 * 3600 * 1000.
constexpr std::int64_t aDay = 86'400'000;

engine::Global<bool> isWorldOpen;
// Lets a test say whether the player is in the world or in the middle of a level, which decides
// when a new day may replace the quests.
struct World : IWorldTouch {
    bool IsWorldIdle() const override { return *isWorldOpen; }
};

// A phone on which somebody can sign in.
struct SharedPhone : LocalClient {
    std::string SocialId() const override { return Account; }
    std::string Account;
};
const engine::Register<SharedPhone> sharedPhone("SharedPhone");

class DailyQuestsTest : public PlayerTestWith<SharedPhone> {
protected:
    DailyQuestsTest() { Start(1); }

    // The game starts on that day, with the quests that ship.
    void Start(int day) {
        PutEasyQuestsFirst();
        // Ten in the morning of that day: day 1 gives 86,400,000 + 36,000,000 = 122,400,000. The
        // clock must be set before Init, which goes by it to tell whether a new day has begun.
        now = day * aDay + 36'000'000;
        engine::Time->SetWallTime(now);
        ServiceManager::DailyQuestManager().Init();
    }
    // With the number of the current day this is a plain restart, and with a later one a night has
    // passed as well.
    void StartAgain(int day) {
        Restart();
        Start(day);
    }
    // Returns null where the day has no quest of that type; several tests rely on this to show
    // that a goal is absent.
    static std::shared_ptr<QuestTracker> Find(Type type) {
        for (auto& tracker : ServiceManager::DailyQuestManager().GetActiveQuests())
            if (tracker->Quest().Type == type) return tracker;
        return nullptr;
    }
    // Such as "13:0/2 14:1/3".
    static std::string Set() {
        std::string set;
        for (auto& tracker : ServiceManager::DailyQuestManager().GetActiveQuests())
            set += gs::data::Format("{0}:{1}/{2} ", tracker->Quest().GetQuestId(), tracker->Progress(),
                                    tracker->Quest().Criteria.Quantity);
        return set;
    }
    // Raises the event directly, so no level has to be played. Nine moves left are enough for the
    // goal of moves that are left, and none left still counts as a win.
    static void Win(const char* animal, int movesLeft, int times = 1) {
        for (int i = 0; i < times; i++) GlobalEvent->MovesLeftInLevel.Invoke(animal, movesLeft);
    }
    // What the goal of moves that are left pays on so many days.
    static std::string Pay(int days) {
        // Takes the amount from the running quest, so the tests hold when the reward changes. That
        // quest must be active, as the result of Find is used unchecked.
        auto& reward = Find(Type::MOVES_REMAINING)->Quest().Rewards.front();
        return reward.Id + " " + std::to_string(days * reward.Count);
    }
    static void ReachLevel(int level) {
        PlayerState::SetCurrentLevel(level);
        // The level being played is one ahead of the last one completed: level 5 means that 4 are
        // done.
        PlayerState::SetMaxLevelCompleted(level - 1);
    }
    std::int64_t now = 0;
};

TEST_F(DailyQuestsTest, ANewQuestCountsTheVeryNextWin) {
    EXPECT_EQ(Set(), "") << "no quests before the fifth level";
    ReachLevel(5);
    // No Init comes after ReachLevel, so the running manager itself must have added the quests
    // when the level changed.
    auto wins = Find(Type::WIN_LEVELS_WITH_ANIMAL);
    ASSERT_TRUE(wins);
    Win("Zebra", 0);
    EXPECT_EQ(wins->Progress(), 1);
    Win("Lion", 0);
    EXPECT_EQ(wins->Progress(), 2) << "levels choose who comes along";
    StartAgain(1);
    EXPECT_EQ(Find(Type::WIN_LEVELS_WITH_ANIMAL)->Progress(), 2) << "the day goes on after a restart";
}

TEST_F(DailyQuestsTest, WhoeverDoesAllIsPaidForEach) {
    ReachLevel(5);
    auto all = Find(Type::COMPLETE_ALL_QUESTS);
    // Level 5 has four quests, and the goal of all counts the other three, not itself.
    EXPECT_EQ(all->Quest().Criteria.Quantity, 3);
    int pay = 3 * GameConfig::instance().DailyQuests->Quests.front().Rewards.front().Count;
    EXPECT_EQ(all->Quest().Rewards.front().Count, pay);
    // Five wins complete two of the three, and the meter below completes the last.
    Win("Lion", 9, 5);
    EXPECT_FALSE(all->IsComplete());
    for (int i = 0; i < 5; i++) GlobalEvent->RoarburstMeterTriggered.Invoke();
    EXPECT_TRUE(all->IsComplete());
    // A second claim must pay nothing. The coins equal this one reward exactly, so the other
    // completed goals haven't paid by themselves either.
    for (int i = 0; i < 2; i++) all->CollectReward();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), pay);

    // The same day goes on after a restart.
    auto before = ServiceManager::DailyQuestManager().DEBUG_PrintState();
    StartAgain(1);
    EXPECT_EQ(ServiceManager::DailyQuestManager().DEBUG_PrintState(), before);
    EXPECT_TRUE(Find(Type::COMPLETE_ALL_QUESTS)->IsCollected());
    EXPECT_TRUE(Find(Type::MOVES_REMAINING)->IsComplete());
    EXPECT_FALSE(Find(Type::MOVES_REMAINING)->IsCollected());
}

TEST_F(DailyQuestsTest, WhatWasntClaimedIsInTheInboxOnTheNextDay) {
    ReachLevel(5);
    Win("Lion", 9, 1);
    ASSERT_TRUE(ServiceManager::DailyQuestManager().HasUnclaimedQuests());
    StartAgain(2);
    auto mails = DeviceState::GetAllMail();
    ASSERT_EQ(mails.size(), 1u);
    auto mail = Mail::FromObject(mails.front());
    EXPECT_EQ(mail.Category, MailCategory::DailyQuestUnclaimed);
    EXPECT_EQ(mail.Gift->ToString(), Pay(1));
    EXPECT_EQ(ServiceManager::DailyQuestManager().GetActiveQuests().size(), 4u);
    for (auto& tracker : ServiceManager::DailyQuestManager().GetActiveQuests()) EXPECT_EQ(tracker->Progress(), 0);
    // Nothing was done on the second day, so its end adds no letter to the one already there.
    StartAgain(3);
    EXPECT_EQ(DeviceState::GetMailCount(), 1);
}

TEST_F(DailyQuestsTest, WhoeverPlaysOverMidnightHasNewOnesBackInTheWorld) {
    const DefaultService<IWorldTouch, World> world;
    ReachLevel(5);
    Win("Lion", 9, 1);
    auto yesterday = Set();
    // Now it is ten o'clock on the next day, but the world isn't idle yet, so the tick must leave
    // the quests as they are.
    engine::Time->SetWallTime(now + aDay);
    GlobalEvent->Tick.Invoke();
    EXPECT_EQ(Set(), yesterday) << "the level goes on";
    EXPECT_EQ(DeviceState::GetMailCount(), 0);
    *isWorldOpen = true;
    // The second tick finds the new day already begun. It must not send yesterday's reward again.
    for (int second = 0; second < 2; second++) GlobalEvent->Tick.Invoke();
    EXPECT_EQ(ServiceManager::DailyQuestManager().GetActiveQuests().size(), 4u);
    for (auto& tracker : ServiceManager::DailyQuestManager().GetActiveQuests()) EXPECT_EQ(tracker->Progress(), 0);
    EXPECT_EQ(DeviceState::GetMailCount(), 1);
    // The time left counts towards the end of the new day; for a day that is over it would be
    // "00:00".
    EXPECT_NE(ServiceManager::DailyQuestManager().GetTimeLeft(), "00:00");
}

TEST_F(DailyQuestsTest, WhatAnotherDeviceKnowsOfTheDayCountsAsSoonAsItArrives) {
    ReachLevel(5);
    Win("Lion", 9, 1);
    auto state = [&] {
        // Going through text makes a copy that later changes to the client's state can't reach.
        return gs::data::JSON::Parse<gs::data::Dictionary>(gs::data::JSON::Stringify(client->State()));
    };
    auto other = state();
    // An empty state takes the level away too, which is why no quests are there until the other
    // state arrives.
    client->ReceiveState(gs::data::Dictionary::New());
    Start(2);
    EXPECT_EQ(Set(), "") << "a new device";
    client->ReceiveState(other);
    EXPECT_EQ(ServiceManager::DailyQuestManager().GetActiveQuests().size(), 4u);
    // The state that arrives belongs to day 1 and has an unclaimed reward. As it is already day 2,
    // the reward goes to the inbox and four new quests begin.
    EXPECT_FALSE(ServiceManager::DailyQuestManager().HasUnclaimedQuests());
    EXPECT_EQ(DeviceState::GetMailCount(), 1) << "it wasn't claimed there";

    // Another answer after midnight ends no day.
    auto quests = ServiceManager::DailyQuestManager().GetActiveQuests();
    engine::Time->SetWallTime(now + aDay);
    client->ReceiveState(state());
    EXPECT_EQ(ServiceManager::DailyQuestManager().GetActiveQuests(), quests);
}

TEST_F(DailyQuestsTest, WhatWasntClaimedComesOnceThoughAnOlderStateArrives) {
    ReachLevel(5);
    Win("Lion", 9, 1);
    auto evening = gs::data::JSON::Parse<gs::data::Dictionary>(gs::data::JSON::Stringify(client->State()));
    StartAgain(2);
    // A clone is handed over so that the same evening can be sent once more below, unchanged.
    client->ReceiveState(gs::data::Data::Clone(evening));
    ASSERT_EQ(DeviceState::GetMailCount(), 1);
    EXPECT_EQ(Mail::FromObject(DeviceState::GetAllMail().front()).Gift->ToString(), Pay(1));

    // Somebody else who plays on this phone has come as far on that day.
    client->Account = "another";
    client->ReceiveState(evening);
    // The same state under another account counts as a second player's day, so its reward is added
    // to the gift of the letter.
    EXPECT_EQ(Mail::FromObject(DeviceState::GetAllMail().front()).Gift->ToString(), Pay(2));
}

// The letter of the day before lies there still, and the older state knows it as it was.
TEST_F(DailyQuestsTest, WhatComesToAnUnopenedLetterStaysThoughAnOlderStateArrives) {
    ReachLevel(5);
    Win("Lion", 9, 1);
    // The first day's reward is now in a letter, and the win below earns one for the second day.
    StartAgain(2);
    Win("Lion", 9, 1);
    auto evening = gs::data::JSON::Parse<gs::data::Dictionary>(gs::data::JSON::Stringify(client->State()));
    StartAgain(3);
    client->ReceiveState(evening);
    StartAgain(3);
    ASSERT_EQ(DeviceState::GetMailCount(), 1);
    // Two days were earned, so the gift holds two. One would mean that the older letter had
    // replaced the newer, and three that the second day had been paid twice.
    EXPECT_EQ(Mail::FromObject(DeviceState::GetAllMail().front()).Gift->ToString(), Pay(2));
}

TEST_F(DailyQuestsTest, TheyFollowAChangeOfTheLanguage) {
    ReachLevel(20);
    auto read = [](const char* language) {
        EXPECT_TRUE(ScriptLocalization::SetCurrentLanguage(language));
        std::vector<std::string> texts;
        for (auto& tracker : ServiceManager::DailyQuestManager().GetActiveQuests())
            texts.push_back(tracker->GetDescription());
        return texts;
    };
    // The trackers are the same for both readings, so the text must be looked up when it is asked
    // for. German is read first, which leaves English set at the end.
    auto german = read("German"), english = read("English");
    // Without this, an empty list would pass the loop below unnoticed.
    ASSERT_GT(english.size(), 4u);
    for (std::size_t i = 0; i < english.size(); i++) EXPECT_NE(english[i], german[i]);
}

TEST_F(DailyQuestsTest, AWronglyStoredValueCostsOnlyItself) {
    ReachLevel(5);
    // Puts a value of the wrong type at one key after another and restarts on the same day. A bad
    // value may cost itself, but the four quests must all be there.
    for (auto [key, value] : {std::pair("6.p", gs::data::Value("much")), {"6.c", 5}, {"13.c.q", "two"}}) {
        PlayerState::SetValue(std::string("daily_quests.quests.") + key, value);
        StartAgain(1);
        EXPECT_EQ(ServiceManager::DailyQuestManager().GetActiveQuests().size(), 4u) << key;
    }
}

TEST_F(DailyQuestsTest, ALevelAddsQuestsAndDoublesNone) {
    ReachLevel(5);
    Win("Lion", 9);
    auto before = Set();
    ReachLevel(17);
    // New quests go behind those that were there, whose progress stays as it was.
    EXPECT_TRUE(Set().starts_with(before)) << Set();
    EXPECT_EQ(ServiceManager::DailyQuestManager().GetActiveQuests().size(), 8u) << Set();
    // The goal of all was made when there were three others. Though level 17 brings the total to
    // eight, it still asks for three on this day.
    EXPECT_NE(Find(Type::COMPLETE_ALL_QUESTS)->GetDescription().find('3'), std::string::npos) << "not all seven";
    // All of them are there after a restart, in the same order.
    auto after = Set();
    StartAgain(1);
    EXPECT_EQ(Set(), after);
}

// Where the list begins with others, that goal comes with a later level.
TEST_F(DailyQuestsTest, WhatWasDoneBeforeCountsForTheGoalOfAll) {
    auto& quests = GameConfig::instance().DailyQuests->Quests;
    // Moves the first quest to fifth place and the next four up by one. This has to happen before
    // ReachLevel, while no quests have been chosen from the list.
    std::rotate(quests.begin(), quests.begin() + 1, quests.begin() + 5);
    ReachLevel(5);
    ASSERT_FALSE(Find(Type::COMPLETE_ALL_QUESTS));
    Win("Lion", 9);
    ReachLevel(8);
    ASSERT_TRUE(Find(Type::COMPLETE_ALL_QUESTS));
    // The win completed a goal before the goal of all existed, and that one must still be counted.
    EXPECT_EQ(Find(Type::COMPLETE_ALL_QUESTS)->Progress(), 1);
}

TEST_F(DailyQuestsTest, NobodyHasToCollectLeavesThatNoLevelBrings) {
    auto leaves =
        std::ranges::find(GameConfig::instance().DailyQuests->Quests, Type::COLLECT_MAGIC_LEAVES, &DailyQuest::Type);
    int last = GameConfig::MaxPlayableLevel(), asked = leaves->Criteria.Quantity;
    // Each level yet to be won brings one leaf. If 100 levels could be played and 10 leaves were
    // asked, the goal would be there after 90 wins, with 10 levels to go, but not after 91.
    for (auto [won, isThere] : {std::pair(last - asked, true), {last - asked + 1, false}, {last, false}}) {
        ReachLevel(won + 1);
        // The number of wins serves as the day as well, so that a later day begins and the goals
        // are chosen anew.
        StartAgain(won);
        EXPECT_EQ(bool(Find(Type::COLLECT_MAGIC_LEAVES)), isThere) << won;
        // The goal of all doesn't count itself, hence one less. On a new day it asks for as many
        // as there are, even when the leaves are missing.
        int others = int(ServiceManager::DailyQuestManager().GetActiveQuests().size()) - 1;
        EXPECT_EQ(Find(Type::COMPLETE_ALL_QUESTS)->Quest().Criteria.Quantity, others);
    }
}

TEST_F(DailyQuestsTest, EachHasItsPicture) {
    ReachLevel(20);
    // Not all who come along in levels have one.
    PlayerState::SetCurrentAnimal("Aardvark");
    // A new day makes the quests anew, now with this animal as the current one.
    Start(2);
    for (auto& tracker : ServiceManager::DailyQuestManager().GetActiveQuests())
        EXPECT_TRUE(RedeemableItem::Sprite(tracker->Quest().IconName)) << tracker->GetDescription();
}

TEST_F(DailyQuestsTest, TheDayEndsAtMidnight) {
    auto left = [&](std::int64_t sinceMidnight) {
        engine::Time->SetWallTime(aDay + sinceMidnight * 1000);
        return ServiceManager::DailyQuestManager().GetTimeLeft();
    };
    // Ten hours are over, so fourteen are left. With five seconds to go the hours are dropped, and
    // an hour past midnight the result stays at zero instead of turning negative.
    EXPECT_EQ(left(36'000), "14:00:00");
    EXPECT_EQ(left(86'395), "00:05");
    EXPECT_EQ(left(90'000), "00:00");
}

// The list of a day comes when the day has begun, and counts from the next one on.
TEST_F(QuboClientTest, TheServerHasOtherGoalsForEachDayAndTakesNoneAway) {
    backend::PlaceSamples(SourceDir("/backend"), folder + "/backend");
    // Starts the game at an hour of a day and returns its goals as text, one line for each. Two
    // such texts can then be compared as a whole, and counting line ends counts goals.
    auto begin = [&](int day, int hour) {
        now = (20'000 + day) * aDay + hour * 3'600'000;
        Begin();
        PlayerState::SetCurrentLevel(30);
        ServiceManager::DailyQuestManager().Init();
        std::string goals;
        for (auto& tracker : ServiceManager::DailyQuestManager().GetActiveQuests()) {
            EXPECT_TRUE(RedeemableItem::Sprite(tracker->Quest().IconName)) << tracker->Quest().Name;
            EXPECT_FALSE(tracker->GetDescription().starts_with("quest_")) << "no text for it";
            goals += gs::data::Format("{0} {1}/{2}\n", tracker->GetDescription(), tracker->Progress(),
                                      tracker->Quest().Criteria.Quantity);
        }
        return goals;
    };
    std::set<std::string> seen;
    int reloads = 0;
    for (int day = 0; day < 7; day++) {
        auto morning = begin(day, 8);
        EXPECT_EQ(std::ranges::count(morning, '\n'), 9) << morning;
        // The insertion fails when an earlier day had the same goals.
        EXPECT_TRUE(seen.insert(morning).second) << morning;
        client->ConfigChangedEvent.Register(engine::Nobody, [&] { reloads++; });
        // Fetches from the server in the middle of the day. The evening's goals must still equal
        // the morning's, so whatever arrives may not replace quests that have begun.
        client->UpdateServer();
        engine::RunSeconds(5);
        // The first day's goals were stored by a version that knew no names.
        for (auto& tracker : ServiceManager::DailyQuestManager().GetActiveQuests())
            if (day == 0) PlayerState::Remove("daily_quests.quests." + tracker->Quest().GetQuestId() + ".n");
        Quit();
        EXPECT_EQ(begin(day, 20), morning);
        Quit();
    }
    EXPECT_EQ(reloads, 2) << "all settings on the first day, and once a week the path without end";
}

TEST_F(DailyQuestsTest, EachKindCountsItsOwnEvents) {
    auto& events = *GlobalEvent;
    auto piece = [](BlockTypes type, BlockColors color) { return std::make_shared<BlockModel>(color, type); };
    // No block type is set here, yet a red rocket doesn't count below: the goal goes by plain
    // matching pieces of that colour.
    QuestCriteria redPieces{.Quantity = 9, .BlockColor = BlockColors::RED};
    QuestCriteria bombAndRocket{.Quantity = 9, .BlockType = BlockTypes::BOMB_BREAKER, .BlockType2 = BlockTypes::ROCKET};
    struct Case {
        Type type;
        QuestCriteria criteria;
        std::function<void()> play;
        int counted;
    };
    // Each case makes a tracker of its own, plays a few events and compares the count. Adding 40
    // leaves to a goal of 9 gives 9, since progress stops at the quantity.
    for (auto& [type, criteria, play, counted] : {
             Case{Type::COLLECT_MAGIC_LEAVES, {.Quantity = 9}, [&] { PlayerState::AddLeaves(4); }, 4},
             Case{Type::COLLECT_MAGIC_LEAVES, {.Quantity = 9}, [&] { PlayerState::AddLeaves(40); }, 9},
             Case{Type::COLLECT_PIECES, redPieces,
                  [&] {
                      events.CollectPiece.Invoke(piece(BlockTypes::MATCH, BlockColors::RED), "Lion");
                      events.CollectPiece.Invoke(piece(BlockTypes::MATCH, BlockColors::BLUE), "Lion");
                      events.CollectPiece.Invoke(piece(BlockTypes::ROCKET, BlockColors::RED), "Lion");
                  },
                  1},
             Case{Type::COMBINE_PIECES, bombAndRocket,
                  [&] {
                      // The order of the two pieces doesn't matter, so this and the next one
                      // count, while two rockets don't.
                      events.CombinePieces.Invoke(BlockTypes::ROCKET, BlockTypes::BOMB_BREAKER);
                      events.CombinePieces.Invoke(BlockTypes::BOMB_BREAKER, BlockTypes::ROCKET);
                      events.CombinePieces.Invoke(BlockTypes::ROCKET, BlockTypes::ROCKET);
                  },
                  2},
             Case{Type::CREATE_PIECES, bombAndRocket,
                  [&] {
                      // Creating goes by the first block type alone, so the rocket below adds
                      // nothing.
                      events.CreatePiece.Invoke(BlockTypes::BOMB_BREAKER, BlockColors::RED);
                      events.CreatePiece.Invoke(BlockTypes::ROCKET, BlockColors::RED);
                  },
                  1},
             Case{Type::MOVES_REMAINING,
                  {.Quantity = 9, .Moves = 5},
                  [&] {
                      // Four moves left are one too few for a goal of five; exactly five are
                      // enough.
                      Win("Lion", 4);
                      Win("Lion", 5);
                  },
                  1},
             Case{Type::USE_BOOSTER, {.Quantity = 9}, [&] { events.BoosterUsed.Invoke(BoosterType::BOMB); }, 1},
             Case{Type::USE_BOOSTER,
                  {.Quantity = 9, .BoosterType = BoosterType::ROCKET},
                  [&] { events.BoosterUsed.Invoke(BoosterType::BOMB); },
                  0},
         }) {
        auto tracker = QuestTracker::Create({.Type = type, .Criteria = criteria}, 0, false);
        play();
        EXPECT_EQ(tracker->Progress(), counted) << engine::NameOf(type);
        // The events are shared by the cases, so the tracker is shut down before the next case
        // plays its own.
        tracker->Shutdown();
    }
    // There is no tracker for this type, and Create answers with null.
    EXPECT_FALSE(QuestTracker::Create({.Type = Type::FIND_KEVIN}, 0, true));
}
}
