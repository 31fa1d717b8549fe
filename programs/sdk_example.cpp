#include "engine/base/scheduler.h"
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/client.h"
#include "gs/core/debug/debug.h"
#include "gs/core/gs.h"
#include "gs/core/system/kivo_system_adapter.h"
#include "gs/core/tavik/internal_tavik_helper.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/quest/quest_manager.h"
#include "gs/state/op_services.h"
#include "programs/usage.h"
#include <iostream>

// The SDK without a game: a basket that is part of the player's state. From the project's folder, in two terminals:
//     backend
//     sdk_example programs/sdk_example/descriptor.json apple pear apple
// The basket is still full at the next start, even if the backend has stopped meanwhile, or if the files of the example
// are gone. With --log in front, the log tells what the SDK does.
//
// Quests pay for what is in it, if the backend's configuration has any. These begin a backend that has:
//     install -D programs/sdk_example/configuration.json build/basket/configuration.json
//     backend --data build/basket
// Whatever is written into that copy counts from the next request on.
//
// Other descriptors keep the same basket in other ways, and the backend's terminal shows what each of them asks for:
//     web.json        nothing lies on the device, as in a browser. Everything comes from the server
//     journal.json    the state changes by operations only, which both sides count. It has no quests
//     segments.json   the prices are those of the player's group, which segments.json in the backend's folder tells

using namespace gs;
using data::Data;

namespace {

void PutIntoBasket(const data::Dictionary& state, const std::string& fruit) {
    auto basket = Data::GetOSD<data::Dictionary>(state, "basket", data::Dictionary::New());
    const data::Value* count = basket.Find(fruit);
    basket.Set(fruit, count ? count->Signed() + 1 : 1);
}

// The same as an operation that both sides count.
class PickFruitOp : public SyncOp {
public:
    void execute(const data::Dictionary& state, const data::Dictionary& parameters, SyncOpServices&) override {
        PutIntoBasket(state, Data::Get<std::string>(parameters, "fruit"));
    }
};
const engine::Register<PickFruitOp> pickFruit("sdk_example.PickFruitOp");

// Makes a page in a browser of this process.
class Page : public system::KivoSystemAdapter {
public:
    system::Platform GetPlatform() const override { return system::Platform::Web; }
};
const di::Register<Page> page("sdk_example.Page");

class Basket : public engine::Owner {
public:
    Basket(std::vector<std::string> fruits, bool hasJournal) : _fruits(std::move(fruits)), _hasJournal(hasJournal) {}

    // Called when the SDK has started.
    void Open() {
        Client& api = GS::Api();
        // On a new device the server still has the basket of this player. It takes the place of the new one, so the
        // fruits of this run go into it once more.
        api.OnStateRecovered.Register(this, [this](const StateEventArgs&) { _isComingBack = true; });
        api.OnStateChange.Register(this, [this](const StateEventArgs&) {
            if (std::exchange(_isComingBack, false)) Fill();
        });
        if (!_hasJournal) StartQuests();
        Fill();
        // Time enough for the server. What it doesn't hear now, it hears at the next start.
        engine::After(this, 3, [this] {
            Show();
            engine::App->Quit();
        });
    }

private:
    void StartQuests() {
        GS::Api().OnConfigChange.Register(this, [this](const configuration::ConfigChangedArgs&) {
            // The quests take over the new configuration first.
            engine::After(this, 0, [this] { LookAfterQuests(); });
        });
        GS::Api().QuestManager().OnQuestStateChanged.Register(
            this, [this](const quest::QuestEventArgs&) { _hasMoved = true; });
    }

    void Fill() {
        if (_hasJournal) {
            for (auto& fruit : _fruits) GS::Api().SyncOp("PickFruit", Data::Obj("fruit", fruit));
            return;
        }
        data::Dictionary state = GS::Api().State();
        for (auto& fruit : _fruits) PutIntoBasket(state, fruit);
        GS::Api().Update();
        LookAfterQuests();
    }

    // One quest can open another one, so this ends when nothing moves any more.
    void LookAfterQuests() {
        auto& quests = GS::Api().QuestManager();
        do {
            _hasMoved = false;
            quests.RunChecks();
            for (auto quest : quests.GetQuestStates(quest::QuestState::Available)) quests.ActivateQuest(Name(quest));
            // A real player would do this by hand.
            for (auto quest : quests.GetQuestStates(quest::QuestState::AbleToComplete))
                quests.CompleteManualQuest(Name(quest));
            for (auto quest : quests.GetQuestStates(quest::QuestState::Completed)) Pay(Name(quest));
        } while (_hasMoved);
    }
    static std::string Name(const data::Dictionary::Entry& entry) { return std::string(entry.key); }

    // The quest counts as paid and the purse is filled in the same state, so a kill can't part them.
    void Pay(const std::string& id) {
        auto purse = Data::GetOSD<data::Dictionary>(GS::Api().State(), "purse", data::Dictionary::New());
        auto rewards = GS::Api().QuestManager().GetReward(id);
        if (!rewards) return;
        for (auto [name, reward] : rewards) {
            auto type = Data::Get<std::string>(reward, "type");
            int amount = Data::Get<int>(reward, "amount");
            const data::Value* before = purse.Find(type);
            purse.Set(type, amount + (before ? before->Signed() : 0));
            std::cout << "Quest \"" << id << "\" is done and pays " << amount << " " << type << std::endl;
        }
        GS::Api().Update();
    }

    void Show() {
        for (const char* place : {"basket", "purse"})
            for (auto [thing, count] : Data::Opt<data::Dictionary>(GS::Api().State(), place, data::Dictionary::New()))
                std::cout << thing << ": " << count.Signed() << "\n";
        if (GS::Api().ConfigV2().RootNames().size()) ShowPrices();
    }

    void ShowPrices() {
        auto& config = GS::Api().ConfigV2();
        std::cout << Data::Get<std::string>(config.GetConfig("greeting"), "text") << ":\n";
        for (auto [fruit, price] : config.GetConfig("prices"))
            std::cout << "one " << fruit << " for " << price.Signed() << "\n";
    }

    const std::vector<std::string> _fruits;
    const bool _hasJournal;

    // The server knows a basket of this player, which this device hasn't got yet.
    bool _isComingBack = false;

    // A quest has changed its state during the last check.
    bool _hasMoved = false;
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
    auto description = data::JSON::Parse<data::Dictionary>(*descriptor);
    Basket basket(fruits, Data::Opt<int>(description, "version") == 1);
    GS::Init(description, basket, [&] { basket.Open(); });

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
    if (words.empty() || AsksForHelp(count, arguments))
        return ShowUsage(count, arguments, "sdk_example [--log] DESCRIPTOR.json FRUIT...");
    int exitCode = 1;
    try {
        exitCode = Run(words[0], {words.begin() + 1, words.end()});
    } catch (const Error& error) {
        // Such as a mistake in the descriptor. An error in a callback only reaches the log, and the program goes on.
        std::cerr << error.TypeName() << ": " << error.Message() << "\n";
    }
    engine::ResetEngine();
    return exitCode;
}
