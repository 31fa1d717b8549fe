/*
 * Sends real HTTP requests through the network classes to a local server and checks both what
 * arrives there and what comes back. The fixture's Answer sets the next reply, and the server
 * thread hands it out and stores the question in asked. Load finishes within the call, while Get
 * and Post of the default network answer in a later frame, so their test has to run frames. The
 * date parser that serves the If-Modified-Since header is tested at the end.
 */
#include "backend/http_server.h"
#include "engine/base/clock.h"
#include "gs/core/connection/connection_checker.h"
#include "gs/core/net/default_network.h"
#include "gs/core/net/http_date.h"
#include "gs/core/net/offline_network.h"
#include "gs/core/util/date_time_extensions.h"
#include "gs/data/json.h"
#include "tests/gs/core/system/system_test.h"
#include <mutex>
#include <thread>

using namespace gs;
using net::NetworkResult;

namespace {

// Its server has a thread of its own, because a Load blocks this one.
class DefaultNetworkTest : public SystemTest {
protected:
    DefaultNetworkTest() {
        auto now = [] { return std::int64_t(0); };
        // Runs on the server's thread, while the test sets next on its own. The lock keeps the two
        // apart.
        auto answer = [this](const backend::HttpQuestion& question) {
            std::lock_guard lock(_lock);
            asked = question;
            return next;
        };
        // Port 0 lets the system choose a free port, which Url then asks the server for.
        server = std::make_unique<backend::HttpServer>(0, now, answer);
        _thread = std::thread([this] {
            while (!_isOver) server->Step(5);
        });
        StartSystem();
        network = std::make_unique<net::DefaultNetwork>(*sys, *env, checker);
    }
    ~DefaultNetworkTest() override {
        // Must come before the join, since the thread runs until it sees this flag. The server is
        // destroyed after the join, when nobody steps it any more.
        _isOver = true;
        _thread.join();
    }
    std::string Url() const { return "http://127.0.0.1:" + std::to_string(server->Port()) + "/a"; }
    void Answer(backend::HttpAnswer answer) {
        std::lock_guard lock(_lock);
        next = std::move(answer);
    }
    // Answers how a request ended, which is known when it returns.
    std::string Load(const std::string& url, const engine::OrderedMap<std::string>& headers = {}, int timeout = 5000) {
        auto request =
            std::make_shared<net::NetworkRequest>(url, net::NetworkRequestOptions{.Headers = headers, .Body = "hello"});
        request->Method = net::NetworkRequestMethod::Post;
        request->Timeout = timeout;
        request->IgnoreConnectivity = ignoresConnectivity;
        // Stays as it is if the callback does not run within Load, so a late answer would fail the
        // comparison.
        std::string told = "nothing";
        request->Callback = [&](const net::NetworkResponse& response) {
            // Joins result, status, body, error message and the header x without marks between the
            // last three. "Success 200 " is thus followed by the body and then directly by the
            // header.
            told = std::string(engine::NameOf(response.Result)) + " " + std::to_string(response.Status) + " " +
                   response.Body + response.ErrorMessage + response.Header("x").value_or("");
        };
        network->Load(request);
        return told;
    }

    struct : connection::checker::NullConnectionChecker {
        bool hasConnectivity() const override { return true; }
    } checker;
    std::unique_ptr<backend::HttpServer> server;
    std::unique_ptr<net::Network> network;
    backend::HttpAnswer next;
    backend::HttpQuestion asked;
    bool ignoresConnectivity = true;

private:
    std::mutex _lock;
    std::thread _thread;
    std::atomic<bool> _isOver = false;
};

TEST_F(DefaultNetworkTest, LoadsWithinTheCall) {
    // The header X comes twice and is joined to "1, 2". It also wins over the x in the body's _h,
    // whose 3 does not show up.
    Answer({.type = "text/plain", .headers = {{"X", "1"}, {"X", "2"}}, .body = R"({"_h":{"x":3}})"});
    EXPECT_EQ(Load(Url(), {{"If-Modified-Since", "Sunday, 06-Nov-94 08:49:37 GMT"}}),
              R"(Success 200 {"_h":{"x":3}}1, 2)");
    EXPECT_EQ(asked.body, "hello");
    EXPECT_EQ(asked.Header("user-agent"), "gs.net.DefaultNetwork/1.0");
    // The date was given in the older form with a two-digit year and is sent in the current one.
    EXPECT_EQ(asked.Header("if-modified-since"), "Sun, 06 Nov 1994 08:49:37 GMT");
    // Without a real header X, the one in _h takes its place, and the case of its name does not
    // matter.
    Answer({.body = R"({"_h":{"X":3}})"});
    EXPECT_EQ(Load(Url(), {{"user-agent", "owl"}}), R"(Success 200 {"_h":{"X":3}}3)");
    EXPECT_EQ(asked.Header("user-agent"), "owl");

    Answer({.status = 404, .body = "gone"});
    // An error status counts as a failure but keeps its status and body, unlike a connection that
    // never came about, which has status 0.
    EXPECT_EQ(Load(Url()), "ConnectFailure 404 gone");
    Answer({.body = "12345678", .manner = backend::HttpAnswer::Half});
    // The part of the body that did arrive is not handed on.
    EXPECT_EQ(Load(Url()), "Unknown 0 ");
    Answer({.manner = backend::HttpAnswer::Silent});
    EXPECT_EQ(Load(Url(), {}, 50), "Timeout 0 ");
    EXPECT_EQ(Load("http://127.0.0.1:1/"), "ConnectFailure 0 ");
    // A date that cannot be read ends the request through the callback, not with an exception. The
    // message follows the status, so just the beginning is compared.
    EXPECT_TRUE(Load(Url(), {{"If-Modified-Since", "soon"}}).starts_with("Unknown 0 "));
}

TEST_F(DefaultNetworkTest, GetAndPostAnswerOnTheMainThread) {
    std::string told;
    auto hear = [&](net::NetworkCallbackStatus status, const data::Dictionary& answer) {
        EXPECT_TRUE(sys->IsMainThread());
        told += std::string(engine::NameOf(status)) + data::JSON::Stringify(answer);
    };
    // Checks that nothing has come yet, then runs frames until something has. Taking the text out
    // leaves told empty for the next request.
    auto wait = [&] {
        EXPECT_EQ(told, "") << "never within the call";
        while (told.empty()) engine::RunFrame(0.001f);
        return std::exchange(told, {});
    };
    Answer({.body = "text"});
    network->Get("7", Url(), data::Data::Obj("b", 2), 3, engine::Nobody, hear, true);
    EXPECT_EQ(wait(), R"(Success{"id":"7","result":"text"})");
    // The parameters of a Get go into the query of the address, those of a Post into the body.
    EXPECT_EQ(asked.target, "/a?b=2");
    network->Post("7", Url(), nullptr, data::Data::Obj("c", nullptr, "d", "x y"), 3, engine::Nobody, hear);
    wait();
    // A null value is sent as an empty one, and the blank in "x y" is escaped as %20.
    EXPECT_EQ(asked.body, "c=&d=x%20y");
    network->Post("7", Url(), nullptr, std::string(), 3, engine::Nobody, hear, {{"X", "1"}});
    wait();
    // Even with an empty body the method stays POST.
    EXPECT_EQ(asked.method + asked.Header("x"), "POST1");
    Answer({.status = 403});
    network->Get("8", Url(), nullptr, 3, engine::Nobody, hear, true);
    EXPECT_EQ(wait(), R"(Error{"id":"8","error":"The server answers with status 403"})");
}

TEST_F(DefaultNetworkTest, TheOfflineNetworkFailsAtOnce) {
    network = std::make_unique<net::OfflineNetwork>();
    EXPECT_EQ(Load(Url()), "ConnectFailure 0 offline mode");
    std::string told;
    network->Get(
        "7", Url(), nullptr, 3, engine::Nobody,
        [&](net::NetworkCallbackStatus, const data::Dictionary& answer) { told = data::JSON::Stringify(answer); });
    // No frame is run here: the offline network calls back within Get, unlike the default one.
    EXPECT_EQ(told, R"({"id":"7","error":"Timeout error."})");
}

TEST(HttpDate, ReadsAllThreeForms) {
    // The same moment in three spellings, the last with blanks around it and a day padded by a
    // blank. The year 94 is read as 1994.
    for (auto text : {"Sun, 06 Nov 1994 08:49:37 GMT", "Sunday, 06-Nov-94 08:49:37 GMT", " Sun Nov  6 08:49:37 1994 "})
        EXPECT_EQ(util::DateTimeExtensions::EpochMilliseconds(net::HttpDate::Parse(text)), 784111777000) << text;
    // Nothing at all, a missing time, a zone other than GMT and text after GMT are all refused.
    for (auto text : {"", "06 Nov 1994", "Sun, 06 Nov 1994 08:49:37 CET", "Sun, 06 Nov 1994 08:49:37 GMT+1"})
        EXPECT_THROW(net::HttpDate::Parse(text), FormatError) << text;
}
}
