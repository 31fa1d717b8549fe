/*
 * Runs the server bootstrap through a table of answers and checks the report, the request and what
 * the guest receives. Start collects the wishes of the services into one sbs request, which the
 * Asked connection holds back. The test then hands over the answer and ends the slow dependency,
 * in both orders. Success takes a usable answer, a guest that accepts its part and a dependency
 * that ends well.
 */
#include "gs/core/bootstrap/server_bootstrap.h"
#include "gs/core/connection/connection.h"
#include "gs/core/di/default_injector.h"
#include "gs/data/json.h"
#include "tests/gs/core/system/system_test.h"

using namespace gs;
using data::Data;

namespace {

// Shows what is asked, and answers when the test wants it.
struct Asked : di::Service, connection::Connection {
    std::optional<std::string> ClientId() const override { return {}; }
    std::uint32_t post(const std::string& name, const data::Dictionary& parameters, engine::OwnerRef,
                       connection::ConnectionCallback callback, int, bool, bool) override {
        request = name + data::JSON::Stringify(parameters);
        // Kept for the test to call. Nothing is answered within post, so Start returns with the
        // request still open.
        answer = std::move(callback);
        return 0;
    }
    void cancel(std::uint32_t) override {}
    std::string request;
    connection::ConnectionCallback answer;
};

struct Guest : di::Service, bootstrap::Bootstrappable {
    std::string BootstrapKey() const override { return "g"; }
    data::Dictionary BootstrapRequest() override { return wish; }
    void OnBootstrap(const data::Dictionary& answer) override {
        // Noted before the throw, so a test can see that the answer arrived even when the guest
        // fails.
        got = data::JSON::Stringify(answer);
        // Whoever hears of what has come may fail in a way of its own.
        if (answer.Has("fails")) throw std::runtime_error("no room");
    }
    data::Dictionary wish = Data::Obj("n", 1);
    std::string got;
};

struct Slow : di::Service, bootstrap::BootstrapDependency {
    void Bootstrap(engine::Callback<void(bool success)> callback) override { done = std::move(callback); }
    engine::Callback<void(bool success)> done;
};

TEST_F(SystemTest, AServerBootstrapEndsOnceWithAnswerAndDependencies) {
    StartSystem();
    // Wraps the JSON as a successful answer, so the cases below differ just in what stands in
    // params.
    auto answered = [](const char* json) {
        return Data::Obj("success", true, "params", data::JSON::Parse<data::Dictionary>(json));
    };
    // Each case gives the answer, how the dependency ends, the expected report and what the guest
    // has got. An answer without "s" can do well, but "s":false fails and keeps even a present "g"
    // from the guest. With "s":true and no "g" the guest misses its part, which fails too. In the
    // second case the answer is good, so the guest gets {}, and the dependency alone makes it
    // "badly ".
    struct Case {
        data::Dictionary answer;
        bool dependency;
        const char* completed;
        const char* got;
    } cases[] = {
        {answered(R"({"g":{"n":2}})"), true, "well ", R"({"n":2})"},
        {answered(R"({"s":{},"g":{}})"), false, "badly ", "{}"},
        {answered(R"({"s":false,"g":{}})"), true, "badly ", ""},
        {answered(R"({"s":true})"), true, "badly ", ""},
        {answered(R"({"g":{"fails":1}})"), true, "badly ", R"({"fails":1})"},
        {Data::Obj("error", "no luck"), true, "badly ", ""},
        {Data::Obj("error", Data::Obj("code", 5)), true, "badly ", ""},
        {Data::Obj("timeout", true), true, "badly ", ""},
    };
    for (auto& [answer, dependency, expected, got] : cases)
        for (bool answerFirst : {true, false}) {
            Asked connection;
            Guest guest, silent;
            // A null wish leaves a service out of the request: silent has the key g as well, yet
            // the request holds just the n of guest.
            silent.wish = nullptr;
            Slow slow;
            di::DefaultInjector injector(Data::Obj());
            injector.OverrideService("guest", guest);
            injector.OverrideService("silent", silent);
            injector.OverrideService("slow", slow);
            bootstrap::ServerBootstrap bootstrap(connection, *sys);
            std::string completed;
            bootstrap.Completed.Register(engine::Nobody, [&](const bootstrap::BootstrapEventArgs& args) {
                completed += args.IsSuccessful() ? "well " : "badly ";
            });
            bootstrap.Start(injector);
            EXPECT_EQ(connection.request, R"(sbs{"g":{"n":1}})");
            if (answerFirst) connection.answer(answer);
            slow.done(dependency);
            if (!answerFirst) connection.answer(answer);
            // The text is appended at each report, so a second one would show as "well well ".
            EXPECT_EQ(completed, expected) << data::JSON::Stringify(answer);
            EXPECT_EQ(guest.got, got);
        }
}
}
