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
#include "gs/state/persist/persistence.h"
#include <iostream>
#include <map>

// The SDK without a game: a basket that is still full at the next start. From the project's folder:
//     sdk_example programs/sdk_example/descriptor.json apple pear apple
// With --log in front, the log tells what the SDK does.

using namespace gs;
using data::Data;

namespace {

// How many there are of one thing. Each is a record of its own on the device.
class Heap : public persist::Persistable {
public:
    // Registering recovers what was stored.
    Heap(persist::Persistence& persistence, const std::string& fruit) : _handle(persistence.Register(*this, fruit)) {}
    void Add() {
        ++_count;
        // It is written about a second later, or when the program ends.
        _handle->Persist();
    }
    int Count() const { return _count; }

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string&, std::uint32_t, const data::Dictionary& blob) override {
        _count = Data::Get<int>(blob, "count");
    }
    data::Dictionary persist(const std::string&) override { return Data::Obj("count", _count); }

private:
    int _count = 0;
    std::shared_ptr<persist::PersistenceHandle> _handle;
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

    std::map<std::string, std::unique_ptr<Heap>> basket;
    // Called back in a later frame, when all services have started. That frame is the last.
    GS::Init(data::JSON::Parse<data::Dictionary>(*descriptor), engine::Nobody, [&] {
        engine::App->Quit();
        for (const char* known : {"apple", "pear", "plum"})
            basket[known] = std::make_unique<Heap>(GS::Api().Persistence(), known);
        for (auto& fruit : fruits) {
            if (basket.contains(fruit))
                basket[fruit]->Add();
            else
                std::cerr << "The basket takes no " << fruit << "\n";
        }
        for (auto& [fruit, heap] : basket) std::cout << fruit << ": " << heap->Count() << "\n";
    });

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
