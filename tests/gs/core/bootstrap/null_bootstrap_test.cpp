/*
 * Checks when a bootstrap without a server reports its end, and with what result. Each Slow
 * service keeps the callback it is given, so the test decides when and how a service ends. The
 * text in completed grows with each report, which shows a missing report as well as one too many,
 * and Lines collects what is logged on the way.
 */
#include "gs/core/bootstrap/null_bootstrap.h"
#include "gs/core/di/default_injector.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

using namespace gs;

namespace {

class Slow : public di::Service, public bootstrap::BootstrapDependency {
public:
    void Bootstrap(engine::Callback<void(bool success)> done) override {
        // The throw comes before Done is replaced, so Done keeps what an earlier start gave it.
        if (Fails) throw IOError("no bootstrap");
        Done = std::move(done);
    }
    bool Fails = false;
    engine::Callback<void(bool success)> Done;
};
const engine::Register<Slow> slow("test.boot.Slow");

class Lines : public log::LogManager {
public:
    // Takes over the log from here on, so the first start in the test, made before, leaves no
    // lines.
    Lines() { LoggerFactory::SetManager(this); }
    bool IsLogEnabled(const std::string&, log::LogLevel) override { return true; }
    void Log(log::LogLevel, const std::string& name, std::string_view format,
             std::span<const data::Value> arguments) override {
        written += name + ": " + data::FormatValues(format, arguments) + "\n";
    }
    std::string written;
};

TEST(NullBootstrap, WaitsForAllThatNeedAStartOfTheirOwn) {
    di::DefaultInjector injector(data::Data::Obj());
    auto bootstrap = std::make_unique<bootstrap::NullBootstrap>();
    std::string completed;
    bootstrap->Completed.Register(engine::Nobody, [&](const bootstrap::BootstrapEventArgs& args) {
        completed += args.IsSuccessful() ? "well " : "badly ";
    });
    bootstrap->Start(injector);
    EXPECT_EQ(completed, "well ") << "at once when there are none";

    Lines lines;
    Slow first, second;
    injector.OverrideService("first", first);
    injector.OverrideService("second", second);
    bootstrap->Start(injector);
    first.Done(false);
    // One service is still open, so even a failure is not reported yet.
    EXPECT_EQ(completed, "well ");
    second.Done(true);
    // One failure is enough: false and then true make a single "badly ".
    EXPECT_EQ(completed, "well badly ");
    EXPECT_EQ(lines.written, "gs.bootstrap.AbstractBootstrap: Service Slow failed to bootstrap\n");

    // One that fails at once holds up nobody.
    first.Fails = true;
    bootstrap->Start(injector);
    second.Done(true);
    EXPECT_EQ(completed, "well badly badly ");
    first.Fails = false;

    bootstrap->Start(injector);
    // The instance has ended.
    bootstrap.reset();
    first.Done(true);
    // Both callbacks outlive the bootstrap that gave them. Calling them now must neither report
    // anything nor touch the ended instance.
    second.Done(true);
    EXPECT_EQ(completed, "well badly badly ");
}
}
