/*
 * Tests the way of an operation from the client to the server and back: signing, sessions, time
 * limits, retries, stored answers, events, server time and player identity. Operations registered
 * here run in a test backend, and the fixture counts how often they ran, so a number in an answer
 * tells whether the server was really asked. Faults are made by commands to the backend or by the
 * Disturb hook, which changes an answer before it is sent. Some tests speak to the network layer
 * directly through OpenNetwork, and others end the whole SDK from its own callbacks.
 */
#include "engine/net/http_request.h"
#include "engine/platform/device.h"
#include "gs/core/async/async_op_helper.h"
#include "gs/core/events/server_events.h"
#include "gs/core/net/kivo_network.h"
#include "gs/core/security/authentication.h"
#include "gs/core/servertime/default_server_time.h"
#include "gs/core/system/system_services.h"
#include "gs/data/format.h"
#include "tests/engine/base/log_lines.h"
#include "tests/gs/connected_test.h"
#include "tests/gs/core/errors.h"
#include <fstream>
#include <sstream>

using namespace gs;

namespace {

// Operations of these tests.
int counted = 0;
// Each run gives a new number. An answer that repeats an old number came from the client's store,
// and a gap shows that the server ran an operation whose answer was lost.
const backend::Operation count("CountOp", [](backend::Player&, const data::Dictionary&) {
    return data::Value(data::Data::Obj("n", ++counted));
});
// Does the same as CountOp, but its own name lets a descriptor give it other rules for storing
// answers.
const backend::Operation later("LaterOp", [](backend::Player&, const data::Dictionary&) {
    return data::Value(data::Data::Obj("n", ++counted));
});
const backend::Operation refuse("RefuseOp", [](backend::Player&, const data::Dictionary&) -> data::Value {
    throw backend::Refusal{17, "Full", "The bag is full"};
});

// An operation on this device.
class LocalOp : public AsyncOp {
public:
    // Takes the place of a server operation when the descriptor names this class for it. The
    // failure has to reach the caller as an ordinary error answer.
    data::Dictionary execute(const data::Dictionary& parameters) override {
        if (parameters.Has("fail")) throw IOError("no luck");
        return data::Data::Obj("local", true);
    }
};
const engine::Register<LocalOp> local("test.LocalOp");

// The network, within reach.
class OpenNetwork : public net::KivoNetwork {
public:
    using KivoNetwork::KivoNetwork;
    // Remembers the network that the SDK has created for itself, so that a test can use it without
    // going through an operation.
    void Init() override {
        KivoNetwork::Init();
        last = this;
    }
    inline static OpenNetwork* last = nullptr;
};
// The types after the class are the services its constructor is given, in this order.
const di::Register<OpenNetwork, system::SystemServices, environment::Environment,
                   connection::checker::ConnectionChecker>
    openNetwork("test.OpenNetwork");

// To this one an answer with an error status is a failure, as it is to the default network.
class StrictNetwork : public net::KivoNetwork {
public:
    using KivoNetwork::KivoNetwork;
    // Wraps the callback of the request. The old one is moved into shared storage first, because
    // the new one takes its place in the request and has to call it. Only the result is changed,
    // and the status stays readable.
    void Load(std::shared_ptr<net::NetworkRequest> request) override {
        auto tell = std::make_shared<decltype(request->Callback)>(std::move(request->Callback));
        request->Callback = [tell](net::NetworkResponse response) {
            if (response.Status >= 400) response.Result = net::NetworkResult::ConnectFailure;
            (*tell)(response);
        };
        KivoNetwork::Load(request);
    }
};
const di::Register<StrictNetwork, system::SystemServices, environment::Environment,
                   connection::checker::ConnectionChecker>
    strictNetwork("test.StrictNetwork");

class TransportTest : public ConnectedTest {
protected:
    // The counter is global and would otherwise carry its number over from the test before.
    TransportTest() { counted = 0; }
    // Gives -1 when the answer has no number, so any failed operation is told apart from one that
    // ran.
    int Count(const data::Dictionary& answer) { return Data::Opt<int>(answer, "r.n", -1); }

    // Starts the SDK and answers its network, with a connection.
    net::Network& StartNetwork() {
        // The second after the start leaves time for the network to find its connection before the
        // test sends anything.
        auto descriptor = Descriptor();
        Data::Get<data::Dictionary>(descriptor, "di").Set("gs.net.Network", "test.OpenNetwork");
        Start(descriptor);
        engine::RunSeconds(1);
        return *OpenNetwork::last;
    }
};

TEST_F(TransportTest, ARequestThatWasChangedIsRefused) {
    Start();
    EXPECT_EQ(Count(Call("CountOp")), 1);
    EXPECT_EQ(Count(Call("CountOp")), 2);
    backend::HttpQuestion question = last;
    EXPECT_FALSE(question.Header("x-gs-clientid").empty());
    EXPECT_TRUE(question.Header("x-gs-deviceid").empty()) << "the session is enough";
    // Sends the recorded request again with its signature and cookie. The three headers left out
    // are set anew for each transfer. It reads question by reference, so the changes made to the
    // headers below take effect here.
    auto Repeat = [&](const std::string& body) {
        auto request = engine::HttpRequest::Post(Url() + question.target, body);
        for (auto& [name, value] : question.headers)
            if (name != "content-length" && name != "host" && name != "accept") request->SetHeader(name, value);
        request->Send();
        engine::RunFrames(2);
        return request->Status();
    };
    EXPECT_EQ(Repeat(question.body), 200);
    std::string changed = question.body;
    // Changing one letter leaves the length as it was, so only the signature can give the change
    // away.
    changed[changed.find("CountOp")] = 'D';
    EXPECT_EQ(Repeat(changed), 401);

    // Whoever knows the client id can sign, but doesn't know the secret of the session.
    auto& cookie = std::ranges::find(question.headers, "cookie", [](auto& header) { return header.first; })->second;
    // Takes the session's secret out and keeps it for later. The status is now 403 and not 401:
    // the request is still signed correctly, but it belongs to no session.
    std::string secret = std::exchange(cookie, "session=");
    EXPECT_EQ(Repeat(question.body), 403);
    cookie = secret;

    // Signed under the name of the device, which was right for the first request only.
    std::string& authorization =
        std::ranges::find(question.headers, "authorization", [](auto& header) { return header.first; })->second;
    EXPECT_NE(authorization.find("Credential=\"" + question.Header("x-gs-clientid")), authorization.npos);
    // The 12 is the length of the text up to and including the opening quote, so the name of the
    // signer is replaced in place.
    authorization.replace(authorization.find("Credential=\"") + 12, 17, device);
    EXPECT_EQ(Repeat(question.body), 401);
}

TEST_F(TransportTest, RequestsThatAreOutWhenTheSessionEndsSucceed) {
    // The two networks report an error status differently, one as a failed connection and one as
    // an answer. The renewal of the session must work with both.
    for (const char* network : {"test.StrictNetwork", "gs.net.KivoNetwork"}) {
        auto descriptor = Descriptor();
        Data::Get<data::Dictionary>(descriptor, "di").Set("gs.net.Network", network);
        Start(descriptor);
        Call("CountOp");
        // Either the session ends on the server or a single request is refused with 403. Two
        // operations are sent at once in both cases, and neither caller may notice.
        for (const char* fault : {"end", "status 403 x1"}) {
            world->Command(fault);
            int answers = 0;
            for (int i = 0; i < 2; i++)
                Api().AsyncOp("CountOp", nullptr, this,
                              [&](const data::Dictionary& answer) { answers += Count(answer) > 0; });
            engine::RunSeconds(1);
            EXPECT_EQ(answers, 2) << network << " " << fault;
        }
    }
    // Now every attempt is refused. Sending again without a limit would never come to an end, so
    // after the second try the error goes to the caller.
    world->Command("status 403 x*");
    EXPECT_EQ(ErrorIn(Call("CountOp")), "Server error: 403 - A fault") << "each is sent again once";
}

TEST_F(TransportTest, TellsFailuresOfAllKinds) {
    Start();
    // The first operation opens the session, so the faults below strike an ordinary request and
    // not the sign-in.
    Call("CountOp");
    struct Case {
        const char* fault;
        const char* error;
    } cases[] = {
        {"status 500", "Server error: 500 - A fault"},
        {"broken", "Bad response from server"},
        {"silent", "Connection error: Timeout - "},
    };
    for (auto& [fault, error] : cases) {
        world->Command(fault);
        EXPECT_EQ(ErrorIn(Call("CountOp")), error);
    }
    // The system words these failures in its own way, so only the beginning of the message is
    // compared.
    for (const char* fault : {"half", "lose"}) {
        world->Command(fault);
        EXPECT_TRUE(ErrorIn(Call("CountOp")).starts_with("Connection error: ConnectFailure - ")) << fault;
    }
    EXPECT_EQ(ErrorIn(Call("NoOp")), "Unknown operation NoOp");
}

TEST_F(TransportTest, WaitsAsLongAsSomethingArrives) {
    Start();
    std::size_t size = 0;
    Disturb = [&](const std::string& name, backend::HttpAnswer& answer) {
        if (name != "aOp") return;
        size = answer.body.size();
        answer.manner = backend::HttpAnswer::Slow;
        // Spreads the answer over about twelve seconds, for example 1,200 bytes at 100 a second.
        // That is longer than the five seconds after which a silent server is given up below, so
        // the limit must start again whenever data arrives.
        answer.bytesPerSecond = int(size / 12);
    };
    double start = engine::Time->GameTime();
    EXPECT_EQ(Count(Call("CountOp")), 1);
    EXPECT_NEAR(engine::Time->GameTime() - start, 12, 1);

    Disturb = [&](const std::string&, backend::HttpAnswer& answer) { answer.manner = backend::HttpAnswer::Silent; };
    start = engine::Time->GameTime();
    EXPECT_EQ(ErrorIn(Call("CountOp")), "Connection error: Timeout - ");
    // With nothing arriving at all, the limit of five seconds runs from the start.
    EXPECT_NEAR(engine::Time->GameTime() - start, 5, 0.2);
}

TEST_F(TransportTest, WithoutAConnectionEachRequestHearsOfIt) {
    // Set before the start, so even the first check of the connection gets no answer.
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.manner = backend::HttpAnswer::Lost; };
    Start();
    // Asks twice, because the second operation meets a connection that is already known to be
    // missing and must still get an answer of its own.
    for (int i = 0; i < 2; i++) {
        auto answer = Call("CountOp");
        EXPECT_EQ(ErrorIn(answer), "Connection error: ConnectFailure - No connectivity.");
        EXPECT_EQ(Data::Get<int>(answer, "statusCode"), 408);
    }
    // The next operation succeeds without a restart, so the missing connection isn't remembered
    // for good.
    Disturb = nullptr;
    EXPECT_EQ(Count(Call("CountOp")), 1);
    // Without an address there is no server at all, not even on this machine.
    auto descriptor = Descriptor();
    descriptor.Remove("http");
    // Called only to empty the record of requests, so that the check below sees just those of the
    // second instance.
    Asked();
    Start(descriptor);
    EXPECT_EQ(ErrorIn(Call("CountOp")), "Connection error: ConnectFailure - No connectivity.");
    // A changed state would normally be sent, which gives the SDK a reason to try the network
    // during the next minute.
    Set("coins", 1);
    engine::RunSeconds(60);
    EXPECT_EQ(Asked(), "");
    EXPECT_EQ(engine::SettleTransfers(), 0);
    EXPECT_TRUE(Api().ServerTime().Initialized() && Api().ServerTime().IsClockValid()) << "the device's clock counts";
    // Server time is in seconds while the wall clock is in milliseconds, hence the division.
    EXPECT_EQ(servertime::DefaultServerTime::Instance()->GetServerTime(), engine::Time->WallTime() / 1000);
}

TEST_F(TransportTest, TooManyOperationsAreRefusedForAWhile) {
    Start();
    std::string answers;
    auto Ask = [&] {
        Api().AsyncOp("CountOp", nullptr, this,
                      [&](const data::Dictionary& answer) { answers += Count(answer) > 0 ? "." : ErrorIn(answer); });
    };
    auto Answers = [&] {
        engine::RunSeconds(1);
        return std::exchange(answers, {});
    };
    engine::RunSeconds(2);
    // Ten operations at once are allowed, and the eleventh is refused. Its refusal needs no
    // server, so it comes before the ten dots, but still only after the call has returned.
    for (int i = 0; i < 11; i++) Ask();
    EXPECT_EQ(answers, "") << "never within the call";
    EXPECT_EQ(Answers(), "DDoS Filtered..........");
    engine::RunSeconds(20);
    // Sets the device's date back by a day. The waiting time must go by another clock, or it would
    // now last a day longer.
    engine::Time->SetWallTime(engine::Time->WallTime() - 86'400'000);
    engine::RunSeconds(18);
    // This comes 1 + 20 + 18 = 39 seconds after the burst and is still refused. The next one comes
    // two seconds later, at 41, and passes.
    Ask();
    EXPECT_EQ(Answers(), "DDoS Filtered");
    engine::RunSeconds(1);
    LogLines log;
    Ask();
    EXPECT_EQ(Answers(), ".");
    std::string report = log.Take().at(0);
    // The two are the eleventh of the burst and the one at 39 seconds. They are reported in one
    // message when an operation is let through again.
    EXPECT_NE(report.find("2 AsyncOps filtered"), report.npos) << report;
    EXPECT_NE(report.find("Trigger: CountOp.\nName: CountOp. Times: 1."), report.npos) << report;
}

TEST_F(TransportTest, AnAnswerServesAgainForItsTime) {
    auto descriptor = Descriptor();
    descriptor.Set("asyncOps",
                   Data::Obj("CountOp", Data::Obj("maxAge", 60), "LaterOp", Data::Obj("maxStale", 60, "timeout", 3000),
                             "LocalOp", Data::Obj("class", "test.LocalOp")));
    Start(descriptor);
    auto first = Call("CountOp");
    EXPECT_EQ(Count(first), 1);
    // Empties the caller's dictionary. If the store shared it, the next answer would have no
    // number and Count would give -1.
    first.Clear();
    double stored = answeredAt;
    // Sets the clock to a given age of the stored answer. The ages count from the first answer,
    // not from the last call.
    auto CountAt = [&](double seconds) {
        engine::Time->SetRealTime(stored + seconds);
        return Count(Call("CountOp"));
    };
    EXPECT_EQ(CountAt(1), 1) << "what a caller does with its answer stays its own affair";
    EXPECT_EQ(CountAt(59.999), 1);
    // Other parameters make another question, so the answer stored for none of them doesn't serve
    // here.
    EXPECT_EQ(Count(Call("CountOp", Data::Obj("other", 1))), 2);
    // The age is just over the 60 seconds, so the server is asked again and counts on from 2.
    EXPECT_EQ(CountAt(60.0005), 3);
    // The server still runs the operation and counts to 4, but its answer is replaced by a
    // refusal. The same question then yields 5, so the refusal wasn't stored.
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.body = R"({"s":false,"m":"busy"})"; };
    EXPECT_EQ(ErrorIn(Call("CountOp", Data::Obj("other", 2))), "busy");
    Disturb = nullptr;
    EXPECT_EQ(Count(Call("CountOp", Data::Obj("other", 2))), 5) << "a refusal doesn't";

    // This one serves only while the server is silent.
    EXPECT_EQ(Count(Call("LaterOp")), 6);
    EXPECT_EQ(Count(Call("LaterOp")), 7);
    // With the server silent, the last answer is given after the operation's own limit of 3,000
    // ms.
    world->Command("silent x*");
    EXPECT_EQ(Count(Call("LaterOp")), 7);
    // A minute later the stored answer is older than its 60 seconds, so the caller learns of the
    // timeout instead.
    engine::RunSeconds(60);
    EXPECT_EQ(JSON::Stringify(Call("LaterOp")), R"({"timeout":true,"_error":{"message":"Timeout"}})");
}

TEST_F(TransportTest, EachOperationIsAnsweredOnce) {
    auto descriptor = Descriptor();
    descriptor.Set("asyncOps", Data::Obj("LocalOp", Data::Obj("class", "test.LocalOp")));
    Start(descriptor);
    std::function<void()> callback = [] {};
    // A function inside a value can't be written as JSON, so this operation fails on the device.
    // The next one gets 1, which shows that the server never ran it.
    auto unfit = Data::Obj("callback", data::Value::Hold(callback));
    std::string error = ErrorIn(Call("CountOp", unfit));
    EXPECT_NE(error.find("no JSON form"), error.npos) << error;
    EXPECT_EQ(Count(Call("CountOp")), 1) << "the next one isn't held up";

    // Turns on the operations that are run on the device, so LocalOp needs no counterpart on the
    // server.
    Api().Debug("gsLocalAsyncOps", true);
    EXPECT_TRUE(Call("LocalOp").Has("local"));
    EXPECT_EQ(ErrorIn(Call("LocalOp", Data::Obj("fail", 1))), "no luck");
    // The server claims success but gives no result, which must count as an error and not as an
    // empty answer.
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.body = R"({"s":true})"; };
    EXPECT_EQ(ErrorIn(Call("CountOp")), "Unspecified error message");
    Disturb = nullptr;

    int answers = 0;
    auto handler = Api().AsyncOp("CountOp", nullptr, this, [&](const data::Dictionary&) { answers++; });
    // The request is cancelled before any frame has run. The callback must stay silent, and a
    // second Cancel throws because the request is no longer known.
    handler->Cancel();
    engine::RunSeconds(2);
    EXPECT_EQ(answers, 0);
    EXPECT_EQ(ErrorOf([&] { handler->Cancel(); }), "Request " + handler->ToString().substr(32, 1) + " not found");
}

TEST_F(TransportTest, AnIdThatCantBeSentIsNotTakenOver) {
    Start();
    int count = Count(Call("CountOp"));
    // The three ids would break the header in which an id is sent: one has a line break, one is
    // empty and one is far too long.
    for (std::string id : {std::string("a\r\nb"), std::string(), std::string(60'000, 'c')}) {
        Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
            answer.body = JSON::Stringify(Data::Obj("s", true, "r", Data::Obj(), "_h", Data::Obj("X-GS-ClientId", id)));
        };
        Call("CountOp");
        Disturb = nullptr;
        // The server ran the operation whose answer was disturbed, and then the one after it. If
        // the unfit id had been taken over, that second request would fail.
        count += 2;
        EXPECT_EQ(Count(Call("CountOp")), count);
        // Starting again shows that the id wasn't written to the device's files either.
        GS::Reset();
        Start();
        EXPECT_EQ(Count(Call("CountOp")), ++count);
    }
}

TEST_F(TransportTest, AnInstallationThatHasLostItsDeviceIsANewPlayer) {
    Start();
    Set("coins", 5);
    engine::RunSeconds(3);
    std::string before = *Api().ClientId();
    // The device's files stay, but the id it signs in with is new, so the client id it has kept no
    // longer fits.
    device = "the same device under another id";
    Start();
    EXPECT_GT(Count(Call("CountOp")), 0);
    Set("coins", 6);
    engine::RunSeconds(5);
    EXPECT_NE(*Api().ClientId(), before);
    EXPECT_EQ(JSON::Stringify(Stored()), R"({"coins":6})");
    // Looks up the first player again. The 5 is still there, so the new player has not written
    // into the old account.
    device = "a device";
    EXPECT_EQ(JSON::Stringify(Stored()), R"({"coins":5})") << "a client id alone opens no account";
}

TEST_F(TransportTest, OtherServersAnswerByTheirStatus) {
    net::Network& network = StartNetwork();
    std::string told;
    auto hear = [&](net::NetworkCallbackStatus status, const data::Dictionary& answer) {
        told += std::string(engine::NameOf(status)) + JSON::Stringify(answer);
    };
    auto Told = [&] {
        engine::RunSeconds(4);
        return std::exchange(told, {});
    };
    // A status of 204 is a success even with an empty body, the 4xx ones count as a bad request,
    // and 500 is an error. The body and the server's header are passed on in each case.
    for (auto [status, name] : {std::pair(204, "Success"), {400, "BadRequest"}, {403, "BadRequest"}, {500, "Error"}}) {
        Disturb = [status](const std::string&, backend::HttpAnswer& answer) {
            answer = {.status = status, .headers = {{"Server", "owl"}}, .body = status == 204 ? "" : "text"};
        };
        network.Get("7", Url() + "/news", Data::Obj("page", 2), 3, this, hear);
        EXPECT_EQ(Told(), data::Format("{0}{{\"id\":\"7\",\"result\":\"{1}\",\"responseCode\":{2},\"server\":\"owl\"}}",
                                       name, status == 204 ? "" : "text", status));
    }
    // The limit is 3 seconds and Told runs for 4, so the timeout falls within the check.
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.manner = backend::HttpAnswer::Silent; };
    network.Post("8", Url() + "/vote", nullptr, Data::Obj("a", 1), 3, this, hear);
    EXPECT_EQ(Told(), R"(Error{"id":"8","error":"Timeout error."})");

    // Only a request with a number can be cancelled.
    auto request = std::make_shared<net::NetworkRequest>(Url() + "/slow");
    request->RequestId = 5;
    request->Callback = [&](const net::NetworkResponse&) { told += "answer"; };
    network.Load(request);
    network.Cancel(5);
    // No request has this number. Cancelling it must do nothing.
    network.Cancel(6);
    EXPECT_EQ(Told(), "");
    // Nothing is expected to listen on this port, so the connection is refused. The wording
    // differs between systems, and only the beginning is compared.
    network.Get("9", "http://127.0.0.1:1/", nullptr, 3, this, hear);
    EXPECT_TRUE(Told().starts_with(R"(Error{"id":"9","error":")"));
}

TEST_F(TransportTest, ARequestThatWaitsForAConnectionCanBeCancelled) {
    // The network starts without a connection, so the requests below have to wait for one.
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.manner = backend::HttpAnswer::Lost; };
    net::Network& network = StartNetwork();
    std::string seen;
    // From here on the answers get through again, and the names of the requests are noted.
    Disturb = [&](const std::string& name, backend::HttpAnswer&) { seen += name + " "; };
    for (std::uint32_t id : {5, 6}) {
        auto request = std::make_shared<net::NetworkRequest>(Url() + "/file" + std::to_string(id));
        request->RequestId = id;
        request->Callback = [&](const net::NetworkResponse& response) { seen += std::to_string(response.RequestId); };
        network.Load(request);
    }
    // Cancelled while it waits, before a frame has run. Both requests ask for a check of the
    // connection, but only "file6" is sent and answered.
    network.Cancel(5);
    engine::RunSeconds(1);
    EXPECT_EQ(seen, "crossdomain.xml crossdomain.xml file6 6");
}

TEST_F(TransportTest, AnAnswerCanGoIntoAStream) {
    net::Network& network = StartNetwork();
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer = {.body = std::string(50'000, 'x')}; };
    auto Download = [&](std::shared_ptr<std::ostream> stream) {
        auto request = std::make_shared<net::NetworkRequest>(Url() + "/file");
        request->DownloadStream = std::move(stream);
        std::string told;
        request->Callback = [&](const net::NetworkResponse& response) {
            told += data::Format("{0} {1}", engine::NameOf(response.Result), response.Body.size());
        };
        network.Load(request);
        engine::RunSeconds(1);
        return told;
    };
    auto text = std::make_shared<std::ostringstream>();
    // The body stays empty because all 50,000 bytes went into the stream.
    EXPECT_EQ(Download(text), "Success 0");
    EXPECT_EQ(text->str().size(), 50'000u);
    // On Linux every write to this device fails for lack of space. The failure has to show in the
    // result, or a cut-off file would pass as complete.
    EXPECT_EQ(Download(std::make_shared<std::ofstream>("/dev/full")), "Unknown 0") << "the disk is full";
}

TEST_F(TransportTest, EachKindOfAnswerHasItsLimit) {
    constexpr std::size_t small = net::NetworkRequest::SmallAnswer;
    std::size_t size = 0;
    net::Network& network = StartNetwork();
    Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
        answer.status = 200;
        // Pads the body with blanks and never shortens it. Blanks after a JSON text are allowed,
        // so an operation's answer can still be read at any size.
        answer.body.resize(std::max(size, answer.body.size()), ' ');
    };
    std::string told;
    // Sends the same question in two ways, as a bare request and through Get, and returns the name
    // of the result. The two ways name their failures differently.
    auto ask = [&](bool isPlain) {
        if (isPlain) {
            auto request = std::make_shared<net::NetworkRequest>(Url() + "/file");
            request->Callback = [&](const net::NetworkResponse& response) { told = engine::NameOf(response.Result); };
            network.Load(request);
        } else {
            network.Get(
                "id", Url() + "/file", {}, 3, engine::Nobody,
                [&](net::NetworkCallbackStatus status, auto&) { told = engine::NameOf(status); }, true);
        }
        EXPECT_TRUE(engine::RunUntil([&] { return !told.empty(); }, 5));
        return std::exchange(told, "");
    };
    // An answer of exactly the limit still passes, and one more byte is refused.
    size = small;
    EXPECT_EQ(ask(true) + " " + ask(false), "Success Success");
    size = small + 1;
    EXPECT_EQ(ask(true) + " " + ask(false), "ConnectFailure Error");
    // The player's state may come along with an operation.
    EXPECT_GT(Count(Call("CountOp")), 0);
    // That is 9,437,184 bytes, too much even for an operation, whose limit is larger than that of
    // other requests.
    size = 9 << 20;
    EXPECT_EQ(Count(Call("CountOp")), -1);
}

// A state manager that knows operations.
class SocialState : public state::NullStateManager {
public:
    // Notes the call and answers at once, so the test needs neither a server nor any frames.
    void AsyncOp(const std::string& name, const data::Dictionary& data, engine::OwnerRef,
                 engine::Callback<void(bool)> callback) override {
        told += name + data::JSON::Stringify(data) + " ";
        callback(true);
    }
    // Static, because the SDK creates the object itself. It outlives each instance and has to be
    // cleared by the test.
    inline static std::string told;
};
const di::Register<SocialState> socialState("test.SocialState");

TEST_F(TransportTest, AResetOfTheSocialStateIsAskedForOnce) {
    auto descriptor = Descriptor();
    // The backslashes keep the dots inside the key from being read as steps of a path.
    Data::Set(descriptor, {"di", "gs\\.state\\.StateManager"}, "test.SocialState");
    Start(descriptor);
    SocialState::told.clear();
    Api().Debug("gsSSReset", true);
    int answers = 0;
    for (int i = 0; i < 2; i++) Api().SocialConnect("fb", "1", this, [&](bool) { answers++; });
    Api().SocialSync(this, [&](bool) { answers++; });
    // Only the first connection carries "r", so the reset is used up by it. The second one and the
    // sync go out as usual, the sync with null as its data.
    EXPECT_EQ(SocialState::told, R"(_sc{"n":"fb","i":"1","r":true} _sc{"n":"fb","i":"1"} _ssnull )");
    EXPECT_EQ(answers, 3);
}

// Answers what it is told to.
struct Answering : async::AsyncOpManager {
    // Calls back within the call, before the helper has received any handler, and returns none.
    // The helper must cope with both.
    std::unique_ptr<async::AsyncOpHandler> AsyncOp(const std::string&, const data::Dictionary&, engine::OwnerRef,
                                                   AsyncOpCallback callback) override {
        asked++;
        // Only the first one counts.
        for (int i = 0; i < 2; i++) callback(data::JSON::Parse<data::Dictionary>(answer));
        return nullptr;
    }
    std::string answer;
    int asked = 0;
};

TEST(AsyncOpHelper, CallsBackOnceWithSuccessOrFailure) {
    struct Case {
        const char* answer;
        const char* told;
    } cases[] = {
        {R"({"r":{"gold":5}})", R"({"gold":5})"},
        {R"({})", "{}"},
        {R"({"status":true})", "{}"},
        {R"({"status":false,"m":"The shop is closed"})", "The shop is closed"},
        {R"({"_error":{"message":"Timeout"}})", "Timeout"},
        {R"({"r":{"_error":{"message":"lost"},"error":17}})", "lost"},
        {R"({"r":{"error":17,"message":"M","cls":"C"}})", "Unexpected error: 17 C M"},
        {R"({"r":{"error":"FULL","message":"M"}})", "Unexpected error: -1  M"},
        {R"({"r":{"error":true}})", "Unexpected error: -1  "},
        {R"({"r":{"fail":1}})", "Error during response parsing on GiveOp"},
    };
    LogLines log;
    Answering client;
    // The payload is what stands under "r", and a missing one counts as empty. An error that is a
    // number is shown as such, one that is a text or true as -1. A missing "cls" or "message"
    // stays blank, which explains the two spaces in a row.
    for (auto& [answer, expected] : cases) {
        std::string told;
        client.answer = answer;
        auto helper = std::make_shared<async::AsyncOpHelper>(
            client, engine::Nobody, [&](const data::Dictionary& payload) { told += data::JSON::Stringify(payload); },
            [&](const APIError& error) { told += error.Message(); });
        auto handler = [](const data::Dictionary& payload) {
            // An exception from the handler is reported as a failure with a fixed text that names
            // the operation. The text of the exception itself isn't passed on.
            if (payload.Has("fail")) throw IOError("unreadable");
            return payload;
        };
        client.asked = 0;
        helper->CallAsyncOp("GiveOp", nullptr, handler);
        // A helper serves for one operation only. The second call must neither ask the client
        // again nor call back.
        helper->CallAsyncOp("GiveOp", nullptr, handler);
        EXPECT_EQ(told, expected);
        EXPECT_EQ(client.asked, 1);
    }
    // The missing callback is noticed when the helper is made, not when an answer comes.
    EXPECT_EQ(ErrorOf([&] { async::AsyncOpHelper(client, engine::Nobody, {}, {}); }), "Missing success callback");
}

TEST_F(TransportTest, EventsArriveOnce) {
    Start();
    std::string heard;
    auto Listen = [&] {
        Api().ServerEvents().OnEvent.Register(this, [&](const GSServerEvent& event) {
            heard += event.Type + Data::Opt<std::string>(event.Data, "n") + " ";
        });
    };
    Listen();
    Call("CountOp");
    // These only use up event numbers, and what is heard of them is cleared before the check.
    for (int i = 1; i < 6; i++) world->Command("event OZM_CLAN_CHANGE");
    Call("CountOp");
    engine::RunSeconds(1);
    heard.clear();
    world->Command("event A {\"n\":6}");
    world->Command("event B {\"n\":7}");
    Call("CountOp");
    engine::RunSeconds(1);
    EXPECT_EQ(std::exchange(heard, {}), "A6 B7 ");
    // The device confirms the last event it has heard with its next request. Once that is done,
    // later requests have nothing to confirm and leave the field out.
    Call("CountOp");
    EXPECT_EQ(Data::Get<int>(lastBody, "_.e.a"), world->Players().SignIn(device).lastEvent);
    Call("CountOp");
    EXPECT_FALSE(Data::Has(lastBody, "_.e"));
    // The server hasn't heard of the last one when the app ends, and tells it again. One without a number holds up nobody,
    // and one whose data can't be read is still heard.
    world->Command("event C");
    // Puts an event without a number at the head of the list, where 5 is the length of the opening
    // text, and replaces the empty data of the next event by a plain 5. Only "C" is then expected
    // to be heard.
    Disturb = [](const std::string&, backend::HttpAnswer& answer) {
        if (auto at = answer.body.find(R"("q":[)"); at != std::string::npos) {
            answer.body.insert(at + 5, R"({"t":"B"},)");
            answer.body.replace(answer.body.find(R"("d":{})", at), 6, R"("d":5)");
        }
    };
    Call("CountOp");
    Disturb = nullptr;
    engine::RunSeconds(2);
    EXPECT_EQ(std::exchange(heard, {}), "C ");
    // The app ends before "C" is confirmed. The device must have noted it on disk, or the server's
    // second telling would be heard as new.
    Kill();
    Start();
    Listen();
    Call("CountOp");
    engine::RunSeconds(1);
    EXPECT_EQ(heard, "");
}

// Developers give the server another folder, or its old one back, while the device keeps what it has.
TEST_F(TransportTest, AServerWithANewFolderIsHeardAsBefore) {
    auto descriptor = Descriptor();
    std::string heard, used = folder + "/backend", other = folder + "/other";
    std::filesystem::create_directory(other);
    for (const char* tree : {R"({"a":1})", R"({"b":2})", R"({"a":1})"}) {
        // The backend has to stop before its folder is moved away.
        world = nullptr;
        // Swaps the two folders by way of a third name. The rounds thus use the empty folder, then
        // the first one, then again the one from the first round.
        std::filesystem::rename(used, folder + "/before");
        std::filesystem::rename(other, used);
        std::filesystem::rename(folder + "/before", other);
        StartBackend();
        std::ofstream(folder + "/backend/configuration.json") << R"({"tree":)" << tree << "}";
        Start(descriptor);
        Api().ServerEvents().OnEvent.Register(this, [&](const GSServerEvent& event) { heard += event.Type; });
        Call("CountOp");
        // The configuration must be that of the present server, even though the device has kept
        // the one before.
        EXPECT_EQ(JSON::Stringify(Api().Config()), tree);
        world->Command("event A");
        Call("CountOp");
        engine::RunSeconds(2);
        // The event must be heard once, although the device remembers events that another folder's
        // server has told it.
        EXPECT_EQ(std::exchange(heard, {}), "A");
        gs::GS::Reset();
    }
}

TEST_F(TransportTest, KnowsTheServersTimeAndWhetherTheDevicesIsRight) {
    auto descriptor = Descriptor();
    // The tolerance is in milliseconds, so the device's clock may be five minutes off.
    descriptor.Set("serverTime", Data::Obj("tolerance", 300'000));
    Disturb = [](const std::string&, backend::HttpAnswer& answer) { answer.manner = backend::HttpAnswer::Lost; };
    Start(descriptor);
    auto& time = Api().ServerTime();
    int changes = 0;
    time.OnServerTimeSecurityChange.Register(this, [&] { changes++; });
    engine::Time->SetWallTime(0);
    engine::RunSeconds(2);
    EXPECT_FALSE(time.Initialized() || time.IsClockValid()) << "without the server's time nobody knows";
    // Sets the device's clock to the right time before the server can answer, so that it is found
    // valid.
    engine::Time->SetWallTime(Noon + std::int64_t(engine::Time->RealTime() * 1000));
    Disturb = nullptr;
    Call("CountOp");
    EXPECT_TRUE(time.Initialized() && time.IsClockValid());
    changes = 0;
    auto* serverTime = servertime::DefaultServerTime::Instance();
    std::int64_t before = serverTime->GetServerTime();
    // It is ahead, and then behind.
    for (int seconds : {301, -602}) {
        engine::Time->SetWallTime(engine::Time->WallTime() + seconds * 1000);
        engine::RunSeconds(5);
        EXPECT_FALSE(time.IsClockValid());
    }
    // The event is for a change of the verdict. Going from too early to too late leaves the clock
    // invalid, so nothing is told.
    EXPECT_EQ(changes, 1);
    // The largest 64-bit number, the last millisecond before the year 1 and the first one of the
    // year 10000. A date made from any of them would be out of range.
    for (const char* never : {"9223372036854775807", "-62135596800001", "253402300800000"}) {
        Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
            answer.body = R"({"s":true,"_":{"ts":{"ts":)" + std::string(never) + "}}}";
        };
        Call("CountOp");
    }
    // Only the two runs of five seconds have passed for the server's time. Neither the jumps of
    // the device's clock nor the impossible answers may move it.
    EXPECT_NEAR(double(serverTime->GetServerTime() - before), 10, 1) << "no date is outside the years 1 to 9999";
    // Dates count ticks from the year 1, which is 62,135,596,800 seconds before the epoch.
    EXPECT_EQ(serverTime->GetServerDate().Ticks, (62135596800 + serverTime->GetServerTime()) * 10'000'000);
}

TEST_F(TransportTest, ClientAndServerTellEachOtherWhoTheyAre) {
    Start();
    Api().SetIdentifier("guild", "owls");
    Call("CountOp");
    EXPECT_EQ(Data::Get<std::string>(lastBody, "_.h.arbitrary.guild"), "owls");
    EXPECT_EQ(Data::Get<std::string>(lastBody, "_.h.device.id"), device);
    EXPECT_TRUE(Data::Get<bool>(lastBody, "_.i.force"));
    Call("CountOp");
    // After the first answer the client id goes along as a header, and the description of the
    // client is left out until something in it changes.
    EXPECT_EQ(Api().ClientId(), last.Header("x-gs-clientid"));
    EXPECT_FALSE(Data::Has(lastBody, "_.h"));
    // Neither a new identifier that is false nor one set to the value it has counts as a change,
    // so nothing is sent again.
    Api().SetIdentifier("flag", false);
    Api().SetIdentifier("guild", "owls");
    Call("CountOp");
    EXPECT_FALSE(Data::Has(lastBody, "_.h")) << "nothing has changed";
    // An empty value takes the identifier away. That is a change the first time and none the
    // second time, when there is nothing left to remove.
    for (auto& [guild, isNew] : {std::pair(data::Value("bats"), true), {{}, true}, {{}, false}}) {
        Api().SetIdentifier("guild", guild);
        Call("CountOp");
        EXPECT_EQ(Data::Has(lastBody, "_.h"), isNew);
    }
    // A value that can't be written as JSON has to be refused here already, because identifiers
    // are kept for later requests.
    EXPECT_THROW(Api().SetIdentifier("guild", data::Value::Hold<std::function<void()>>([] {})), Error);
    EXPECT_FALSE(Call("CountOp").Has("_error")) << "each later request would fail, too";

    const char* told = R"({"clientId":["c1"],"cohort":{"offer":"a"},"installTs":"today"})";
    // The first answer has a usable cohort beside a client id that is a list, and only the id is
    // dropped. In the second the cohort is a number, so it is dropped too and the former one
    // doesn't stay.
    for (const char* cohort : {R"({"offer":"a"})", "null"}) {
        Disturb = [&](const std::string&, backend::HttpAnswer& answer) {
            answer.body = R"({"s":true,"_":{"i":{"v":2,"d":)" + std::string(told) + "}}}";
        };
        Call("CountOp");
        EXPECT_FALSE(Api().ClientId()) << "it is no text";
        EXPECT_EQ(JSON::Stringify(Api().Cohort()), cohort);
        told = R"({"cohort":7})";
    }
    // Earlier versions have kept it.
    DeleteFiles();
    // Writes the store by hand with the same wrong types, because what is read from the disk must
    // be checked just like an answer.
    engine::Files->Write(engine::Files->Persistent() + "/gsFileStore.json",
                         R"({"gs.services.ServerInformationService":{"v":0,"d":{"a":1,"v":1,"d":{)"
                         R"("clientId":["c1"],"cohort":7,"guild":"owls"}}}})");
    Start();
    EXPECT_FALSE(Api().ClientId() || Api().Cohort());
}

// Whatever the SDK tells the game, the answer may be its end.
TEST_F(TransportTest, CanEndInEveryCallback) {
    // Both are static so that the lambdas below can use them without a capture. Only such lambdas
    // can become the plain function pointers of the table.
    static int ended = 0;
    static void (*const end)() = [] {
        ended++;
        GS::Reset();
    };
    struct Case {
        const char* where;
        void (*listen)(Client& api);
    } cases[] = {
        {"operation", [](Client& api) { api.AsyncOp("CountOp", nullptr, engine::Nobody, [](auto&) { end(); }); }},
        {"refused operation",
         [](Client& api) {
             auto unfit = data::Data::Obj("callback", data::Value::Hold(std::function<void()>([] {})));
             api.AsyncOp("CountOp", unfit, engine::Nobody, [](auto&) { end(); });
         }},
        {"state", [](Client& api) { api.OnStateChange.Register(engine::Nobody, [](auto&) { end(); }); }},
        {"recovered", [](Client& api) { api.OnStateRecovered.Register(engine::Nobody, [](auto&) { end(); }); }},
        {"social",
         [](Client& api) {
             // The id has to be set for a connection to be made at all, otherwise the event would
             // not come.
             api.SetSocialId("fb1");
             api.OnSocialConnect.Register(end);
         }},
        {"client id", [](Client& api) { api.OnClientIdChange.Register(end); }},
        {"time",
         [](Client& api) { api.ServerTime().OnServerTimeUpdate.Register(engine::Nobody, [](auto&) { end(); }); }},
        {"clock", [](Client& api) { api.ServerTime().OnServerTimeSecurityChange.Register(end); }},
        {"event", [](Client& api) { api.ServerEvents().OnEvent.Register(engine::Nobody, [](auto&) { end(); }); }},
        {"full disk",
         [](Client& api) {
             // With no space left, the next attempt to save is what raises the event.
             engine::Device->SetStorageLeft(0);
             api.OnStorageLow.Register(end);
         }},
    };
    for (auto& [where, listen] : cases) {
        SCOPED_TRACE(where);
        ended = 0;
        // A player whom the server knows, on a new device.
        DeleteFiles();
        Start();
        Set("coins", 1);
        engine::RunSeconds(3);
        // The server still knows the player with his coins, but the device has no files. The start
        // below therefore has a state to recover, a client id to receive and an event to hear.
        DeleteFiles();
        world->Command("event A");
        GS::Init(Descriptor(), this, [listen] { listen(GS::Api()); });
        engine::RunFrames(8);
        // Without a running instance GetAPI gives nothing, so the state is changed only if the
        // callback hasn't ended the SDK yet. The second change gives events that need longer
        // another chance.
        if (GS::GetAPI({})) Set("coins", 2);
        engine::RunSeconds(5);
        if (GS::GetAPI({})) Set("coins", 3);
        engine::RunSeconds(5);
        // Exactly one: the callback was reached, and nothing was called after the instance had
        // ended.
        EXPECT_EQ(ended, 1);
        // The limit belongs to the engine's device and would also hold for the cases that follow.
        engine::Device->SetStorageLeft({});
    }
}

TEST_F(TransportTest, TheLogShowsNoSecrets) {
    GS::Debug("gsLogging", true);
    LogLines log;
    Start();
    Call("CountOp", Data::Obj("token", "abcdefghijkl"));
    Call("CountOp");
    // The client id is known only after an operation, while the lines taken below go back to the
    // start, so the moment it was received is checked as well.
    std::string id = *Api().ClientId();
    int lines = 0;
    for (auto& line : log.Take()) {
        lines++;
        for (const std::string& secret : {id, device, std::string("abcdefghijkl")})
            EXPECT_EQ(line.find(secret), line.npos) << line;
    }
    // An empty log would hold no secrets either, so this makes sure that logging was really on.
    EXPECT_GT(lines, 50);
    // The flag was given to GS and not to an instance, so it is taken back for the tests that
    // follow.
    GS::Debug("gsLogging", nullptr);
}
}
