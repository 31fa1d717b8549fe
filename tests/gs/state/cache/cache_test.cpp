/*
 * Runs the asset cache on real files and a stored record, and checks its answers, its size limit
 * and what is left after a restart or a kill. The fixture builds store, persistence, files and
 * cache on top of each other and turns the cache's events into text, which the tests compare with
 * what they expect. The helpers move the wall clock by hand, so expiry and age follow from `now`.
 * Writes finish in workers, so the helpers call Wait() before they read the answers.
 */
#include "engine/base/random.h"
#include "engine/base/work.h"
#include "gs/config/configurationv2/hardcoded_configuration_v2.h"
#include "gs/data/format.h"
#include "gs/state/cache/local_cache_manager.h"
#include "gs/state/persist/store_persistence.h"
#include "tests/gs/state/store/store_test.h"
#include <csignal>
#include <fstream>
#include <sys/mman.h>

using namespace gs;
using cache::CacheEventArgs;

namespace {

class Files : public file::KivoFileSystem {
public:
    using KivoFileSystem::KivoFileSystem;
    // While stuck, it reports the failure through the event instead of throwing, and the file
    // stays on the disk.
    void Delete(const std::string& path) override {
        if (!isStuck) return KivoFileSystem::Delete(path);
        FileDeleteFailure.Invoke({path, {}, 0, std::make_exception_ptr(IOError("It is stuck"))});
    }
    bool isStuck = false;
};

class CacheTest : public StoreTest {
protected:
    CacheTest() { StartCache(); }
    ~CacheTest() override { EndCache(); }

    // Goes from the top down: the cache was built on the persistence, and that on the store, so
    // neither may go before its user.
    void EndCache() {
        cache.reset();
        persistence.reset();
        EndStore();
    }
    // Acts as a restart of the game. The listeners belong to the cache object, so each new one
    // needs them again, before Init(). The last Told() drops what was told during the start, so a
    // test sees only its own events. The new Files object is also no longer stuck.
    void StartCache() {
        EndCache();
        StartStore();
        engine::Time->SetWallTime(now);
        persistence = std::make_unique<persist::StorePersistence>(*store);
        files = std::make_unique<Files>(adapter);
        cache = std::make_unique<cache::LocalCacheManager>(settings, *persistence, *sys, *files);
        Listen("cached", cache->AssetCacheSuccess);
        Listen("not cached", cache->AssetCacheFailure);
        Listen("deleted", cache->AssetDeleteSuccess);
        Listen("not deleted", cache->AssetDeleteFailure);
        Listen("found", cache->AssetFound);
        Listen("missing", cache->AssetMissing);
        cache->Init();
        Told();
    }
    // Writes "name key", then the size if there is an asset and the reason if there is an error.
    // Each event ends with a comma and a space, which is why the expected texts do, too.
    void Listen(const char* name, engine::Handlers<const CacheEventArgs&>& event) {
        event.Register(engine::Nobody, [this, name](const CacheEventArgs& args) {
            told += std::string(name) + " " + args.Key;
            if (args.Asset) told += " of " + std::to_string(args.Asset->Data().size());
            if (args.Error) told += " because " + MessageOf(args.Error);
            told += ", ";
        });
    }
    static data::Dictionary Settings(std::int64_t maxUsage) {
        return Data::Obj("cache", Data::Obj("enabled", true, "timeout", 1000, "maxUsage", maxUsage));
    }
    // Answers what the cache tells when it is asked to store so many bytes.
    std::string Cache(const std::string& key, std::size_t size) {
        // No two assets are of the same age.
        now += 10;
        engine::Time->SetWallTime(now);
        cache->Cache(key, std::string(size, '.'));
        Wait();
        return Told();
    }
    std::string Get(const std::string& key) {
        now += 10;
        engine::Time->SetWallTime(now);
        cache->GetAsset(key);
        Wait();
        return Told();
    }
    // The workers have to be done before the frame runs, so that their results are there for it to
    // hand on.
    void Wait() {
        engine::FinishWorkers();
        engine::RunFrames(1);
    }
    std::string FileOf(const std::string& name) const { return folder + "/kept/assets/" + name; }

    std::int64_t now = 1'700'000'000'000;
    configurationv2::HardcodedConfigurationV2 settings{Settings(1000)};
    std::unique_ptr<persist::StorePersistence> persistence;
    std::unique_ptr<Files> files;
    std::unique_ptr<cache::LocalCacheManager> cache;
};

TEST_F(CacheTest, KeepsAssetsOverARestartUntilTheyExpire) {
    EXPECT_EQ(Cache("https://a.b/c d", 5), "cached https://a.b/c d of 5, ");
    // The key is escaped into a single file name, so the slashes of an address don't make folders.
    EXPECT_EQ(engine::Files->Read(FileOf("https%3A%2F%2Fa.b%2Fc%20d")), ".....");
    StartCache();
    EXPECT_TRUE(cache->HasAsset("https://a.b/c d"));
    EXPECT_EQ(Get("https://a.b/c d"), "found https://a.b/c d of 5, ");
    EXPECT_EQ(Get("other"), "missing other, ");

    // The timeout is 1000, so a step of 2000 is past it whatever the small steps of the helpers
    // add.
    now += 2000;
    EXPECT_EQ(Get("https://a.b/c d"), "missing https://a.b/c d, ");
    EXPECT_EQ(cache->Count(), 1) << "its file stays until the next start";
    StartCache();
    EXPECT_EQ(cache->Count(), 0);
    EXPECT_TRUE(engine::Files->List(FileOf("")).empty());

    auto forEver = Settings(1000);
    // The current time plus this timeout doesn't fit into 64 bits. A plain sum would wrap into the
    // past and the asset would be missing at once.
    Data::Set(forEver, "cache.timeout", INT64_MAX);
    settings.SetGsRoot(forEver);
    settings.NotifyUpdate();
    Cache("a", 5);
    EXPECT_EQ(Get("a"), "found a of 5, ");
}

TEST_F(CacheTest, StaysBelowItsSizeAndDropsWhatWasUsedLongestAgo) {
    constexpr const char* full = "FileSystem does not have enough space";
    // The usage has to stay below maxUsage, not reach it: of 1000 bytes, 999 are the most that
    // fit.
    EXPECT_EQ(Cache("all", 1000), data::Format("not cached all because {0}, ", full));
    EXPECT_EQ(Cache("all", 999), "cached all of 999, ");
    EXPECT_EQ(cache->CurrentUsage(), 999);
    cache->DeleteAsset("all");
    EXPECT_EQ(cache->CurrentUsage(), 0);

    for (auto key : {"1", "2", "3", "4"}) Cache(key, 249);
    // Reading makes "1" the youngest, so "2" is now the next to go. The four take 4 * 249 = 996
    // bytes.
    Get("1");
    std::filesystem::remove(FileOf("2"));
    Told();
    // 996 + 249 is too much, so this write is refused and only makes room for a later one.
    // Dropping "2" leaves 747, although its file was gone already, and the second try then fits
    // with 996.
    EXPECT_EQ(Cache("5", 249), data::Format("not cached 5 because {0}, deleted 2, ", full))
        << "nobody deletes a good one because a file is gone";
    EXPECT_EQ(cache->CurrentUsage(), 747);
    EXPECT_EQ(Cache("5", 249), "cached 5 of 249, ");

    // What is still on its way to the disk needs room, too.
    cache->DeleteAsset("5");
    Told();
    cache->Cache("6", std::string(200, '.'));
    cache->Cache("7", std::string(200, '.'));
    Wait();
    // "1", "3" and "4" take 747 bytes and the unfinished "6" makes it 947, so "7" doesn't fit. "3"
    // goes as the one unused for longest, which leaves 698.
    EXPECT_EQ(Told(), data::Format("not cached 7 because {0}, deleted 3, cached 6 of 200, ", full));
    EXPECT_EQ(Cache("7", 200), "cached 7 of 200, ");

    // So does a large one, for which it isn't enough to reach the low mark.
    EXPECT_TRUE(Cache("8", 500).starts_with("not cached 8"));
    // With "7" there were 898 bytes. Dropping "4" leaves 649, but 649 + 500 is still too much, so
    // "1" has to go as well, and 400 + 500 fits.
    EXPECT_EQ(Cache("8", 500), "cached 8 of 500, ");
}

TEST_F(CacheTest, IfNothingCanBeDeletedTheOthersStay) {
    for (auto key : {"1", "2", "3"}) Cache(key, 300);
    files->isStuck = true;
    EXPECT_EQ(Cache("4", 300),
              "not cached 4 because FileSystem does not have enough space, not deleted 1 because It is stuck, ");
    // The entry of "1" is forgotten even though its file couldn't be deleted. The file is left
    // without an entry, and the next start removes it.
    EXPECT_EQ(cache->Count(), 2);
    // The next start tries again.
    StartCache();
    EXPECT_EQ(engine::Files->List(FileOf("")), std::vector<std::string>({"2", "3"}));
}

TEST_F(CacheTest, EachWriteHasItsOwnAnswer) {
    cache->Cache("a", "one");
    cache->Cache("a", "three");
    Wait();
    EXPECT_EQ(Told(), "cached a of 3, cached a of 5, ");
    cache->Cache("a", "four");
    cache->DeleteAsset("a");
    Wait();
    // The deletion is answered first. The write that was still under way then fails instead of
    // bringing the asset back, and its bytes no longer count.
    EXPECT_EQ(Told(), "deleted a, not cached a because The asset was deleted meanwhile, ");
    EXPECT_EQ(cache->CurrentUsage(), 0);
}

TEST_F(CacheTest, ThousandsOfAssetsGoAtOnce) {
    auto meta = Data::Obj();
    std::filesystem::create_directories(FileOf(""));
    for (int i = 0; i < 10'000; i++) {
        // Files and record are made by hand. A rising "readAt" makes "0" the oldest and "9999" the
        // youngest, at one byte each.
        std::ofstream(FileOf(std::to_string(i))) << ".";
        meta.Set(std::to_string(i), Data::Obj("expireAt", now + 1000, "readAt", i, "size", 1));
    }
    auto record = Data::Obj("meta", meta, "cw", Data::Arr("7"), "cd", Data::Arr());
    store->SetValue("gs.cache.LocalCacheManager", Data::Obj("v", 1, "d", record));
    StartCache();
    EXPECT_EQ(cache->Count(), 9'999) << "one was still being written";
    // Each answer asks for the next asset that doesn't fit.
    int asked = 0;
    // Calls the cache from within its own event, while it is still making room. The counter ends
    // this after five calls, as 2000 bytes can never fit into 1000.
    cache->AssetDeleteSuccess.Register(engine::Nobody, [&](const CacheEventArgs&) {
        if (asked++ < 5) cache->Cache("large", std::string(2000, '.'));
    });
    Cache("large", 2000);
    // Cleaning goes down to 800 of the 1000 bytes, and the nested requests must not push it
    // further. So "9200" to "9999" stay.
    EXPECT_EQ(cache->Count(), 800);
    EXPECT_TRUE(cache->HasAsset("9999"));
    EXPECT_FALSE(cache->HasAsset("9199"));
}

TEST_F(CacheTest, SwitchedOffItKeepsNothing) {
    Cache("a", 5);
    settings.SetGsRoot(data::Dictionary::New());
    settings.NotifyUpdate();
    EXPECT_EQ(Told(), "deleted a, ");
    EXPECT_EQ(Cache("a", 5) + Get("a"),
              "not cached a because Cache is disabled, missing a because Cache is disabled, ");
    EXPECT_FALSE(cache->HasAsset("a"));
    EXPECT_TRUE(engine::Files->List(FileOf("")).empty());
}

// Killed at random moments, the cache serves whole assets or none.
TEST_F(CacheTest, SurvivesAKillAtAnyMoment) {
    settings.SetGsRoot(Settings(100'000'000));
    engine::RandomSource random;
    random.Seed(4);
    // The child counts its finished writes in memory that it shares with the parent. An ordinary
    // variable would be a separate copy in each process.
    void* shared = mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto& written = *new (shared) std::atomic<int>();
    int found = 0;
    for (int run = 0; run < 20; run++) {
        StartCache();
        written = 0;
        // The number of writes and the extra wait of up to two milliseconds vary the point at
        // which the kill strikes.
        int stop = random.Range(5, 40);
        int wait = random.Range(0, 2'000);
        pid_t child = Launch([&] {
            cache->AssetCacheSuccess.Register(engine::Nobody, [&](const CacheEventArgs&) { written++; });
            // Ends only by the kill. For i = 23 it writes 40,000 times 'e' under the key "2". As 7
            // and 20 share no divisor, a key keeps getting other lengths.
            for (int i = run;; i++) {
                // The letter tells the length.
                int length = i % 20 + 1;
                cache->Cache(std::to_string(i % 7), std::string(std::size_t(length) * 10'000, char('a' + length)));
                if (i % 5 == 0) engine::RunFrames(1);
                if (i % 10 == 0) store->Commit();
            }
        });
        while (written < stop) usleep(100);
        usleep(useconds_t(wait));
        kill(child, SIGKILL);
        Await(child);
        StartCache();
        cache->AssetFound.Register(engine::Nobody, [&](const CacheEventArgs& args) {
            const std::string& bytes = args.Asset->Data();
            // A file that was cut off, or mixed from two writes, has a length or letters that
            // don't match its first letter.
            EXPECT_EQ(bytes, std::string(std::size_t(bytes[0] - 'a') * 10'000, bytes[0]));
            found++;
        });
        for (int i = 0; i < 7; i++) Get(std::to_string(i));
    }
    // A miss is allowed after a kill, so without this the test would also pass if nothing were
    // ever found.
    EXPECT_GT(found, 10);
    munmap(shared, sizeof(std::atomic<int>));
}
}
