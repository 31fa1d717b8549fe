/*
 * Drives the quest manager through the running game against a test backend, and judges it by the
 * states it stores and the events it fires. Quest definitions go into the backend's configuration
 * file. Begin starts a game whose container builds OpenQuests as its manager and attaches
 * listeners that turn each event into a word of text. A test then changes the player's state or
 * the configuration, triggers RunChecks or a request, and compares the collected text, which is
 * emptied by reading it. Restarts follow one order: run a few seconds so that the state is stored,
 * Kill, then Begin again.
 */
#include "engine/base/log.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/descriptor/descriptor_builder.h"
#include "gs/core/environment/environment.h"
#include "gs/core/events.h"
#include "gs/quest/default_quest_manager.h"
#include "tests/gs/connected_test.h"
#include "tests/gs/core/errors.h"
#include "tests/gs/sdk_lines.h"
#include <fstream>

using namespace gs;
using quest::QuestState;

namespace {

// The manager, within reach, with the quests that a game may bring along.
class OpenQuests : public quest::DefaultQuestManager {
public:
    // The parameters have to match the type list of the registration below, since the container
    // builds the object from it.
    OpenQuests(system::SystemServices& sys, configuration::Configuration& config,
               configurationv2::ConfigurationV2& configV2, state::StateManager& stateManager, expr::Parser& parser,
               async::AsyncOpManager& asyncOpManager, environment::Environment& env)
        : DefaultQuestManager(sys, config, configV2, stateManager, parser, asyncOpManager, env), sys(sys) {
        // The container creates the manager, so a test has no other way to its protected side.
        // After a restart this points to the newest manager.
        last = this;
    }
    system::SystemServices& sys;
    // A configured dictionary replaces the shipped one as a whole; the two are not merged. The
    // shipped quests count only where the configuration yields null.
    data::Dictionary ResolveDefinitions(const data::Dictionary& configured) override {
        return configured ? configured : shipped;
    }
    // Evaluates against the player's current state, so values have to be Set before the call.
    bool Holds(const char* requirement) {
        return ParseAndEvalReq(data::JSON::Parse<data::Dictionary>(requirement), UserState(), nullptr);
    }
    using QuestEngine::ParseComparator;
    inline static OpenQuests* last = nullptr;
    // Read again at each resolving, so a test can swap it between Kill and Begin to play another
    // release of the game.
    inline static data::Dictionary shipped;
};
// Begin names this string under "di" in the descriptor, and that alone puts OpenQuests in the
// place of the usual manager.
const di::Register<OpenQuests, system::SystemServices, configuration::Configuration, configurationv2::ConfigurationV2,
                   state::StateManager, expr::Parser, async::AsyncOpManager, environment::Environment>
    openQuests("test.OpenQuests");

// Fixture whose listeners write into one string: "apples4 " for a state change, "reopened apples "
// for changed rewards, "removed {...} " for a quest that left the configuration. The number is not
// part of the event but is looked up while the listener runs, so it shows what is already stored
// at that moment.
class QuestTest : public ConnectedTest {
protected:
    // The shipped quests are static and would otherwise reach from one test into the next.
    QuestTest() { OpenQuests::shipped = nullptr; }

    // The manager has to be chosen before Start builds the container. The listeners come only
    // after two seconds, so state changes during the start are not heard; tests look at them with
    // State.
    void Begin() {
        auto descriptor = Descriptor();
        Data::Get<data::Dictionary>(descriptor, "di").Set("gs.quest.QuestManager", "test.OpenQuests");
        Start(descriptor);
        engine::RunSeconds(2);
        Quests().OnQuestStateChanged.Register(
            this, [this](const quest::QuestEventArgs& change) { heard += change.Id + State(change.Id) + " "; });
        OpenQuests::last->RewardConfigChanged.Register(this, [this](const quest::QuestEventArgs& change) {
            for (auto& id : change.IdList) heard += "reopened " + id + " ";
        });
        OpenQuests::last->QuestRemoved.Register(this, [this](const quest::QuestEventArgs& change) {
            heard += "removed " + JSON::Stringify(change.QuestObj) + " ";
        });
    }
    void Begin(const std::string& quests) {
        Configure(quests);
        Begin();
    }

    // Changes the backend's file. The next request brings it here.
    void Configure(const std::string& quests) {
        // Empty text gives a tree without "__gs" at all, not one with an empty list of quests.
        // Several tests depend on this to stand for a missing configuration.
        std::string tree = quests.empty() ? "{}" : R"({"__gs":{"quests":{)" + quests + "}}}";
        // The temporary stream closes at the end of this statement, so the file is complete before
        // the request below makes the backend read it. The trees of "orchard" serve the quests
        // that are done in another game.
        std::ofstream(folder + "/backend/configuration.json")
            << R"({"tree":)" << tree << R"(,"otherGames":{"orchard":{"trees":4}}})";
        // Before the first Begin there is no game to send a request; the file is then simply there
        // when it starts.
        if (OpenQuests::last) Call("NoOp");
    }
    // Lets the first Configure of the next test write its file without calling a game that is
    // gone.
    ~QuestTest() override { OpenQuests::last = nullptr; }

    quest::QuestManager& Quests() { return Api().QuestManager(); }
    // Gives "?" without a record. As the tests use the numbers, 0 is locked, 1 unlocked, 2
    // activated, 3 waiting for CompleteManualQuest, 4 completed, 5 claimed and 6 expired.
    std::string State(const std::string& id) {
        auto record = Quests().GetQuestState(id);
        return record ? std::to_string(Data::Get<int>(record, "state")) : "?";
    }
    // Also returns what was heard before the checks ran. Call Heard first where only the checks
    // should count.
    std::string Check() {
        Quests().RunChecks();
        return Heard();
    }
    std::string Heard() { return std::exchange(heard, {}); }
    static std::string Text(const data::Value& value) { return JSON::Stringify(value); }

    std::string heard;
};

// Goes past Begin, as the descriptor comes from the builder here; only the "di" part is taken over
// from the fixture.
TEST_F(QuestTest, ADescriptorOfTheBuilderHasThem) {
    descriptor::DescriptorBuilder builder;
    builder.SetVersion(StateVersion::v2).SetGameId("garden").SetEnvironment({"test", {Url() + "/gs/"}, {}});
    builder.SetDeviceId(device).SetLocale("en_US").SetStore(platform::PlatformOptions::STORE::ANDROID).SetAppId(1);
    builder.AddValue("di", Data::Get<data::Dictionary>(Descriptor(), "di"));
    Start(builder.Build());
    Set("basket.apple", 1);
    EXPECT_NO_THROW(Quests().RunChecks());
    engine::RunSeconds(3);
    EXPECT_EQ(Data::Get<int>(Stored(), "basket.apple"), 1);
}

// Progress is the value's share of the target: 3 apples of 4 give 75. Tests raise the rewards
// version by replacing text in this string, so the spelling "rewardsVersion":1 without a blank
// matters to them.
const std::string apples = R"("apples":{"unlock":{"eval":"true"},"rewardsVersion":1,
    "completion":{"count":{"eval":"basket.apple","target":4,"label":"{0} percent"}},
    "rewards":{"r1":{"type":"coins","amount":50}}})";

TEST_F(QuestTest, OneQuestGoesThroughAllItsStates) {
    Begin(apples);
    // Still locked: no check has evaluated "unlock" yet, so activating is refused and nothing is
    // heard.
    EXPECT_FALSE(Quests().ActivateQuest("apples"));
    EXPECT_EQ(Check(), "apples1 ");
    EXPECT_EQ(Check(), "") << "it has to be activated";
    EXPECT_EQ(Text(Quests().GetProgress("apples")), R"({"count":{"label":"0 percent","progress":0}})");
    EXPECT_TRUE(Quests().ActivateQuest("apples"));
    EXPECT_EQ(Heard(), "apples2 ");
    Set("basket.apple", 3);
    EXPECT_EQ(Check(), "");
    EXPECT_EQ(Text(Quests().GetProgress("apples")), R"({"count":{"label":"75 percent","progress":75.0}})");
    // The raw progress fills the label with the value itself, 3, where GetProgress gives the
    // percentage, 75.
    EXPECT_EQ(Text(OpenQuests::last->GetRawProgress("apples")), R"({"count":{"label":"3 percent","progress":3}})");
    EXPECT_FALSE(Quests().GetReward("apples"));
    Set("basket.apple", 4);
    EXPECT_EQ(Check(), "apples4 ");
    EXPECT_TRUE(Quests().IsCompleted("apples"));
    EXPECT_EQ(Text(Quests().GetProgress("apples")), R"({"count":{"label":"100 percent","progress":100}})");

    // Time for the state to be stored; Kill would lose what is only in memory.
    engine::RunSeconds(2);
    Kill();
    Begin();
    EXPECT_EQ(State("apples"), "4");
    EXPECT_EQ(Text(Quests().GetReward("apples")), R"({"r1":{"type":"coins","amount":50,"data":null}})");
    // Claiming moves the quest from 4 to 5 and fires the event itself, without a check. The state
    // 5 is what refuses the second claim, also after the restart below.
    EXPECT_EQ(Heard(), "apples5 ");
    EXPECT_FALSE(Quests().GetReward("apples"));
    engine::RunSeconds(2);
    Kill();
    Begin();
    EXPECT_FALSE(Quests().GetReward("apples"));

    std::string newer = apples;
    // The ten characters replaced are Version":1, so rewardsVersion becomes 2.
    newer.replace(newer.find("Version\":1"), 10, "Version\":2");
    Configure(newer);
    // A higher rewards version takes a claimed quest back from 5 to 4. The state is heard before
    // the list of reopened quests.
    EXPECT_EQ(Heard(), "apples4 reopened apples ");
    EXPECT_TRUE(Quests().GetReward("apples"));
    // Another change of the configuration with the same version 2 must not reopen it. The
    // "apples5" heard is the claim just made.
    Configure(newer + R"(,"pears":{})");
    EXPECT_EQ(Heard(), "apples5 ") << "once";
    EXPECT_EQ(Data::Get<int>(Quests().GetQuestState("apples"), "vars.recurrenceCount"), 2);

    Configure(R"("pears":{})");
    // The event carries the record as it was, because GetQuestState no longer finds it.
    EXPECT_TRUE(Heard().starts_with(R"(removed {"id":"apples","quest":{"state":5)"));
    EXPECT_EQ(State("apples") + State("pears"), "?0");
    EXPECT_FALSE(Quests().ForceComplete("apples")) << "it is no more";
    // A configuration that is broken for a while pays nothing again.
    Configure("");
    EXPECT_EQ(State("pears"), "?");
    // Version 2 was claimed before the quest vanished, so it returns as claimed and without an
    // event.
    Configure(newer);
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(State("apples"), "5");
    EXPECT_FALSE(Quests().GetReward("apples"));
}

// The configuration and the player's state lie in two files.
TEST_F(QuestTest, AKillWhileRewardsChangeNeitherPaysTwiceNorTakesAnything) {
    // The two passes cover both orders in which the files can reach the disk: the kill comes
    // before the player's state is written, or after it.
    for (bool isStateWritten : {false, true}) {
        Begin(apples);
        Quests().ForceComplete("apples");
        EXPECT_TRUE(Quests().GetReward("apples"));
        engine::RunSeconds(2);
        const std::string kept = folder + "/kept", killed = folder + "/killed";
        // Copies the files in the middle of the change, while the state event is being delivered.
        // The copy has no overwrite option and would throw on files that exist, so this counts on
        // a single state change before "killed" is renamed.
        Quests().OnQuestStateChanged.Register(this, [&](const quest::QuestEventArgs&) {
            if (isStateWritten) {
                Api().Update();
                OpenQuests::last->sys.OnBackground.Invoke();
            }
            std::filesystem::copy(kept, killed, std::filesystem::copy_options::recursive);
        });
        std::string newer = apples;
        newer.replace(newer.find("Version\":1"), 10, "Version\":2");
        Configure(newer);
        // The game ends before the folders are exchanged, so anything it still writes lands in the
        // folder that is thrown away. The next Begin finds the files as they were at the kill.
        GS::Reset();
        std::filesystem::remove_all(kept);
        std::filesystem::rename(killed, kept);

        // The player claims before the server is heard again.
        world->Command("status 500 x*");
        Begin();
        // Adds up the claim made while the server fails and the one after it is mended. Two would
        // mean paid twice, none would mean the new reward was lost; when the first claim succeeds
        // the second must fail, and the other way round.
        int claims = bool(Quests().GetReward("apples"));
        world->Command("mend");
        Configure(newer + R"(,"pears":{})");
        engine::RunSeconds(10);
        claims += bool(Quests().GetReward("apples"));
        EXPECT_EQ(claims, 1) << isStateWritten;
        // The second pass needs a fresh player: no files and another device id. With last cleared,
        // Configure only writes its file and sends nothing.
        DeleteFiles();
        OpenQuests::last = nullptr;
        device += "'s neighbour";
    }
}

// The local files are deleted but the device id stays, so the state of "apples" has to come from
// the server, while the configuration has grown by "pears" meanwhile.
TEST_F(QuestTest, AStateFromAnotherDeviceGetsTheNewerQuests) {
    Begin(apples);
    Check();
    engine::RunSeconds(2);
    DeleteFiles();
    OpenQuests::last = nullptr;
    Begin(apples + R"(,"pears":{})");
    engine::RunSeconds(2);
    // Two states side by side, not the number ten: 1 for apples, 0 for pears.
    EXPECT_EQ(State("apples") + State("pears"), "10");

    // A state that is no number must not break the listing; the damaged record is left out and the
    // others are still returned.
    Set("quests.pears.state", "ripe");
    SDKLines lines;
    EXPECT_EQ(Text(Quests().GetQuestStates(QuestState::Available)), R"({"apples":{"state":1}})");
}

// One of the player's devices still has the game of last week.
TEST_F(QuestTest, AnOlderGamePaysNothingAgain) {
    // Version 2 is claimed first and version 1 is played afterwards. Only a higher version reopens
    // a quest, so going back from 2 to 1 leaves it at 5.
    std::string newer = apples;
    newer.replace(newer.find("Version\":1"), 10, "Version\":2");
    OpenQuests::shipped = JSON::Parse<data::Dictionary>("{" + newer + "}");
    // The empty configuration makes ResolveDefinitions fall back to the shipped quests.
    Begin("");
    Quests().ForceComplete("apples");
    EXPECT_TRUE(Quests().GetReward("apples"));
    engine::RunSeconds(2);
    Kill();
    OpenQuests::shipped = JSON::Parse<data::Dictionary>("{" + apples + "}");
    Begin();
    EXPECT_EQ(State("apples"), "5");
    EXPECT_FALSE(Quests().GetReward("apples"));
}

// The second reward has neither amount nor value. GetReward then gives nothing at all, not even
// the sound first reward, and the quest stays at 4 so that a corrected configuration can still pay
// in full.
TEST_F(QuestTest, AMalformedRewardStaysClaimable) {
    Begin(R"("apples":{"rewards":{"r1":{"type":"coins","amount":50},"r2":{"type":"leaves"}}})");
    Quests().ForceComplete("apples");
    SDKLines lines;
    EXPECT_FALSE(Quests().GetReward("apples"));
    EXPECT_EQ(State("apples"), "4");
    Configure(apples);
    EXPECT_TRUE(Quests().GetReward("apples"));
}

// The object found under "source" takes precedence over the type and amount written beside it:
// "none" and 0 become "pear" and 2. The second reward shows that "value" is accepted in place of
// "amount".
TEST_F(QuestTest, RewardsCanLieInThePlayersState) {
    Begin(R"("q":{"rewards":{"a":{"source":"gifts.today","type":"none","amount":0},"b":{"type":"coins","value":10}}})");
    Set("gifts.today", Data::Obj("type", "pear", "value", 2));
    Quests().ForceComplete("q");
    EXPECT_EQ(Text(Quests().GetReward("q")),
              R"({"a":{"type":"pear","amount":2},"b":{"type":"coins","amount":10,"data":null}})");
}

TEST_F(QuestTest, AnEmptyTreeTakesNothingFromAGameThatBringsItsOwnQuests) {
    OpenQuests::shipped = JSON::Parse<data::Dictionary>("{" + apples + "}");
    Begin("");
    Quests().ForceComplete("apples");
    EXPECT_TRUE(Quests().GetReward("apples"));
    // Here the configured quests take over from the shipped ones, and the next line hands back to
    // the shipped ones. The claim has to survive both changes.
    Configure(R"("pears":{},)" + apples);
    Configure("");
    EXPECT_EQ(State("apples"), "5");
    EXPECT_FALSE(Quests().GetReward("apples"));

    // Nor does one in which something else stands in their place.
    std::ofstream(folder + "/backend/configuration.json") << R"({"tree":{"__gs":{"quests":[]}}})";
    // "quests" is now an array where a dictionary is expected. It has to be treated like a missing
    // one, so the shipped quests stay in force.
    Call("NoOp");
    Begin();
    EXPECT_EQ(State("apples"), "5");

    auto descriptor = Descriptor();
    // Begin would build its own descriptor, so both replacements are entered here and the game is
    // started directly.
    Data::AddAll(Data::Get<data::Dictionary>(descriptor, "di"),
                 Data::Obj("gs.quest.QuestManager", "test.OpenQuests", "gs.configuration.Configuration",
                           "gs.configuration.NullConfiguration"));
    Start(descriptor);
    EXPECT_EQ(State("apples"), "5") << "also without any configuration";
}

// Without a manager at work each call still answers with something harmless: null, false or 0.
// Note that the time to expiration is 0 here, whereas the working manager gives -1 for a quest
// that has none.
TEST_F(QuestTest, CanBeSwitchedOff) {
    auto descriptor = Descriptor();
    Data::Get<data::Dictionary>(descriptor, "di").Set("gs.quest.QuestManager", "gs.quest.NullQuestManager");
    Start(descriptor);
    auto& quests = Api().QuestManager();
    quests.RunChecks();
    EXPECT_FALSE(quests.GetQuestStates(quest::QuestState::Completed) || quests.ForceComplete("a"));
    EXPECT_EQ(quests.GetTimeToExpiration("a"), 0);
}

TEST_F(QuestTest, JudgesRequirements) {
    Begin(apples);
    // Stores 5 as int, 64-bit integer, float and text. The numbers have to be judged alike
    // whatever their type, while the text never counts as a number.
    auto fill = [this] {
        Set("n", Data::Obj("small", 4, "five", 5, "long", std::int64_t(5), "single", 5.0f, "real", 0.99, "one", 1.0,
                           "text", "5", "zero", 0, "time", Noon));
        Set("inventory.sword", 1);
    };
    // With a target the value must reach it, so 4 fails against 5. Without one, 0.99 and 0 fail
    // while 1.0 holds. "contains" looks for a key in the dictionary at the given path. Where
    // "eval" and "contains" stand together both must hold, and a requirement that asks for nothing
    // is not met.
    struct {
        const char* requirement;
        bool holds;
    } constexpr cases[] = {
        {R"({"eval":"n.small","target":5})", false},
        {R"({"eval":"n.five","target":5})", true},
        {R"({"eval":"n.long","target":5})", true},
        {R"({"eval":"n.single","target":5})", true},
        {R"({"eval":"n.text","target":5})", false},
        {R"({"eval":"n.five"})", true},
        {R"({"eval":"n.long"})", true},
        {R"({"eval":"n.single"})", true},
        {R"({"eval":"n.real"})", false},
        {R"({"eval":"n.one"})", true},
        {R"({"eval":"n.zero"})", false},
        {R"({"eval":"n.zero","target":0})", true},
        {R"({"eval":"n.text"})", false},
        {R"({"eval":"n.time","target":5})", true},
        {R"({"eval":"ts >= n.time + 1"})", true},
        {R"({"eval":"n.five == 5"})", true},
        {R"({"eval":"installed"})", true},
        {R"({"eval":"session.level > 2"})", true},
        {R"({"eval":"ts > 0 && false","contains":{"inventory":"sword"}})", false},
        {R"({"contains":{"inventory":"sword"}})", true},
        {R"({"contains":{"inventory":"axe"}})", false},
        {R"({"contains":{"missing":"sword"}})", false},
        {R"({"contains":{}})", false},
        {"{}", false},
    };
    auto check = [&] {
        // The session store belongs to the manager, so it is filled at each check; after the
        // restart there is a new manager with a new store.
        OpenQuests::last->SessionStore = Data::Obj("level", 3);
        for (auto& [requirement, holds] : cases) EXPECT_EQ(OpenQuests::last->Holds(requirement), holds) << requirement;
    };
    fill();
    check();
    // The numbers come back with other widths.
    engine::RunSeconds(2);
    Kill();
    Begin();
    check();
    // The comparison is split without needing blanks around the operator, and the right side stays
    // text: "3", not 3.
    EXPECT_EQ(Text(OpenQuests::ParseComparator(Data::Obj("eval", "a.b>=3"))),
              R"({"value":"a.b","compOp":">=","compVal":"3"})");
    EXPECT_TRUE(OpenQuests::last->DEBUG_ParseAndEvaluateExpression("1 + ts > 0", nullptr, nullptr));
}

// Evaluation fails inside a loop, where x and the quest's variables are in use. Nothing of that
// may stay behind in the record.
TEST_F(QuestTest, AFailingConditionLeavesTheRecordAsItWas) {
    // For the body "x" the condition reads len(for x in basket : x) == goal. With an apple and a
    // pear in the basket that is 2 == 2.
    auto quest = [](const std::string& body) {
        return R"("q":{"unlock":{"eval":"true"},"vars":{"goal":{"value":"2"}},"completion":{"all":{"eval":"len(for x in basket : )" +
               body + R"() == goal"}}})";
    };
    Begin(quest("x.y + nothing(x)"));
    Set("basket", Data::Obj("apple", 1, "pear", 1));
    Check();
    Quests().ActivateQuest("q");
    SDKLines lines;
    Check();
    Check();
    EXPECT_EQ(lines.Take(), "Error during eval\nError during eval\n") << "the same each time";
    // Works on a clone, because deleting from the record itself would change the manager's state.
    // "ts" holds a time and would differ at each run.
    auto record = Data::Clone(Quests().GetQuestState("q"));
    Data::Del(record, "vars.ts");
    EXPECT_EQ(Text(record), R"({"state":2,"vars":{"goal":2}})");
    Configure(quest("x"));
    // Drops whatever the new configuration caused, so that only the completion is compared.
    Heard();
    EXPECT_EQ(Check(), "q4 ");
}

// Variables are evaluated expressions: "5 * 2" is stored as 10, and one that yields text is left
// out. Once the quest is active, a changed expression is ignored unless it sets forceReconfig:
// goal stays 10 instead of becoming 20, forced goes from 1 to 2. "added" refers to goal, cannot
// see it, and so does not appear.
TEST_F(QuestTest, AQuestUnderWayKeepsItsVariables) {
    auto quest = [](const char* vars) { return R"("q":{"unlock":{"eval":"1"},"vars":{)" + std::string(vars) + "}}"; };
    Begin(quest(R"("goal":{"value":"5 * 2"},"text":{"value":"\"a\""},"forced":{"value":"1"})"));
    Check();
    Quests().ActivateQuest("q");
    EXPECT_EQ(Text(Quests().GetQuestState("q")), R"({"state":2,"vars":{"goal":10,"forced":1}})");
    Configure(quest(R"("goal":{"value":"20"},"forced":{"value":2,"forceReconfig":true},"added":{"value":"goal"},)"
                    R"("expiresAt":{"value":"ts + 5000"})"));
    auto vars = Data::Get<data::Dictionary>(Quests().GetQuestState("q"), "vars");
    vars.Remove("ts");
    // Measured before expiresAt is removed below. The result is in milliseconds, with 200 allowed
    // for the time that passes.
    EXPECT_NEAR(double(Quests().GetTimeToExpiration("q")), 5000, 200);
    // These are the record's own variables and not a copy: removing expiresAt here is the reason
    // why the last line gets -1.
    vars.Remove("expiresAt");
    EXPECT_EQ(Text(vars), R"({"goal":10,"forced":2})") << "no variable sees another one";
    EXPECT_EQ(Quests().GetTimeToExpiration("q"), -1);
}

// "parent" and "locked" name each other as subquests, so expiring and resetting must cope with a
// circle.
TEST_F(QuestTest, AnExpiringQuestTakesItsSubquestsAlong) {
    const std::string open = R"("unlock":{"eval":"open"})";
    Begin(R"("parent":{)" + open + R"(,"expiration":{"eval":"late"},"subquests":["locked","started","done"]},)" +
          R"("locked":{"subquests":["parent"]},"started":{)" + open + R"(},"done":{)" + open +
          R"(,"manualcomplete":true,"completion":{"a":{"eval":"have"}}})");
    Set("open", true);
    Check();
    for (const char* id : {"parent", "started", "done"}) Quests().ActivateQuest(id);
    Heard();
    Set("have", true);
    EXPECT_EQ(Check(), "done3 ");
    Set("late", true);
    // Expiration reaches the locked and the started subquest. "done" is missing because it has
    // already met its condition and waits at 3.
    EXPECT_EQ(Check(), "parent6 locked6 started6 ");

    Set("have", false);
    // State 3 is not final: when the condition no longer holds, the quest falls back to 2 and
    // cannot be completed by hand.
    EXPECT_EQ(Check(), "done2 ");
    EXPECT_FALSE(Quests().CompleteManualQuest("done"));
    Set("have", true);
    // No check ran since "have" became true, so CompleteManualQuest has to evaluate the condition
    // itself.
    EXPECT_TRUE(Quests().CompleteManualQuest("done"));
    EXPECT_EQ(Heard(), "done4 ");

    Quests().ResetQuest("parent");
    EXPECT_EQ(Heard(), "parent0 locked0 started0 done0 ");
    // Everything is at 0 already, and a reset that changes nothing fires no event.
    Quests().ResetQuest("parent");
    EXPECT_EQ(Heard(), "");

    SDKLines lines;
    // A subquest that is not defined anywhere must neither stop the configuration from loading nor
    // come into being through it.
    Configure(R"("parent":{"subquests":["nobody"]})");
    EXPECT_FALSE(Quests().GetQuestConfig("nobody"));
}

TEST_F(QuestTest, ListenersMayDoWhateverTheyLike) {
    Begin(apples + R"(,"next":{"unlock":{"eval":"quests.apples.state == 5"}})");
    // Calls back into the manager while it is still delivering an event, ends the whole game from
    // within one, and throws at the end. The manager must survive each of these in the middle of
    // its checks.
    Quests().OnQuestStateChanged.Register(this, [this](const quest::QuestEventArgs& change) {
        if (State(change.Id) == "1") Quests().ActivateQuest(change.Id);
        if (State(change.Id) == "4") Quests().GetReward(change.Id);
        if (change.Id == "next") GS::Reset();
        throw Error("This one fails");
    });
    Set("basket.apple", 4);
    engine::Log->SetOutput(false);
    Quests().RunChecks();
    // The first check unlocks the quest and the listener activates it. The four apples are there
    // already, but completion waits for the next check, whose claim then unlocks "next" and so
    // leads to the reset.
    EXPECT_EQ(State("apples"), "2");
    Quests().RunChecks();
    EXPECT_EQ(GS::GetAPI({}), nullptr) << "it is over";
}

// Runs a day in 1000 steps of 86.4 seconds with the device in Tokyo and one rule in Paris time.
// Both quests are reset after each step, so each check has to find the open window anew.
TEST_F(QuestTest, ADailyQuestIsOpenAtItsHours) {
    engine::Time->SetZone("Asia/Tokyo");
    Begin(R"("always":{"recurrence":{"start":"2019/01/07 00:00:00","count":-1,"freq":"DAILY","duration":"24:00:00"}},)"
          R"("hours":{"recurrence":{"start":"2019/01/07 00:00:00","count":-1,"freq":"DAILY","duration":"2:00:00",)"
          R"("timeZone":"Europe/Paris"},"expiration":{"eval":"ts > recurrenceStart + 3600000"}})");
    struct Lines : SDKLines {
        // Lets all levels through, since the test counts lines of the log.
        bool IsLogEnabled(const std::string&, log::LogLevel) override { return true; }
    } lines;
    auto* manager = OpenQuests::last;
    std::string openHours;
    for (int i = 0; i < 1000; i++) {
        // Midnight in Paris at first.
        engine::Time->SetWallTime(1'711'407'600'000 + i * 86'400ll);
        manager->RunChecks();
        EXPECT_EQ(State("always"), "1") << i;
        // Samples each fortieth step: steps 0, 40 and 80 lie at 0, 0.96 and 1.92 hours and are
        // open, step 120 at 2.88 hours is past the two-hour window.
        if (State("hours") == "1" && i % 40 == 0) openHours += std::to_string(i * 24 / 1000) + " ";
        manager->ResetQuest("always");
        manager->ResetQuest("hours");
    }
    EXPECT_EQ(openHours, "0 0 1 ");
    // find and rfind agree if the text occurs at most once; the next line rules out that it is
    // missing for "hours". The windows are thus listed once for the whole day and not at each of
    // the 1000 checks.
    EXPECT_EQ(lines.text.find("always are listed"), lines.text.rfind("always are listed"));
    EXPECT_NE(lines.text.find("hours are listed"), lines.text.npos);
    EXPECT_EQ(lines.text.find("hours are listed"), lines.text.rfind("hours are listed"));
    // From 7 January 2019 to 26 March 2024 there are 1905 days.
    EXPECT_GT(Data::Get<int>(manager->GetQuestState("hours"), "vars.recurrenceCount"), 1900);

    // 25 hours after the first midnight it is one o'clock in Paris on the next day, so the window
    // is open and the list has to be made again.
    engine::Time->SetWallTime(1'711'407'600'000 + 90'000'000);
    manager->RunChecks();
    EXPECT_NE(lines.text.find("hours are listed"), lines.text.rfind("hours are listed")) << "the next day";
    manager->ActivateQuest("hours");
    EXPECT_EQ(State("hours"), "2");
    // Now 1 hour, 16 minutes and 40 seconds after the window's start, beyond the 3,600,000
    // milliseconds that the expiration allows.
    engine::Time->SetWallTime(1'711'407'600'000 + 91'000'000);
    manager->RunChecks();
    EXPECT_EQ(State("hours"), "6");

    manager->ResetQuest("always");
    // Thirty days back, before the range listed last, so the kept list cannot serve.
    engine::Time->SetWallTime(1'711'407'600'000 - 30 * 86'400'000ll);
    manager->RunChecks();
    EXPECT_EQ(State("always"), "1") << "also after the clock was set back";
}

// Offsets are in minutes. At these bounds summer time adds 60 to the base, -480 to -420, and it
// begins one tick after two o'clock on the second Sunday of March and ends at two on the first
// Sunday of November.
TEST(RecurrenceWindows, FollowTheSummerTimeOfTheUnitedStates) {
    using quest::RecurrenceWindows;
    auto us = data::Data::Obj("baseMin", -480, "DST", "US");
    // One hour in ticks of 100 nanoseconds.
    constexpr std::int64_t hour = 36'000'000'000;
    auto march = RecurrenceWindows::GetNthDayOfMonth(2024, 3, 0, 2),
         november = RecurrenceWindows::GetNthDayOfMonth(2024, 11, 0, 1);
    EXPECT_EQ(data::Format("{0} {1}", march, november), "2024-03-10T00:00:00.0000000 2024-11-03T00:00:00.0000000");
    auto minutes = [&](data::DateTime day, std::int64_t ticks) {
        return RecurrenceWindows::ParseTimezoneOffset(us, {day.Ticks + ticks});
    };
    EXPECT_EQ(minutes(march, 2 * hour), -480);
    EXPECT_EQ(minutes(march, 2 * hour + 1), -420);
    EXPECT_EQ(minutes(november, 2 * hour - 1), -420);
    EXPECT_EQ(minutes(november, 2 * hour), -480);
    // Thirty days after 10 March is 9 April, and with "EU" the result is still the base of 60.
    EXPECT_EQ(RecurrenceWindows::ParseTimezoneOffset(data::Data::Obj("baseMin", 60, "DST", "EU"),
                                                     {march.Ticks + 30 * 24 * hour}),
              60);
}

// The conditions are evaluated on the state of "orchard", where trees is 4: goal becomes 8 and 4 *
// 2 >= 8 holds.
TEST_F(QuestTest, AQuestCanBeDoneInAnotherGame) {
    const std::string there =
        R"("there":{"xPromoGameId":"orchard","unlock":{"eval":"1"},"vars":{"goal":{"value":"trees * 2"}},)"
        R"("completion":{"a":{"eval":"trees * 2 >= goal"},"b":{"eval":"installed"}}})";
    Begin(there + R"(,"nowhere":{"xPromoGameId":"desert","unlock":{"eval":"1"}})");
    Check();
    // The request itself succeeds and only the content says no. The quest must stay at 1 and
    // remain open to another try.
    Disturb = [](const std::string&, ::backend::HttpAnswer& answer) {
        answer.body = R"({"s":true,"r":{"status":false,"m":"Closed"}})";
    };
    // True means that the activation is under way, not that it has happened; state 2 is heard only
    // after the answer.
    EXPECT_TRUE(Quests().ActivateQuest("there"));
    engine::RunSeconds(2);
    EXPECT_EQ(Heard(), "") << "the server has refused";
    Disturb = nullptr;
    EXPECT_TRUE(Quests().ActivateQuest("there"));
    EXPECT_TRUE(Quests().ActivateQuest("nowhere"));
    EXPECT_EQ(Check(), "") << "the answer is still to come";
    engine::RunSeconds(2);
    // The backend knows no game "desert", so "nowhere" stays at 1 although its activation was
    // accepted.
    EXPECT_EQ(Heard(), "there2 ");
    EXPECT_EQ(Text(Data::Get<data::Value>(Quests().GetQuestState("there"), "xPromoVars")), R"({"goal":8})");
    EXPECT_EQ(Data::Get<int>(Quests().GetProgress("there"), "b.progress"), 100);
    Configure(there);
    engine::RunSeconds(2);
    // The new configuration also sends the quest that is under way back to 1, and then to 2 again.
    EXPECT_EQ(Heard(), R"(removed {"id":"nowhere","quest":{"state":1}} there1 there2 )");

    Api().FireGameEvent(GSEvent::PLAY_SCREEN);
    engine::RunSeconds(2);
    EXPECT_EQ(Check(), "there4 ");
}

// The first player's four trees would meet the target at once. After the change of player they
// must not complete the quest until the other game's state has been fetched again.
TEST_F(QuestTest, WhatOnePlayerDidInAnotherGameCountsForNobodyElse) {
    Begin(R"("there":{"xPromoGameId":"orchard","unlock":{"eval":"1"},"completion":{"a":{"eval":"trees","target":4}}})");
    Check();
    Quests().ActivateQuest("there");
    engine::RunSeconds(2);
    EXPECT_EQ(Heard(), "there2 ");
    // Refuses only the answers to "aOp", so the change of player itself goes through.
    Disturb = [](const std::string& name, ::backend::HttpAnswer& answer) {
        if (name == "aOp") answer.body = R"({"s":true,"r":{"status":false,"m":"Closed"}})";
    };
    Api().SetSocialId("ov7");
    engine::RunSeconds(5);
    EXPECT_EQ(Check(), "");
    Disturb = nullptr;
    Api().FireGameEvent(GSEvent::PLAY_SCREEN);
    engine::RunSeconds(2);
    EXPECT_EQ(Check(), "there4 ");
}
}
