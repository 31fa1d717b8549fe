#include "engine/base/scheduler.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "gs/core/client.h"
#include "gs/core/debug/debug.h"
#include "gs/core/gs.h"
#include "gs/core/tavik/internal_tavik_helper.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <iostream>

// The SDK without a game: a basket that is part of the player's state. From the project's folder, in two terminals:
//     backend
//     sdk_example programs/sdk_example/descriptor.json apple pear apple
// The basket is still full at the next start, even if the backend has stopped meanwhile, or if the files of the example
// are gone. With --log in front, the log tells what the SDK does.

using namespace gs;
using data::Data;

namespace {

class Basket : public engine::Owner {
public:
    explicit Basket(std::vector<std::string> fruits) : _fruits(std::move(fruits)) {}

    // Called when the SDK has started.
    void Open() {
        Client& api = GS::Api();
        // On a new device the server still has the basket of this player. It takes the place of the new one, so the
        // fruits of this run go into it once more.
        api.OnStateRecovered.Register(this, [this](const StateEventArgs&) { _isComingBack = true; });
        api.OnStateChange.Register(this, [this](const StateEventArgs&) {
            if (std::exchange(_isComingBack, false)) Fill();
        });
        Fill();
        // Time enough for the server. What it doesn't hear now, it hears at the next start.
        engine::After(this, 3, [this] {
            Show();
            engine::App->Quit();
        });
    }

private:
    void Fill() {
        data::Dictionary state = GS::Api().State();
        for (auto& fruit : _fruits) {
            // A list names the place, because a fruit may have a dot in its name.
            auto basket = Data::GetOSD<data::Dictionary>(state, "basket", data::Dictionary::New());
            const data::Value* count = basket.Find(fruit);
            basket.Set(fruit, count ? count->Signed() + 1 : 1);
        }
        GS::Api().Update();
    }
    void Show() {
        auto basket = Data::Opt<data::Dictionary>(GS::Api().State(), "basket", data::Dictionary::New());
        for (auto [fruit, count] : basket) std::cout << fruit << ": " << count.Signed() << "\n";
    }

    const std::vector<std::string> _fruits;

    // The server knows a basket of this player, which this device hasn't got yet.
    bool _isComingBack = false;
};

// The SDK asks the app who this device is. A real one has a service for that.
class Identity : public tavik::IdentityProvider {
public:
    std::string GetTAVIK() override { return engine::Device->UniqueId(); }
};
const engine::Register<Identity> identity("gs.tavik.TavikManager");

int Run(const std::string& descriptorName, const std::vector<std::string>& fruits) {
    auto descriptor = engine::Files->Read(descriptorName);
    if (!descriptor) throw IOError("There is no file " + descriptorName);
    Basket basket(fruits);
    GS::Init(data::JSON::Parse<data::Dictionary>(*descriptor), basket, [&] { basket.Open(); });

    engine::StartOptions options;
    options.Headless = true;
    int exitCode = engine::App->Run(options);
    // What has changed is written now.
    GS::Reset();
    return exitCode;
}
}

int main(int count, char** arguments) {
    // The name gives the program folders of its own.
    engine::Device->AppId = "sdk_example";
    std::vector<std::string> words(arguments + 1, arguments + count);
    if (std::erase(words, "--log")) GS::Debug(debug::DebugFlags::LOGGING, true);
    if (words.empty()) {
        std::cerr << "Usage: sdk_example [--log] DESCRIPTOR.json FRUIT...\n";
        return 2;
    }
    int exitCode = 1;
    try {
        exitCode = Run(words[0], {words.begin() + 1, words.end()});
    } catch (const Error& error) {
        // All failures of the SDK end here.
        std::cerr << error.TypeName() << ": " << error.Message() << "\n";
    }
    engine::ResetEngine();
    return exitCode;
}
