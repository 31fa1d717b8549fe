/*
 * Runs the real game client against a backend in the test process and records what the client
 * sends. The constructor starts the server, whose handler notes the request, lets the backend
 * answer and then lets a test change that answer. Begin has to be called by the test itself, and
 * can be called again to play a later start on the same folder.
 */
#pragma once
#include "app/player/player_state.h"
#include "backend/backend.h"
#include "engine/base/clock.h"
#include "engine/platform/app.h"
#include "services/client/qubo_client.h"
#include "services/environment.h"
#include "services/service_factory.h"
#include "tests/engine/net/web_test.h"

// The game's client with a backend in the same process.
class QuboClientTest : public WebTest {
protected:
    QuboClientTest() {
        world = std::make_unique<backend::Backend>(
            backend::Backend::Options{folder + "/backend", [] { return engine::Time->WallTime(); }});
        StartServer([this](const backend::HttpQuestion& question) {
            // The part after the last slash, so "/gs/critterra2/aOp" is noted as "aOp".
            std::string name = question.target.substr(question.target.rfind('/') + 1);
            asked += name + " ";
            bodies += question.body + "\n";
            targets += question.target + " ";
            auto answer = world->Answer(question);
            // The backend has already dealt with the request here, so a changed answer doesn't
            // undo what it stored.
            if (Disturb) Disturb(name, answer);
            return answer;
        });
    }

    // Starts the game's client as a new process would, with or without a server.
    void Begin(bool isConnected = true) {
        BeginAnew();
        engine::Time->SetStepped(true);
        // The clock counts milliseconds, so a start is 100 seconds after the one before, plus what
        // a test adds to now.
        engine::Time->SetWallTime(now += 100000);
        auto environment = CreateLocalhostConfig();
        environment->HasCompanion = false;
        environment->GSAddress = isConnected ? Url() + "/gs/" : "";
        environment->AnalyticsAddress = "";
        ServiceManager::SetEnvironment(environment);
        client = dynamic_cast<QuboClient*>(&ServiceManager::QuboClient());
        client->InitService(engine::Nobody, [this] { started++; });
        // A failed ASSERT leaves only this method: PlayerState::Init is skipped, but the test
        // itself goes on.
        ASSERT_TRUE(engine::RunUntil([this] { return client->IsGSInitialized(); }, 5));
        PlayerState::Init();
    }
    void Quit() { engine::App->Run({.Headless = true, .Frames = 0}); }
    // Hands over the names of the requests since the last call and forgets them.
    std::string Asked() { return std::exchange(asked, {}); }
    static int Count(const std::string& text, std::string_view word) {
        int count = 0;
        for (auto at = text.find(word); at != text.npos; at = text.find(word, at + 1)) count++;
        return count;
    }

    // Each start is a little later than the one before.
    std::int64_t now = 1'700'000'000'000;
    std::unique_ptr<backend::Backend> world;
    engine::Ref<QuboClient> client;
    std::string asked, targets, bodies;
    int started = 0;
    // Empty unless a test sets it. It gets the request's last path part and may rewrite the answer
    // in place.
    std::function<void(const std::string& name, backend::HttpAnswer& answer)> Disturb;
};
