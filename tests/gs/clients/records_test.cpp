/*
 * Checks that the backend's records survive full disks, restarts, a wrong clock and the move from
 * JSON files into the database. Tests work on two levels: through the client, which sees only
 * answers, and directly on the Records and operations behind them. A restart is the usual proof,
 * because whatever is read after StartBackend must come from the disk. Inhabitants have to be
 * settled before a ClanLife is built on the same records, and the clans then move on only when its
 * Step is called.
 */
#include "backend/chat.h"
#include "backend/clan_life.h"
#include "backend/clans.h"
#include "backend/inhabitants.h"
#include "gs/clients/chat/chat_manager.h"
#include "gs/clients/inbox/inbox.h"
#include "tests/gs/clients/clients_test.h"
#include <csignal>
#include <fstream>
#include <sys/resource.h>

using namespace gs;

namespace {

// What the stand-in server keeps for its next start.
class RecordsTest : public ClientsTest {
protected:
    backend::Database& File() { return world->Players().File(); }
    static std::string Text(const data::Dictionary& tree) { return JSON::StringifyWithOrder(tree); }

    // Somebody moves in.
    void Settle() { Settle(world->Players()); }
    static void Settle(backend::Records& records, const data::List& daily = data::List::New()) {
        auto fern = Data::Obj("name", "Fern", "animal", "Lion", "icon", 1, "level", 5);
        backend::Settle(records, Data::Obj("players", Data::Arr(fern), "daily", daily));
    }
    static data::Dictionary ClansFile() {
        return JSON::Parse<data::Dictionary>(*engine::Files->Read(SourceDir("/backend/clans.json")));
    }
    // Takes the first clan there is, so a ClanLife must have been built before; an empty
    // dictionary has no first entry to read.
    std::string Clan() { return std::string((*world->Players().Shared("clans").begin()).key); }
};

TEST_F(RecordsTest, AFullDiskCostsNobodyWhatHeWasTold) {
    auto tom = Become("tom");
    Become("mia");
    auto send = [&] {
        std::string told;
        Api().inbox().Send(tom, "note", "Hello", nullptr, this, [&](bool isSent) { told = isSent ? "yes" : "no"; });
        engine::RunUntil([&] { return !told.empty(); }, 20);
        return told;
    };
    for (bool isKilled : {false, true}) {
        SCOPED_TRACE(isKilled);
        auto before = File().Read();
        // SQLite doesn't set this limit below the present size of the file, so 1 means that no
        // page can be added. The limit isn't stored in the file, so a restart lifts it as well.
        File().Run("PRAGMA max_page_count = 1");
        // The second text is larger, because the pages that held the first 300'000 characters
        // could otherwise be used again for it.
        Set("diary", std::string(isKilled ? 900'000 : 300'000, 'x'));
        engine::RunSeconds(3);
        EXPECT_EQ(send(), "no");
        EXPECT_NE(world->Command("event NEWS"), "The next answers tell of it");
        EXPECT_TRUE(File().Read() == before) << "all of a request is kept, or nothing";

        if (isKilled)
            StartBackend();
        else
            File().Run("PRAGMA max_page_count = 1000000");
        EXPECT_EQ(send(), "yes");
        engine::RunSeconds(100);
        StartBackend();
        EXPECT_TRUE(Text(Stored()) == Text(Api().State()));
        // One letter for each "yes": 1 after the first round and 2 after the second. The refused
        // ones must not turn up later.
        EXPECT_EQ(world->Players().Find(tom)->CurrentTree().inbox.Count(), isKilled ? 2u : 1u);
    }
}

// Whoever waits for the next line of a chat has asked before, so no answer can tell of the failure.
TEST_F(RecordsTest, ALineIsHeardOnceItIsKept) {
    Settle();
    backend::ClanLife life(world->Players(), ClansFile());
    Become("tom");
    auto& tom = world->Players().SignIn("tom");
    std::string clan = Clan();
    backend::Operation::Find("clan.join")(tom, Data::Obj("id", clan));
    std::string heard;
    Api().ChatManager().Received.Register(this, [&](const chat::ChatEventArgs& event) {
        for (auto& line : event.Messages) heard += line.Body.substr(0, 5);
    });
    Api().ChatManager().Connect(clan, -1);
    engine::RunSeconds(3);
    heard.clear();

    File().Run("PRAGMA max_page_count = 1");
    // The 200'005 characters need new pages, which the limit denies. The listener keeps the first
    // five, so the line is heard as "Hello".
    backend::WriteLine(tom, clan, Data::Obj("t", 1, "b", "Hello" + std::string(200'000, '!')), tom.id);
    life.Step();
    engine::RunSeconds(3);
    EXPECT_EQ(heard, "");
    File().Run("PRAGMA max_page_count = 1000000");
    // With room again, the same line is kept and sent. A single "Hello" also shows that it didn't
    // go out twice.
    life.Step();
    engine::RunSeconds(3);
    EXPECT_EQ(heard, "Hello");
}

// The server was started in another folder than the first time.
TEST_F(RecordsTest, ClansLiveOnWithoutTheirFile) {
    Settle();
    backend::ClanLife(world->Players(), ClansFile());
    Become("tom");
    backend::Operation::Find("clan.join")(world->Players().SignIn("tom"), Data::Obj("id", Clan()));
    world->Players().Commit();
    StartBackend();
    EXPECT_EQ(backend::ClanOf(world->Players(), world->Players().SignIn("tom").id), Clan());
    Become("tom");
    backend::ClanLife life(world->Players(), data::Dictionary::New());
    // The condition moves the clans on itself, since nothing else calls Step while RunUntil waits.
    auto hasAnswered = [&] {
        life.Step();
        return Data::Get<int>(backend::ChannelOf(world->Players(), Clan()), "last") > 1;
    };
    EXPECT_TRUE(engine::RunUntil(hasAnswered, 20));
}

// Some machines only learn the time after their start.
TEST_F(RecordsTest, AClockThatWasAheadHoldsNothingUp) {
    // Thirty days are 2'592'000'000 milliseconds, more than 32 bits with a sign can hold, hence
    // the ll.
    constexpr std::int64_t ahead = 30ll * 86'400'000;
    std::int64_t now = Noon + ahead;
    backend::Records records(folder + "/own", [&] { return now; });
    auto letter = Data::Obj("from", "Fern", "type", "note", "subject", "Good morning");
    Settle(records, Data::Arr(letter));
    backend::ClanLife life(records, ClansFile());
    auto& mia = records.SignIn("mia");
    auto Do = [&](const char* name, const data::Dictionary& params) {
        return (*backend::Operation::Find(name))(mia, params).AsDictionary();
    };
    auto clan = (*records.Shared("clans").begin()).key;
    Do("clan.join", Data::Obj("id", clan));
    std::vector<std::string> wishes;
    // The first round runs with the clock thirty days ahead, the second after it was put right.
    // Both wishes must be taken, but the daily letter must come once, although the second visit
    // seems to lie before the first.
    for (std::int64_t start : {Noon + ahead, Noon}) {
        now = start;
        mia.seenAt = now;
        Do("RetrieveInboxMessagesOp", Data::Obj());
        auto wish = Do("gift.request", Data::Obj("gid", clan, "type", "ROCKET:1"));
        wishes.push_back(Data::Get<std::string>(wish, "rid"));
        life.Step();
    }
    EXPECT_EQ(mia.CurrentTree().inbox.Count(), 1u);
    EXPECT_EQ(records.Shared("gifts").Find(clan)->AsDictionary().Count(), 2u);
    // Sixty steps of 500 milliseconds make half a minute, in which the wish dated thirty days
    // ahead must be granted too.
    for (int i = 0; i < 60; i++) {
        now += 500;
        life.Step();
    }
    for (auto& wish : wishes)
        EXPECT_TRUE(Data::Get<bool>(Do("gift.accept", Data::Obj("gid", clan, "rid", wish)), "s")) << "somebody gave it";
}

TEST_F(RecordsTest, OneServerAtATimeHasThem) {
    auto open = [this] { backend::Database(folder + "/backend/records.db"); };
    EXPECT_THROW(open(), std::runtime_error);
    world = nullptr;
    open();
}

TEST_F(RecordsTest, FilesOfEarlierVersionsAreTakenOverOnce) {
    Become("mia");
    auto records = File().Read();
    world.reset();
    std::string own = folder + "/backend/";
    for (const char* file : {"records.db", "records.db-wal", "records.db-shm"}) std::filesystem::remove(own + file);
    for (auto& [name, text] : records) std::ofstream(own + name + ".json") << text;
    std::ofstream(own + "player-cut.json") << R"({"id":"c1","dev)";

    // One that can't be read now, and a disk without room.
    std::filesystem::create_symlink("nowhere", own + "player-away.json");
    // A link to nowhere is listed in the folder but can't be opened. The start has to fail here,
    // as going on would leave that player out.
    EXPECT_THROW(StartBackend(), std::runtime_error);
    std::filesystem::remove(own + "player-away.json");
    std::ofstream(own + "shared-large.json") << R"({"a":")" + std::string(1'000'000, 'x') + "\"}";
    rlimit unlimited{};
    getrlimit(RLIMIT_FSIZE, &unlimited);
    // By default this signal ends the process when a file outgrows the limit. Ignored, it lets the
    // write fail with an error that the backend can report.
    std::signal(SIGXFSZ, SIG_IGN);
    // Only the soft limit is lowered. The hard one stays, so the old value can be set again below.
    rlimit small{500'000, unlimited.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_THROW(StartBackend(), std::runtime_error);
    setrlimit(RLIMIT_FSIZE, &unlimited);

    StartBackend();
    EXPECT_EQ(Text(Stored()), R"({"name":"mia"})");
    // If the next start took the JSON files over again, the state in them would replace this one
    // and the coins would be gone.
    Set("coins", 1);
    engine::RunSeconds(3);
    StartBackend();
    EXPECT_EQ(Text(Stored()), R"({"coins":1,"name":"mia"})");
    EXPECT_TRUE(std::filesystem::exists(own + "player-cut.json"));
}
}
