#include "gs/core/device_info.h"
#include "gs/state/store/memory_store.h"
#include "tests/gs/state/store/store_test.h"

using namespace gs;

namespace {

using AbstractStoreTest = StoreTest;

TEST_F(AbstractStoreTest, BeginsAnewWhenItBelongsToAnotherBackend) {
    struct Case {
        const char* before;
        const char* now;
        bool isKept;
    } cases[] = {
        {nullptr, "https://play.example.com", true},
        {"https://play.example.com/a", nullptr, true},
        {"https://play.example.com/a", "", true},
        {"https://play.example.com/a", "https://PLAY.example.com:443/b", true},
        {"https://play.example.com", "https://eu.games.example.net", true},
        {"https://games.example.net", "https://play.example.com", true},
        {"https://games.example.net", "https://eu.games.example.net", false},
        {"https://eu.play.example.com", "https://play.example.com", false},
        {"https://staging.play.example.com", "https://play.example.com", false},
        {"https://staging.play.example.com", "https://staging.games.example.net", true},
        {"https://somewhere.else", "https://play.example.com", false},
        // This address led nowhere.
        {"localhost", "https://play.example.com", true},
    };
    for (auto& [before, now, isKept] : cases) {
        auto start = [&](const char* url) {
            auto info = Info();
            if (url) info.Set("http", Data::Obj("url", url));
            StartStore(info);
        };
        start(before);
        Set("birds", 1);
        EndStore();
        start(now);
        EXPECT_EQ(store->HasValue("birds"), isKept) << (before ? before : "none") << " " << (now ? now : "none");
        EXPECT_EQ(lines.find("Resetting store! (Reason: identifier mismatch)") == lines.npos, isKept) << lines;
        EXPECT_EQ(Data::Opt<std::string>(store->GetValue(store->IDENTIFIERS), "http.url"), now && *now ? now : before)
            << "what is known stays known";
        store->Clear();
    }
}

TEST_F(AbstractStoreTest, BeginsAnewWhenItIsToldTo) {
    StartStore();
    // Stores a value, starts anew and answers the logged reason why the value is lost.
    auto lost = [&](const data::Dictionary& info) {
        Set("birds", 1);
        EndStore();
        StartStore(info);
        EXPECT_FALSE(store->HasValue("birds"));
        return lines;
    };
    auto info = Info();
    info.Set("reset", true);
    debug.SetDebug("gsNVMReset", true);
    EXPECT_TRUE(debug.GetDebug("gsNVMReset").IsNull());
    EXPECT_EQ(lost(info), "Resetting store! (Reason: reset property)\n");

    debug.SetDebug("gsNVMReset", true);
    EXPECT_EQ(lost(Info()), "Resetting store! (Reason: NVM_RESET flag)\n");
    Set("birds", 1);
    EndStore();
    StartStore();
    EXPECT_TRUE(store->HasValue("birds")) << "only once";

    info = Info();
    info.Set("isSimulator", true);
    for (auto device : {"phone", "tablet"}) {
        info.Set("deviceIdentifier", device);
        Set("birds", 1);
        EndStore();
        StartStore(info);
        EXPECT_EQ(store->HasValue("birds"), device == std::string("phone"));
    }
}

TEST_F(AbstractStoreTest, StoresInMemory) {
    store::MemoryStore memory;
    std::string done;
    auto told = [&](bool stored) { done += stored ? "yes " : "no "; };
    memory.SetValue("birds.robin", 5, told);
    EXPECT_TRUE(memory.HasValue("birds"));
    EXPECT_EQ(memory.GetValue("birds.robin").As<int>(), 5);
    memory.DelValue("birds.robin", told);
    EXPECT_TRUE(memory.GetValue("birds.robin").IsNull());
    EXPECT_EQ(done, "yes yes ");

    StartSystem();
    auto found = [&](bool clears) {
        store::PersistentMemoryStore persistent(*sys, *env, debug);
        persistent.Init();
        EXPECT_THROW(persistent.Init(), APIError);
        bool isThere = persistent.HasValue("birds");
        if (clears) persistent.Clear();
        persistent.SetValue("birds", Data::Obj());
        return isThere;
    };
    EXPECT_FALSE(found(false));
    EXPECT_FALSE(found(true)) << "the first one kept it to itself";
    EXPECT_TRUE(found(false));
}
}
