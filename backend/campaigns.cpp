#include "backend/operation.h"
#include "backend/shared_file.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

// The service for promotions of the third generation, which answers a trigger with what is to be done. It stands in the file
// campaigns.json of the backend's folder and can change meanwhile. There, pictures are names below downloads/promotions/en,
// and a count-down says how many seconds it has left when somebody asks.

namespace backend {
namespace {

using gs::data::Data;
using gs::data::JSON;

constexpr const char* pictures[] = {"url", "hitUrl", "overUrl"};

// The elements of an action's popup. An app's own kinds of actions need none.
List ElementsOf(const Value& action) { return Data::Opt<List>(action, "popup.assets", List::New()); }

// Gives them what only the present request knows.
void Complete(Records& records, const Value& action, const std::string& folder) {
    for (const Value& element : ElementsOf(action)) {
        auto asset = element.AsDictionary();
        for (auto name : pictures)
            if (asset.Has(name)) asset.Set(name, folder + Data::Get<std::string>(asset, name));
        if (asset.Has("seconds"))
            asset.Set("timestamp", records.Now() / 1000 + Data::Get<std::int64_t>(asset, "seconds"));
    }
}

// The addresses of all pictures in all actions.
List PicturesIn(const Dictionary& triggers) {
    auto addresses = List::New();
    for (auto [trigger, actions] : triggers)
        for (const Value& action : actions.AsList())
            for (const Value& asset : ElementsOf(action))
                for (auto name : pictures)
                    if (asset.AsDictionary().Has(name)) addresses.Add(*asset.AsDictionary().Find(name));
    return addresses;
}

// The addresses are /games/GAME/assets/BUNDLE and, below /games/GAME/devices/DEVICE/, these: init, triggers/TRIGGER/check,
// events/EVENT/start and events/EVENT/complete.
const Address campaigns("/games/", [](Records& records, const HttpQuestion& question) {
    std::string path = question.target.substr(0, question.target.find('?'));
    std::size_t last = path.rfind('/'), before = path.rfind('/', last - 1);
    std::string what = path.substr(last + 1), whose = path.substr(before + 1, last - before - 1);
    if (what == "start" || what == "complete") {
        auto report = JsonIn(question).As<Dictionary>();
        records.Print("The action " + Data::Get<std::string>(report, "actionId") + " has its " + what);
        return HttpAnswer{.body = "{}"};
    }
    SharedFile file(records.Folder() + "/campaigns.json");
    auto known = Data::Clone(file.Read());
    auto bundle = Data::Opt<std::string>(known, "bundle");
    auto triggers = Data::Opt<Dictionary>(known, "triggers", Dictionary::New());
    std::string folder = "http://" + question.Header("host") + "/downloads/promotions/en/";
    for (auto [trigger, actions] : triggers)
        for (const Value& action : actions.AsList()) Complete(records, action, folder);
    Dictionary answer;
    if (whose == "assets") {
        answer = Data::Obj("assets", PicturesIn(triggers));
    } else {
        answer = Data::Obj("assetBundleId", bundle);
        if (what == "check") answer.Set("actions", triggers.Has(whose) ? *triggers.Find(whose) : Value(List::New()));
    }
    return HttpAnswer{.body = JSON::Stringify(answer)};
});
}
}
