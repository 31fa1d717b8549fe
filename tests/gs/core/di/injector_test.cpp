/*
 * Makes small services through the injector and checks which are made, in what order, and what is
 * said when one can't be. The classes are registered under names, a test binds service names to
 * them with Bound, and Telling writes each step of a service's life into the shared text told. The
 * bakery needs a mill, so binding a different mill is enough to cause each kind of failure. The
 * last tests look at the bindings that GSInjectorBuilder chooses by itself from version and
 * platform.
 */
#include "engine/base/log.h"
#include "gs/core/di/injector_builder.h"
#include "gs/data/data.h"
#include "tests/gs/core/errors.h"

using namespace gs;
using data::Data;

namespace {

// What the services did, in order.
std::string told;

// Services that tell what happens to them.
template <int N> class Telling : public di::Service {
public:
    // The number tells the services apart: "1 -1 ~1 " is the whole life of number 1, which is
    // started, disposed and then destroyed.
    ~Telling() { told += "~" + std::to_string(N) + " "; }
    void Init() override { told += std::to_string(N) + " "; }
    void Dispose() override { told += "-" + std::to_string(N) + " "; }
};
class Mill {
public:
    virtual ~Mill() = default;
};
class Bakery {
public:
    virtual ~Bakery() = default;
    virtual Mill& Supplier() = 0;
};
// Being a PriorityService, it is made by LoadPrioritySingletons without anybody asking for it.
class WaterMill : public Telling<1>, public Mill, public di::PriorityService {};
// Takes its mill in the constructor, so a mill must be complete before the bakery can be made.
// Asking for a bakery therefore tests the mill as well.
class VillageBakery : public Telling<2>, public Bakery {
public:
    explicit VillageBakery(Mill& mill) : _mill(mill) {}
    Mill& Supplier() override { return _mill; }

private:
    Mill& _mill;
};
class Egg : public Telling<3> {
public:
    explicit Egg(Bakery&) {}
};
// A mill that needs a bakery, which needs a mill.
class OwnMill : public Telling<4>, public Mill {
public:
    explicit OwnMill(Bakery&) {}
};
// A mill that asks for the bakery only in Init.
class LazyMill : public Telling<5>, public Mill {
public:
    explicit LazyMill(di::Injector& injector) : _injector(injector) {}
    void Init() override { _injector.GetService<Bakery>(); }

private:
    di::Injector& _injector;
};
// Fails while it is constructed, DryMill only in Init. The injector reports both as an error of
// the constructor.
class BurntMill : public Telling<6>, public Mill {
public:
    BurntMill() { throw IOError("no flour"); }
};
class DryMill : public Telling<7>, public Mill {
public:
    void Init() override { throw IOError("no water"); }
};
// Grind has no body, so the class can be registered but no object of it can be made.
class AnyMill : public di::Service, public Mill {
    virtual void Grind() = 0;
};
// Registered with the engine and not with di::Register, so its name is found but the injector has
// no constructor to call.
class Stone {};

// The text is the name used in bindings. The types after the class are the parameters of its
// constructor, in order, which the injector has to supply.
const di::Register<Mill> mill("test.Mill");
const di::Register<Bakery> bakery("test.Bakery");
const di::Register<WaterMill> waterMill("test.WaterMill");
const di::Register<VillageBakery, Mill> villageBakery("test.VillageBakery");
const di::Register<Egg, Bakery> egg("test.Egg");
const di::Register<OwnMill, Bakery> ownMill("test.OwnMill");
const di::Register<LazyMill, di::Injector> lazyMill("test.LazyMill");
const di::Register<BurntMill> burntMill("test.BurntMill");
const di::Register<DryMill> dryMill("test.DryMill");
const di::Register<AnyMill> anyMill("test.AnyMill");
const engine::Register<Stone> stone("test.Stone");

class InjectorTest : public testing::Test {
protected:
    // The text is shared by the whole file, so what an earlier test left must go.
    InjectorTest() { told.clear(); }
    // Without the defaults, just the given bindings count. The injector is entered as a service of
    // its own, because LazyMill takes it as an argument; that is why a fresh injector already
    // holds one service.
    std::unique_ptr<di::DefaultInjector> Bound(const data::Dictionary& bindings) {
        auto injector = GSInjectorBuilder::CreateInjector(Data::Obj("noInjectorDefaults", true, "di", bindings));
        injector->InitService<di::Injector>(*injector);
        return injector;
    }
};

// The bakery is asked for and the mill is at fault. With test.OwnMill the path is bakery, mill,
// bakery again, which closes the circle. LazyMill closes it only in Init, so the same message
// arrives wrapped in an error about the mill. A null binding counts as no binding.
TEST_F(InjectorTest, SaysWhyItCantMakeAService) {
    struct Case {
        const char* mill;
        const char* why;
    } cases[] = {
        {"test.OwnMill", "Circular dependency detected while building service test.Bakery"},
        {"test.LazyMill", "Service 'test.Mill' class 'test.LazyMill' constructor threw error: APIError: "
                          "Circular dependency detected while building service test.Bakery"},
        {"test.BurntMill", "Service 'test.Mill' class 'test.BurntMill' constructor threw error: IOError: no flour"},
        {"test.DryMill", "Service 'test.Mill' class 'test.DryMill' constructor threw error: IOError: no water"},
        {nullptr, "Undefined service test.Mill"},
        {"test.WindMill",
         "Service 'test.Mill' class 'test.WindMill' not found (or not public) using assembly paths "
         "GS-adapter **/** GS-Plugins **/** GS-json **/** GS **/** Game **/** Game-Plugins **/** GS, Version=2.0"},
        {"test.Mill", "Service 'test.Mill' class 'test.Mill' is an interface"},
        {"test.AnyMill", "Service 'test.Mill' class 'test.AnyMill' is an abstract class"},
        {"test.Stone", "Service 'test.Mill' class 'test.Stone' does not have any public constructors"},
        {"*test.Egg", "Circular dependency detected while building service test.Bakery"},
    };
    for (auto& [mill, why] : cases) {
        auto injector = Bound(Data::Obj("test.Bakery", "test.VillageBakery", "test.Mill", mill));
        EXPECT_EQ(ErrorOf([&] { injector->GetService<Bakery>(); }), why);
        // A failed attempt must leave no mark that the bakery is still being built, or the second
        // answer would be about a circle.
        EXPECT_EQ(ErrorOf([&] { injector->GetService<Bakery>(); }), why) << "asked again";
        EXPECT_EQ(injector->Services().size(), 1u) << "only the injector itself";
    }
    // A service can be bound to the name of another one. Mill leads to test.Baker, and that leads
    // to a class nobody registered, so the check names test.Baker.
    auto injector = Bound(
        Data::Obj("test.Bakery", "test.VillageBakery", "test.Mill", "test.Baker", "test.Baker", "test.VillageBaker"));
    EXPECT_EQ(ErrorOf([&] { injector->RunServicesAvailabilityCheck(); }), "Service test.Baker not found");
}

TEST_F(InjectorTest, RefusesAServiceThatIsNoSuchThing) {
    auto injector = Bound(Data::Obj("test.Bakery", "test.VillageBakery", "test.Mill", "test.VillageBakery"));
    WaterMill given;
    // An override is accepted without a look at its type. The mismatch shows when the mill is
    // used: as a constructor argument it gives a coercion error, asked for directly a cast error.
    injector->OverrideService("test.Mill", *injector);
    EXPECT_EQ(ErrorOf([&] { injector->GetService<Bakery>(); }),
              "Unable to coerce type gs.di.DefaultInjector to constructor argument #0 of type test.Mill "
              "while constructing service 'test.Bakery' class 'test.VillageBakery'");
    EXPECT_THROW(injector->GetService<Mill>(), InvalidCastError);
    // A fitting object given by hand takes the place of the wrong one, and the bakery, which
    // failed before, can now be made with it.
    injector->InitService<Mill>(given);
    EXPECT_EQ(&injector->GetService<Bakery>().Supplier(), &given);
}

// test.Shop is bound to the name of the bakery, so it is a second name for the same object. The
// star before test.Egg asks for a new object at each request.
TEST_F(InjectorTest, MakesEachServiceOnceUnlessToldOtherwise) {
    auto injector = Bound(Data::Obj("test.Bakery", "test.VillageBakery", "test.Shop", "test.Bakery", "test.Mill",
                                    "test.WaterMill", "test.Egg", "*test.Egg"));
    std::string created;
    injector->OnServiceCreated.Register(
        engine::Nobody, [&](const di::ServiceCreatedEventArgs& args) { created += args.ServiceName + " "; });
    auto& shop = injector->GetService("test.Shop");
    EXPECT_EQ(&shop, &injector->GetService("test.Bakery"));
    EXPECT_EQ(&shop, &injector->GetService<VillageBakery>()) << "also known by its class";
    // Both eggs stay alive until the injector is disposed, so their addresses can't coincide.
    EXPECT_NE(&injector->GetService("test.Egg"), &injector->GetService("test.Egg"));
    // The event gives the bound name, not the class or test.Shop, and comes for the mill first,
    // which was finished first. The eggs raise no event.
    EXPECT_EQ(created, "test.Mill test.Bakery ");
    EXPECT_EQ(injector->IterateServices<di::Service>().size(), 3u)
        << "the injector, the mill and the bakery, each once";
    EXPECT_EQ(std::exchange(told, {}), "1 2 3 3 ");

    // The eggs are no shared services, yet the injector keeps them and ends them too.
    injector->Dispose();
    EXPECT_EQ(told, "-3 -3 -2 -1 ~3 ~3 ~2 ~1 ")
        << "the newest first, and none is gone while another one is still ending";
}

TEST_F(InjectorTest, MakesPriorityServicesAheadAndPassesOverWhatDoesNotExistYet) {
    auto injector = Bound(Data::Obj("test.Later", "test.NotWrittenYet", "test.Bakery", "test.VillageBakery",
                                    "test.Mill", "test.WaterMill"));
    // Only the mill is a priority service, so the bakery isn't made. The unknown class behind
    // test.Later raises no error here.
    injector->LoadPrioritySingletons();
    EXPECT_EQ(told, "1 ");
}

// stateManager holds the expected class or, where no injector can be made, the expected message.
// The version may be a number or a StateVersion, and it is checked before the platform: Undefined
// with "toaster" complains of the version.
TEST(InjectorBuilder, BindsByVersionAndPlatform) {
    struct Case {
        data::Value version, platform;
        std::string stateManager;
        std::size_t bindings;
    } cases[] = {
        {2, "android", "gs.state.DeviceStateManager", 58},
        {StateVersion::v2, "desktop", "gs.state.DeviceStateManager", 58},
        {1, "ios", "gs.state.DefaultStateManager", 58},
        {1, "web", "gs.state.WebLegacyStateManager", 58},
        {2, "web", "gs.state.WebStateManager", 58},
        {2, "toaster", "The provided platform is not valid. Valid platforms are: android, ios, desktop and web.", 0},
        {2, nullptr, "The provided platform is not valid. Valid platforms are: android, ios, desktop and web.", 0},
        {nullptr, "android", "Invalid API descriptor 'version' parameter", 0},
        {StateVersion::Undefined, "toaster", "Invalid API descriptor 'version' parameter", 0},
    };
    for (auto& [version, platform, stateManager, bindings] : cases) {
        std::string found;
        std::size_t count = 0;
        std::string error = ErrorOf([&] {
            auto injector = GSInjectorBuilder::CreateInjector(Data::Obj("version", version, "platform", platform));
            // Taken before the check, so if a bound class were absent the count would still be
            // right and the comparison would show the error instead.
            count = injector->Config().Count();
            injector->RunServicesAvailabilityCheck();
            // Unescaped dots would split the key into steps of a path.
            found = Data::Get<std::string>(injector->Config(), {"gs\\.state\\.StateManager"});
        });
        EXPECT_EQ(found.empty() ? error : found, stateManager);
        EXPECT_EQ(count, bindings) << stateManager;
    }
}

// Six bindings of the descriptor meet defaults with the same keys.
TEST(InjectorBuilder, TheDescriptorsOwnBindingsWin) {
    auto own =
        Data::Obj("gs.quest.QuestManager", "game.Quests", "gs.metrics.MetricsService", "gs.metrics.NullMetricsService",
                  "gs.store.Store", "gs.store.FileStore", "gs.security.Authentication",
                  "gs.security.HMACAuthentication", "gs.configurationv2.ConfigurationV2",
                  "gs.configurationv2.NullConfigurationV2", "gs.Client", "gs.api.ConcreteAPI");
    auto injector = GSInjectorBuilder::CreateInjector(Data::Obj("version", 2, "platform", "android", "di", own));
    EXPECT_EQ(injector->Config().Count(), 58u) << "all six take the place of others";
    // gs.Client is nearly last in own but first here, so a replaced binding keeps its old
    // position.
    EXPECT_EQ((*injector->Config().begin()).key, "gs.Client") << "and stand where those stood";
    EXPECT_EQ((*injector->Config().begin()).value.Text(), "gs.api.ConcreteAPI");
    // A default that the descriptor doesn't mention stays.
    EXPECT_EQ(injector->Config().Find("gs.state.StateManager")->Text(), "gs.state.DeviceStateManager");
}
}
