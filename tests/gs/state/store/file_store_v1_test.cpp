/*
 * Checks a store that keeps all values in one JSON file with a backup, on a disk that can run
 * full. StartOld builds it on a fresh system, the tests change birds and then commit or let time
 * pass, and another StartOld without Dispose stands for a kill. Announcements and writes gather in
 * the fixture, as for the newer store, which at the end of the first test takes over the same
 * files.
 */
#include "engine/platform/device.h"
#include "gs/state/store/file_store_v1.h"
#include "tests/gs/state/store/store_test.h"
#include <fstream>
#include <sys/stat.h>

using namespace gs;

namespace {

// Its disk can be full.
class V1OnDisk : public store::FileStoreV1 {
public:
    V1OnDisk(Disk& disk, system::SystemServices& sys, environment::Environment& env, debug::Debug& debug,
             file::FileSystem& fileSystem)
        : FileStoreV1(sys, env, debug, fileSystem), _disk(disk) {}

private:
    void WriteFile(const std::string& text, const std::string& path) override {
        if (_disk.Fails.empty()) {
            _disk.Written += "write ";
            return FileStoreV1::WriteFile(text, path);
        }
        // A part of it fits.
        FileStoreV1::WriteFile(text.substr(0, text.size() / 2), path);
        // Check throws after half of the text has been written, so the store meets a torn file
        // along with the error.
        _disk.Check(path);
    }
    Disk& _disk;
};

class FileStoreV1Test : public StoreTest {
protected:
    // Without an end in good order the next start is like one after a kill.
    void StartOld() {
        // The store refers to the system and the file system, so it must go before either is
        // replaced.
        old.reset();
        EndSystem();
        BeginAnew();
        engine::Time->SetStepped(true);
        StartSystem();
        fileSystem.emplace(adapter);
        sys->OnStartup();
        old = std::make_unique<V1OnDisk>(disk, *sys, *env, debug, *fileSystem);
        old->OnStorageFailure.Register(engine::Nobody, [this] { told += "failure "; });
        old->OnStorageAvailable.Register(engine::Nobody, [this] { told += "available "; });
        old->OnStorageLow.Register(engine::Nobody, [this] { told += "low "; });
        old->Init();
    }
    void SetOld(int number) { old->SetValue("birds", Data::Obj("n", number)); }
    int Birds(store::Store& store) { return Data::Opt<int>(store.GetValue("birds"), "n"); }

    std::unique_ptr<V1OnDisk> old;
};

TEST_F(FileStoreV1Test, TheLastGoodStateIsAlwaysThere) {
    StartOld();
    for (int number : {1, 2}) {
        SetOld(number);
        old->Commit();
    }
    disk.Fails = "*";
    for (int number : {3, 4, 5}) {
        SetOld(number);
        old->Commit();
        EXPECT_EQ(Told(), "failure ");
        StartOld();
        EXPECT_EQ(Birds(*old), 2);
    }
    SetOld(6);
    old->Commit();
    disk.Fails.clear();
    old->Commit();
    EXPECT_EQ(Told(), "failure available ");

    // The commit of 6 has made the state with 2 the backup, so 2 is the right answer once the main
    // file is spoilt.
    std::ofstream(PathOf("gsFileStore.json")) << "{\"birds\": noise";
    StartOld();
    EXPECT_EQ(Birds(*old), 2) << "the backup";
    EXPECT_EQ(engine::Files->Size(PathOf("gsFileStore.bck")), -1);
    // The second start shows that the state taken from the backup lasts.
    StartOld();
    EXPECT_EQ(Birds(*old), 2);
    struct stat facts;
    ASSERT_EQ(stat(PathOf("gsFileStore.json").c_str(), &facts), 0);
    EXPECT_EQ(facts.st_mode & 0077, 0u) << "it is nobody else's business";

    old.reset();
    StartStore();
    EXPECT_EQ(Birds(*store), 2) << "the newer store takes it over";
}

TEST_F(FileStoreV1Test, WritesSoonAfterTheLastChange) {
    StartOld();
    engine::RunSeconds(1);
    disk.Written.clear();
    for (int i = 0; i < 1000; i++) SetOld(i);
    // After 0.05 s nothing may be written yet, and after 0.15 s the thousand changes must have
    // ended in one write.
    engine::RunSeconds(0.05f);
    EXPECT_EQ(disk.Written, "");
    engine::RunSeconds(0.1f);
    EXPECT_EQ(disk.Written, "write ");
    sys->OnBackground.Invoke();
    disk.Written.clear();
    SetOld(1);
    EXPECT_EQ(disk.Written, "write ") << "at once";
    old->Dispose();
}

TEST_F(FileStoreV1Test, TellsOnceThatThereIsLittleSpace) {
    StartOld();
    engine::Device->SetStorageLeft(5);
    for (int number : {1, 2}) {
        SetOld(number);
        old->Commit();
    }
    EXPECT_EQ(Told(), "low ");
    engine::Device->SetStorageLeft(1'000'000);
    // This commit brings no new change. It lets the store notice the ample space, so that the next
    // shortage is told anew.
    old->Commit();
    engine::Device->SetStorageLeft(5);
    old->Commit();
    EXPECT_EQ(Told(), "low ");
}
}
