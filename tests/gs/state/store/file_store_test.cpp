/*
 * Runs a file store on a stepped clock with made-up disk failures and checks which files it
 * writes, when it writes them, and what a later start reads back. A change normally stays in
 * memory for a while, so tests set values and then let time pass, commit, or signal background,
 * foreground or quit. Writes, log lines and announcements gather in the fixture until they are
 * drained or reset. EndStore before a restart stands for an orderly end, a restart without it for
 * a kill.
 */
#include "engine/base/random.h"
#include "engine/platform/device.h"
#include "tests/gs/state/store/store_test.h"
#include <csignal>
#include <sys/mman.h>
#include <sys/stat.h>

using namespace gs;

namespace {

class FileStoreTest : public StoreTest {
protected:
    // Reading empties the record, so a result covers just what was written since the last call.
    // Some calls serve only to drop earlier writes.
    std::string Written() { return std::exchange(disk.Written, {}); }
    std::string Lines() { return std::exchange(lines, {}); }
};

TEST_F(FileStoreTest, ManyChangesAreOneWrite) {
    StartStore();
    engine::RunSeconds(2);
    Written();
    std::string writes;
    std::int64_t begin = sys->RuntimeInMilliseconds();
    // Changes come every 30 frames, half a second apart, so a plain delay of one second would
    // never run out in this loop. The change at 4.5 s moves the write to 5.5 s, the one at 5.0 s
    // no longer moves it, and 5500 ms / 100 gives the expected 55.
    for (int change = 0; change < 12; change++) {
        Set("garden", change);
        for (int frame = 0; frame < 30; frame++) {
            engine::RunFrame(1.f / 60);
            if (!Written().empty()) writes += std::to_string((sys->RuntimeInMilliseconds() - begin) / 100) + " ";
        }
    }
    EXPECT_EQ(writes, "55 ") << "a second after the last change, but no change beyond five seconds puts it off";
    Set("garden", 100);
    sys->OnQuit.Invoke();
    EXPECT_EQ(Written(), "garden.mb ") << "at once";
}

TEST_F(FileStoreTest, ChangesCostOneTimerAndOneFileEach) {
    StartStore();
    for (int i = 0; i < 200; i++) Set("key" + std::to_string(i), i + 1);
    EndStore();
    disk = {};
    // The next start finds many records, as after an update of a game with many features.
    StartStore();
    // The start itself reads no value. The file of key7 is read when its value is first asked for.
    EXPECT_EQ(disk.Read, "");
    EXPECT_EQ(Number("key7"), 8);
    EXPECT_EQ(disk.Read, "key7.mb ");

    // All timers of the SDK wait in one line, so a thousand changes must not add a thousand timers.
    for (int i = 0; i < 1000; i++) Set("key7", i);
    bool called = false;
    int frames = 0;
    // This probe queues behind whatever the thousand changes have added, so the frames until it
    // runs show how long that line is. The limit of 100 ends the loop if it is never called.
    sys->DelayedExecution(engine::Nobody, 0, [&] { called = true; });
    for (; !called && frames < 100; frames++) engine::RunFrame(1.f / 60);
    EXPECT_LE(frames, 4) << "it waits a frame itself, once it is taken up";
    engine::RunSeconds(2);
    EXPECT_EQ(disk.Written, "key7.mb ");
}

// Killed at random moments, a process leaves each value as it was before or after its last change.
TEST_F(FileStoreTest, SurvivesAKillAtAnyMoment) {
    struct Progress {
        // begun is set before a change and done after its commit, so after a kill at most one
        // change, number done + 1, is in doubt. The shared memory lets the parent see both numbers
        // while the child runs and after it has died.
        std::atomic<int> begun, done;
    };
    void* shared = mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto& progress = *new (shared) Progress();
    engine::RandomSource random;
    random.Seed(9);
    const std::string filling(5000, '.');
    auto key = [](int change) { return "key" + std::to_string(change % 3); };
    // first is the last change number begun so far. The next round counts on from there, so a
    // value left from an earlier round can't pass for a new one.
    for (int first = 0; first < 1000;) {
        StartStore();
        // The process is killed after the change number `stop` and some microseconds more.
        int stop = first + random.Range(3, 100);
        int wait = random.Range(0, 400);
        pid_t child = Launch([&] {
            for (int change = first + 1;; change++) {
                progress.begun = change;
                store->SetValue(key(change), Data::Obj("n", change, "filling", filling, "end", change));
                store->Commit();
                progress.done = change;
            }
        });
        bool wasThere = false;
        bool hadGap = false;
        while (progress.done < stop) {
            bool isThere = engine::Files->Exists(PathOf("key1.mb"));
            hadGap = hadGap || (wasThere && !isThere);
            wasThere = isThere;
        }
        EXPECT_FALSE(hadGap) << "a kill right then would lose the value";
        usleep(useconds_t(wait));
        kill(child, SIGKILL);
        // The child must be gone before the restart, or files and counters could still change
        // during the checks.
        Await(child);

        StartStore();
        int begun = progress.begun;
        int done = progress.done;
        for (int back = 0; back < 3; back++) {
            int last = done - back;
            int read = Number(key(last));
            // With done 7 and begun 8, key1 must hold 7 and key0 must hold 6. Change 8 goes to
            // key2 like change 5, so that key may hold either 5 or 8.
            EXPECT_TRUE(read == last || (read == begun && key(begun) == key(last)))
                << key(last) << " is " << read << " after change " << done;
            EXPECT_EQ(Data::Opt<int>(store->GetValue(key(last)), "end"), read);
        }
        EXPECT_EQ(lines, "");
        first = begun;
    }
    munmap(shared, sizeof(Progress));
}

TEST_F(FileStoreTest, ADamagedFileFallsBackToTheOneBefore) {
    engine::RandomSource random;
    random.Seed(6);
    auto noise = [&](const std::string& bytes) {
        std::string other(bytes.size(), 0);
        for (char& byte : other) byte = char(random.Range(0, 256));
        return other;
    };
    const std::function<std::string(const std::string&)> damages[] = {
        noise,
        // The number in the value is still one.
        [](std::string bytes) {
            bytes[std::min<std::size_t>(3, bytes.size() - 1)] ^= 4;
            return bytes;
        },
        [](const std::string& bytes) { return bytes.substr(0, bytes.size() / 3); },
        [](const std::string&) { return std::string(); },
        [](const std::string&) { return std::string("\x05"); },
        // Null.
        [](const std::string&) { return std::string("\xC0"); },
        [](const std::string& bytes) { return bytes + bytes; },
    };
    auto info = Info();
    // The store keeps this in a record of its own.
    info.Set("http", Data::Obj("url", "https://play.example.com/"));
    const std::string keys[] = {"birds", "trees", "__identifiers"};
    auto fill = [&](int versions) {
        StartStore(info);
        // A backup from the round before must go, or a store with one version could answer with an
        // older value instead of none.
        store->Clear();
        for (int version = 1; version <= versions; version++) {
            for (auto& key : keys) Set(key, version);
            // Each version needs its own commit. Changes between two commits end in one write and
            // leave no older file to fall back to.
            store->Commit();
        }
        EndStore();
    };
    for (auto& damage : damages)
        for (int versions : {1, 2})
            for (auto& damaged : keys) {
                fill(versions);
                std::string path = PathOf(damaged + ".mb");
                engine::Files->Write(path, damage(engine::Files->Read(path).value()));
                // It is enough that this file exists, whatever it holds.
                engine::Files->Write(PathOf("migrationStatus.mb"), damage("v2"));
                StartStore(info);
                // With two versions the damaged key goes back to 1. With one version there is
                // nothing before it, and the 0 that Number returns for a missing value equals
                // versions - 1 as well.
                for (auto& key : keys) EXPECT_EQ(Number(key), key == damaged ? versions - 1 : versions) << key;
                EXPECT_NE(lines.find("Unable to read FileStore at path " + path), lines.npos) << lines;
            }
}

TEST_F(FileStoreTest, ALostFileFallsBackToTheOneBefore) {
    StartStore();
    for (int version : {1, 2}) {
        Set("birds", version);
        store->Commit();
    }
    EndStore();
    engine::Files->Delete(PathOf("birds.mb"));
    StartStore();
    EXPECT_EQ(Number("birds"), 1);
}

TEST_F(FileStoreTest, ADeletedValueStaysAway) {
    StartStore();
    for (int version : {1, 2}) {
        Set("birds", version);
        store->Commit();
    }
    store->DelValue("birds");
    EXPECT_FALSE(store->HasValue("birds"));
    // The store goes without Dispose, as in a kill, so the deletion must already have reached the
    // disk.
    store.reset();
    StartStore();
    EXPECT_FALSE(store->HasValue("birds")) << "whatever backup there is";
    for (int version : {1, 2}) {
        Set("birds", version);
        store->Commit();
    }
    store->SetValue("birds", nullptr);
    EndStore();
    StartStore();
    EXPECT_TRUE(store->GetValue("birds").IsNull()) << "null is as good as none";
    EXPECT_EQ(lines, "");
}

// The log keeps its lines in the store too.
TEST_F(FileStoreTest, ADiskThatFailsInTheBackgroundIsToldOnce) {
    StartStore();
    int logged = 0;
    // Every logged line changes the store again, from inside its own error handling. If such a
    // change led to another failed write and another line, this would go round forever.
    OnLine = [&] { Set("log", ++logged); };
    Set("birds", 1);
    sys->OnBackground.Invoke();
    EXPECT_EQ(Written(), "migrationStatus.mb birds.mb ");

    disk.Fails = "*";
    // In the background a change can't wait for a timer. Even so, after the first failure the
    // other changes of this loop must bring no further announcement or line.
    for (int change = 2; change < 10; change++) Set("birds", change);
    EXPECT_EQ(Told(), "failure ");
    EXPECT_EQ(logged, 2) << "the failure, and that nothing is written now";
    disk.Fails = "";
    Set("trees", 1);
    EXPECT_EQ(Written(), "") << "nobody knows yet that it works again";
    sys->OnQuit.Invoke();
    EXPECT_EQ(Told(), "available ");
    // StartStore drops the store before it starts the system, so a line logged in between would
    // make this callback use a null pointer.
    OnLine = nullptr;
    store.reset();
    StartStore();
    EXPECT_EQ(Number("birds"), 9);
    EXPECT_EQ(Number("trees"), 1);
    EXPECT_EQ(Number("log"), logged);
}

// Otherwise players would read again and again that there is no room.
TEST_F(FileStoreTest, ADiskWithRoomForSmallFilesOnlyIsStillFull) {
    StartStore();
    // birds fails while trees succeeds in the same commit. One success is no sign of recovery as
    // long as another value still can't be written.
    disk.Fails = "birds";
    for (int change = 1; change < 4; change++) {
        Set("birds", change);
        Set("trees", change);
        store->Commit();
    }
    EXPECT_EQ(Told().find("available"), std::string::npos);
    EXPECT_NE(Written().find("trees"), std::string::npos);
    disk.Fails = "";
    store->Commit();
    EXPECT_EQ(Told(), "available ");
}

TEST_F(FileStoreTest, WhatFailedIsTriedAgainWhenItMatters) {
    StartStore();
    Set("birds", 1);
    store->Commit();
    // The order counts: the third attempt leaves the app in the background, and the fourth starts
    // from there.
    const std::function<void()> attempts[] = {
        [&] { store->Commit(); },
        [&] {
            sys->OnBackground.Invoke();
            sys->OnForeground.Invoke();
        },
        [&] { sys->OnBackground.Invoke(); },
        // The app returns from a background in which the write failed.
        [&] { sys->OnForeground.Invoke(); },
    };
    int version = 2;
    for (auto& attempt : attempts) {
        std::string done;
        disk.Fails = "birds";
        // The callback stays with the value after a failed attempt, so it is told again when a
        // later one succeeds.
        store->SetValue("birds", Data::Obj("n", version), [&](bool stored) { done += stored ? "yes " : "no "; });
        Set("trees", version);
        engine::RunSeconds(2);
        EXPECT_EQ(done, "no ");
        disk.Fails = "";
        Written();
        engine::RunSeconds(9);
        Set("sky", version);
        engine::RunSeconds(9);
        EXPECT_EQ(Written(), "") << "timed writes wait";
        attempt();
        EXPECT_EQ(done, "no yes ");
        for (auto key : {"birds", "trees", "sky"}) EXPECT_NE(disk.Written.find(key), disk.Written.npos) << key;
        EXPECT_EQ(Told(), "failure available ");
        version++;
    }
}

TEST_F(FileStoreTest, CallbacksMayChangeWhatIsBeingWritten) {
    StartStore();
    std::string done;
    // Both callbacks of birds belong to one write. The first changes the value while that write is
    // being finished and then throws, and neither may keep the second from being called.
    store->SetValue("birds", Data::Obj("n", 1), [&](bool) {
        Set("birds", 2);
        throw IOError("a caller's fault");
    });
    store->SetValue("birds", Data::Obj("n", 1), [&](bool) { done += "second "; });
    store->SetValue("trees", Data::Obj("n", 1), [&](bool) { store->DelValue("trees"); });
    Written();
    store->Commit();
    EXPECT_EQ(done, "second ");
    EXPECT_EQ(Written(), "birds.mb trees.mb ");
    EXPECT_EQ(lines, "ERRE\n");
    engine::RunSeconds(2);
    EXPECT_EQ(Written(), "birds.mb ");

    // In the background no timer may come, and a change in each write would never end.
    int changes = 0;
    std::function<void(bool)> again = [&](bool) { store->SetValue("birds", Data::Obj("n", ++changes), again); };
    again(true);
    sys->OnBackground.Invoke();
    // The first call sets 1. The write of 1 sets 2, the write of 2 sets 3, and there the
    // background stops, with 3 left for a timer in the foreground.
    EXPECT_EQ(changes, 3);
    sys->OnForeground.Invoke();
    engine::RunSeconds(1.5f);
    EXPECT_EQ(changes, 4);
    // The waiting callback refers to locals of this test, while the fixture's destructor ends the
    // store after they are gone. The value must be taken back before that.
    store->DelValue("birds");
}

TEST_F(FileStoreTest, AValueThatCantBeStoredFailsAlone) {
    StartStore();
    auto deep = Data::Obj();
    for (int level = 0; level < 200; level++) deep = Data::Obj("inside", deep);
    std::string done;
    auto told = [&](bool stored) { done += stored ? "yes " : "no "; };
    store->SetValue("date", Data::Obj("at", data::DateTime{5}), told);
    store->SetValue("deep", deep, told);
    store->SetValue(std::string(300, 'x'), Data::Obj(), told);
    store->SetValue("birds", Data::Obj("n", 1), told);
    Written();
    engine::RunSeconds(2);
    EXPECT_EQ(done, "no no no yes ");
    EXPECT_EQ(Written(), "birds.mb ");
    EXPECT_EQ(Told(), "") << "the disk is sound";
    EXPECT_NE(lines.find("Unable to store the value of date"), lines.npos);
    // A storable value under the same key ends the trouble. The single new yes shows that the
    // failed callback wasn't kept, unlike after a disk failure.
    store->SetValue("date", Data::Obj("at", 5), told);
    engine::RunSeconds(2);
    EXPECT_EQ(done, "no no no yes yes ");
}

TEST_F(FileStoreTest, FilesStayInTheFolderAndBelongToTheirOwner) {
    StartStore();
    for (auto key : {"gs.state.LocalState", "../x", "a/b", "50%", "", "\xC3\xA9"}) Set(key, 7);
    EndStore();
    // A slash would lead into another folder, so it is escaped. So is the percent sign, or the
    // keys a/b and a%2Fb would share a file.
    EXPECT_EQ(Names(), "%C3%A9.mb ..%2Fx.mb .mb 50%25.mb a%2Fb.mb gs.state.LocalState.mb migrationStatus.mb ");
    StartStore();
    for (auto key : {"gs.state.LocalState", "../x", "a/b", "50%", "", "\xC3\xA9"}) EXPECT_EQ(Number(key), 7);
    struct stat facts;
    ASSERT_EQ(stat(PathOf("gs.state.LocalState.mb").c_str(), &facts), 0);
    EXPECT_EQ(facts.st_mode & 0777, 0600u);
}

TEST_F(FileStoreTest, LittleSpaceIsToldOnceUntilThereIsMore) {
    StartStore();
    Set("birds", 1);
    store->Commit();
    std::int64_t size = engine::Files->Size(PathOf("birds.mb"));
    // Space counts as low up to twice the size of the file. 2 * size is told, 0 stays silent
    // because it has been told already, 2 * size + 1 ends that state, and 5 is told anew.
    struct Case {
        std::int64_t space;
        const char* told;
    } cases[] = {{2 * size + 1, ""}, {2 * size, "low "}, {0, ""}, {2 * size + 1, ""}, {5, "low "}};
    for (auto& [space, told] : cases) {
        engine::Device->SetStorageLeft(space);
        Set("birds", 1);
        store->Commit();
        EXPECT_EQ(Told(), told) << space;
    }
}

// A device with the older store, which has one file for all values.
class OldStoreTest : public FileStoreTest {
protected:
    OldStoreTest() { Leave("json"); }
    void Leave(const std::string& ending) {
        engine::Files->Write(PathOf("gsFileStore." + ending),
                             "\xEF\xBB\xBF{\"birds\":{\"n\":1},\"trees\":{\"n\":2},\"__identifiers\":{\"n\":3}}");
    }
};

TEST_F(OldStoreTest, IsTakenOverOnce) {
    for (std::string ending : {"json", "bak", "bck"}) {
        if (ending != "json") {
            Leave(ending);
            engine::Files->Write(PathOf("gsFileStore.json"), "{\"birds\":{\"n\":");
        }
        Written();
        StartStore();
        // migrationStatus.mb comes last. After a kill before it the next start can take over the
        // old file again, while writing it first would lose the values not yet moved.
        EXPECT_EQ(Written(), "birds.mb trees.mb __identifiers.mb migrationStatus.mb ") << ending;
        EXPECT_EQ(lines.find("Unable to read FileStore at path") == lines.npos, ending == "json");
        EXPECT_EQ(Number("trees"), 2);
        Set("trees", 5);
        EndStore();
        StartStore();
        EXPECT_EQ(Number("trees"), 5) << "the old file is still there";

        engine::Files->Write(PathOf("settings.txt"), "loud");
        engine::Files->Write(PathOf("assets/birds.mb"), "a picture");
        auto info = Info();
        info.Set("reset", true);
        StartStore(info);
        EXPECT_EQ(Names(), "assets/ settings.txt ") << "a reset leaves alone what belongs to others";
        store.reset();
        StartStore();
        EXPECT_FALSE(store->HasValue("trees")) << "and nothing comes back";
        store->Clear();
        store.reset();
    }
}

TEST_F(OldStoreTest, WhatIsDoneWhileItCantBeTakenOverSurvives) {
    struct Case {
        const char* fails;
        const char* told;
    } cases[] = {
        {"migrationStatus", "available "}, {"trees", "reactivated available "}, {"*", "reactivated available "}};
    for (auto& [fails, whenItWorks] : cases) {
        store.reset();
        std::filesystem::remove_all(folder + "/kept");
        Leave("json");
        disk.Fails = fails;
        StartStore();
        Told();
        EXPECT_EQ(Number("trees"), 2);
        Set("birds", 10);
        engine::RunSeconds(7);
        // This attempt fails again.
        sys->OnBackground.Invoke();
        sys->OnForeground.Invoke();
        Set("trees", 20);
        // The old file still holds this key, so the later takeover must respect the deletion, and
        // it must not put the old birds and trees over the newer ones.
        store->DelValue("__identifiers");
        disk.Fails = "";
        Told();
        EndStore();
        // EndStore makes the attempt that succeeds. Where just the status file had failed, no
        // reactivation is announced.
        EXPECT_EQ(Told(), whenItWorks);
        StartStore();
        EXPECT_EQ(Number("birds"), 10) << fails;
        EXPECT_EQ(Number("trees"), 20);
        EXPECT_FALSE(store->HasValue("__identifiers"));
    }
}
}
