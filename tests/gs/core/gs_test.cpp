/*
 * Runs the whole SDK through GS: starting it, waiting for its bootstrap, failing to start, ending
 * it at awkward moments and running two instances side by side. Descriptor binds services of these
 * tests into the example's descriptor, Start runs frames until the game is called back, and told
 * collects what the services did. Count is a stored record; reading it again after a new start
 * shows whether a change reached the device. Engine, files and device are shared by the tests, so
 * what a test changes there it also puts back.
 */
#include "engine/base/clock.h"
#include "engine/base/scheduler.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/scene/component.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/api/concrete_api.h"
#include "gs/core/backend/backend.h"
#include "gs/core/bootstrap/bootstrap.h"
#include "gs/core/debug/debug.h"
#include "gs/core/gs.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/state/currency/currency.h"
#include "gs/state/persist/persistence.h"
#include "gs/state/store/store.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tests/gs/core/errors.h"
#include "tests/support/source_dir.h"

using namespace gs;
using data::Data;

namespace {

// What the services of these tests did, in order.
std::string told;

class Garden : public di::Service, public di::Lifecycle {
public:
    void OnStartup() override { told += "garden "; }
};
class Shed : public di::Service, public di::Lifecycle {
public:
    void OnStartup() override { told += "shed "; }
};
// A client that needs a garden.
class Gardener : public api::ConcreteAPI, public di::Lifecycle {
public:
    // The garden and the injector come first, in the order of the registration below; the
    // remaining services go on to ConcreteAPI unchanged. The injector is therefore listed twice,
    // once for this class and once for its base.
    template <class... Services> Gardener(Garden&, di::Injector& injector, Services&... services)
        : ConcreteAPI(services...), injector(injector) {}
    void OnStartup() override { told += "client "; }
    // Lets the tests reach services that GS itself doesn't hand out.
    di::Injector& injector;
};
// A service that needs time to start.
class Well : public di::Service,
             public di::PriorityService,
             public bootstrap::BootstrapDependency,
             public di::Lifecycle {
public:
    // Keeps the callback instead of calling it, so the start hangs until a test calls Filled and
    // decides on success or failure.
    void Bootstrap(engine::Callback<void(bool success)> done) override { Filled = std::move(done); }
    void OnStartup() override {
        // Written before the hook runs, so it is told even if the hook throws or ends the SDK.
        told += "well ";
        AtStartup();
    }
    // Both are static because the injector makes the well and the tests never hold it. AtStartup
    // is called without a check, so it must be set before a start that includes a well.
    inline static engine::Callback<void(bool success)> Filled;
    inline static void (*AtStartup)();
};
class LostClient : public api::ConcreteAPI {
public:
    using ConcreteAPI::ConcreteAPI;
    // Makes the client, and with it the whole start, fail while the injector is building it.
    void Init() override { throw IOError("lost"); }
};
const di::Register<Garden> garden("test.gs.Garden");
const di::Register<Shed> shed("test.gs.Shed");
const di::Register<Well> well("test.gs.Well");
// A client takes all services that it tells of, and its own besides.
template <class Client, class... Own> using RegisterClient =
    di::Register<Client, Own..., state::StateManager, configuration::Configuration, configurationv2::ConfigurationV2,
                 store::Store, connection::checker::ConnectionChecker, di::Injector, system::SystemServices,
                 currency::Wallet, backend::Backend>;
const RegisterClient<Gardener, Garden, di::Injector> gardener("test.gs.Gardener");
const RegisterClient<LostClient> lostClient("test.gs.LostClient");

// A record that holds a number.
class Count : public persist::Persistable {
public:
    // Register reads a stored record at once and calls recover, so count is right as soon as the
    // constructor returns.
    explicit Count(Client& client, const char* key = "test.count")
        : _handle(client.Persistence().Register(*this, key)) {}
    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string&, std::uint32_t, const data::Dictionary& blob) override {
        count = Data::Get<int>(blob, "count");
        // The hook is taken out before it is called, so it runs once.
        if (AtRecover) std::exchange(AtRecover, nullptr)();
    }
    data::Dictionary persist(const std::string&) override {
        // Ending the SDK stores the records and so comes back here. If the hook weren't cleared
        // first, it would call itself without end.
        if (AtPersist) std::exchange(AtPersist, nullptr)();
        return Data::Obj("count", count);
    }
    // The value is set at once but written later; done hears whether that worked.
    void Set(int value, engine::Callback<void(bool)> done = {}) {
        count = value;
        _handle->Persist(std::move(done));
    }
    // Must be declared before _handle. Members are initialized in this order, and making the
    // handle may already recover a value, which a later initialization to 0 would wipe out.
    int count = 0;
    void (*AtPersist)() = nullptr;
    // Static, unlike AtPersist, because recover runs inside the constructor, before a test could
    // set a member of the object.
    inline static void (*AtRecover)() = nullptr;

private:
    std::shared_ptr<persist::PersistenceHandle> _handle;
};

class GSTest : public FolderTest, public engine::Owner {
protected:
    GSTest() { told.clear(); }
    // The descriptor of the example program, without its server and with services of these tests.
    static data::Dictionary Descriptor(const char* client = "gs.api.ConcreteAPI") {
        auto descriptor = data::JSON::Parse<data::Dictionary>(
            *engine::Files->Read(SourceDir("/programs/sdk_example/descriptor.json")));
        descriptor.Remove("http");
        // The client is chosen by its registered name. Garden and Shed are bound each time, but
        // they are made only when something asks for them.
        Data::AddAll(
            Data::Get<data::Dictionary>(descriptor, "di"),
            Data::Obj("gs.Client", client, "test.gs.Garden", "test.gs.Garden", "test.gs.Shed", "test.gs.Shed"));
        return descriptor;
    }
    void Start(const GS::Identifier& identifier = {}) {
        bool started = false;
        GS::Init(
            Descriptor(), this, [&] { started = true; }, identifier);
        // Gives up after 10 seconds, so a start that hangs fails the test instead of blocking it.
        ASSERT_TRUE(engine::RunUntil([&] { return started; }, 10));
    }
};

TEST_F(GSTest, StartsItsServicesInALaterFrameAndThenCallsBack) {
    data::Dictionary descriptor = Descriptor("test.gs.Gardener");
    std::string before = data::JSON::Stringify(descriptor);
    GS::Init(descriptor, this, [] { told += "game "; });
    // The descriptor belongs to the caller, and Init must not write its own settings into it.
    EXPECT_EQ(data::JSON::Stringify(descriptor), before);
    // The client exists as soon as Init returns, though no service has been started yet.
    EXPECT_EQ(&GS::Api(), GS::GetAPI({}));
    EXPECT_EQ(told, "");
    // The refused call must not disturb the start that is under way: "again " never turns up
    // below.
    EXPECT_EQ(ErrorOf([&] { GS::Init(descriptor, this, [] { told += "again "; }); }), "GS API is already initialized");

    EXPECT_TRUE(engine::RunUntil([] { return told.ends_with("game "); }, 10));
    EXPECT_EQ(told, "garden client game ") << "what the client needs comes before it";
    // Nobody needed the shed so far, so it is made only here.
    dynamic_cast<Gardener&>(GS::Api()).injector.GetService<Shed>();
    EXPECT_EQ(told, "garden client game shed ") << "what is made later starts at once";
    // Shows that no service is started a second time in later frames.
    engine::RunSeconds(2);
    EXPECT_EQ(told, "garden client game shed ");
}

TEST_F(GSTest, WaitsForTheBootstrapThenStartsServiceByService) {
    LogLines log;
    struct Case {
        void (*atStartup)();
        const char* told;
        std::size_t errors;
    } cases[] = {
        // The only error is that the bootstrap failed, which stops nobody.
        {[] {}, "well game ", 1},
        {[] { throw IOError("dry"); }, "well game ", 2},
        {[] { GS::Reset(); }, "well ", 1},
    };
    for (auto& [atStartup, expected, errors] : cases) {
        data::Dictionary descriptor = Descriptor();
        // As a priority service the well is made though no other service needs it.
        Data::Get<data::Dictionary>(descriptor, "di").Set("test.gs.Well", "test.gs.Well");
        Well::AtStartup = atStartup;
        GS::Init(descriptor, this, [] { told += "game "; });
        engine::RunSeconds(1);
        EXPECT_EQ(told, "");
        // Drops the lines of the start, so that only those caused by the bootstrap are counted.
        log.Take();
        // The callback leaves the static member before it runs, so nothing of this start stays
        // there for the next case. With false it logs one error; a throwing OnStartup adds the
        // second, and the game is still called. After a Reset it isn't.
        std::exchange(Well::Filled, {})(false);
        EXPECT_EQ(std::exchange(told, {}), expected);
        EXPECT_EQ(log.Take().size(), errors);
        // In the last case the SDK has already ended, so this also shows that a second Reset does
        // no harm.
        GS::Reset();
    }
}

TEST_F(GSTest, SaysWhatIsWrongWithAStart) {
    auto Init = [&](const data::Dictionary& descriptor, engine::Callback<void()> callback) {
        return ErrorOf([&] { GS::Init(descriptor, this, std::move(callback)); });
    };
    // The callback is null in these three calls, so the messages also show the order of the
    // checks: descriptor, game id, callback.
    EXPECT_EQ(Init(nullptr, nullptr), "apiDescriptor may not be null");
    EXPECT_EQ(Init(Data::Obj("version", 2), nullptr), "Missing gameId in API descriptor");
    EXPECT_EQ(Init(Data::Obj("gameId", "garden"), nullptr), "init callback may not be null");
    EXPECT_EQ(ErrorOf([] { GS::Api(); }), "GS API must be initialized before use");
    EXPECT_FALSE(GS::GetAPI("a"));
    // Their files would be those of another instance, or lie outside.
    for (const std::string& name : std::initializer_list<std::string>{"", ".", "..", "../up", {"a\0b", 3}}) {
        auto named = Descriptor();
        named.Set("identifier", name);
        // Two callbacks, since each Init takes its own by move. The name is tried as an argument
        // and as a field of the descriptor.
        engine::Callback<void()> callback = [] {}, other = [] {};
        const char* why = "The identifier can't be the name of a folder";
        EXPECT_EQ(ErrorOf([&] { GS::Init(Descriptor(), this, std::move(callback), name); }), why) << name;
        EXPECT_EQ(ErrorOf([&] { GS::Init(named, this, std::move(other)); }), why) << name;
    }
}

TEST_F(GSTest, AStartThatFailsLeavesNothingBehind) {
    // The number before the start, to compare with the number after the failure.
    auto timers = engine::Schedule->Live();
    EXPECT_EQ(ErrorOf([&] { GS::Init(Descriptor("test.gs.LostClient"), this, [] { told += "game "; }); }),
              "Service 'gs.Client' class 'test.gs.LostClient' constructor threw error: IOError: lost");
    engine::RunSeconds(2);
    EXPECT_EQ(told, "") << "nobody is called back";
    EXPECT_TRUE(engine::RootObjects().empty());
    EXPECT_EQ(engine::Schedule->Live(), timers);
    // Would fail with "already initialized" if the failed instance were still registered.
    Start();
}

TEST_F(GSTest, CanEndInItsOwnCallbackAndBeforeIt) {
    GS::Init(Descriptor(), this, [] {
        // The callback goes on after it has ended the SDK that called it, so it must outlive that
        // SDK.
        GS::Reset();
        told += "ended ";
    });
    EXPECT_TRUE(engine::RunUntil([] { return !told.empty(); }, 10));
    EXPECT_FALSE(GS::GetAPI({}));

    GS::Init(Descriptor(), this, [] { told += "too late "; });
    // The start is still waiting for a later frame and must be dropped, so "too late " is never
    // told.
    GS::Reset({});
    engine::RunSeconds(2);
    EXPECT_EQ(told, "ended ");
    EXPECT_TRUE(engine::RootObjects().empty());

    // The callback belongs to this owner and goes with it, while the services start regardless.
    auto game = std::make_unique<engine::Owner>();
    GS::Init(Descriptor("test.gs.Gardener"), *game, [] { told += "nobody "; });
    game.reset();
    engine::RunSeconds(2);
    EXPECT_EQ(told, "ended garden client ") << "it starts, though the one who waited for it is gone";
}

// Whatever calls the game may end the SDK. Two records have changed before that, and both must reach the device.
TEST_F(GSTest, CanEndInEveryCallback) {
    struct Call {
        Gardener& client;
        Count& birds;
        system::SystemServices& sys;
    };
    // Static, so the cases can use it without capturing it and remain plain function pointers.
    // Since told must be exactly "ended" afterwards, a callback that comes twice is noticed as
    // well.
    static void (*const end)() = [] {
        GS::Reset();
        told += "ended";
    };
    struct Case {
        const char* where;
        void (*call)(Call);
    } cases[] = {
        {"callback of a record",
         [](Call call) {
             call.birds.Set(1, [stop = end](bool) { stop(); });
             engine::RunSeconds(2);
         }},
        {"callback of a record in the background",
         [](Call call) {
             engine::App->SetPaused(true);
             call.birds.Set(1, [stop = end](bool) { stop(); });
             engine::App->SetPaused(false);
         }},
        {"low storage",
         [](Call call) {
             // Gives the two waiting changes time to be written while there is still room. The new
             // change then has to be stored with none left.
             engine::RunSeconds(2);
             call.birds.Set(1);
             engine::Device->SetStorageLeft(0);
             call.client.OnStorageLow.Register(end);
             engine::RunSeconds(2);
             // The device is shared, so the next cases need their storage back.
             engine::Device->SetStorageLeft({});
         }},
        {"failed storage",
         [](Call call) {
             // A folder that isn't empty stands where the file is to be written, so storing fails.
             // The path is static because the inner callback captures nothing.
             static std::string obstacle = engine::Files->Persistent() + "/test.birds.new";
             std::filesystem::create_directories(obstacle + "/full");
             call.client.OnStorageFailure.Register(engine::Nobody, [] {
                 // The obstacle goes first, so that the end can still write the birds.
                 engine::Files->Delete(obstacle);
                 end();
             });
             engine::RunSeconds(2);
         }},
        {"storage works again",
         [](Call call) {
             std::string obstacle = engine::Files->Persistent() + "/test.birds.new";
             std::filesystem::create_directories(obstacle + "/full");
             call.client.OnStorageAvailable.Register(end);
             // Storing has to fail first, since only then can the storage become available again.
             // Going to the background and back gives it another try once the obstacle is gone.
             engine::RunSeconds(2);
             engine::Files->Delete(obstacle);
             engine::App->SetPaused(true);
             engine::App->SetPaused(false);
         }},
        {"reading a record",
         [](Call call) {
             // A record in its stored form, with version and data. It is entered by hand, because
             // recover is called only if there is something to read.
             auto stored = Data::Obj("v", 1, "d", Data::Obj("count", 3));
             call.client.injector.GetService<store::Store>().SetValue("test.clouds", stored);
             Count::AtRecover = end;
             // The SDK ends while this constructor is still registering the record.
             Count clouds(call.client, "test.clouds");
         }},
        {"storing a record",
         [](Call call) {
             // The SDK ends in the middle of storing, before this record has answered with its
             // count.
             call.birds.AtPersist = end;
             call.client.Persistence().Flush("test.birds");
         }},
        {"storing all records",
         [](Call call) {
             call.birds.AtPersist = end;
             call.client.Persistence().Flush(nullptr);
         }},
        {"debug flag",
         [](Call call) {
             call.client.injector.GetService<debug::Debug>().OnChange.Register(end);
             call.client.Debug("gsLogging", 3);
         }},
        {"event of the game",
         [](Call call) {
             // This event brings arguments, which end doesn't take, hence the wrapper.
             call.client.RegisterGameEvent("mapReady", engine::Nobody, [](const system::GSEventArgs&) { end(); });
             call.client.FireGameEvent("mapReady");
         }},
        {"background",
         [](Call call) {
             call.sys.OnBackground.Register(end);
             engine::App->SetPaused(true);
             engine::App->SetPaused(false);
         }},
        {"update",
         [](Call call) {
             call.sys.OnUpdate.Register(end);
             engine::RunFrames(2);
         }},
        {"language",
         [](Call call) {
             call.sys.OnChangeGameLocale.Register(end);
             call.sys.SetGameLocale("de_DE");
         }},
        {"delayed call",
         [](Call call) {
             call.sys.DelayedExecution(engine::Nobody, 0, [] { end(); });
             engine::RunFrames(9);
         }},
    };
    engine::Time->SetStepped(true);
    for (auto& [where, call] : cases) {
        SCOPED_TRACE(where);
        told.clear();
        // Records of the case before would let a lost change pass, since the values are the same
        // in each case.
        std::filesystem::remove_all(engine::Files->Persistent());
        bool started = false;
        GS::Init(Descriptor("test.gs.Gardener"), this, [&] { started = true; });
        ASSERT_TRUE(engine::RunUntil([&] { return started; }, 10));
        {
            auto& client = dynamic_cast<Gardener&>(GS::Api());
            // Both records outlive the SDK that they are registered with, so their handles must
            // bear being released after its end.
            Count birds(client, "test.birds"), trees(client, "test.trees");
            birds.Set(1);
            trees.Set(2);
            // Drops what the services told while starting.
            told.clear();
            call({client, birds, client.injector.GetService<system::SystemServices>()});
            EXPECT_EQ(told, "ended");
            EXPECT_FALSE(GS::GetAPI({}));
            // A timer that survived the end would run now.
            engine::RunSeconds(1);
        }
        // A new start reads the files, so these counts are what really reached the device.
        Start();
        EXPECT_EQ(Count(GS::Api(), "test.birds").count, 1);
        EXPECT_EQ(Count(GS::Api(), "test.trees").count, 2);
        GS::Reset();
    }
}

TEST_F(GSTest, InstancesKeepApartAndEndWithoutATrace) {
    Start("a");
    // Counted with one instance running. With b started and a ended there is again one, so the
    // numbers should match.
    std::size_t objects = engine::RootObjects().size();
    auto timers = engine::Schedule->Live();
    Start("b");
    EXPECT_THROW(GS::Api(), APIError) << "both have a name";

    Count a(*GS::GetAPI("a")), b(*GS::GetAPI("b"));
    a.Set(1);
    b.Set(2);
    // The change still waits to be written.
    GS::Reset("a");
    engine::RunFrame(0);
    EXPECT_EQ(engine::RootObjects().size(), objects);
    EXPECT_LE(engine::Schedule->Live(), timers + 1) << "what b still has to write";

    std::string folder = engine::Files->Persistent() + "/";
    // With the folder moved away, a late write by the ended instance would make a new one and be
    // noticed.
    std::filesystem::rename(folder + "a", folder + "aside");
    // Going to the background and the seconds after it are the occasions for writing. The file of
    // b shows that they were used, so the absence of a means something.
    engine::App->SetPaused(true);
    engine::App->SetPaused(false);
    engine::RunSeconds(7);
    EXPECT_TRUE(engine::Files->Exists(folder + "b/test.count.mb"));
    EXPECT_FALSE(engine::Files->Exists(folder + "a")) << "nobody writes there any longer";
    // Back in place, so that the next start finds the record that was stored at the end.
    std::filesystem::rename(folder + "aside", folder + "a");

    Start("a");
    Count again(*GS::GetAPI("a"));
    EXPECT_EQ(again.count, 1);
}
}
