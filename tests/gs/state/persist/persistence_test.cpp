/*
 * Checks how objects put their state into a store under a key and get it back. A record holds a
 * version v and the data d; registering a source recovers a sound record, and writes a new one
 * where the old one is missing, unusable or of an earlier version. The handle that is returned
 * stands for the registration, which ends when the handle is unregistered or dropped. A store that
 * notes its writes shows not only what was kept but also how often it was written.
 */
#include "gs/state/persist/delayed_store_persistence.h"
#include "gs/state/persist/null_persistence.h"
#include "gs/state/store/memory_store.h"
#include "tests/gs/core/errors.h"
#include "tests/gs/state/store/store_test.h"

using namespace gs;

namespace {

// Keeps a number. As version 1 it kept half of it.
class Nest : public persist::Persistable {
public:
    std::uint32_t PersistableVersion() const override { return 2; }
    void recover(const std::string&, std::uint32_t storedVersion, const data::Dictionary& blob) override {
        // A record of version 1 with 4 eggs therefore recovers as 8, one of version 2 as 4.
        eggs = data::Data::Get<int>(blob, "eggs") * (storedVersion == 1 ? 2 : 1);
        if (OnRecover) OnRecover();
    }
    data::Dictionary persist(const std::string&) override {
        // Makes a source that can't be stored.
        if (eggs < 0) throw IOError("broken eggs");
        if (OnPersist) OnPersist();
        return data::Data::Obj("eggs", eggs);
    }
    // Wherever a test finds 3 after registering, nothing was recovered.
    int eggs = 3;
    std::function<void()> OnRecover, OnPersist;
};
// This name also serves as the key when a source is registered without one.
const engine::Register<Nest> nest("test.Nest");

// A store that notes its writes and may become ready later.
class CountingStore : public store::MemoryStore {
public:
    bool Initialized() const override { return IsReady; }
    void SetValue(const std::string& name, const data::Value& value, engine::Callback<void(bool)> done = {}) override {
        // Notes the writes of the tests themselves too, which is why they call Writes() to empty
        // the record before the part that counts.
        Writes += name + " ";
        MemoryStore::SetValue(name, value, std::move(done));
    }
    bool IsReady = true;
    std::string Writes;
};

class PersistenceTest : public StoreTest {
protected:
    std::string Writes() { return std::exchange(memory.Writes, {}); }
    CountingStore memory;
};

TEST_F(PersistenceTest, RecoversWhatIsSoundAndWritesTheRestAnew) {
    struct Case {
        // Sound are records with a version that reads as a number, even from the text "2", and
        // with a dictionary as data. A negative or missing version, or data of another kind,
        // leaves the source at its defaults.
        data::Value stored;
        int eggs;
        const char* writes;
    } cases[] = {
        {nullptr, 3, "nest "},
        {Data::Obj("v", 2, "d", Data::Obj("eggs", 4)), 4, ""},
        {Data::Obj("v", 1, "d", Data::Obj("eggs", 4)), 8, "nest "},
        {Data::Obj("v", "2", "d", Data::Obj("eggs", 4)), 4, ""},
        {Data::Obj("v", -2, "d", Data::Obj("eggs", 4)), 3, "nest "},
        {Data::Obj("d", Data::Obj("eggs", 4)), 3, "nest "},
        {Data::Obj("v", 2), 3, "nest "},
        {Data::Obj("v", 2, "d", 5), 3, "nest "},
        {5, 3, "nest "},
    };
    // The second pass registers before the store is ready, so recovery has to wait for the event
    // and then give the same results.
    for (bool isReady : {true, false})
        for (auto& [stored, eggs, writes] : cases) {
            memory.Clear();
            memory.SetValue("nest", stored);
            Writes();
            memory.IsReady = isReady;
            persist::StorePersistence persistence(memory);
            Nest source;
            auto handle = persistence.Register(source, "nest");
            if (!isReady) {
                EXPECT_EQ(source.eggs, 3);
                memory.OnStorageInitialized.Invoke();
                // Told twice, the persistence must still recover and write once, as the expected
                // writes show.
                memory.OnStorageInitialized.Invoke();
            }
            EXPECT_EQ(source.eggs, eggs);
            EXPECT_TRUE(handle->Ok());
            EXPECT_EQ(Writes(), writes);
            EXPECT_EQ(Data::Get<int>(memory.GetValue("nest"), "v"), 2);
        }
}

TEST_F(PersistenceTest, AFailingSourceHarmsNobody) {
    persist::StorePersistence persistence(memory);
    Nest source, other;
    // The record is well formed but lacks the eggs, so it is the source's own recover that throws.
    // That makes the handle not Ok, unlike the unusable records above.
    memory.SetValue("test.Nest", Data::Obj("v", 2, "d", Data::Obj("feathers", 4)));
    Writes();
    auto handle = persistence.Register(source);
    auto second = persistence.Register(other, "other");
    EXPECT_FALSE(handle->Ok());
    EXPECT_EQ(source.eggs, 3);
    EXPECT_NE(lines.find("recover(): k=test.Nest v=2"), lines.npos) << lines;

    source.eggs = -1;
    std::string done;
    // The failure goes to the callback as false and not to the caller as an exception.
    handle->Persist([&](bool stored) { done += stored ? "yes " : "no "; });
    Writes();
    // Null stands for all sources; the broken one is passed over and the other one is still
    // written.
    persistence.Flush(nullptr);
    EXPECT_EQ(Writes(), "other ");
    source.eggs = 6;
    handle->Persist([&](bool stored) { done += stored ? "yes " : "no "; });
    EXPECT_EQ(done, "no yes ");
}

TEST_F(PersistenceTest, KnowsItsSourcesByKeyOrClass) {
    auto persistence = std::make_unique<persist::StorePersistence>(memory);
    Nest source, other;
    // Some sources store again while they recover.
    source.OnRecover = [&] { persistence->Flush("test.Nest"); };
    memory.SetContents(Data::Obj("test", Data::Obj("Nest", Data::Obj("v", 2, "d", Data::Obj("eggs", 4)))));
    auto handle = persistence->Register(source);
    // The record was sound and current, so this write comes from the Flush inside recover, made
    // before Register has returned.
    EXPECT_EQ(Writes(), "test.Nest ");
    EXPECT_EQ(ErrorOf([&] { return persistence->Register(other); }), "key test.Nest is already registered");
    persistence->Flush(&other);
    EXPECT_EQ(Writes(), "test.Nest ") << "the class tells them apart, not the object";
    handle->Unregister();
    EXPECT_EQ(ErrorOf([&] { handle->Persist(); }),
              "flush(): Called on invalid (already unregistered) persistence handle");
    EXPECT_EQ(ErrorOf([&] { handle->Unregister(); }),
              "unregister(): Called on invalid (already unregistered) persistence handle");

    auto second = persistence->Register(other, "other");
    // Looking up an object means looking up its class name, which nobody holds since the first
    // handle was unregistered, although this very object is registered as "other".
    EXPECT_EQ(ErrorOf([&] { persistence->Flush(&other); }), "key test.Nest is not registered");
    auto& shown = dynamic_cast<persist::Handle&>(*second);
    EXPECT_EQ(shown.ToString(), "Handle[Key=other,Ok=True]");
    EXPECT_EQ(shown.ToString(" k "), "other");
    EXPECT_THROW(shown.ToString("X"), FormatError);
    persistence.reset();
    EXPECT_THROW(second->Persist(), APIError) << "the SDK has ended";
}

TEST_F(PersistenceTest, ASourceLeavesWithItsHandle) {
    persist::StorePersistence persistence(memory);
    Nest source;
    auto first = persistence.Register(source, "first");
    {
        Nest other;
        // Declared after its source, so the handle goes first when the block ends, and the
        // registration never outlasts the object.
        auto handle = persistence.Register(other, "nest");
        // A source that is called may let go of the next one.
        source.OnPersist = [&] { handle.reset(); };
        Writes();
        persistence.Flush(nullptr);
        // Dropped during the flush by the source before it, nest mustn't be called any more.
        EXPECT_EQ(Writes(), "first ");
        handle = persistence.Register(other, "nest");
        // The hook refers to the handle of this block and must be gone before the block ends.
        source.OnPersist = nullptr;
    }
    persistence.Flush(nullptr);
    EXPECT_EQ(Writes(), "first ");
    EXPECT_TRUE(persistence.Register(source, "nest"));
}

TEST_F(PersistenceTest, DelayedWritesAreMerged) {
    StartSystem();
    auto persistence = std::make_unique<persist::DelayedStorePersistence>(memory, *sys);
    Nest source, other;
    auto first = persistence->Register(source, "first");
    auto second = persistence->Register(other, "second");
    Writes();
    for (int i = 0; i < 10; i++) persistence->Flush("first");
    EXPECT_EQ(Writes(), "");
    engine::RunFrames(5);
    EXPECT_EQ(Writes(), "first ");

    persistence->Flush("second");
    persistence->Flush(nullptr);
    persistence->Flush("first");
    engine::RunFrames(9);
    // Both were asked for twice, once by name and once through null, yet each is written only
    // once.
    EXPECT_EQ(Writes(), "first second ");
    // An unknown key is refused within the call, not in a later frame.
    EXPECT_EQ(ErrorOf([&] { persistence->Flush("third"); }), "key third is not registered");

    persistence->Flush("second");
    persistence->Dispose();
    EXPECT_EQ(Writes(), "second ") << "what waits isn't lost when the SDK ends";
}

TEST_F(PersistenceTest, NoneKeepsDefaults) {
    persist::NullPersistence persistence;
    Nest source;
    auto handle = persistence.Register(source);
    // The callback isn't called at all, neither with true nor with false.
    handle->Persist([](bool) { FAIL(); });
    EXPECT_EQ(handle->Key(), "test.Nest");
    EXPECT_FALSE(persistence.IsSupported());
}
}
