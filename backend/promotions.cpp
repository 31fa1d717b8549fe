#include "backend/operation.h"
#include "backend/shared_file.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <cmath>

// The service that picks promotions. What is offered, to whom and how often stands in the file promotions.json of the
// backend's folder, which can change while players are there. What became of each promotion is remembered by player.
//
// In the file, sizes are units at a screen height of 720, and pictures are names below downloads/promotions. A name may
// begin with "LANGUAGE/".

namespace backend {
namespace {

using gs::data::Data;
using gs::data::JSON;

constexpr const char* Subject = "promotions";

HttpAnswer Refuse(int status, const char* why) { return {.status = status, .type = "text/plain", .body = why}; }

// Empty if there is no such parameter.
std::string Parameter(const std::string& target, const std::string& name) {
    std::size_t start = target.find_first_of("?&");
    while (start != target.npos) {
        std::size_t end = std::min(target.find('&', start + 1), target.size());
        auto part = target.substr(start + 1, end - start - 1);
        if (part.starts_with(name + "=")) return part.substr(name.size() + 1);
        start = end < target.size() ? end : target.npos;
    }
    return {};
}

// Fits a popup, or a part of one, to the player's screen and language.
void Fit(const Dictionary& place, double scale, const std::string& pictures, const std::string& language) {
    constexpr std::string_view byLanguage = "LANGUAGE/";
    for (auto name : {"x", "y", "width", "height"})
        if (auto length = Data::GetProperty<double>(place, name))
            place.Set(name, std::int64_t(std::lround(*length * scale)));
    for (auto name : {"url", "hitUrl", "overUrl"}) {
        auto picture = Data::Opt<std::string>(place, name);
        if (picture.empty()) continue;
        if (picture.starts_with(byLanguage)) picture.replace(0, byLanguage.size(), language + "/");
        place.Set(name, pictures + picture);
    }
    for (const Value& part : Data::Opt<List>(place, "assets", List::New()))
        Fit(part.AsDictionary(), scale, pictures, language);
}

// How often the player has seen and completed each promotion, and when that was last. All devices share it, and the
// first one that signs in brings its own.
Dictionary HistoryOf(Records& records, const Player& player) {
    auto all = records.Shared(Subject);
    if (const Value* known = all.Find(player.treeKey)) return known->AsDictionary();
    const Value* own = all.Find(player.id);
    auto history = own ? Data::Clone(*own).AsDictionary()
                       : Data::Obj("total", Data::Obj(), "cooldowns", Data::Obj(), "completes", Data::Obj());
    all.Set(player.treeKey, history);
    return history;
}

void CountOne(const Dictionary& history, const char* what, const std::string& id) {
    auto counts = Data::Get<Dictionary>(history, what);
    const Value* count = counts.Find(id);
    counts.Set(id, count ? count->Signed() + 1 : std::int64_t(1));
}

// An unknown size counts as 720.
double ScaleOf(const std::string& target) {
    double height = std::atof(Parameter(target, "height").c_str());
    return height >= 1 && height <= 10000 ? height / 720 : 1;
}

HttpAnswer Check(Records& records, const HttpQuestion& question, const Player& player) {
    SharedFile file(records.Folder() + "/promotions.json");
    auto answer = Data::Clone(file.Read());
    std::string language = Parameter(question.target, "l").starts_with("de") ? "de" : "en";
    std::string pictures = "http://" + question.Header("host") + "/downloads/promotions/";
    for (auto name : {"events", "triggers"})
        if (!answer.Has(name)) answer.Set(name, Dictionary::New());
    for (auto [id, event] : Data::Get<Dictionary>(answer, "events"))
        if (auto popup = Data::Opt<Dictionary>(event, "popup"))
            Fit(popup, ScaleOf(question.target), pictures, language);
    answer.Set("user", HistoryOf(records, player));
    return {.body = JSON::Stringify(answer)};
}

HttpAnswer Note(Records& records, const Player& player, const std::string& what, const Dictionary& report) {
    auto id = Data::Get<std::string>(report, "id");
    auto history = HistoryOf(records, player);
    if (what == "seen") {
        CountOne(history, "total", id);
        Data::Get<Dictionary>(history, "cooldowns").Set(id, Data::Get<std::int64_t>(report, "ts"));
    } else {
        CountOne(history, "completes", id);
    }
    records.SaveShared(Subject);
    records.Print("The promotion " + id + " is " + what);
    return {.body = "{}"};
}

// The addresses are /crm/v2/GAME/CLIENT/check, /seen and /completed.
const Address promotions("/crm/", [](Records& records, const HttpQuestion& question) {
    std::string path = question.target.substr(0, question.target.find('?'));
    std::size_t last = path.rfind('/'), client = path.rfind('/', last - 1);
    std::string what = path.substr(last + 1);
    Player* player = PlayerIn(records, question, path.substr(client + 1, last - client - 1));
    if (!player) return Refuse(403, "The session has ended");
    if (what == "check") return Check(records, question, *player);
    if (what != "seen" && what != "completed") return Refuse(404, "There is nothing here");
    return Note(records, *player, what, JsonIn(question).As<Dictionary>());
});
}
}
