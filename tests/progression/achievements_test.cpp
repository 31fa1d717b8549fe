/*
 * Checks feats from their definitions to the claimed reward. FeatsTest uses the quests that ship
 * and follows the chain of wins: Win raises the stat and asks for a check, and Shown puts the
 * current step into one line of text. ServersFeatsTest writes definitions into a backend folder
 * and starts a service on them, to see what broken or recurring ones do. The last test lets a new
 * chain arrive while the achievement service is already running.
 */
#include "app/player/player_state.h"
#include "app/rewards/achievement_data.h"
#include "app/rewards/quest_records.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "engine/base/json.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/quest/quest_manager.h"
#include "progression/feat_chain.h"
#include "services/achievement_service.h"
#include "services/client/qubo_client.h"
#include "tests/gs/connected_test.h"
#include "tests/services/client/connected_client_test.h"
#include "tests/support/player_test.h"
#include "tests/support/source_dir.h"
#include <fstream>
#include <set>

namespace {

// The feats that ship, on the SDK.
class FeatsTest : public PlayerTestWith<QuboClient> {
protected:
    FeatsTest() {
        // The level is set before Init, so the service finds it when it starts.
        PlayerState::SetMaxLevelCompleted(1);
        Service().Init();
    }
    static IAchievementService& Service() { return ServiceManager::Achievement(); }
    static void Win(int levels) {
        for (int i = 0; i < levels; i++) Service().Stats.IncrementIntStat("wins", 1);
        // The stat alone is not enough here: the check is raised once, after the last win has been
        // counted.
        GlobalEvent->AchievementCheck.Invoke("");
    }
    static auto Definitions() {
        // Reads the quests straight from the resources, past the service, so that a test can
        // compare the two.
        auto text = JsonLoadingUtil::LoadJsonFromResources("Configs/QuestConfig");
        return engine::ReadRecord<JsonBackedSerializableDictionary<Quest>>(engine::Json::Parse(*text, "it"), "it");
    }
    // The step that players see of the chain of wins.
    static std::shared_ptr<FeatTier> Step() {
        auto chains = Service().GetFeats();
        auto isOfWins = [](auto& chain) { return chain->GetAllFeats().front()->ChainId == "wins"; };
        // The result of the search is used without a look at whether it found something, so a
        // chain of wins must exist. The step itself may be null, which Shown turns into "none".
        return (*std::ranges::find_if(chains, isOfWins))->GetCurrentFeat();
    }
    // Its order, its state, how far it is.
    static std::string Shown() {
        auto tier = Step();
        return tier ? gs::data::Format("{0} {1} {2}/{3}", tier->Order,
                                       engine::NameOf(AchievementExtensions::GetState(tier)),
                                       AchievementExtensions::Progress(tier), tier->ProgressTarget)
                    : "none";
    }
};

TEST_F(FeatsTest, ThreeWinsCompleteAStepAndOneClaimPays) {
    std::set<std::string> chains;
    // Counts chains, not quests: wins_1 and wins_2 share one entry in the set, while a quest
    // without a chain stands for itself under its id.
    for (auto& [id, quest] : Definitions())
        if (!quest.icon.empty()) chains.insert(quest.chain.empty() ? id : quest.chain);
    ASSERT_EQ(Service().GetFeats().size(), chains.size()) << "a quest without an icon is none";
    EXPECT_EQ(Shown(), "1 InProgress 0/3");
    Win(2);
    EXPECT_EQ(Shown(), "1 InProgress 2/3");
    // Other feats may be waiting to be claimed too, so the number is compared with the one before
    // the third win and not with a fixed one.
    int others = Service().GetNumUnclaimedFeats();
    Win(1);
    EXPECT_EQ(Shown(), "1 Completed 3/3");
    EXPECT_GT(Service().GetNumUnclaimedFeats(), others);
    // The step is kept because Step() would return the second one after the first claim. Both
    // calls must hit the same step to show that it pays its 30 coins once.
    auto step = Step();
    for (int i = 0; i < 2; i++) AchievementExtensions::Collect(step);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 30);
    // Wins are not used up by a claim: the three that completed step 1 already count towards the
    // 15 of step 2.
    EXPECT_EQ(Shown(), "2 InProgress 3/15");

    Restart();
    Service().Init();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 30);
    EXPECT_EQ(Shown(), "2 InProgress 3/15");

    // Another device of the player has claimed that one, too.
    auto record = ServiceManager::QuboClient().QuestManager()->GetQuestState("wins_2");
    record.Set(gs::quest::QuestState::stateStr, int(gs::quest::QuestState::RewardsGranted));
    // Writing to the record doesn't pass through the achievement service, so the event tells it
    // that the state has changed. It then skips step 2 and shows the three wins against the 50 of
    // step 3.
    PlayerState::PlayerStateChanged().Invoke();
    EXPECT_EQ(Shown(), "3 InProgress 3/50");
}

TEST_F(FeatsTest, OneWhoseRecordCannotBeReadCostsNoOther) {
    auto chains = Service().GetFeats().size();
    // Both values have the wrong type: a number where variables are kept, and a text where the
    // state is stored as an integer. The chains must all come back, with the wins at their start.
    PlayerState::SetValue("quests.wins_1.vars", 5);
    PlayerState::SetValue("quests.lion_1.state", "done");
    Restart();
    Service().Init();
    ASSERT_EQ(Service().GetFeats().size(), chains);
    EXPECT_EQ(Shown(), "1 InProgress 0/3");
}

TEST_F(FeatsTest, TheDefinitionsThatShipAreRecords) {
    auto quests = Definitions();
    for (auto& [id, quest] : quests) EXPECT_FALSE(quest.completion.Empty()) << id;
    EXPECT_EQ(quests["wins_1"].completion["wins"].target, 3);
}

TEST_F(FeatsTest, ARewardThatIsntChosenYetIsNone) {
    // Two rewards go in and one comes out, since the type "None" is dropped.
    auto map = gs::data::JSON::Parse<gs::data::Dictionary>(
        R"({"rewards": {"new": {"type": "None", "value": 1}, "coins": {"type": "Coins", "value": 30}}})");
    auto rewards = AchievementData("quest", map).GetRewards();
    ASSERT_EQ(rewards.size(), 1u);
    EXPECT_EQ(rewards[0].Item()->Type(), "Coins");
}

// Definitions that come from a server.
class ServersFeatsTest : public ConnectedTest {
protected:
    // Returns the ids that the quest manager holds after the start, each followed by a space, such
    // as "broken good ".
    std::string DefinedBy(const std::string& quests) {
        // The stream is a temporary, so the file is written and closed at the end of this
        // statement, before Start can read it.
        std::ofstream(folder + "/backend/configuration.json") << R"({"tree":{"__gs":{"quests":{)" << quests << "}}}}";
        engine::Files->SetFolders(SourceDir("/content"), folder + "/kept", folder + "/temporary");
        auto descriptor = Descriptor();
        Data::Get<gs::data::Dictionary>(descriptor, "di").Set("gs.quest.QuestManager", "RozidezedodQuestManager");
        Start(descriptor);
        engine::RunSeconds(2);
        std::string ids;
        for (auto [id, definition] : Api().QuestManager().GetQuestConfig({})) ids += std::string(id) + " ";
        return ids;
    }
};

const std::string good = R"("good": {"unlock": {"eval": "true"}, "completion": {"a": {"eval": "1 > 0"}}})";
// Both expressions lack closing brackets, so neither can be evaluated.
const std::string broken = R"("broken": {"unlock": {"eval": "(1 + 2"}, "completion": {"a": {"eval": "(((1"}}})";

TEST_F(ServersFeatsTest, OneBrokenDefinitionLeavesTheOthersWorking) {
    // The broken one stands first, so reading that stopped there would lose the good one. It stays
    // in the list itself.
    EXPECT_EQ(DefinedBy(broken + "," + good), "broken good ");
}
TEST_F(ServersFeatsTest, WhenAllAreBrokenThoseThatShipTakeOver) {
    EXPECT_NE(DefinedBy(broken).find("wins_1 wins_2 "), std::string::npos);
}
TEST_F(ServersFeatsTest, ANewRecurringOneKnowsHowOftenItHasBegun) {
    // The quest has recurred daily since the start of 2023, so a clock more than a hundred days
    // later gives a count above 100, though nothing was stored for it before.
    DefinedBy(R"("daily": {"recurrence": {"start": "2023/01/01 00:00:00", "count": -1, "freq": "DAILY",)"
              R"("duration": "24:00:00"}, "completion": {"a": {"eval": "recurrenceCount > 100"}}})");
    Api().QuestManager().RunChecks();
    EXPECT_GT(Data::Opt<int>(Api().QuestManager().GetQuestState("daily"), "vars.recurrenceCount"), 100);
}

// They come while the player still sees the title.
TEST_F(QuboClientTest, NewFeatsAreInTheJournalWithoutARestart) {
    // The completion "1 > 2" is false, so the feat can't complete while the test waits for it.
    engine::Files->Write(folder + "/backend/configuration.json", R"({"tree": {"__gs": {"quests": {"swims_1": {
        "icon": "Trophy", "chain": "swims", "unlock": {"eval": "true"}, "completion": {"a": {"eval": "1 > 2"}}}}}}})");
    Begin();
    // Init comes before UpdateServer, so the chain has to reach a service that has already built
    // its list.
    ServiceManager::Achievement().Init();
    client->UpdateServer();
    auto isThere = [] {
        return std::ranges::any_of(ServiceManager::Achievement().GetFeats(),
                                   [](auto& chain) { return chain->GetAllFeats().front()->ChainId == "swims"; });
    };
    EXPECT_TRUE(engine::RunUntil(isThere, 10));
}
}
