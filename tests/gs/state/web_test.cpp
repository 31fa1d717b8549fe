/*
 * Runs the client as a web page against a test backend and checks that both the game state and the
 * store are kept on the server. A page starts from a descriptor, its edits travel in requests as
 * time passes, and a new start after DeleteFiles or Kill shows what the server has kept. The state
 * is compared through Stored and the store through KeptStore. Disturb alters or loses answers on
 * their way, and Asked names the requests made since its last call.
 */
#include "backend/operation.h"
#include "engine/base/random.h"
#include "gs/core/connection/connection.h"
#include "gs/core/system/kivo_system_adapter.h"
#include "gs/state/currency/currency.h"
#include "gs/state/op_services.h"
#include "gs/state/store/remote_store.h"
#include "tests/gs/connected_test.h"
#include "tests/gs/core/errors.h"
#include <set>

using namespace gs;
using data::Data;

namespace {

// Stands in for a page in a browser.
class Page : public system::KivoSystemAdapter {
public:
    system::Platform GetPlatform() const override { return system::Platform::Web; }
};
const di::Register<Page> page("test.Page");

class OpenStore : public store::RemoteStore {
public:
    using RemoteStore::RemoteStore;
    // The page makes its own store, so Init notes the newest one for the tests. The pointer must
    // be read again after each start of a page.
    void Init() override { last = this; }
    inline static OpenStore* last = nullptr;
};
const di::Register<OpenStore, environment::Environment, system::SystemServices, connection::Connection, debug::Debug>
    openStore("test.OpenStore");

// Paints the player's house, as an operation that both sides count.
class RepaintOp : public SyncOp {
public:
    void execute(const data::Dictionary& state, const data::Dictionary& parameters, SyncOpServices&) override {
        Data::AddAll(state, parameters);
    }
};
const engine::Register<RepaintOp> repaint("test.RepaintOp");

class PageTest : public ConnectedTest {
protected:
    data::Dictionary Description(int version = 2) const {
        auto descriptor = Descriptor();
        Data::AddAll(descriptor, Data::Obj("version", version, "platform", "web", "socialId", "fb17"));
        Data::AddAll(Data::Get<data::Dictionary>(descriptor, "di"),
                     Data::Obj("gs.system.SystemAdapter", "test.Page", "gs.store.Store", "test.OpenStore"));
        return descriptor;
    }
    void StartPage(int version = 2) { Start(Description(version)); }

    backend::Player& Me() { return world->Players().SignIn(device); }
    data::Dictionary KeptStore() { return world->Players().TreeOf("store fb17").state; }
    static std::string Text(const data::Dictionary& tree) { return JSON::StringifyWithOrder(tree); }
};

TEST_F(PageTest, EverythingComesFromTheServer) {
    StartPage();
    Set("coins", 5);
    // The wallet's 7 isn't counted in the state's 5, although both go by the name of coins. Both
    // must come back from the server once the files are gone.
    Api().Wallet().GetCurrency("coins").Add(7, currency::CurrencySource::SOFT);
    engine::RunSeconds(5);
    EXPECT_EQ(Text(Stored()), R"({"coins":5})");
    DeleteFiles();
    StartPage();
    EXPECT_EQ(Text(Api().State()), R"({"coins":5})") << "before the game begins";
    EXPECT_EQ(Api().Wallet().GetCurrency("coins").Balance(), 7);
    EXPECT_EQ(Api().SocialId(), "fb17");
    Asked();
    engine::RunSeconds(60);
    EXPECT_EQ(Asked(), "") << "there is nothing to say";

    auto nobody = Description();
    nobody.Remove("socialId");
    EXPECT_THROW(Start(nobody), APIError);
}

// Whoever knows the address of a friend, or the client id that each line of a chat names, must not read the friend's
// progress. Nobody writes letters as the makers.
TEST_F(PageTest, AnAccountIsOnlyForDevicesThatHaveSignedIn) {
    StartPage();
    auto& fern = world->Players().SignIn("a friend's device");
    fern.CurrentTree().Change(Data::Obj("coins", 9), fern.id);
    // Calling the handler directly leaves the client out, so it is the backend itself that has to
    // refuse.
    auto ask = [&](const char* name, const data::Dictionary& params) {
        return Text(backend::Request::Find(name)(Me(), params));
    };
    for (const std::string& other : {std::string("qvfern@vale.example"), fern.id, std::string("admin")}) {
        for (auto [part, key] : {std::pair("s", "s"), std::pair("p", "k"), std::pair("sm", "s")})
            EXPECT_EQ(ask("sbs", Data::Obj(part, Data::Obj(key, other, "V", 1))), R"({"s":false})") << part;
        EXPECT_EQ(ask("rsc", Data::Obj("k", other, "v", "1")), R"({"s":false})");
        auto answer = ask("dsu", Data::Obj("s", other, "v", "", "u", Data::Obj("coins", 1)));
        EXPECT_NE(answer.find("isn't signed in here"), answer.npos) << answer;
    }
    EXPECT_EQ(Text(fern.CurrentTree().state), R"({"coins":9})");
}

TEST_F(PageTest, TwoPagesOfOnePlayerKeepTheChangesOfBoth) {
    StartPage();
    auto ask = [&](const char* name, const data::Dictionary& params) {
        return backend::Request::Find(name)(Me(), Data::Clone(params));
    };
    struct Opened {
        std::string name, version;
    };
    auto open = [&](const char* part, const char* key) {
        auto answer = Data::Get<data::Dictionary>(
            ask("sbs", Data::Obj(part, Data::Obj(key, "fb18", "V", 1, "0", Data::Obj("coins", 1)))), part);
        return Opened{Data::Get<std::string>(answer, "a"), Data::Get<std::string>(answer, "v")};
    };
    // Sends one change with the last version this page knows and takes over the version in the
    // answer. The result is what the server tells the page to catch up on, with null for nothing.
    auto write = [&](Opened& page, const char* key, int value) {
        auto answer = ask(
            "rsc", Data::Obj("k", "fb18", "a", page.name, "v", page.version, "d", Data::Arr(Data::Arr(key, value))));
        page.version = Data::Get<std::string>(answer, "v");
        return Text(Data::Obj("d", Data::Opt<data::Value>(answer, "d")));
    };
    auto one = open("p", "k"), other = open("p", "k");
    EXPECT_EQ(write(one, "a", 1), R"({"d":null})");
    EXPECT_EQ(write(other, "b", 2), R"({"d":[["a",1]]})");
    // The copy keeps the version from before the next write, like a page whose answer got lost.
    // Sent again with that version, the change is answered with a, b and c, its own one included.
    auto again = one;
    EXPECT_EQ(write(one, "c", 3), R"({"d":[["b",2]]})");
    EXPECT_EQ(write(again, "c", 3), R"({"d":[["a",1],["b",2],["c",3]]})") << "the first answer was lost";
    EXPECT_EQ(Text(world->Players().TreeOf("store fb18").state), R"({"a":1,"b":2,"c":3})");

    // A page that doesn't know what the other one has done gets the progress instead of replacing it.
    one = open("s", "s");
    other = open("s", "s");
    auto upload = [&](const Opened& page, const data::Value& changes) {
        return ask("wsu", Data::Obj("s", "fb18", "a", page.name, "v", page.version, "u", changes));
    };
    // The answer is dropped, so one.version stays old until the last upload of this test.
    upload(one, Data::Arr(Data::Arr("coins", 50)));
    auto told = upload(other, Data::Arr(Data::Arr("coins", 50)));
    EXPECT_TRUE(told.Has("u")) << "both may have earned as much";
    // This page still sends its first version, so its 2 is refused and it is given the 50.
    told = upload(other, Data::Arr(Data::Arr("coins", 2)));
    EXPECT_EQ(Data::Opt<int>(told, "u.coins"), 50);
    other.version = Data::Get<std::string>(told, "v");
    // This page has taken over the current version and adds nothing of its own. The first page's
    // repeated 50 therefore overwrites nobody's work and is accepted.
    upload(other, nullptr);
    told = upload(one, Data::Arr(Data::Arr("coins", 50)));
    EXPECT_FALSE(told.Has("u")) << "its answer was lost, and its later changes mustn't be";
    EXPECT_EQ(Data::Opt<std::string>(told, "v"), other.version);
}

TEST_F(PageTest, AnAnswerWithoutATreeLeavesTheOwnOne) {
    Disturb = [](const std::string& name, backend::HttpAnswer& answer) {
        // There is no d within s, so there is no tree to take over and state0 must stay. An empty
        // d, as in AnEmptyTreeFromTheServerCanBeChanged, does count as a tree.
        if (name == "sbs") answer.body = R"({"s":{},"p":{"a":"1","v":"1","d":{}}})";
    };
    auto descriptor = Description();
    descriptor.Set("state0", Data::Obj("coins", 3));
    Start(descriptor);
    EXPECT_EQ(Text(Api().State()), R"({"coins":3})");
}

TEST_F(PageTest, AStateOfOperationsComesFromTheServerToo) {
    auto descriptor = Description(1);
    descriptor.Set("syncOps", Data::Obj("Repaint", Data::Obj("class", "test.RepaintOp")));
    descriptor.Set("state0", Data::Obj("colour", "white"));
    Start(descriptor);
    EXPECT_EQ(Data::Opt<std::string>(Api().State(), "colour"), "white");
    Api().SyncOp("Repaint", Data::Obj("colour", "red"));
    engine::RunSeconds(3);
    // With the files gone and state0 still white, red can come from nowhere but the server.
    DeleteFiles();
    Start(descriptor);
    EXPECT_EQ(Data::Opt<std::string>(Api().State(), "colour"), "red");
    Api().SyncOp("Repaint", Data::Obj("colour", "blue"));
    engine::RunSeconds(3);
    EXPECT_EQ(Data::Opt<std::string>(Stored(), "colour"), "blue");

    world->Command("lose sbs");
    DeleteFiles();
    Start(descriptor);
    engine::RunSeconds(3);
    EXPECT_EQ(Data::Opt<std::string>(Api().State(), "colour"), "blue");
    // The answer with the tree was lost at this start. An operation made now must still add to the
    // server's state and not replace it with one grown from state0.
    Api().SyncOp("Repaint", Data::Obj("roof", "green"));
    engine::RunSeconds(3);
    EXPECT_EQ(Text(Stored()), R"({"colour":"blue","roof":"green"})");
}

TEST_F(PageTest, AnEmptyTreeFromTheServerCanBeChanged) {
    Disturb = [](const std::string& name, backend::HttpAnswer& answer) {
        // The inner p is a text here but a number in TheStoreStaysInTouchWhenNothingChanges. The
        // store must take values in spite of it.
        if (name == "sbs") answer.body = R"({"s":{"d":{}},"p":{"a":"1","v":"1","p":"soon","d":{}}})";
    };
    auto descriptor = Description(1);
    descriptor.Set("syncOps", Data::Obj("Repaint", Data::Obj("class", "test.RepaintOp")));
    Start(descriptor);
    Api().SyncOp("Repaint", Data::Obj("colour", "red"));
    EXPECT_EQ(Text(Api().State()), R"({"colour":"red"})");
    OpenStore::last->SetValue("plain", Data::Obj("n", 1));
    EXPECT_TRUE(OpenStore::last->HasValue("plain")) << "only the signs of life are described wrongly";
}

TEST_F(PageTest, BothSidesEndEqualThroughLostAnswersAndKills) {
    engine::RandomSource chance;
    chance.Seed(11);
    Disturb = [&](const std::string& name, backend::HttpAnswer& answer) {
        // When an answer is lost, the backend has already done the work, so a page that simply
        // repeats its request could apply a change twice.
        if ((name == "wsu" || name == "rsc") && chance.Range(0, 5) == 0) answer.manner = backend::HttpAnswer::Lost;
    };
    StartPage();
    std::set<int> seen;
    for (int edit = 1; edit <= 500; edit++) {
        // Every edit adds its own number to the list, so a change applied twice shows up below as
        // a duplicate.
        Data::GetOSD<data::List>(Api().State(), "log", data::List::New()).Add(edit);
        Set(("k" + std::to_string(chance.Range(0, 20))).c_str(), chance.Range(0, 3));
        OpenStore::last->SetValue("a." + std::to_string(chance.Range(0, 9)), Data::Obj("n", chance.Range(0, 3)));
        engine::RunSeconds(chance.Range(0.f, 2.f));
        // Every fiftieth edit goes on to a kill and a restart of both sides, 500 / 50 = 10 times
        // in all.
        if (edit % 50) continue;
        Kill();
        StartBackend();
        StartPage();
    }
    Disturb = nullptr;
    engine::RunSeconds(900);
    EXPECT_EQ(Text(Stored()), Text(Api().State()));
    EXPECT_EQ(Text(KeptStore()), Text(OpenStore::last->Store()));
    for (const data::Value& edit : Data::Get<data::List>(Api().State(), "log"))
        EXPECT_TRUE(seen.insert(int(edit.Signed())).second);
    // A kill costs the edits not yet sent, so not all 500 numbers can be expected.
    EXPECT_GT(seen.size(), 250u) << "only what never left the page is lost with it";
}

TEST_F(PageTest, TheStoreSendsWhatDiffers) {
    StartPage();
    engine::RunSeconds(5);
    Asked();
    auto& store = *OpenStore::last;
    store.SetValue("plain", Data::Obj("n", 1));
    // A value with a date can't be stored, and it must not keep the others from being sent.
    store.SetValue("no other one is held up by it", Data::Obj("since", data::DateTime()));
    engine::RunSeconds(0.1f);
    store.SetValue("a.b", Data::Obj("n", 2));
    // A key may be the beginning of another one. Here the shorter key comes first, with d.e.f the
    // longer one does, and in neither order may one value wipe out the other.
    store.SetValue("a.b.c", Data::Obj("n", 3));
    store.SetValue("d.e.f", Data::Obj("n", 4));
    store.SetValue("d.e", Data::Obj("n", 5));
    // At 0.4 s after the first change nothing has gone out, and by 0.6 s one request has.
    engine::RunSeconds(0.3f);
    EXPECT_EQ(Asked(), "");
    engine::RunSeconds(0.2f);
    EXPECT_EQ(Asked(), "rsc ");
    engine::RunSeconds(0.6f);
    EXPECT_EQ(Asked(), "rsc ") << "the new version is confirmed";
    EXPECT_FALSE(lastBody.Has("d"));
    engine::RunSeconds(60);
    EXPECT_EQ(Asked(), "");
    EXPECT_EQ(Text(KeptStore()), Text(store.Store()));
    for (auto [key, number] : {std::pair("plain", 1), {"a.b", 2}, {"a.b.c", 3}, {"d.e.f", 4}, {"d.e", 5}})
        EXPECT_EQ(Data::Opt<int>(store.GetValue(key), "n"), number) << key;
    EXPECT_FALSE(store.HasValue("a.x"));
    EXPECT_TRUE(Data::Has(store.Store(), "k.a.b"));

    // What changes while an answer is awaited follows, and so does what was lost.
    Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
        answer.manner = backend::HttpAnswer::Lost;
        // While the answer to the 9 is awaited, the value returns to 1, the last one confirmed.
        // Compared with that alone there would be nothing to send, though the server holds 9.
        store.SetValue("plain", Data::Obj("n", 1));
        Disturb = nullptr;
    };
    store.SetValue("plain", Data::Obj("n", 9));
    engine::RunSeconds(60);
    EXPECT_EQ(Text(KeptStore()), Text(store.Store())) << "the server had heard of the 9";
}

TEST_F(PageTest, AServerThatLosesTheStoreGetsAllOfIt) {
    StartPage();
    engine::RunSeconds(5);
    Disturb = [](const std::string& name, backend::HttpAnswer& answer) {
        // This answer reports success and nothing else. The page must take that as a sign that the
        // server lacks the store, and send its values again.
        if (name == "rsc") answer.body = R"({"s":true})";
    };
    OpenStore::last->SetValue("plain", Data::Obj("n", 1));
    Asked();
    engine::RunSeconds(2);
    EXPECT_EQ(Asked(), "rsc rsc ");
    EXPECT_TRUE(Data::Has(lastBody, "d.plain"));
    engine::RunSeconds(600);
    // Each name takes four characters with its space, so this allows ten requests in 600 s.
    EXPECT_LE(Asked().size() / 4, 10u) << "it isn't beleaguered";
}

TEST_F(PageTest, TheStoreStaysInTouchWhenNothingChanges) {
    Disturb = [](const std::string& name, backend::HttpAnswer& answer) {
        if (name != "sbs") return;
        auto body = JSON::Parse<data::Dictionary>(answer.body);
        // With 10'000 here, a page without changes must send one request within the 11 s below.
        Data::Set(body, "p.p", 10'000);
        answer.body = JSON::Stringify(body);
    };
    StartPage();
    auto& store = *OpenStore::last;
    store.SetValue("plain", Data::Obj("n", 1));
    engine::RunSeconds(0.6f);
    Asked();
    // Setting an equal value is no change, so the one request is the confirmation that was due
    // anyway.
    store.SetValue("plain", Data::Obj("n", 1));
    engine::RunSeconds(2);
    EXPECT_EQ(Asked(), "rsc ") << "the new version is confirmed";
    store.SetValue("plain", Data::Obj("n", 1));
    engine::RunSeconds(11);
    EXPECT_EQ(Asked(), "rsc ") << "a sign of life";
}

TEST_F(PageTest, TheStoreTakesOverWhatTheServerChanges) {
    StartPage();
    engine::RunSeconds(5);
    auto& store = *OpenStore::last;
    store.SetValue("plain", Data::Obj("n", 1));
    Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
        auto body = JSON::Parse<data::Dictionary>(answer.body);
        body.Set("d", Data::Arr(Data::Arr("plain.n", 2)));
        answer.body = JSON::Stringify(body);
        Disturb = nullptr;
    };
    engine::RunSeconds(2);
    EXPECT_EQ(Data::Opt<int>(store.GetValue("plain"), "n"), 2);
    // The page itself sent 1 last, but the server's 2 has replaced it since. The new value must be
    // compared with that 2, or it would never be sent.
    store.SetValue("plain", Data::Obj("n", 1));
    Asked();
    engine::RunSeconds(1);
    EXPECT_TRUE(Asked().starts_with("rsc ")) << "to the server this is a change";
}
}
