/*
 * Follows one request through a connection that is missing, comes up, breaks and comes up again.
 * BackendConnection asks the backend to connect, sends what is waiting once that succeeds, and
 * ends a request whose time has run out. ShakyBackend notes attempts and requests, and the test
 * moves the clock with RunSeconds.
 */
#include "gs/core/connection/backend_connection.h"
#include "gs/core/oob/simple_oob_manager.h"
#include "gs/core/worker/timer_worker.h"
#include "gs/data/json.h"
#include "tests/gs/core/system/system_test.h"

using namespace gs;
using data::Data;

namespace {

// A backend whose connection comes and goes.
class ShakyBackend : public backend::NullBackend {
public:
    bool isConnected() const override { return isUp; }
    void connect(engine::Callback<void()> success, engine::Callback<void(const std::string&)> error) override {
        attempts++;
        // The state changes before the callback runs, so whoever is called already sees the right
        // isConnected.
        isUp = isWithinReach;
        if (isUp)
            success();
        else
            error("no way");
    }
    void sendRequest(std::shared_ptr<connection::Request> request) override { sent += request->Name + " "; }

    bool isWithinReach = false, isUp = false;
    int attempts = 0;
    std::string sent;
};

class ConnectionTest : public SystemTest {};

TEST_F(ConnectionTest, RequestsOutliveALostConnection) {
    StartSystem();
    ShakyBackend backend;
    oob::NullOOBManager oob;
    worker::TimerWorker worker(*sys);
    connection::BackendConnection connection(*sys, backend, oob, worker);
    std::string told;
    auto hear = [&](const data::Dictionary& answer) { told += data::JSON::Stringify(answer); };
    // The limit is 3000 milliseconds. The six seconds without a connection do not use it up, for
    // the request is still sent afterwards.
    std::uint32_t id = connection.post("ask", data::Dictionary::New(), engine::Nobody, hear, 3000, false, false);
    engine::RunSeconds(6);
    EXPECT_EQ(backend.attempts, 2) << "one every five seconds";
    backend.isWithinReach = true;
    engine::RunSeconds(6);
    EXPECT_EQ(std::exchange(backend.sent, {}), "ask ");

    // It is sent again after two of its three seconds, which begin anew.
    backend.isUp = false;
    connection.onDisconnect();
    engine::RunSeconds(2);
    EXPECT_EQ(backend.sent, "ask ");
    // About four seconds have passed since the first sending, more than the limit, so the second
    // sending must have started the time anew.
    EXPECT_EQ(told, "");
    engine::RunSeconds(2);
    EXPECT_EQ(told, R"({"timeout":true})");
    // The timeout has ended the request, so an answer under its id no longer reaches the callback.
    connection.onResponse(id, Data::Obj("late", true));
    EXPECT_EQ(told, R"({"timeout":true})");
}
}
