#include "gs/clients/inbox/inbox.h"
#include "tests/gs/clients/clients_test.h"
#include <fstream>

using namespace gs;

namespace {

// What the stand-in server keeps for its next start.
class RecordsTest : public ClientsTest {
protected:
    backend::Database& File() { return world->Players().File(); }
    static std::string Text(const data::Dictionary& tree) { return JSON::StringifyWithOrder(tree); }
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
        File().Run("PRAGMA max_page_count = 1");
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
        EXPECT_EQ(world->Players().Find(tom)->CurrentTree().inbox.Count(), isKilled ? 2u : 1u);
    }
}

TEST_F(RecordsTest, FilesOfEarlierVersionsAreTakenOverOnce) {
    Become("mia");
    auto records = File().Read();
    world.reset();
    std::string own = folder + "/backend/";
    for (const char* file : {"records.db", "records.db-wal", "records.db-shm"}) std::filesystem::remove(own + file);
    for (auto& [name, text] : records) std::ofstream(own + name + ".json") << text;
    std::ofstream(own + "player-cut.json") << R"({"id":"c1","dev)";

    StartBackend();
    EXPECT_EQ(Text(Stored()), R"({"name":"mia"})");
    Set("coins", 1);
    engine::RunSeconds(3);
    StartBackend();
    EXPECT_EQ(Text(Stored()), R"({"coins":1,"name":"mia"})");
    EXPECT_TRUE(std::filesystem::exists(own + "player-cut.json"));
}
}
