#pragma once
#include "backend/backend.h"
#include "gs/core/client.h"
#include "gs/core/gs.h"
#include "gs/core/system/kivo_system_services.h"
#include "gs/core/system/system_adapter.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "tests/engine/net/web_test.h"

// The system services with random numbers that are the same in each run.
class SeededSystem : public gs::system::KivoSystemServices {
public:
    using KivoSystemServices::KivoSystemServices;
    void Init() override {
        KivoSystemServices::Init();
        SeedRandom(7);
    }
};
inline const gs::di::Register<SeededSystem, gs::environment::Environment, gs::system::SystemAdapter>
    seededSystem("test.SeededSystem");

// An instance of the SDK with a backend in the same process. Both go by the test's clock.
class ConnectedTest : public WebTest, public engine::Owner {
protected:
    using Data = gs::data::Data;
    using JSON = gs::data::JSON;
    static constexpr std::int64_t Noon = 1'700'000'000'000;

    ConnectedTest() {
        engine::Time->SetWallTime(Noon);
        StartServer([this](const backend::HttpQuestion& question) { return Answer(question); });
        StartBackend();
    }

    // Starts the backend anew. What it has stored stays.
    void StartBackend() {
        auto now = [] { return Noon + std::int64_t(engine::Time->RealTime() * 1000); };
        world = nullptr;
        world = std::make_unique<backend::Backend>(backend::Backend::Options{folder + "/backend", now});
    }

    gs::data::Dictionary Descriptor() const {
        return Data::Obj("gameId", "garden", "version", 2, "platform", "android", "appVersion", "1.0", "locale",
                         "en_US", "store", "android", "deviceIdentifier", device, "http",
                         Data::Obj("url", Url() + "/gs/"), "di",
                         Data::Obj("gs.system.SystemServices", "test.SeededSystem", "gs.security.Authentication",
                                   "gs.security.HMACAuthentication", "gs.configurationv2.ConfigurationV2",
                                   "gs.configurationv2.NullConfigurationV2"));
    }
    void Start() { Start(Descriptor()); }
    void Start(const gs::data::Dictionary& descriptor) {
        gs::GS::Reset();
        bool started = false;
        gs::GS::Init(descriptor, this, [&] { started = true; });
        ASSERT_TRUE(engine::RunUntil([&] { return started; }, 10));
    }

    // Ends the SDK as the system kills an app: nothing more is written.
    void Kill() {
        std::filesystem::copy(folder + "/kept", folder + "/killed", std::filesystem::copy_options::recursive);
        gs::GS::Reset();
        std::filesystem::remove_all(folder + "/kept");
        std::filesystem::rename(folder + "/killed", folder + "/kept");
    }
    void DeleteFiles() {
        gs::GS::Reset();
        std::filesystem::remove_all(folder + "/kept");
    }

    gs::Client& Api() { return gs::GS::Api(); }

    // Changes the player's tree.
    void Set(const char* path, const gs::data::Value& value) {
        Data::Set(Api().State(), path, value);
        Api().Update();
    }

    // Calls an operation and waits for its answer.
    gs::data::Dictionary Call(const std::string& name, const gs::data::Dictionary& params = nullptr,
                              float limitSeconds = 20) {
        gs::data::Dictionary answer;
        Api().AsyncOp(name, params, this, [&](const gs::data::Dictionary& given) {
            answer = given;
            answeredAt = engine::Time->RealTime();
        });
        engine::RunUntil([&] { return bool(answer); }, limitSeconds);
        return answer ? answer : Data::Obj("none", true);
    }
    static std::string ErrorIn(const gs::data::Dictionary& answer) {
        return Data::Opt<std::string>(answer, "_error.message");
    }

    // What the backend was asked since the last call, such as "srcv dsu ".
    std::string Asked() { return std::exchange(asked, {}); }

    // The stored tree of the player.
    gs::data::Dictionary Stored() { return world->Players().SignIn(device).CurrentTree().state; }

    std::unique_ptr<backend::Backend> world;
    std::string device = "a device", asked;

    // The real time of the last answer to Call.
    double answeredAt = 0;

    // The last request that a client of the game has made.
    backend::HttpQuestion last;
    gs::data::Dictionary lastBody;

    // May change what the backend answers.
    std::function<void(const std::string& name, backend::HttpAnswer& answer)> Disturb;

private:
    backend::HttpAnswer Answer(const backend::HttpQuestion& question) {
        std::string name = question.target.substr(question.target.rfind('/') + 1);
        if (question.target.starts_with("/gs/")) {
            asked += name + " ";
            last = question;
            lastBody = JSON::Parse<gs::data::Dictionary>(question.body);
        }
        auto answer = world->Answer(question);
        if (Disturb) Disturb(name, answer);
        return answer;
    }
};
