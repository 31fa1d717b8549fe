#pragma once
#include "backend/http_server.h"
#include "engine/base/clock.h"
#include "engine/net/http_request.h"
#include "tests/engine/platform/folders.h"
#include <memory>

// A test with a web server in its own process. Before each frame all that is on its way arrives, so every run goes the
// same way, and a test that waits for seconds takes none.
class WebTest : public FolderTest {
protected:
    WebTest() {
        engine::Time->SetStepped(true);
        _running = this;
    }
    ~WebTest() override { _running = nullptr; }

    // The port stays open until the test has ended. Closed earlier, it could go to a test that runs beside this one.
    void StartServer(backend::HttpServer::Handler handler) {
        auto now = [] { return std::int64_t(engine::Time->RealTime() * 1000); };
        server = std::make_unique<backend::HttpServer>(0, now, std::move(handler));
    }
    std::string Url() const { return "http://127.0.0.1:" + std::to_string(server->Port()); }

    void Settle() {
        for (int i = 0; i < 20000; i++) {
            int underWay = engine::SettleTransfers();
            if (!underWay) return;
            if (server) server->Step(0);
            // What the server holds back on purpose doesn't arrive before the clock moves on.
            bool isHeld = server && server->Withheld() == underWay;
            if (isHeld && engine::SettleTransfers() == underWay) return;
            if (i > 100) usleep(100);
        }
        FAIL() << "The network doesn't come to rest";
    }

    std::unique_ptr<backend::HttpServer> server;

private:
    inline static WebTest* _running = nullptr;
    static void SettleRunning() {
        if (_running) _running->Settle();
    }
    inline static const engine::FrameStep _settling{engine::Phase::Input, 0, &SettleRunning};
};
