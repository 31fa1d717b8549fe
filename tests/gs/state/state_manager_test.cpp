/*
 * Checks that a state which the game changes as a plain tree reaches a simulated server and stays
 * equal on both sides. Changes are gathered for half a second and leave in a dsu request; its
 * answer names the tree's new version and may carry changes, and a further dsu confirms that
 * version. Where both sides have changed, OnStateBranch lets the game choose or merge. The tests
 * spoil answers, end or kill the app at chosen moments, change the tree as another device would,
 * and finally compare Stored(), the server's tree, with Api().State().
 */
#include "engine/base/random.h"
#include "engine/platform/app.h"
#include "gs/core/connection/connection.h"
#include "gs/core/events.h"
#include "gs/data/msgpack/message_pack.h"
#include "gs/state/device_state_manager.h"
#include "gs/state/persist/persistence.h"
#include "tests/gs/connected_test.h"
#include "tests/gs/core/errors.h"
#include "tests/gs/data/garden.h"
#include <set>

using namespace gs;

namespace {

// The state manager, within reach.
class OpenManager : public state::DeviceStateManager {
public:
    using DeviceStateManager::DeviceStateManager;
    void Init() override {
        DeviceStateManager::Init();
        last = this;
    }
    // Set when the container has built and initialised the manager, so a test must start the SDK
    // with a description that names this class.
    inline static OpenManager* last = nullptr;
};
const di::Register<OpenManager, connection::Connection, system::SystemServices, environment::Environment,
                   persist::DeviceOnlyPersistence>
    openManager("test.OpenManager");

class StateManagerTest : public ConnectedTest {
protected:
    // A player whom the server knows, and who has nothing to tell it.
    void StartKnown() {
        // A first start asks what the server keeps (srcv), uploads the coins and confirms the
        // version it gets (two dsu). Asked() forgets these requests, so the next look shows only
        // what the test itself has caused.
        Start();
        Set("coins", 1);
        engine::RunSeconds(5);
        EXPECT_EQ(Asked(), "srcv dsu dsu ");
    }
    // Keys come out sorted, so equal trees give equal text in whatever order their keys were set.
    static std::string Text(const data::Dictionary& tree) { return JSON::StringifyWithOrder(tree); }

    // Gives the device the files of one folder, and those records of another one whose bits are set.
    static constexpr int AllRecords = 16;
    // The SDK must have ended before its files are exchanged. The lowest bit stands for the first
    // name in the list: 5, binary 0101, takes LocalState and ServerUpdateState from the later
    // folder and leaves the other two as they were before. Four names make the 16 mixtures of
    // AllRecords.
    void PutBack(const std::string& before, const std::string& after, int records) {
        std::filesystem::remove_all(folder + "/kept");
        std::filesystem::copy(before, folder + "/kept", std::filesystem::copy_options::recursive);
        for (std::string name : {"LocalState", "BaseState", "ServerUpdateState", "DeviceStateManager"}) {
            std::string file = "/gs.state." + name + ".mb";
            if (records & 1)
                std::filesystem::copy_file(after + file, folder + "/kept" + file,
                                           std::filesystem::copy_options::overwrite_existing);
            records /= 2;
        }
    }

    // Another device of the player changes something.
    void SetElsewhere(const char* path, const data::Value& value) {
        backend::Tree& tree = world->Players().SignIn(device).CurrentTree();
        // Works on a copy, so that the server's tree still holds its old state when Change gets
        // the new one.
        auto state = Data::Clone(tree.state);
        Data::Set(state, path, value);
        tree.Change(state, "another device");
        // A backend that is started again from its folder must find the change there.
        world->Players().Save(tree);
    }

    // Lets the changes of both sides count.
    void Merge() {
        // A merge by top-level keys, with Common as the last tree that both sides had. What is
        // stored but not common was added elsewhere and is taken over; what is common but no
        // longer stored was removed elsewhere and goes here too. Where both have a key, the own
        // value stays.
        Api().OnStateBranch.Register(this, [](StateBranchArgs& branch) {
            for (auto [key, value] : branch.Stored)
                if (!branch.Common.Has(key)) branch.Own.Set(key, value);
            for (auto [key, value] : branch.Common)
                if (!branch.Stored.Has(key)) branch.Own.Remove(key);
            // Makes the own tree, as merged above, the result. Otherwise the stored tree would
            // replace it.
            branch.KeepsOwn = true;
        });
    }
    void AddUpCoins() {
        Api().OnStateBranch.Register(this, [](StateBranchArgs& branch) {
            auto coins = [](const data::Dictionary& tree) { return Data::Get<int>(tree, "coins"); };
            // Common is part of both counts and must be taken off once: from 1, two devices that
            // each reach 2 give 2 + 2 - 1 = 3.
            branch.Own.Set("coins", coins(branch.Own) + coins(branch.Stored) - coins(branch.Common));
            branch.KeepsOwn = true;
        });
    }
    void HideWhatHadArrived() {
        Disturb = [](const std::string&, backend::HttpAnswer& answer) {
            auto body = JSON::Parse<data::Dictionary>(answer.body);
            // With this field the server says what had arrived before. Without it the device has
            // to find that out from its own records.
            body.Remove("had");
            answer.body = JSON::Stringify(body);
        };
    }
};

TEST_F(StateManagerTest, UploadsTheChangesOfHalfASecond) {
    StartKnown();
    Set("coins", 2);
    engine::RunSeconds(0.3f);
    Set("name", "Ada");
    engine::RunSeconds(0.15f);
    EXPECT_EQ(Asked(), "");
    // The half second runs from the first change and isn't prolonged by the second one. At 0.45
    // seconds nothing has left, at 0.6 both changes go together; counted from the second change it
    // would have been 0.8.
    engine::RunSeconds(0.15f);
    EXPECT_EQ(Asked(), "dsu ");
    EXPECT_EQ(JSON::Stringify(Data::Get<data::Value>(lastBody, "u")), R"([["coins",2],["name","Ada"]])");
    EXPECT_TRUE(lastBody.Has("v"));
    engine::RunSeconds(0.4f);
    EXPECT_EQ(Asked(), "");
    engine::RunSeconds(0.3f);
    EXPECT_EQ(Asked(), "dsu ") << "the new version is acknowledged";
    // A confirmation carries the version alone, without changes.
    EXPECT_TRUE(lastBody.Has("v") && !lastBody.Has("u"));
    engine::RunSeconds(600);
    EXPECT_EQ(Asked(), "");
    EXPECT_EQ(Text(Stored()), R"({"coins":2,"name":"Ada"})");
}

// The device confirms each new version of the server, and the player goes on meanwhile.
TEST_F(StateManagerTest, AChangeDuringAConfirmationIsUploadedToo) {
    StartKnown();
    Set("coins", 2);
    Disturb = [&](const std::string&, backend::HttpAnswer&) {
        // A request without u is the confirmation, so the coins become 3 just while it is under
        // way. Later confirmations set the same value again, which adds no change.
        if (!lastBody.Has("u")) Set("coins", 3);
    };
    engine::RunSeconds(5);
    EXPECT_EQ(Text(Stored()), R"({"coins":3})");
}

TEST_F(StateManagerTest, ASmallChangeInALargeTreeIsASmallRequest) {
    auto descriptor = Descriptor();
    // Spreads 20000 values over 200 groups of a hundred; number 707, for example, becomes
    // group7.value7.
    for (int i = 0; i < 20000; i++)
        Data::Set(descriptor, "state0.group" + std::to_string(i / 100) + ".value" + std::to_string(i % 100), i);
    Start(descriptor);
    Set("group7.value7", 0);
    engine::RunSeconds(5);
    std::size_t size = 0;
    // Measures only from here on, after the first upload has given the server the tree.
    Disturb = [&](const std::string&, backend::HttpAnswer&) { size = std::max(size, last.body.size()); };
    Set("group7.value7", -1);
    engine::RunSeconds(5);
    EXPECT_GT(size, 0u);
    EXPECT_LT(size, 1000u);
}

TEST_F(StateManagerTest, BringsBackTheStateOfAPlayerWhoInstallsTheGameAgain) {
    StartKnown();
    DeleteFiles();
    StartBackend();
    std::string told;
    Start();
    data::Dictionary held = Api().State();
    Api().OnStateRecovered.Register(this, [&](const StateEventArgs& args) { told += Text(args.RecoveredState) + " "; });
    Api().OnStateChange.Register(this, [&](const StateEventArgs& args) { told += JSON::Stringify(args.KeysModified); });
    engine::RunSeconds(2);
    EXPECT_EQ(told, R"({"coins":1} )");
    EXPECT_EQ(Text(held), "{}") << "it is only announced";
    // This change makes the device compare its tree with the server's. No handler for
    // OnStateBranch is there to choose, so the server's tree wins and the coins return to 1.
    Set("coins", 0);
    engine::RunSeconds(2);
    EXPECT_EQ(told, R"({"coins":1} ["coins"])");
    // The recovered tree has to be filled into the dictionary that the game already holds. A new
    // dictionary would leave the game writing into one that nobody reads.
    EXPECT_EQ(Text(held), R"({"coins":1})") << "the game may hold the tree";
    EXPECT_EQ(held, Api().State());
}

// In the background each change is written at once, and whoever hears how that went may end the SDK.
TEST_F(StateManagerTest, TheSDKMayEndWhileAPlayerComesBack) {
    StartKnown();
    DeleteFiles();
    Start();
    Set("name", "Ada");
    bool hasEnded = false;
    // Ends the SDK from within its own event, so the code that raised the event must not go on
    // with a manager that is gone.
    Api().OnStorageFailure.Register(this, [&] {
        GS::Reset();
        hasEnded = true;
    });
    Api().OnStateRecovered.Register(this, [&](const StateEventArgs&) {
        // A record is first written to a file ending in .new. A folder of that name with something
        // in it can't be replaced, so the write fails and OnStorageFailure follows.
        std::filesystem::create_directories(folder + "/kept/gs.state.LocalState.new/in the way");
    });
    engine::App->SetPaused(true);
    EXPECT_TRUE(engine::RunUntil([&] { return hasEnded; }, 10));
    engine::App->SetPaused(false);
}

TEST_F(StateManagerTest, TheSDKMayEndWhileTheServerRefusesWhoHasLeft) {
    StartKnown();
    Api().SetSocialId("ov1");
    engine::RunSeconds(5);
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.manner = backend::HttpAnswer::Lost; };
    // The answer to this upload is lost, so something is still open for ov1 when the player signs
    // out below.
    Set("coins", 2);
    engine::RunSeconds(1);
    Api().SetSocialId(std::nullopt);
    bool hasEnded = false;
    Api().OnStorageFailure.Register(this, [&] {
        GS::Reset();
        hasEnded = true;
    });
    Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
        // A refusal that meets the player who has already left. Dealing with it changes the record
        // whose file is blocked in the next line, and the failed write then ends the SDK.
        answer.body = R"({"s":true,"e":2})";
        std::filesystem::create_directories(folder + "/kept/gs.state.ServerUpdateState.new/in the way");
    };
    engine::App->SetPaused(true);
    EXPECT_TRUE(engine::RunUntil([&] { return hasEnded; }, 60));
    engine::App->SetPaused(false);
}

TEST_F(StateManagerTest, BothSidesEndEqualThroughLostAnswersAndKills) {
    engine::RandomSource chance;
    chance.Seed(7);
    Disturb = [&](const std::string& name, backend::HttpAnswer& answer) {
        if (name == "dsu" && chance.Range(0, 5) == 0) answer.manner = backend::HttpAnswer::Lost;
    };
    auto entries = [](const data::Dictionary& tree) {
        // A multiset keeps an id that occurs twice, so the check at the end can tell whether an
        // entry was added again by a repeated upload.
        std::multiset<int> found;
        for (const data::Value& entry :
             tree ? Data::Opt<data::List>(tree, "log", data::List::New()) : data::List::New())
            found.insert(Data::Get<int>(entry, "id"));
        return found;
    };
    Start();
    for (int edit = 0; edit < 500; edit++) {
        data::Dictionary state = Api().State();
        std::string key = "k" + std::to_string(chance.Range(0, 20));
        switch (chance.Range(0, 4)) {
        case 0: Data::Set(state, "items." + key, edit); break;
        case 1: Data::Del(state, "items." + key); break;
        default: Data::GetOSD<data::List>(state, "log", data::List::New()).Add(Data::Obj("id", edit, "text", key));
        }
        Api().Update();
        engine::RunSeconds(chance.Range(0.f, 2.f));
        if (edit % 50 != 49) continue;

        Kill();
        // Taken after the kill, when the device can't send any more. What the server has by then
        // must also be on the device after the restart, even if the answer never came.
        auto confirmed = entries(Stored());
        Start();
        auto kept = entries(Api().State());
        EXPECT_TRUE(std::ranges::includes(kept, confirmed)) << "after edit " << edit;
    }
    // A last change makes sure that there is something to upload, and the long run leaves room for
    // waits that have grown through lost answers.
    Set("done", true);
    engine::RunSeconds(1000);
    EXPECT_EQ(Text(Stored()), Text(Api().State()));
    auto all = entries(Stored());
    EXPECT_EQ(all.size(), std::set(all.begin(), all.end()).size()) << "an entry counts twice";
    // Two logs that had both lost most of their entries would also be equal, so a good part of the
    // 500 edits must be there.
    EXPECT_GT(all.size(), 200u);
}

// Killed between any two of the files that an answer changes, or with a full disk that only took some of them, the player
// goes on without a loss.
TEST_F(StateManagerTest, AKillBetweenTwoRecordsLosesNothing) {
    StartKnown();
    Set("log", Data::Arr(1));
    engine::RunSeconds(3);
    std::string before = folder + "/before";
    std::filesystem::copy(folder + "/kept", before, std::filesystem::copy_options::recursive);
    // Runs when the server has the upload and the device doesn't have the answer yet. The copy
    // made earlier is replaced by the files of exactly this moment.
    Disturb = [&](const std::string&, backend::HttpAnswer&) {
        // All that the upload needs lies on the device by now.
        std::filesystem::remove_all(before);
        std::filesystem::copy(folder + "/kept", before, std::filesystem::copy_options::recursive);
        Disturb = nullptr;
    };
    Data::Get<data::List>(Api().State(), "log").Add(2);
    Api().Update();
    // Longer than the half second of gathering, so the answer has come in. The commit that follows
    // writes what it changed, which makes this folder the counterpart to the one copied before the
    // answer.
    engine::RunSeconds(0.8f);
    Api().Persistence().Commit();
    GS::Reset();
    std::string after = folder + "/after";
    std::filesystem::rename(folder + "/kept", after);
    // The backend must let go of its folder before that is renamed. The copy shows the server
    // after it took the 2, and each round starts from it.
    world = nullptr;
    std::filesystem::rename(folder + "/backend", folder + "/server");

    for (int written = 0; written < AllRecords; written++) {
        SCOPED_TRACE(written);
        world = nullptr;
        std::filesystem::remove_all(folder + "/backend");
        std::filesystem::copy(folder + "/server", folder + "/backend", std::filesystem::copy_options::recursive);
        StartBackend();
        PutBack(before, after, written);
        Start();
        engine::RunSeconds(3);
        // Runs from 3 to 18, so it never equals the 1 and 2 that the log already holds.
        int next = written + 3;
        Data::Get<data::List>(Api().State(), "log").Add(next);
        Api().Update();
        engine::RunSeconds(10);
        EXPECT_EQ(Text(Stored()), Text(Api().State()));
        std::string log = JSON::Stringify(Data::Get<data::Value>(Stored(), "log"));
        // The 2 was sent before the kill and must neither be missing nor come after the new entry,
        // whichever files were written.
        EXPECT_TRUE(log.starts_with("[1,2,") && log.ends_with("," + std::to_string(next) + "]")) << log;
        GS::Reset();
    }
}

// Each write takes a frame's time, and wears the phone's memory.
TEST_F(StateManagerTest, OnlyRecordsThatHaveChangedAreWritten) {
    StartKnown();
    auto written = [&](int coins, float seconds) {
        // A write keeps the value before it.
        std::string names;
        // Clears the backups first, so that those found afterwards belong to records written
        // during this call.
        for (auto& entry : std::filesystem::directory_iterator(folder + "/kept"))
            if (entry.path().extension() == ".bak") std::filesystem::remove(entry);
        Set("coins", coins);
        engine::RunSeconds(seconds);
        for (auto& name : engine::Files->List(folder + "/kept"))
            if (name.ends_with(".bak")) names += name + " ";
        return names;
    };
    // One full exchange, upload and confirmation, touches three records. That of
    // DeviceStateManager stays as it is.
    EXPECT_EQ(written(2, 5), "gs.state.BaseState.bak gs.state.LocalState.bak gs.state.ServerUpdateState.bak ");
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.manner = backend::HttpAnswer::Lost; };
    // A new upload is recorded before it leaves, so this first one isn't judged. The call after it
    // shows what the repetitions cost.
    written(3, 1);
    EXPECT_EQ(written(4, 60), "gs.state.LocalState.bak ") << "the same upload is only tried again";
}

TEST_F(StateManagerTest, AKillTakesNothingBackThatAnotherDeviceHasChanged) {
    StartKnown();
    std::string before = folder + "/before", after = folder + "/after";
    auto expected = Data::Obj("coins", 1);
    for (bool hasChanges : {false, true})
        for (int written = 0; written < AllRecords; written++) {
            SCOPED_TRACE(std::to_string(written) + (hasChanges ? ", with changes" : ""));
            Merge();
            // Each round has a key of its own, from a10 to a25 and from b10 to b25. The expected
            // tree keeps growing, so a later round also notices when an earlier key gets lost.
            std::string name = (hasChanges ? "b" : "a") + std::to_string(10 + written);
            SetElsewhere(name.c_str(), 1);
            Disturb = [&](const std::string&, backend::HttpAnswer&) {
                std::filesystem::remove_all(before);
                std::filesystem::copy(folder + "/kept", before, std::filesystem::copy_options::recursive);
                Disturb = nullptr;
            };
            if (hasChanges)
                Set((name + "own").c_str(), 1);
            else
                Api().Update();
            engine::RunSeconds(0.8f);
            Api().Persistence().Commit();
            std::filesystem::remove_all(after);
            std::filesystem::copy(folder + "/kept", after, std::filesystem::copy_options::recursive);
            GS::Reset();
            // Mixes the files from before and after the answer that brought the other device's
            // key. An old tree beside a new version mustn't look as if this device had removed
            // that key.
            PutBack(before, after, written);

            Start();
            Merge();
            Api().Update();
            engine::RunSeconds(5);
            expected.Set(name, 1);
            if (hasChanges) expected.Set(name + "own", 1);
            EXPECT_EQ(Text(Stored()), Text(expected));
            EXPECT_EQ(Text(Api().State()), Text(expected));
        }
}

TEST_F(StateManagerTest, WhatWasTakenOffStaysOffThoughAnAnswerWasLost) {
    StartKnown();
    Merge();
    Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
        answer.manner = backend::HttpAnswer::Lost;
        Disturb = nullptr;
    };
    Set("milk", 1);
    engine::RunSeconds(0.7f);
    EXPECT_EQ(Text(Stored()), R"({"coins":1,"milk":1})");
    SetElsewhere("bread", 1);
    // The server got the milk, but the device was never told. The merge handler would bring the
    // milk back if Common lacked it, so the upload that had arrived must count as common to both.
    Api().State().Remove("milk");
    Api().Update();
    engine::RunSeconds(20);
    EXPECT_EQ(Text(Stored()), R"({"bread":1,"coins":1})");
    EXPECT_EQ(Text(Api().State()), Text(Stored()));
}

// A full disk has kept some files as they were, or the game hasn't told of a change before it was sent.
TEST_F(StateManagerTest, WhatTheServerHasIsntTakenBackForWantOfItOnTheDevice) {
    StartKnown();
    int coins = 1;
    using Names = std::vector<std::string>;
    for (auto& full : {Names(), Names{"LocalState"}, Names{"LocalState", "ServerUpdateState"}}) {
        SCOPED_TRACE(full.size());
        auto inTheWay = [&](const std::string& name) { return folder + "/kept/gs.state." + name + ".new"; };
        for (auto& name : full) std::filesystem::create_directories(inTheWay(name) + "/in the way");
        Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.manner = backend::HttpAnswer::Lost; };
        Api().Update();
        engine::RunSeconds(0.3f);
        // Changed after Update() but before the half second is over, so the upload carries a value
        // that the game hasn't announced. The server then has 2 while the device's file may still
        // say 1, and after the restart that 1 mustn't go up as a change.
        Api().State().Set("coins", ++coins);
        engine::RunSeconds(0.5f);
        Kill();
        Disturb = nullptr;
        for (auto& name : full) std::filesystem::remove_all(inTheWay(name));
        Start();
        // Where nothing was written at all, only a device without further changes can learn of it.
        if (full.size() < 2) Api().State().Set("turn", coins);
        Api().Update();
        engine::RunSeconds(5);
        EXPECT_EQ(Data::Get<int>(Stored(), "coins"), coins);
        EXPECT_EQ(Text(Api().State()), Text(Stored()));
    }
}

// The answer to a change was lost, and another device has gone on from there.
TEST_F(StateManagerTest, TheGameIsntAskedWhereOnlyThisDeviceHasChanges) {
    StartKnown();
    bool isAsked = false;
    Api().OnStateBranch.Register(this, [&](StateBranchArgs&) { isAsked = true; });
    // First the other device sets the very value that this one had sent, which leaves only changes
    // of this device. Then it sets the coins back to what they were before, and now both sides
    // have changes. The flag is never reset, so the order of the two rounds matters.
    for (bool isTakenBack : {false, true}) {
        SCOPED_TRACE(isTakenBack);
        Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
            answer.manner = backend::HttpAnswer::Lost;
            Disturb = nullptr;
        };
        int before = Data::Get<int>(Api().State(), "coins");
        Set("coins", before + 1);
        engine::RunSeconds(0.7f);
        SetElsewhere("coins", isTakenBack ? before : before + 1);
        Set("eggs", before);
        engine::RunSeconds(20);
        EXPECT_EQ(isAsked, isTakenBack);
        // In the first round the eggs are simply added. In the second, this device has 3 coins and
        // 2 eggs, but the handler doesn't keep its own tree, so the server's 2 coins and 1 egg
        // stay.
        EXPECT_EQ(Text(Stored()), R"({"coins":2,"eggs":1})");
    }
}

// A copy was put back, or a full disk has kept the files from being written.
TEST_F(StateManagerTest, OlderFilesTakeNothingBack) {
    StartKnown();
    int coins = 1;
    // The files put back are one or three uploads behind the server.
    for (int uploads : {1, 3})
        for (bool hasChanges : {false, true}) {
            SCOPED_TRACE(std::to_string(uploads) + (hasChanges ? " uploads, with changes" : " uploads"));
            // Ends the SDK first, so that the copy isn't made while records are being written.
            GS::Reset();
            std::filesystem::copy(folder + "/kept", folder + "/older", std::filesystem::copy_options::recursive);
            Start();
            std::string common = Text(Api().State());
            for (int i = 0; i < uploads; i++) {
                Set("coins", ++coins);
                engine::RunSeconds(3);
            }
            std::string stored = Text(Stored());
            DeleteFiles();
            std::filesystem::rename(folder + "/older", folder + "/kept");

            Start();
            std::string asked;
            Api().OnStateBranch.Register(
                this, [&](StateBranchArgs& branch) { asked += Text(branch.Stored) + Text(branch.Common); });
            if (hasChanges)
                Set("coins", 0);
            else
                Api().Update();
            engine::RunSeconds(5);
            // With a change of its own the old device is asked once, and Common is the tree from
            // the time of the copy: if the coins went from 2 to 3 meanwhile, the text is
            // {"coins":3}{"coins":2}. Without a change it just takes the server's tree.
            EXPECT_EQ(asked, hasChanges ? stored + common : "");
            EXPECT_EQ(Text(Stored()), stored);
            EXPECT_EQ(Text(Api().State()), stored);
        }
}

TEST_F(StateManagerTest, ARequestThatLeavesForTheBackgroundGetsOut) {
    StartKnown();
    Set("coins", 7);
    // This one waits for the next frame, which is far away now.
    Api().AsyncOp("AnyOp", nullptr, this, [](const data::Dictionary&) {});
    // The half second of the upload isn't over, and no frame will come soon to end it. Going to
    // the background must send what is gathered at once.
    engine::App->SetPaused(true);
    Settle();
    std::string out = Asked();
    // Both must leave, but neither depends on the other, so either order will do.
    EXPECT_TRUE(out == "aOp dsu " || out == "dsu aOp ") << out;
    EXPECT_EQ(Text(Stored()), R"({"coins":7})");
    engine::App->SetPaused(false);
    engine::RunSeconds(2);
    EXPECT_EQ(Asked(), "dsu ") << "the answer came with the next frame";
}

TEST_F(StateManagerTest, TheServersChangesCountAsAWholeOrNotAtAll) {
    StartKnown();
    std::string told;
    Api().OnStateChange.Register(this, [&](const StateEventArgs& args) { told += JSON::Stringify(args.KeysModified); });
    Api().OnStateException.Register(
        this, [&](const StateExceptionArgs& args) { told += std::to_string(args.ErrorCode) + args.ErrorMessage; });
    Api().OnStateFullUpdateRequested.Register(this, [&](const StateEventArgs&) { told += "all"; });
    // Replaces just one answer. Setting the coins causes the upload that it belongs to, and 0.7
    // seconds are enough for the upload but not for the requests that follow it. The body is
    // copied into the handler, which outlives the argument.
    auto Answer = [&](const std::string& body, int coins = 2) {
        Disturb = [this, body](const std::string&, backend::HttpAnswer& answer) {
            answer.body = body;
            Disturb = nullptr;
        };
        Set("coins", coins);
        engine::RunSeconds(0.7f);
    };
    Answer(R"({"s":1,"v":"x","u":[["gift.gold",5],["log<<",1]]})");
    EXPECT_EQ(std::exchange(told, {}), R"(["gift.gold","log<<"])");
    EXPECT_EQ(Text(Api().State()), R"({"coins":2,"gift":{"gold":5},"log":[1]})");
    // No device could store it.
    std::string deep = std::string(120, '[') + std::string(120, ']');
    // The first answer begins with a valid change and goes on with a path that can't be read. Gold
    // must still be 5 afterwards, so changes can't be applied one by one as they are read.
    for (auto& wrong : {std::string(R"([["gift.gold",6],["a[x",7]])"), std::string("5"), R"([["deep",)" + deep + "]]",
                        R"({"deep":)" + deep + "}"}) {
        Asked();
        Answer(R"({"s":1,"v":"y","u":)" + wrong + "}");
        EXPECT_EQ(Text(Api().State()), R"({"coins":2,"gift":{"gold":5},"log":[1]})");
        engine::RunSeconds(2);
        // The three requests are the upload with the spoiled answer, the whole tree and the
        // confirmation.
        EXPECT_TRUE(Asked().starts_with("dsu dsu dsu ")) << "the whole tree was sent, and its version confirmed";
        EXPECT_EQ(Text(Stored()), Text(Api().State()));
    }
    told.clear();
    Api().OnStateBranch.Register(this, [&](StateBranchArgs&) { told += "asked"; });
    // Here both sides differ, which would normally raise OnStateBranch, but a tree that can't be
    // stored mustn't be offered as a choice.
    Answer(R"({"s":1,"v":"y","u":{"deep":)" + deep + "}}", 3);
    EXPECT_EQ(told, "") << "no game can keep that tree";
    Set("coins", 2);
    engine::RunSeconds(3);
    told.clear();
    Answer(R"({"s":1,"e":900,"m":" branch"})");
    EXPECT_EQ(std::exchange(told, {}), "900 branch");
    // A message that is no text counts as empty, and the error is still reported by its number.
    Answer(R"({"s":1,"e":901,"m":[]})");
    EXPECT_EQ(std::exchange(told, {}), "901");
    Asked();
    engine::RunSeconds(60);
    EXPECT_EQ(Asked(), "") << "a refusal isn't repeated";
    // Neither a version nor an error: the device can't tell what the server has, so it announces a
    // full update and sends everything.
    for (const char* odd : {R"({"s":1})", R"({"s":1,"sc":[]})"}) {
        Answer(odd);
        EXPECT_EQ(std::exchange(told, {}), "all");
        engine::RunSeconds(3);
        EXPECT_EQ(Text(Stored()), Text(Api().State()));
    }
    Answer(R"({"s":1,"v":[],"u":[["gift.gold",8]]})");
    engine::RunSeconds(3);
    EXPECT_EQ(Text(Stored()), Text(Api().State()));
}

TEST_F(StateManagerTest, AServerThatIsNeverContentIsAskedEverLessOften) {
    StartKnown();
    for (std::string answer : {R"({"s":1,"v":"y","u":[["a[x",7]]})", R"({"s":1})"}) {
        Disturb = [&](const std::string& name, backend::HttpAnswer& given) {
            if (name == "dsu") given.body = answer;
        };
        Set("coins", 2);
        engine::RunSeconds(300);
        // Each request is noted as "dsu ", four characters. Fewer than twelve in 300 seconds shows
        // that the waits grow, and more than three that the device doesn't give up.
        auto uploads = Asked().size() / 4;
        EXPECT_GT(uploads, 3u) << answer;
        EXPECT_LT(uploads, 12u) << answer;
        Disturb = nullptr;
        engine::RunSeconds(600);
        // After the server has recovered, the longest wait must still end within these 600
        // seconds.
        EXPECT_EQ(Text(Stored()), Text(Api().State()));
        Asked();
    }
}

TEST_F(StateManagerTest, ANetworkThatComesBackEndsTheWaitWithOneAttempt) {
    StartKnown();
    Disturb = [](const std::string& name, backend::HttpAnswer& answer) {
        if (name == "dsu") answer.status = 500;
    };
    Set("coins", 2);
    engine::RunSeconds(400);
    Asked();
    // Five reports in a row cut the wait short only once, and the attempt that fails again must
    // not be followed by a quick series of others.
    for (int i = 0; i < 5; i++) Api().FireGameEvent(GSEvent::NETWORK_AVAILABLE);
    engine::RunSeconds(4);
    EXPECT_EQ(Asked(), "dsu ") << "the server is still down";
    Disturb = nullptr;
    Api().FireGameEvent(GSEvent::NETWORK_AVAILABLE);
    engine::RunSeconds(3);
    EXPECT_EQ(Text(Stored()), R"({"coins":2})");
    Asked();
    Api().FireGameEvent(GSEvent::NETWORK_AVAILABLE);
    engine::RunSeconds(3);
    EXPECT_EQ(Asked(), "") << "there is nothing to send";
}

TEST_F(StateManagerTest, ASocialPlayerHasOneStateOnAllDevices) {
    StartKnown();
    std::string told;
    auto Listen = [&] {
        Api().OnSocialConnect.Register(this, [&] { told += "in "; });
        Api().OnSocialDisconnect.Register(this, [&] { told += "out "; });
    };
    Listen();
    // The id must begin with a known network, as ov and fb do.
    EXPECT_EQ(ErrorOf([&] { Api().SetSocialId("zz1"); }), "Invalid socialId zz1");
    Api().SetSocialId("ov1");
    EXPECT_EQ(ErrorOf([&] { Api().SetSocialId("fb2"); }),
              "Cannot change social id without disconnecting first old=ov1 new=fb2");
    engine::RunSeconds(3);
    EXPECT_EQ(std::exchange(told, {}), "in ");

    DeleteFiles();
    std::string first = std::exchange(device, "another device");
    Start();
    Listen();
    // Belongs to the second device's own player. Signing in as ov1, who is known already, replaces
    // it with that player's tree instead of adding to it.
    Set("coins", 50);
    engine::RunSeconds(3);
    Api().SetSocialId("ov1");
    engine::RunSeconds(3);
    EXPECT_EQ(Text(Api().State()), R"({"coins":1})") << "the known player's";
    Set("coins", 2);
    engine::RunSeconds(3);
    Api().SetSocialId(std::nullopt);
    engine::RunSeconds(3);
    EXPECT_EQ(std::exchange(told, {}), "in out ");
    Set("coins", 3);
    engine::RunSeconds(3);
    // The 3 is stored for the device's own player. What ov1 had, 2 coins, is untouched, as the
    // look from the first device shows at the end.
    EXPECT_EQ(Text(Stored()), R"({"coins":3})");

    Api().SetSocialId("ov1");
    engine::RunSeconds(3);
    // Signs out and starts again without a frame in between, so the sign-out has to be kept on the
    // device and completed in the next run.
    Api().SetSocialId(std::nullopt);
    Start();
    Listen();
    engine::RunSeconds(3);
    EXPECT_EQ(told, "in out ") << "the app has ended before the server heard of it";
    // The first device is still signed in as ov1, so Stored() now shows that player's tree.
    device = first;
    EXPECT_EQ(Text(Stored()), R"({"coins":2})");
}

// The player was without a connection on one device, while the other one was merely opened.
TEST_F(StateManagerTest, TheGameChoosesBetweenTheTreesOfTwoDevices) {
    StartKnown();
    Api().SetSocialId("ov1");
    engine::RunSeconds(3);
    // Each has files of its own.
    auto goTo = [this](const std::string& next) {
        GS::Reset();
        // Moves the files aside under the name of the device that is left. This must happen after
        // the SDK has ended and before the device changes, because both names are built from it.
        std::filesystem::rename(folder + "/kept", folder + "/of " + device);
        device = next;
        if (std::filesystem::exists(folder + "/of " + next))
            std::filesystem::rename(folder + "/of " + next, folder + "/kept");
        Start();
    };
    for (bool keepsOwn : {true, false}) {
        SCOPED_TRACE(keepsOwn);
        // Until the backend is mended, the new coins stay on this device. The other device
        // therefore works on the older tree.
        world->Command("status 500 x*");
        Set("coins", keepsOwn ? 5 : 7);
        engine::RunSeconds(3);
        world->Command("mend");
        goTo("another device");
        // Only the first visit needs this; later the id comes from the device's files.
        if (!Api().SocialId()) Api().SetSocialId("ov1");
        engine::RunSeconds(3);
        Set("visits", keepsOwn ? 1 : 2);
        engine::RunSeconds(3);
        goTo("a device");
        std::string asked;
        Api().OnStateBranch.Register(this, [&](StateBranchArgs& branch) {
            asked += Text(branch.Own) + Text(branch.Stored) + Text(branch.Common);
            branch.KeepsOwn = keepsOwn;
        });
        engine::RunSeconds(5);
        // In the first round own 5 meets stored 1 and common 1. Keeping the own tree discards the
        // visits as well, since the choice is for a whole tree. In the second round own 7 yields
        // to the stored tree.
        EXPECT_EQ(asked, keepsOwn ? R"({"coins":5}{"coins":1,"visits":1}{"coins":1})"
                                  : R"({"coins":7}{"coins":5,"visits":2}{"coins":5})");
        EXPECT_EQ(Text(Api().State()), keepsOwn ? R"({"coins":5})" : R"({"coins":5,"visits":2})");
        EXPECT_EQ(Text(Stored()), Text(Api().State()));
    }
}

// After a new installation the game changes the state before the old one is there.
TEST_F(StateManagerTest, TheGameCanMakeOneTreeOfTwo) {
    StartKnown();
    DeleteFiles();
    Start();
    Api().OnStateBranch.Register(this, [](StateBranchArgs& branch) {
        Data::AddAll(branch.Own, branch.Stored);
        branch.KeepsOwn = true;
    });
    // Changed before the server has told what it keeps, so both trees exist by the time its answer
    // arrives.
    Set("visits", 1);
    engine::RunSeconds(5);
    EXPECT_EQ(Text(Stored()), R"({"coins":1,"visits":1})");
    // Shows that the merged tree was stored on the device and didn't exist only in memory.
    Kill();
    Start();
    EXPECT_EQ(Text(Api().State()), R"({"coins":1,"visits":1})");
}

// Both count up from the same number, so the server's tree looks as if it had the change of this device.
TEST_F(StateManagerTest, ACounterGrowsByWhatTwoDevicesAdd) {
    StartKnown();
    AddUpCoins();
    int coins = 1;
    // The other device comes before the upload has left, after the server has refused it, and
    // after it has arrived without an answer.
    for (auto [fault, seconds] : {std::pair("mend", 0.1f), {"status 500 dsu", 0.7f}, {"lose dsu", 0.7f}}) {
        world->Command(fault);
        Set("coins", coins + 1);
        engine::RunSeconds(seconds);
        SetElsewhere("coins", Data::Get<int>(Stored(), "coins") + 1);
        engine::RunSeconds(30);
        // If the upload had arrived, the server's count already includes it: from 5, own 6 and
        // stored 7 give 7 only when Common is 6. With 5 as Common it would be 8.
        coins += 2;
        EXPECT_EQ(Data::Get<int>(Stored(), "coins"), coins) << fault;
    }
}

TEST_F(StateManagerTest, ACounterGrowsOnceAlsoWhenAServerDoesntSayWhatHadArrived) {
    StartKnown();
    AddUpCoins();
    HideWhatHadArrived();
    world->Command("lose dsu");
    Set("coins", 2);
    engine::RunSeconds(0.7f);
    // Gives the server's tree a new version, so that the repeated upload no longer fits. If the
    // lost upload weren't recognised, the handler would count 2 + 2 - 1 = 3.
    SetElsewhere("visits", 1);
    engine::RunSeconds(30);
    EXPECT_EQ(Text(Stored()), R"({"coins":2,"visits":1})");
}

// The upload leaves for the background before anything was changed in this run, or because the server wants the whole tree.
TEST_F(StateManagerTest, ACounterGrowsOnceThoughTheAppIsKilledBeforeTheAnswer) {
    StartKnown();
    int coins = 1;
    for (bool isWhole : {false, true}) {
        // The server can't relate the device's changes to a version it doesn't know, and asks for
        // the whole tree.
        if (isWhole) world->Players().SignIn(device).CurrentTree().version = "unknown to the device";
        Set("coins", ++coins);
        if (isWhole) {
            // By now the first upload has been answered with that wish. The request whose answer
            // gets lost below is the one with the whole tree.
            engine::RunSeconds(0.9f);
        } else {
            // Writes the change before the kill, so the next run finds it in the files without
            // having changed anything itself.
            Api().Persistence().Commit();
            Kill();
            Start();
            engine::RunSeconds(1);
        }
        world->Command("lose dsu");
        if (!isWhole) engine::App->SetPaused(true);
        engine::RunSeconds(0.5f);
        Kill();
        engine::App->SetPaused(false);
        world->Command("mend");
        EXPECT_EQ(Data::Get<int>(Stored(), "coins"), coins);
        // After this the tree on the server is no longer the one that was uploaded, and the device
        // must merge instead of just repeating.
        SetElsewhere("visits", coins);

        Start();
        AddUpCoins();
        Set("coins", ++coins);
        engine::RunSeconds(30);
        // With 2 sent and 3 set later, 3 + 2 - 2 = 3. If the device had forgotten the upload,
        // Common would be 1 and the result 4.
        EXPECT_EQ(Data::Get<int>(Stored(), "coins"), coins) << isWhole;
    }
}

// Another device has changed something, and changed it back.
TEST_F(StateManagerTest, WhatOnlyThisDeviceHasChangedStaysAlsoWhenAServerDoesntSayWhatHadArrived) {
    StartKnown();
    HideWhatHadArrived();
    // The version moves on twice, but the tree is again the one the device knows. No handler is
    // registered, so if this counted as a branch, the server's 1 would win over the 2.
    for (int coins : {5, 1}) SetElsewhere("coins", coins);
    Set("coins", 2);
    engine::RunSeconds(5);
    EXPECT_EQ(Text(Stored()), R"({"coins":2})");
}

TEST_F(StateManagerTest, AnotherDeviceMayComeBeforeTheWholeTreeThatTheServerWants) {
    StartKnown();
    Merge();
    world->Players().SignIn(device).CurrentTree().version = "unknown to the device";
    Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
        // An answer without a version is the wish for the whole tree. The bread appears before
        // that tree is sent, and simply storing it would remove the bread again.
        EXPECT_FALSE(JSON::Parse<data::Dictionary>(answer.body).Has("v"));
        SetElsewhere("bread", 1);
        Disturb = nullptr;
    };
    Set("eggs", 1);
    engine::RunSeconds(5);
    EXPECT_EQ(Text(Stored()), R"({"bread":1,"coins":1,"eggs":1})");
    EXPECT_EQ(Text(Api().State()), Text(Stored()));
}

// A copy of the server's folder was put back.
TEST_F(StateManagerTest, ADeviceBringsBackWhatTheServerHasLost) {
    StartKnown();
    SetElsewhere("bread", 1);
    Api().Update();
    engine::RunSeconds(3);
    // The backend must have closed its folder before it is copied. The copy holds the bread, but
    // neither the 2 coins nor the milk.
    world = nullptr;
    std::filesystem::copy(folder + "/backend", folder + "/older", std::filesystem::copy_options::recursive);
    StartBackend();
    Set("coins", 2);
    engine::RunSeconds(3);
    SetElsewhere("milk", 1);
    Api().Update();
    engine::RunSeconds(3);

    world = nullptr;
    std::filesystem::remove_all(folder + "/backend");
    std::filesystem::rename(folder + "/older", folder + "/backend");
    StartBackend();
    EXPECT_EQ(Text(Stored()), R"({"bread":1,"coins":1})");
    Set("eggs", 1);
    engine::RunSeconds(10);
    // The milk came from another device and is still only known here, so the device returns its
    // whole last common tree and not just its own changes.
    EXPECT_EQ(Text(Stored()), R"({"bread":1,"coins":2,"eggs":1,"milk":1})");
    EXPECT_EQ(Text(Api().State()), Text(Stored()));
}

TEST_F(StateManagerTest, TheGameIsAskedWhenAnotherDeviceComesFirstToAServerThatHasLostThePlayer) {
    StartKnown();
    Api().SetSocialId("ov1");
    engine::RunSeconds(3);
    Set("coins", 5);
    engine::RunSeconds(3);
    world = nullptr;
    std::filesystem::remove_all(folder + "/backend");
    StartBackend();
    world->Players().TreeOf("ov1").Change(Data::Obj("coins", 1), "another device");
    Api().OnStateBranch.Register(this, [](StateBranchArgs& branch) { branch.KeepsOwn = true; });
    // Nothing has changed on this device, but the server's tree has no history in common with it.
    // Without the question, the 5 coins would silently become 1.
    Api().Update();
    engine::RunSeconds(10);
    EXPECT_EQ(Text(Api().State()), R"({"coins":5})");
    EXPECT_EQ(Text(world->Players().TreeOf("ov1").state), R"({"coins":5})");
}

// Somebody between the device and the server sends each request again, much later.
TEST_F(StateManagerTest, OldRequestsTakeNothingFromAnAccount) {
    std::vector<backend::HttpQuestion> old;
    Disturb = [&](const std::string& name, backend::HttpAnswer&) {
        if (name == "dsu") old.push_back(last);
    };
    StartKnown();
    auto SignIn = [&](const std::optional<std::string>& id) {
        Api().SetSocialId(id);
        engine::RunSeconds(3);
    };
    SignIn("ov1");
    Set("coins", 5);
    engine::RunSeconds(3);
    // The last request made for ov1. It is sent again when the device has a player of its own, who
    // mustn't get the 5 coins through it.
    auto ofFirst = last;
    SignIn(std::nullopt);
    Api().State().Clear();
    Set("coins", 0);
    engine::RunSeconds(3);
    world->Answer(ofFirst);
    SignIn("ov2");
    EXPECT_EQ(Text(Api().State()), R"({"coins":0})") << "the next player gets nothing of the first one";
    Set("coins", 7);
    engine::RunSeconds(3);
    // Each round below uploads again. If those requests were still recorded, the list would grow
    // as fast as the loop goes through it.
    Disturb = nullptr;
    ASSERT_GT(old.size(), 8u);
    for (std::size_t i = 0; i < old.size(); i++) {
        SCOPED_TRACE(old[i].body);
        world->Answer(old[i]);
        // A new change after each old request shows that the device can still upload and that
        // neither account has moved.
        Set("turn", int(i));
        engine::RunSeconds(5);
        EXPECT_EQ(Text(Api().State()), R"({"coins":7,"turn":)" + std::to_string(i) + "}");
        EXPECT_EQ(Text(world->Players().TreeOf("ov2").state), Text(Api().State()));
        EXPECT_EQ(Text(world->Players().TreeOf("ov1").state), R"({"coins":5})");
    }
    // The player signs out for a moment.
    world->Answer(old.front());
    Api().SetSocialId(std::nullopt);
    // The tree may be cleared only when the sign-out is confirmed. It then belongs to the device's
    // own player, and signing in again brings back the 7 coins of ov2.
    ASSERT_TRUE(engine::RunUntil([&] { return !Api().IsSocialConfirmed(); }, 5));
    Api().State().Clear();
    SignIn("ov2");
    EXPECT_EQ(Data::Opt<int>(world->Players().TreeOf("ov2").state, "coins"), 7);
    std::string version = world->Players().TreeOf("ov2").version;
    EXPECT_EQ(version.find("ov2"), version.npos) << "it can be read in logs";
}

// Whoever puts it there hears of it at once, and all else is kept. As a tree it goes.
TEST_F(StateManagerTest, TakesNoObjectOfAClass) {
    StartKnown();
    auto pond = data::msgpack::ToValue(std::make_shared<tests::Pond>());
    auto state = Api().State();
    Data::Set(state, "garden.ponds", Data::Arr(1, pond));
    // The message gives the path down to the index in the list, and the class. The coins are set
    // nevertheless, and only the object is left out.
    EXPECT_EQ(ErrorOf([&] { Set("coins", 2); }), "The state can't hold garden.ponds.1 (tests.Pond)");
    Set("colour", tests::Colour::Green);
    engine::RunSeconds(5);
    // The object leaves a null, so that the list keeps its length and the 1 its place. An
    // enumeration value goes as its number.
    EXPECT_EQ(Text(Stored()), R"({"coins":2,"colour":1,"garden":{"ponds":[1,null]}})");

    auto& pack = data::msgpack::MessagePack::Global();
    // Packing the object and reading it back as a dictionary turns it into a plain tree, which the
    // state takes. The last line makes an object of it again.
    state.Set("garden", pack.ReadAs<data::Dictionary>(pack.Write(pond)));
    Set("coins", 3);
    engine::RunSeconds(5);
    EXPECT_EQ(Text(Stored()), R"({"coins":3,"colour":1,"garden":{"depth":1.5,"fish":[]}})");
    EXPECT_EQ(pack.FromObjectAs<std::shared_ptr<tests::Pond>>(*state.Find("garden"))->depth, 1.5);
}

TEST_F(StateManagerTest, CanDropWhatTheServerDoesntKnow) {
    auto descriptor = Descriptor();
    Data::Get<data::Dictionary>(descriptor, "di").Set("gs.state.StateManager", "test.OpenManager");
    Start(descriptor);
    Set("coins", 1);
    engine::RunSeconds(5);
    Asked();
    data::Dictionary held = Api().State();
    Set("coins", 2);
    // The 2 is still being gathered, so it can be dropped without the server having seen it. The
    // base is filled into the tree that the game holds, and no upload follows.
    OpenManager::last->SetStateToBaseState();
    EXPECT_EQ(Text(held), R"({"coins":1})");
    engine::RunSeconds(5);
    EXPECT_EQ(Asked(), "");
    // The request gets no answer and is still under way a second later. The server may already
    // have the 3, so going back to the base is refused.
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.manner = backend::HttpAnswer::Silent; };
    Set("coins", 3);
    engine::RunSeconds(1);
    EXPECT_EQ(ErrorOf([] { OpenManager::last->SetStateToBaseState(); }),
              "state can't be reset to base during a server request");
}

// Records as older versions of the app have left them.
TEST_F(StateManagerTest, TakesOverOlderRecords) {
    struct Case {
        int version;
        const char* record;
        // From version 2 on the tree lies in the record of LocalState; before that it was part of
        // the manager's own record, in version 0 one level deeper, under u.
        const char* tree;
        const char* asked;
        const char* sent;
    } cases[] = {
        // Who is connected also gets the profile that belongs to the social id.
        {0, R"({"s":{"u":{"coins":5}},"bs":{"u":{"coins":4}},"social":{"networkId":"12"}})", "{}", "srcv dsu aOp dsu ",
         R"("s":"fb12")"},
        {1, R"({"s":{"coins":5},"bs":{"coins":4},"sv":"old"})", "{}", "", ""},
        {2, "{}", R"({"s":{"coins":5}})", "", ""},
        {3, R"({"srcv":true})", R"({"s":{"coins":5}})", "", ""},
    };
    for (auto& [version, record, tree, requests, sent] : cases) {
        SCOPED_TRACE(version);
        DeleteFiles();
        // A player of its own for each case, so that nothing stored by the case before comes back
        // from the server.
        device = "device " + std::to_string(version);
        auto entry = [](int written, const char* text) {
            return Data::Obj("v", written, "d", JSON::Parse<data::Dictionary>(text));
        };
        auto stored =
            Data::Obj("gs.state.DeviceStateManager", entry(version, record), "gs.state.LocalState", entry(0, tree));
        // The old form is a single JSON file with all records by key, each with its version v and
        // its data d.
        engine::Files->Write(engine::Files->Persistent() + "/gsFileStore.json", JSON::Stringify(stored));
        Asked();
        Start();
        EXPECT_EQ(Text(Api().State()), R"({"coins":5})");
        std::string first;
        Disturb = [&](const std::string& name, backend::HttpAnswer&) {
            if (name == "dsu" && first.empty()) first = last.body;
        };
        engine::RunSeconds(3);
        EXPECT_EQ(Asked(), requests);
        EXPECT_NE(first.find(sent), first.npos) << first;
        Set("coins", 6);
        engine::RunSeconds(5);
        EXPECT_EQ(Text(Stored()), R"({"coins":6})") << "what changes is uploaded";
        Disturb = nullptr;
    }
}

TEST_F(StateManagerTest, AStoredSocialIdThatCantBeOneHoldsUpNoChanges) {
    auto entry = [](const char* text) { return Data::Obj("v", 0, "d", JSON::Parse<data::Dictionary>(text)); };
    // The id occurs in the tree's record and in that of an upload still waiting. Neither may block
    // the player, so the new change has to reach the server.
    auto stored = Data::Obj("gs.state.LocalState", entry(R"({"s":{"coins":5},"sid":"x","sv":"old"})"),
                            "gs.state.ServerUpdateState", entry(R"({"sds":[["coins",5]],"sid":"x"})"));
    engine::Files->Write(engine::Files->Persistent() + "/gsFileStore.json", JSON::Stringify(stored));
    Start();
    Set("coins", 6);
    engine::RunSeconds(5);
    EXPECT_EQ(Text(Stored()), R"({"coins":6})");
}

TEST_F(StateManagerTest, ATreeThatCantBeReadBeginsAnewWithAllThatBelongsToIt) {
    StartKnown();
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.manner = backend::HttpAnswer::Lost; };
    // The server receives the 9, but the device keeps the upload as still open.
    Set("coins", 9);
    engine::RunSeconds(2);
    Kill();
    Disturb = nullptr;
    std::string file = engine::Files->Persistent() + "/gs.state.LocalState";
    engine::Files->Write(file + ".mb", "damaged");
    // The backup is damaged as well, since it would otherwise stand in for the record.
    engine::Files->Write(file + ".bak", "damaged");
    Asked();
    Start();
    engine::RunSeconds(3);
    // No dsu means that the open upload was dropped along with the tree it belonged to. Sent
    // alone, it would speak for a tree that the device no longer has.
    EXPECT_EQ(Asked(), "srcv ") << "as on a new device";
    Set("coins", 0);
    engine::RunSeconds(3);
    EXPECT_EQ(Text(Api().State()), R"({"coins":9})");
}
}
