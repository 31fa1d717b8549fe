/*
 * Checks that a state which is changed through named operations ends up the same on the device and
 * at a simulated server. A sync op runs at once on the device, and the changes it made are
 * gathered and sent in an stu request; an async op is done by the server, whose answer carries the
 * changes to apply. The tests let time pass through the engine, spoil or lose answers through
 * Disturb, and then compare Kept(), the server's tree, with the manager's whole state.
 */
#include "engine/base/random.h"
#include "gs/core/connection/connection.h"
#include "gs/state/default_state_manager.h"
#include "tests/gs/connected_test.h"
#include "tests/gs/core/errors.h"
#include <set>

using namespace gs;
using data::Data;

namespace {

// The state manager, within reach.
class OpenJournal : public state::DefaultStateManager {
public:
    using DefaultStateManager::DefaultStateManager;
    void Init() override {
        DefaultStateManager::Init();
        last = this;
    }
    // The SDK builds the manager itself from the description, so this is how a test gets at it. A
    // test has to start the SDK first, and each new start replaces the pointer.
    inline static OpenJournal* last = nullptr;
};
const di::Register<OpenJournal, environment::Environment, system::SystemServices, persist::Persistence,
                   connection::Connection>
    openJournal("test.OpenJournal");

// Writes a number into the player's log.
class NoteOp : public SyncOp {
public:
    void execute(const data::Dictionary& state, const data::Dictionary& parameters, SyncOpServices&) override {
        int number = Data::Get<int>(parameters, "number");
        Data::GetOSD<data::List>(state, "log", data::List::New()).Add(number);
        // The number is already in the log by now, so a caller can see whether a failed operation
        // is undone as a whole.
        if (number < 0) throw IOError("It can't be done");
        // Calls the API from within an operation, which it refuses with an exception.
        if (number == 0) GS::Api().State();
    }
};
const engine::Register<NoteOp> noteOp("test.NoteOp");

class PaintOp : public SyncOp {
public:
    void execute(const data::Dictionary& state, const data::Dictionary& parameters, SyncOpServices&) override {
        Data::AddAll(state, parameters);
    }
};
const engine::Register<PaintOp> paintOp("test.PaintOp");
// The answer is a list of changes, each a path and a value, with the player's tree below u. It
// paints blue whatever the parameters say, unlike the sync op, which copies them.
const backend::Operation paint("PaintOp", [](backend::Player&, const data::Dictionary&) {
    return data::Value(Data::Arr(Data::Arr("u.colour", "blue")));
});

// The server does the same, but counts by itself.
int given = 0;
// The mark << appends to a list. Each run appends a new number, so a number found twice would mean
// that one answer was applied twice.
const backend::Operation give("GiveOp", [](backend::Player&, const data::Dictionary&) {
    return data::Value(Data::Arr(Data::Arr("u.gifts<<", ++given)));
});

class JournalTest : public ConnectedTest {
protected:
    data::Dictionary Description() const {
        auto descriptor = Descriptor();
        descriptor.Set("version", 1);
        descriptor.Set("syncOps", Data::Obj("Note", Data::Obj("class", "test.NoteOp"), "Paint",
                                            Data::Obj("class", "test.PaintOp")));
        // The dictionary fetched here is the one inside the descriptor, so the entry lands in the
        // description that is returned.
        Data::Get<data::Dictionary>(descriptor, "di").Set("gs.state.StateManager", "test.OpenJournal");
        return descriptor;
    }
    void StartJournal() { Start(Description()); }
    void Note(int number) { Api().SyncOp("Note", Data::Obj("number", number)); }

    // Has the server do an operation, and answers what the caller is told.
    std::string Order(const char* name) {
        std::string told;
        OpenJournal::last->AsyncOp(name, nullptr, this, [&](bool success) { told += success ? "yes " : "no "; });
        // Stops at the first answer. If none comes in time, the text stays empty and the caller's
        // comparison with "yes " or "no " fails.
        engine::RunUntil([&] { return !told.empty(); }, 600);
        return told;
    }
    data::Dictionary Kept() { return world->Players().TreeOf("journal " + Me().treeKey).state; }
    backend::Player& Me() { return world->Players().SignIn(device); }
    // Keys come out sorted, so equal trees give equal text in whatever order their keys were
    // added.
    static std::string Text(const data::Dictionary& tree) { return JSON::StringifyWithOrder(tree); }

    // No device could store it.
    const std::string Deep = std::string(120, '[') + std::string(120, ']');
};

TEST_F(JournalTest, OperationsCountAndGoTogether) {
    StartJournal();
    // Lets the requests of the start go by, and the next line forgets them.
    engine::RunSeconds(3);
    Asked();
    Note(1);
    engine::RunSeconds(0.3f);
    for (int number : {2, 3, 4}) Note(number);
    engine::RunSeconds(2);
    // Four notes make two requests: 1 leaves alone, while 2, 3 and 4 are gathered and leave
    // together as log[1] to log[3].
    EXPECT_EQ(Asked(), "stu stu ");
    EXPECT_EQ(Data::Get<int>(lastBody, "sn"), 3);
    EXPECT_EQ(JSON::Stringify(Data::Get<data::Value>(lastBody, "sd")),
              R"([["u.log[1]",2],["u.log[2]",3],["u.log[3]",4]])");
    EXPECT_EQ(Text(Kept()), Text(OpenJournal::last->State()));

    // All of the calls below fail, some of them after they have changed the log, and the tree must
    // look the same afterwards.
    std::string before = Text(Api().State());
    EXPECT_THROW(Note(-1), IOError);
    EXPECT_EQ(ErrorOf([&] { Note(0); }), "GS API is not reentrant");
    EXPECT_THROW(Api().SyncOp("Paint", Data::Obj("since", data::DateTime())), Error) << "no device could store it";
    EXPECT_EQ(ErrorOf([&] { Api().SyncOp("Fly", nullptr); }), "syncOp named 'Fly' not found");
    EXPECT_EQ(ErrorOf([&] { Api().Update(); }), "Unsupported API: Update()");
    EXPECT_EQ(Text(Api().State()), before);
}

TEST_F(JournalTest, ANewInstallationGoesOnFromWhatTheServerKeeps) {
    for (bool isDecidedByGame : {false, true}) {
        DeleteFiles();
        device = isDecidedByGame ? "another device" : "a device";
        StartJournal();
        Note(1);
        engine::RunSeconds(3);
        DeleteFiles();
        StartJournal();
        Note(2);
        // The old log [1] arrives while the new installation already has [2]. If the game does
        // nothing here, the server's log replaces its own. An operation within the handler settles
        // it the other way, and [2,3] goes to the server instead.
        Api().OnStateRecovered.Register(this, [&](const StateEventArgs& args) {
            EXPECT_EQ(JSON::Stringify(args.RecoveredState), R"({"log":[1]})");
            if (isDecidedByGame) Note(3);
        });
        engine::RunSeconds(3);
        EXPECT_EQ(JSON::Stringify(Api().State()), isDecidedByGame ? R"({"log":[2,3]})" : R"({"log":[1]})");
        Note(4);
        engine::RunSeconds(3);
        EXPECT_EQ(Text(Kept()), Text(OpenJournal::last->State()));
        EXPECT_EQ(JSON::Stringify(Stored()), isDecidedByGame ? R"({"log":[2,3,4]})" : R"({"log":[1,4]})");
    }
}

TEST_F(JournalTest, WhatTheServerKeepsStaysUntilItHasSaidWhatThatIs) {
    StartJournal();
    Note(1);
    engine::RunSeconds(3);
    // In turn a refusal, a tree that is a number, a body that is no object, and a tree nested too
    // deeply to store.
    const std::string answers[] = {R"({"s":false})", R"({"s":true,"u":7})", "7",
                                   R"({"s":true,"u":{"a":)" + Deep + "}}"};
    for (auto& odd : answers) {
        DeleteFiles();
        // The flag lives in the handler, so only the first srcv of a round is spoiled and the next
        // one gets the true answer. Had Note(2) been uploaded in between, the server's [1] would
        // be gone.
        Disturb = [odd, isFirst = true](const std::string& name, backend::HttpAnswer& answer) mutable {
            if (name == "srcv" && std::exchange(isFirst, false)) answer.body = odd;
        };
        StartJournal();
        Note(2);
        engine::RunSeconds(30);
        EXPECT_EQ(JSON::Stringify(Api().State()), R"({"log":[1]})") << odd;
    }
}

TEST_F(JournalTest, AllQuestsAreWrittenAtOnce) {
    StartJournal();
    auto quests = Data::Obj("q1", Data::Obj("state", 1), "q2", Data::Obj("state", 1));
    Api().SyncOp("UpdateQuestsOp", quests);
    quests.Remove("q2");
    Data::Set(quests, "q1.state", 2);
    Api().SyncOp("UpdateQuestsOp", quests);
    Data::Set(quests, "q1.state", 3);
    // The second call left out q2, so the operation replaces all quests instead of merging them.
    // The 3 set after the call doesn't show, because the operation keeps a copy.
    EXPECT_EQ(JSON::Stringify(Data::Get<data::Value>(Api().State(), "quests")), R"({"q1":{"state":2}})");
}

TEST_F(JournalTest, TheServerDoesOneOperationAtATime) {
    StartJournal();
    Note(1);
    std::string changed;
    Api().OnStateChange.Register(this,
                                 [&](const StateEventArgs& args) { changed = JSON::Stringify(args.KeysModified); });
    EXPECT_EQ(Order("GiveOp"), "yes ");
    EXPECT_EQ(changed, R"(["u.gifts<<"])");
    EXPECT_EQ(Order("FlyOp"), "no ");
    // The first order is still waiting for its answer when the second one is refused, and it must
    // complete undisturbed.
    OpenJournal::last->AsyncOp("GiveOp", nullptr, this, {});
    EXPECT_EQ(ErrorOf([&] { OpenJournal::last->AsyncOp("Other", nullptr, this, {}); }),
              "AsyncOp(Other) called while waiting for previous AsyncOp(GiveOp)");
    engine::RunSeconds(2);
    EXPECT_EQ(Text(Kept()), Text(OpenJournal::last->State()));

    bool isConnected = false;
    Api().OnSocialConnect.Register(this, [&] { isConnected = true; });
    Api().SocialConnect("facebook", "17", this, {});
    engine::RunSeconds(2);
    EXPECT_TRUE(isConnected && Api().IsSocialConnected());
    EXPECT_EQ(Api().SocialId(), "fb17");
}

TEST_F(JournalTest, ThePlayerCanTakeBackWhatTheServerHasDone) {
    StartJournal();
    Api().SyncOp("Paint", Data::Obj("colour", "red"));
    engine::RunSeconds(3);
    // While the answer is on its way there is another operation.
    bool isNoted = false;
    // Alters nothing in the answer; it only marks the moment when the server has done the order
    // and the device doesn't know yet.
    Disturb = [&](const std::string&, backend::HttpAnswer&) {
        if (!std::exchange(isNoted, true)) Note(1);
    };
    OpenJournal::last->AsyncOp("PaintOp", nullptr, this, [&](bool) {
        EXPECT_EQ(Data::Get<std::string>(Api().State(), "colour"), "blue");
        // Red is also what the device had before the order. Compared with that older tree there
        // would be nothing to send, and the server would keep blue.
        Api().SyncOp("Paint", Data::Obj("colour", "red"));
    });
    engine::RunSeconds(3);
    EXPECT_TRUE(isNoted);
    EXPECT_EQ(Data::Get<std::string>(Kept(), "u.colour"), "red");
    EXPECT_EQ(Text(Kept()), Text(OpenJournal::last->State()));
}

TEST_F(JournalTest, AServerThatRefusesIsNotBeleaguered) {
    StartJournal();
    engine::RunSeconds(3);
    Asked();
    Disturb = [&](const std::string& name, backend::HttpAnswer& answer) {
        if (name == "stu") answer.body = R"({"s":false})";
    };
    Note(1);
    engine::RunSeconds(600);
    // Each request is noted as "stu ", four characters, so this allows ten attempts in 600
    // seconds.
    EXPECT_LE(Asked().size() / 4, 10u);
    // Changes that are no list, that put a number in place of the whole tree, or that are nested
    // too deeply. The order fails, and both sides must still agree later.
    for (auto& changes : {std::string("7"), std::string(R"([["u",7]])"), R"([["u.deep",)" + Deep + "]]"}) {
        Disturb = [&](const std::string& name, backend::HttpAnswer& answer) {
            if (name == "stu") answer.body = R"({"s":true,"ad":)" + changes + "}";
        };
        EXPECT_EQ(Order("GiveOp"), "no ") << "the answer makes no sense";
    }
    Disturb = nullptr;
    engine::RunSeconds(600);
    EXPECT_EQ(Text(Kept()), Text(OpenJournal::last->State()));

    // It may delete all that the player has.
    Disturb = [&](const std::string& name, backend::HttpAnswer& answer) {
        // A change with a path but no value deletes what is there, here the whole tree.
        if (name == "stu") answer.body = R"({"s":true,"ad":[["u"]]})";
    };
    EXPECT_EQ(Order("GiveOp"), "yes ");
    Note(2);
    EXPECT_EQ(Text(Api().State()), R"({"log":[2]})");
}

TEST_F(JournalTest, BothSidesEndEqualThroughLostAnswersAndKills) {
    engine::RandomSource chance;
    chance.Seed(7);
    Disturb = [&](const std::string& name, backend::HttpAnswer& answer) {
        if (name == "stu" && chance.Range(0, 5) == 0) answer.manner = backend::HttpAnswer::Lost;
    };
    given = 0;
    bool isOrdered = false;
    StartJournal();
    for (int edit = 1; edit <= 500; edit++) {
        // Only one order may wait at a time, so while isOrdered is set the round writes a note
        // instead.
        if (chance.Range(0, 5) == 0 && !std::exchange(isOrdered, true))
            OpenJournal::last->AsyncOp("GiveOp", nullptr, this, [&](bool) { isOrdered = false; });
        else
            Note(edit);
        engine::RunSeconds(chance.Range(0.f, 2.f));
        if (edit % 50) continue;
        Kill();
        StartBackend();
        StartJournal();
        // The callback of an order that was under way went with the killed app and can't clear
        // this any more.
        isOrdered = false;
    }
    Disturb = nullptr;
    Note(501);
    engine::RunSeconds(600);
    std::string mine = Text(OpenJournal::last->State());
    EXPECT_EQ(Text(Kept()), mine);
    for (auto& name : {"log", "gifts"}) {
        std::set<int> numbers;
        auto list = Data::Get<data::List>(Api().State(), name);
        for (const data::Value& number : list)
            EXPECT_TRUE(numbers.insert(data::TryConvert<int>(number).value()).second);
        // Without a lower bound, two logs that had both lost nearly everything would pass as
        // equal.
        EXPECT_GT(list.Count(), name == std::string("log") ? 300u : 20u);
    }
}
}
